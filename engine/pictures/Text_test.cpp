/*
 * Checks how a Text reads its tags, breaks lines, shrinks to fit, ends with dots, keeps its marks,
 * runs from right to left and turns into capitals. The cases build a Text, lay it out and look at
 * what comes back: the line of a glyph, its pen position, its place in the glyph sheet and the
 * number of the character it stands for. Line breaks are compared as short strings, which helper
 * functions put together from the glyphs. The widths are chosen for the letters of the default
 * typeface, so another font may move the expected breaks.
 */
#include "engine/pictures/Text.h"

#include <doctest/doctest.h>

#include "engine/core/Utf8.h"

using namespace engine;

TEST_CASE("tags shape a text and are no part of it; unknown ones stay") {
  struct Row {
    const char* text;
    int characters;
    const char* meaning;
  };
  // A tag that is understood adds no characters, while an unknown one stays as text: the six signs
  // of the wave tag and the two letters after it make 8. A picture counts as one character, and so
  // does a damaged byte.
  for (auto& row : {Row{"a<b>b</b>c", 3, "bold"}, Row{"<color=#ff0000>red</color>", 3, "colour"},
                    Row{"<i><uppercase>x</uppercase></i>", 1, "nested"}, Row{"2 < 3 and 4 > 1", 15, "no tag"},
                    Row{"<wave>hi", 8, "unknown"}, Row{"</b>", 4, "never opened"},
                    Row{"<color=mud?>x", 13, "no such colour"}, Row{"<icon=coin>5", 2, "a picture"},
                    Row{"💀 3", 3, "a sign that is drawn"}, Row{"é\xff!", 3, "damaged"}, Row{"", 0, "nothing"}}) {
    CAPTURE(row.meaning);
    CHECK(Text(row.text, {}).characterCount() == row.characters);
  }
  Text text("<size=200%>A</size><b>B</b><color=#f00><link=shop>C", {});
  auto layout = text.layOut({.size = 10});
  REQUIRE(layout.glyphs.size() == 3);
  CHECK(layout.glyphs[0].size == 20);
  CHECK(layout.glyphs[1].style->isBold);
  CHECK(layout.glyphs[2].style->color == Color{1, 0, 0, 1});
  // A style holds the number of its link, which is an index into links().
  CHECK(text.links()[size_t(layout.glyphs[2].style->link)] == "shop");
}

TEST_CASE("lines end where a reader expects it") {
  // Gives the letters in the order of their glyphs, without blanks and with a bar wherever a new
  // line begins. The letters are looked up in the text as it is written, so a text with tags can't
  // be checked this way.
  auto lines = [](const char* text, float width) {
    std::string result;
    auto layout = Text(text, {}).layOut({.size = 20, .width = width});
    int line = 0;
    std::u32string letters = characters(text);
    for (auto& glyph : layout.glyphs) {
      // A loop and not a single test, so that an empty line in between would show as two bars.
      for (; line < glyph.line; line++) result += "|";
      if (glyph.character >= 0 && letters[size_t(glyph.character)] != ' ')
        result += utf8({&letters[size_t(glyph.character)], 1});
    }
    return result;
  };
  CHECK(lines("one two three", 90) == "onetwo|three");
  // A width of 0 sets no limit.
  CHECK(lines("one two three", 0) == "onetwothree");
  CHECK(lines("one\ntwo", 0) == "one|two");
  CHECK(lines("a-b incomprehensible", 60).find("|incom") != std::string::npos);  // longer than a line: broken anywhere
  CHECK(lines("bis 8-mal", 75) == "bis|8-mal");
  // Six signs, each as wide as the size, take 6 x 20 = 120 and would fit into 125. But then the
  // full stop would begin the second line, so the sign before it moves down too.
  CHECK(lines("勝利をつかめ。", 125) == "勝利をつか|め。");  // a full stop begins no line
  CHECK(lines("Tu es prêt ?", 100) == "Tues|prêt?");  // French has a blank before such marks: they begin no line either
  CHECK(lines("Dis « Oui » !", 110) == "Dis|«Oui»!");
  CHECK(lines("Er ruft »Los!« und geht", 110) == "Erruft|»Los!«und|geht");
  CHECK(Text("<nobr>one two</nobr> three", {}).layOut({.size = 20, .width = 90}).lines.size() == 2);
  for (const char* amount :
       {"all <icon=coin> 800", "für 8,99 €", "bis 50 %", "für 6 s"}) {  // numbers stay with signs and units
    CAPTURE(amount);
    const Text text(amount, {});
    // One less than the whole text needs, so there must be a break, and the only question is
    // where.
    const auto layout = text.layOut({.size = 20, .width = text.measure({.size = 20}).x - 1});
    // The first glyph of the second line must be character 4, which follows the three letters and
    // the blank. A break further on would tear the number from its sign or unit.
    const auto second = std::ranges::find(layout.glyphs, 1, &Text::Placed::line);
    // The second pair of brackets is needed: doctest can't take an expression with && apart.
    CHECK((second != layout.glyphs.end() && second->character == 4));
  }
}

