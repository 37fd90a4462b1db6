/*
 * Reads a text with its tags and shapes it into the glyphs and clusters of a Text. read() first
 * collects the characters, each with a style, a font file or a sprite; then findLevels() gives
 * them their writing direction, and last, shape() hands runs of equal characters to HarfBuzz.
 * endCluster() closes each cluster and decides whether a line may end after it. Styles are
 * referred to by index, as their list grows while the text is read. Clusters are stored in reading
 * order; Text puts them in visual order line by line.
 */
#include "engine/pictures/TextReader.h"

#include <fribidi.h>
#include <hb.h>

#include "engine/core/Utf8.h"
#include "engine/core/Value.h"
#include "engine/pictures/Sprite.h"

namespace engine {
namespace {
char32_t capital(char32_t c) {
  const bool isGeorgian = c >= 0x10d0 && c <= 0x10ff;  // many fonts lack its capitals
  return isGeorgian ? c : upperCase(c);
}

// Chinese, Japanese, Korean and Thai: a line may end after each of their characters.
bool breaksAnywhere(char32_t c) {
  return (c >= 0x3040 && c <= 0x30ff) || (c >= 0x3400 && c <= 0x9fff) || (c >= 0xac00 && c <= 0xd7a3) ||
         (c >= 0xe00 && c <= 0xe7f) || (c >= 0x20000 && c <= 0x3ffff);
}
bool staysWithFormer(char32_t c) {  // closing marks don't begin a line
  static constexpr std::u32string_view MARKS = U"、。，．！？）」』】〉》ー…,.!?)]}%:;»›”’";
  return MARKS.find(c) != MARKS.npos || (c >= 0xe31 && c <= 0xe4e && c != 0xe32 && c != 0xe33);
}
bool isBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000 || c == 0x200b; }
bool endsWord(char32_t c) { return isBlank(c) || c == '\n' || staysWithFormer(c); }

constexpr char32_t SPRITE = 0xfffc;  // stands for a sprite among characters
// A number stays with the sign beside it: "<icon=Gold> 800", "8,99 €", "50 %".
bool isInNumber(char32_t c) { return (c >= '0' && c <= '9') || c == '+' || c == '-' || c == 0x2212 || c == 0xd7; }
bool isSignOfNumber(char32_t c) { return c == SPRITE || c == '%' || c == '$' || (c >= 0x20a0 && c <= 0x20cf); }
bool areOneAmount(char32_t before, char32_t after) {
  return (isSignOfNumber(before) && isInNumber(after)) || (isInNumber(before) && isSignOfNumber(after));
}

// Joiners and marks, which take the font file of the character before them.
bool isNeutral(char32_t c) { return c == 0x200d || c == 0xfe0f || (c >= 0x300 && c <= 0x36f); }
}  // namespace

void TextReader::read(std::string_view text) {
  m_Text.m_Face = &Typeface::named(m_Look.typeface);
  // Style 0 is the base, which applies outside of all tags.
  m_Text.m_Styles.push_back({});
  m_Text.m_Styles[0].isUpperCase = m_Look.isUpperCase;
  std::u32string all = shownCharacters(text);
  for (std::u32string_view rest = all; !rest.empty();) {
    // A refused tag leaves `rest` as it was, so its "<" is added as a plain character and the
    // others follow.
    if (rest[0] == '<' && m_Look.hasTags && readTag(rest)) continue;
    // Drops the first half of a "\r\n", so that it counts as one line end.
    if (rest[0] != '\r') addCharacter(rest[0]);
    rest.remove_prefix(1);
  }
  m_Text.m_CharacterCount = int(m_Characters.size());
  findLevels();
  for (size_t first = 0, end; first < m_Characters.size(); first = end) {
    const Character& c = m_Characters[first];
    for (end = first + 1; end < m_Characters.size(); end++) {
      const Character& next = m_Characters[end];
      // A run must have one font file, style and direction, since it is shaped in one call.
      // Sprites and newlines form runs of their own, on which shape() relies.
      if (next.file != c.file || next.style != c.style || next.level != c.level || next.sprite || c.sprite ||
          next.code == '\n' || c.code == '\n')
        break;
    }
    shape(first, end);
  }
}

