#include "servers/database/Database.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace {
struct Folder {
  const std::filesystem::path path = std::filesystem::temp_directory_path() / ("database" + std::to_string(getpid()));
  const std::string file = path / "notes.db";
  Folder() { std::filesystem::create_directories(path); }
  ~Folder() { std::filesystem::remove_all(path); }

  std::string bytes() const {
    std::ostringstream all;
    all << std::ifstream(file, std::ios::binary).rdbuf();
    return all.str();
  }
};
constexpr const char* NOTES = "notes (text TEXT)";
}  // namespace

TEST_CASE("a full disk fails what is being done, not the program, and leaves nothing of it") {
  Database database("");
  database.run("CREATE TABLE notes (text TEXT)");
  database.run("PRAGMA max_page_count = 20");
  auto write = [&](size_t size) {
    Database::Change change(database);
    database.run("INSERT INTO notes VALUES ('first')");
    database.run("INSERT INTO notes VALUES (?)", {std::string(size, 'x')});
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
  CHECK(database.value("SELECT lower(NULL) IS NULL") == "1");
}

TEST_CASE("a file that is no database, or another program's, is refused by its name and stays as it is") {
  const Folder folder;
  SUBCASE("a text") { std::ofstream(folder.file) << std::string(5000, 'x'); }
  SUBCASE("another program's") { Database(folder.file).run("CREATE TABLE songs (title TEXT)"); }
  using enum std::filesystem::perms;
  const auto rights = owner_read | owner_write | group_read | others_read;
  std::filesystem::permissions(folder.file, rights);
  const std::string former = folder.bytes();
  for (int start = 0; start < 2; start++) {
    std::string why;
    try {
      Database(folder.file, NOTES);
    } catch (const DamagedDatabase& error) {
      why = error.what();
    }
    CHECK(why.find(folder.file) != why.npos);
    CHECK(folder.bytes() == former);
    CHECK(std::filesystem::status(folder.file).permissions() == rights);
  }
}

TEST_CASE("a copy that is put back beside what the former file left is refused until that is gone, and stays whole") {
  const Folder folder;
  const std::string copy = folder.path / "copy.db", left = folder.file + "-wal", kept = folder.path / "left";
  {
    Database notes(folder.file, NOTES);
    const auto write = [&](int count) {
      for (int i = 0; i < count; i++) notes.run("INSERT INTO notes VALUES (?)", {std::string(500, char('a' + i % 26))});
    };
    write(100);
    notes.run("VACUUM INTO ?", {copy});
    write(300);
    notes.run("PRAGMA wal_checkpoint(TRUNCATE)");
    write(1);
    std::filesystem::copy_file(left, kept);  // this -wal is what a program leaves if it's killed now
  }
  std::filesystem::copy_file(copy, folder.file, std::filesystem::copy_options::overwrite_existing);
  std::filesystem::copy_file(kept, left);
  const std::string former = folder.bytes();
  for (int start = 0; start < 2; start++) {
    CHECK_THROWS_AS(Database(folder.file, NOTES), DamagedDatabase);
    try {
      Database::reader(folder.file).value("SELECT COUNT(*) FROM notes");
    } catch (const DamagedDatabase&) {  // the reader may notice the damage
    }
    CHECK(folder.bytes() == former);
  }
  std::filesystem::remove(left);
  std::filesystem::remove(folder.file + "-shm");
  CHECK(Database(folder.file, NOTES).value("SELECT COUNT(*) FROM notes") == "100");
}

TEST_CASE("whoever only reads sees what is being written, and neither makes a file nor changes one") {
  const Folder folder;
  CHECK_THROWS(Database::reader(folder.file).value("SELECT 1"));
  CHECK_FALSE(std::filesystem::exists(folder.file));
  {
    Database notes(folder.file, NOTES);
    notes.run("INSERT INTO notes VALUES ('first')");
    const std::string former = folder.bytes();
    CHECK(Database::reader(folder.file).value("SELECT text FROM notes") == "first");
    CHECK_THROWS(Database::reader(folder.file).run("DELETE FROM notes"));
    CHECK(folder.bytes() == former);
  }
  CHECK_FALSE(std::filesystem::exists(folder.file + "-wal"));  // all is in the file itself
  CHECK(Database::reader(folder.file).value("SELECT text FROM notes") == "first");
}
