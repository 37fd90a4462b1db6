/*
 * Checks two promises of the database wrapper: a change that fails halfway is undone as a whole,
 * and lower() knows more than ASCII letters.
 */
#include "outside/database/Database.h"

#include <doctest/doctest.h>

TEST_CASE("a full disk fails what is being done, not the program, and leaves nothing of it") {
  Database database("");
  database.run("CREATE TABLE notes (text TEXT)");
  database.run("PRAGMA max_page_count = 20");
  auto write = [&](size_t size) {
    Database::Change change(database);
    database.run("INSERT INTO notes VALUES ('first')");
    database.run("INSERT INTO notes VALUES (?)", {std::string(size, 'x')});
    // Reached only when both inserts succeed. If the second one throws, the change ends without
    // it, and the count of 0 below shows that the first row went too.
    change.keep();
  };
  CHECK_THROWS_AS(write(1'000'000), std::runtime_error);
  CHECK(database.value("SELECT COUNT(*) FROM notes") == "0");
  write(10);
  CHECK(database.value("SELECT COUNT(*) FROM notes") == "2");
}

TEST_CASE("small letters are found by large ones in every alphabet") {
  Database database("");
  for (const auto& [text, small] :
       std::map<std::string, std::string>{{"Über Eulen", "über eulen"},
                                          {"ЛИСЫ", "лисы"},
                                          {"Fuchs \xf0\x9f\xa6\x8a", "fuchs \xf0\x9f\xa6\x8a"},
                                          {"", ""}})
    CHECK(database.value("SELECT lower(?)", {text}) == small);
  // NULL has to stay NULL and not become an empty text.
  CHECK(database.value("SELECT lower(NULL) IS NULL") == "1");
}