void TextReader::addCharacter(char32_t code) {
  if (m_Text.m_Styles[m_Open.back()].isUpperCase) {
    // The German ß becomes two letters: the first S is added by this call, the second takes the
    // place of the ß. The character count grows by one.
    if (code == 0xdf) addCharacter('S');
    code = code == 0xdf ? 'S' : capital(code);
  }
  // Emoji and similar symbols are drawn as a sprite if there is one named by the very character;
  // otherwise they go on as letters of a font.
  if (code >= 0x2600 && (code < 0x2800 || code >= 0x1f300) && addSprite(utf8({&code, 1}))) return;
  Character character{code, m_Open.back()};
  // Keeps a mark in the same run as its letter, without which the two couldn't be joined, and
  // keeps blanks from splitting a run. After a sprite there is no font file to take over, so the
  // character looks for its own.
  bool joins = !m_Characters.empty() && !m_Characters.back().sprite && (isNeutral(code) || isBlank(code));
  character.file = joins ? m_Characters.back().file : &m_Text.m_Face->fileFor(code);
  m_Characters.push_back(character);
}

bool TextReader::addSprite(const std::string& name) {
  const Sprite* sprite = Sprite::find(name);
  if (sprite) m_Characters.push_back({SPRITE, m_Open.back(), nullptr, sprite});
  return sprite;
}

bool TextReader::readTag(std::u32string_view& rest) {
  size_t end = rest.find('>');
  // Limits how far a tag may reach, so a lone "<" isn't paired with a ">" much later in the text.
  if (end == rest.npos || end > 60) return false;
  std::string tag;
  for (char32_t c : rest.substr(1, end - 1)) tag += c < 128 ? char(c) : '?';
  size_t equals = std::min(tag.find('='), tag.size());
  // "size=130%" becomes "size" and "130%"; without an equals sign the value is empty.
  std::string name = tag.substr(0, equals), value = tag.substr(std::min(equals + 1, tag.size()));
  if (name.starts_with('/')) {
    // Searches from the back and so finds the innermost open tag of that name. A closing tag
    // without an opening one is shown as text.
    auto open = std::find(m_OpenTags.rbegin(), m_OpenTags.rend(), name.substr(1));
    if (open == m_OpenTags.rend()) return false;
    size_t at = size_t(m_OpenTags.rend() - open) - 1;
    m_OpenTags.erase(m_OpenTags.begin() + long(at));
    // m_Open has one entry more than m_OpenTags, the base style at its front. With the tags b and
    // i open, closing i gives `at` 1 and removes entry 2.
    m_Open.erase(m_Open.begin() + long(at) + 1);
    rest.remove_prefix(end + 1);
    return true;
  }
  // Starts from the style around it, so nested tags add up.
  Text::Style style = m_Text.m_Styles[m_Open.back()];
  if (name == "b") style.isBold = true;
  else if (name == "i") style.isItalic = true;
  else if (name == "uppercase") style.isUpperCase = true;
  else if (name == "nobr") style.isUnbroken = true;
  else if (name == "link") {
    style.link = int(m_Text.m_Links.size());
    m_Text.m_Links.push_back(value);
  } else if (name == "size") {
    float size = std::strtof(value.c_str(), nullptr);
    // strtof() gives 0 for what is no number, so "<size=big>" is shown as text.
    if (size <= 0) return false;
    if (value.ends_with('%')) {
      // Replaces the scale and doesn't multiply it: 130% inside of 130% is still 1.3. The absolute
      // size must be cleared, as it would win over the scale.
      style.scale = size / 100;
      style.size = 0;
    } else style.size = size;
  } else if (name == "color") {
    try {
      // The namespace is needed because the member function read() hides the free one.
      engine::read(Value{Value::Kind::Word, value, {}, {}}, style.color);
    } catch (const std::exception&) {
      return false;
    }
    style.hasColor = true;
  } else if (name == "icon") {
    // An icon is complete in itself: it opens no style and waits for no closing tag.
    if (!addSprite(value)) return false;
    rest.remove_prefix(end + 1);
    return true;
  } else {
    return false;
  }
  // The index is taken before the style is added, so it is that of the new one.
  m_Open.push_back(uint16_t(m_Text.m_Styles.size()));
  m_Text.m_Styles.push_back(style);
  m_OpenTags.push_back(name);
  rest.remove_prefix(end + 1);
  return true;
}