TEST_CASE("a text becomes smaller until it fits, and no smaller than allowed") {
  Text text("Captain Marmalade", {});
  Vector2 full = text.measure({.size = 40});
  CHECK(text.fit({.size = 40}, 10, {full.x + 1, 100}) == 40);
  float half = text.fit({.size = 40}, 10, {full.x / 2, 100});
  CHECK(half == doctest::Approx(20).epsilon(0.03));
  // Half the width would need a size of about 20, but the limit of 30 wins, even though the text
  // is then too wide.
  CHECK(text.fit({.size = 40}, 30, {full.x / 2, 100}) == 30);
  // With .width the text may wrap, so it isn't shrunk as much: only until its longer word fits the line.
  float wrapped = text.fit({.size = 40, .width = full.x / 2}, 10, {full.x / 2, 100});
  CHECK(wrapped > 30);
  CHECK(text.measure({.size = wrapped, .width = full.x / 2}).x <= full.x / 2 + 1);

  const Text word("STAHLKISTE", {});  // layOut() breaks a word that is a bit too long; fit() makes it smaller instead
  const float line = word.measure({.size = 40}).x - 0.3f;
  CHECK(word.layOut({.size = 40, .width = line}).lines.size() == 2);
  const float smaller = word.fit({.size = 40, .width = line}, 10, {line, 100});
  CHECK(word.layOut({.size = smaller, .width = line}).lines.size() == 1);
}

TEST_CASE("a text that has more lines than it may ends with dots, where its reader arrives last") {
  // Like the helper for line breaks, but without bars, and it also checks that no glyph goes
  // beyond the width.
  const auto seen = [](const char* text, float width, size_t lines) {
    const auto layout = Text(text, {}).layOut({.size = 20, .width = width, .lines = lines});
    // Dots are recognised by their place in the glyph sheet, which is the same for every size.
    const Glyph dots = Text("…", {}).layOut({}).glyphs[0].glyph;
    const std::u32string letters = characters(text);
    std::string result;
    for (auto& glyph : layout.glyphs) {
      const bool isDots = glyph.glyph.place == dots.place;
      CHECK(glyph.pen.x + glyph.glyph.box.max.x * glyph.size <= width + 2);
      // The dots are tested first, so that their character number isn't used as an index into
      // letters.
      if (isDots || letters[size_t(glyph.character)] != ' ')
        result += isDots ? "…" : utf8({&letters[size_t(glyph.character)], 1});
    }
    return result;
  };
  CHECK(seen("one two three", 90, 2) == "onetwothree");
  CHECK(seen("one two three four", 90, 2) == "onetwothreef…");
  CHECK(seen("one incomprehensible", 90, 1) == "oneinc…");  // the dots may follow a part of a word
  // The first line has room left, yet it gets the dots, because the text goes on after the line
  // break.
  CHECK(seen("one\ntwo", 90, 1) == "one…");
  CHECK(seen("勝利をつかめ。", 90, 1) == "勝利を…");
  // Glyphs run from left to right, and a reader of Hebrew arrives at the left end last, so the
  // dots come first.
  CHECK(seen("שלום שלום", 60, 1).starts_with("…"));
  CHECK(seen("﷽﷽", 100, 1) == "…");  // one of them is longer than the line
}

