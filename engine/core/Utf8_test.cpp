/*
 * Runs a table of whole and damaged texts through both decoders, then encodes the result again.
 */
#include "engine/core/Utf8.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("texts become characters and again what they were, but for what is damaged") {
  struct Row {
    const char *what, *text;
    std::u32string characters, shown;
  };
  const std::u32string ALL = U"aé€😀";
  // A sequence that is cut off counts as one damage however many of its bytes are there; 0xc0 0xaf
  // gives two, as neither byte can begin a character.
  for (const Row& row :
       {Row{"of one to four bytes", "aé€😀", ALL, ALL}, Row{"an alien byte", "\xffx", U"x", U"\ufffdx"},
        Row{"its beginning lacks", "\x82x", U"x", U"\ufffdx"}, Row{"its end lacks", "x\xe2\x82", U"x", U"x\ufffd"},
        Row{"its end lacks, and another one follows", "\xe2\x82\xc3\xa9", U"é", U"\ufffdé"},
        Row{"written too long", "\xc0\xaf", U"", U"\ufffd\ufffd"},
        Row{"in three bytes for two", "\xe0\x9f\xbf", U"", U"\ufffd"},
        Row{"in four bytes for three", "\xf0\x8f\xbf\xbf", U"", U"\ufffd"},
        Row{"half of a pair", "\xed\xa0\x80", U"", U"\ufffd"},
        Row{"beyond the last", "\xf4\x90\x80\x80", U"", U"\ufffd"}}) {
    CAPTURE(row.what);
    CHECK((characters(row.text) == row.characters));
    CHECK((shownCharacters(row.text) == row.shown));
    // The bytes come back exactly when nothing was damaged, which a row shows by equal characters
    // in both columns.
    CHECK((utf8(characters(row.text)) == row.text) == (row.characters == row.shown));
  }
}