// The direction of the first letter outside of isolated parts. The library's own function looks into these, too.
static FriBidiParType directionOf(const std::vector<FriBidiCharType>& types) {
  int isolated = 0;
  for (const FriBidiCharType type : types) {
    // An end mark without a beginning is ignored, so the count can't fall below 0.
    if (type == FRIBIDI_TYPE_PDI) isolated = std::max(isolated - 1, 0);
    else if (FRIBIDI_IS_ISOLATE(type)) isolated++;
    else if (isolated == 0 && FRIBIDI_IS_LETTER(type)) return FRIBIDI_IS_RTL(type) ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  }
  return FRIBIDI_PAR_ON;
}

void TextReader::findLevels() {
  bool hasRightToLeft = std::ranges::any_of(m_Characters, isRightToLeft, &Character::code);
  // Most of the work is spared for texts without right-to-left characters; all levels stay 0.
  if (!hasRightToLeft) return;
  std::vector<FriBidiChar> codes;
  // In Unicode's rules a newline ends a paragraph, while the line separator 0x2028 counts as a
  // blank. The loop below looks for it to find the lines.
  for (const Character& c : m_Characters) codes.push_back(c.code == '\n' ? 0x2028 : c.code);
  const auto count = FriBidiStrIndex(codes.size());
  std::vector<FriBidiCharType> types(codes.size());
  std::vector<FriBidiBracketType> brackets(codes.size());
  std::vector<FriBidiLevel> levels(codes.size());
  fribidi_get_bidi_types(codes.data(), count, types.data());
  fribidi_get_bracket_types(codes.data(), count, types.data(), brackets.data());
  FriBidiParType direction = directionOf(types);
  // The direction is that of the whole text, not of each line, so a line that begins with a
  // foreign word keeps its side.
  m_Text.m_IsRightToLeft = FRIBIDI_IS_RTL(direction);
  // Line by line: a mark that turns the direction ends with its line.
  for (size_t first = 0, end = 0; first < codes.size(); first = end) {
    while (end < codes.size() && codes[end++] != 0x2028) continue;
    // If this fails, the levels aren't copied to the characters, and the text is shaped from left
    // to right.
    if (!fribidi_get_par_embedding_levels_ex(types.data() + first, brackets.data() + first,
                                             FriBidiStrIndex(end - first), &direction, levels.data() + first))
      return;
  }
  for (size_t i = 0; i < codes.size(); i++) m_Characters[i].level = uint8_t(levels[i]);
}