TEST_CASE("marks don't pile up into the rows above, and no word loses one of its own") {
  struct Row {
    std::string word;
    size_t glyphs;
  };
  // The first word piles one mark on its letter many times, and 3 glyphs are left. The others must
  // keep what they need; their counts are of glyphs, not characters: the Hindi word has six
  // characters but 5 glyphs, as the font joins some.
  for (auto& row :
       {Row{"ก็็็็็็็็็็็", 3}, Row{"ที่", 3}, Row{"ปู่", 3}, Row{"لِلّٰهِ", 6}, Row{"שָׁלוֹם", 7}, Row{"كًا", 3}, Row{"हिन्दी", 5}}) {
    CAPTURE(row.word);
    CHECK(Text(row.word, {}).layOut({}).glyphs.size() == row.glyphs);
  }
}

TEST_CASE("texts from right to left keep their numbers and begin at the right") {
  // Characters are numbered in the order of reading: the word is 0 to 3, the blank 4 and the
  // digits 5 and 6.
  Text text("שלום 12", {});
  auto layout = text.layOut({.size = 20, .width = 300});
  REQUIRE(layout.glyphs.size() == 7);
  auto x = [&](int character) {
    for (auto& glyph : layout.glyphs)
      if (glyph.character == character) return glyph.pen.x;
    return -1.0f;
  };
  CHECK(x(0) > x(3));
  CHECK(x(3) > x(5));
  CHECK(x(5) < x(6));  // digits still run from left to right: 1, then 2
  CHECK(layout.lines[0].right == doctest::Approx(300));
}

TEST_CASE("a mark that turns a line round ends with it") {
  constexpr const char* TURNED = "\u202E";  // as somebody may write it in a chat
  // Character 0 is the mark itself, so a and b are 2 and 3 in the first line, where they run
  // backwards, and 5 and 6 in the second, where they run forwards again.
  const auto layout = Text(std::string(TURNED) + "שab\nab", {}).layOut({.size = 20, .width = 300});
  const auto x = [&](int character) {
    const auto found = std::ranges::find(layout.glyphs, character, &Text::Placed::character);
    REQUIRE(found != layout.glyphs.end());
    return found->pen.x;
  };
  CHECK(x(2) > x(3));
  CHECK(x(5) < x(6));
}

TEST_CASE("capitals of other alphabets") {
  // The number of letters may change, as ß becomes SS, and signs without a capital stay as they
  // are.
  for (auto [small, large] : {std::pair{"straße", "STRASSE"},
                              {"żółć", "ŻÓŁĆ"},
                              {"prețuri și", "PREȚURI ȘI"},
                              {"ısı", "ISI"},
                              {"việt ơ", "VIỆT Ơ"},
                              {"ɓera", "ƁERA"},
                              {"победа ё", "ПОБЕДА Ё"},
                              {"νίκης", "ΝΊΚΗΣ"},
                              {"÷ĸ", "÷ĸ"}}) {
    CAPTURE(small);
    auto raised = Text(small, {.isUpperCase = true}).layOut({}), written = Text(large, {}).layOut({});
    // Stops here if the counts differ, as the loop uses one index for both.
    REQUIRE(raised.glyphs.size() == written.glyphs.size());
    for (size_t i = 0; i < raised.glyphs.size(); i++)
      CHECK(raised.glyphs[i].glyph.place == written.glyphs[i].glyph.place);
  }
}