void TextReader::shape(size_t first, size_t end) {
  // How far a mark may stand above or below its letter, as a fraction of the font size. The marks of real words keep
  // within half of that; a pile of ten would strike through the rows above.
  constexpr float FARTHEST_MARK = 0.6f;
  const Character& c = m_Characters[first];
  bool isBackward = c.level % 2;
  if (c.sprite || c.code == '\n') {
    size_t glyph = m_Text.m_Glyphs.size();
    // A sprite takes 1.1 times the font size in width. A newline gets a cluster without glyphs,
    // which Text needs for ending the line.
    if (c.sprite) m_Text.m_Glyphs.push_back({nullptr, 0, 0, 0, 1.1f, c.sprite});
    return endCluster(glyph, first);
  }
  static hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_reset(buffer);
  // The index of the character serves as its cluster number. HarfBuzz hands it back with each
  // glyph, which leads from the glyph to its character.
  for (size_t i = first; i < end; i++) hb_buffer_add(buffer, m_Characters[i].code, unsigned(i));
  hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
  hb_buffer_guess_segment_properties(buffer);
  // Script and language are guessed from the characters, but the direction must follow the level:
  // digits in a Hebrew text have an even level and run from left to right.
  hb_buffer_set_direction(buffer, isBackward ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_shape(c.file->shaper(), buffer, nullptr, 0);
  unsigned count;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);

  // Adds the glyphs from `from` up to `to`, which belong to one cluster.
  auto add = [&](unsigned from, unsigned to) {
    size_t glyph = m_Text.m_Glyphs.size();
    for (unsigned i = from; i < to; i++) {
      const float x = float(places[i].x_offset) / 65536, y = float(places[i].y_offset) / 65536;
      // A glyph that is left out adds no advance either.
      if (std::abs(y) > FARTHEST_MARK) continue;
      m_Text.m_Glyphs.push_back({c.file, infos[i].codepoint, x, y, float(places[i].x_advance) / 65536});
    }
    endCluster(glyph, infos[from].cluster);
  };
  // Clusters are added in reading order, but `infos` lists them from left to right.
  if (isBackward) {
    for (unsigned to = count, from; to > 0; to = from) {
      // If the cluster numbers are 4 4 3, character 3 is added first and then both glyphs of 4.
      // Within a cluster they keep their order from left to right, as Text places them so.
      for (from = to - 1; from > 0 && infos[from - 1].cluster == infos[to - 1].cluster;) from--;
      add(from, to);
    }
  } else {
    for (unsigned from = 0, to; from < count; from = to) {
      for (to = from + 1; to < count && infos[to].cluster == infos[from].cluster;) to++;
      add(from, to);
    }
  }
}

void TextReader::endCluster(size_t firstGlyph, size_t index) {
  const Character& c = m_Characters[index];
  Text::Cluster cluster{};
  cluster.first = uint32_t(firstGlyph);
  cluster.count = uint32_t(m_Text.m_Glyphs.size() - firstGlyph);
  for (size_t i = firstGlyph; i < m_Text.m_Glyphs.size(); i++) cluster.advance += m_Text.m_Glyphs[i].advance;
  // Without glyphs there is no spacing: a newline stays 0 wide.
  if (cluster.count) cluster.advance += m_Look.spacing;
  cluster.character = int(index);
  cluster.style = c.style;
  cluster.level = c.level;
  // A newline counts as blank, so it can't overflow a line or add to its visible width.
  cluster.isBlank = isBlank(c.code) || c.code == '\n';
  cluster.endsLine = c.code == '\n';
  // Places outside of the text read as blanks. For the first character, index - 1 wraps around to
  // a huge number and is caught by the same comparison.
  const auto at = [this](size_t place) { return place < m_Characters.size() ? m_Characters[place].code : U' '; };
  const char32_t former = at(index - 1), next = at(index + 1);
  // French has a blank between a word and such marks: « Prêt ? »
  const bool isBesideMark =
      (staysWithFormer(next) && endsWord(at(index + 2))) || (former == U'«' && at(index - 2) <= ' ');
  const bool isAfterDigit = former >= '0' && former <= '9';
  // "6 s" and "4 m", too, are one amount.
  const bool isBeforeUnit = isAfterDigit && next >= 'a' && next <= 'z' && endsWord(at(index + 2));
  // Outside of <nobr>, a line may end after a blank, a hyphen, an en dash, or beside a character
  // of a script that breaks anywhere. A plain blank loses this inside an amount such as "800 €" or
  // "6 s", and beside French marks. The hyphen of "10-20" doesn't break, as it follows a digit;
  // that of "well-known" does.
  cluster.mayBreakAfter = !m_Text.m_Styles[c.style].isUnbroken &&
                          !(c.code == ' ' && (areOneAmount(former, next) || isBesideMark || isBeforeUnit)) &&
                          (cluster.isBlank || (c.code == '-' && !isAfterDigit) || c.code == 0x2013 ||
                           ((breaksAnywhere(c.code) || breaksAnywhere(next)) && !staysWithFormer(next)));
  m_Text.m_Clusters.push_back(cluster);
}

}  // namespace engine
