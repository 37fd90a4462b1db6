#pragma once
#include "engine/pictures/Text.h"

namespace engine {

// Turns a text with tags into characters with styles, then into glyphs.
class TextReader {
 public:
  TextReader(Text& text, const Text::Look& look) : m_Text(text), m_Look(look) {}
  void read(std::string_view text);

 private:
  struct Character {
    char32_t code;
    uint16_t style;
    FontFile* file = nullptr;
    const Sprite* sprite = nullptr;  // in place of a character
    uint8_t level = 0;
  };
  bool readTag(std::u32string_view& rest);
  bool addSprite(const std::string& name);
  void addCharacter(char32_t code);
  void findLevels();
  void shape(size_t first, size_t end);
  void endCluster(size_t firstGlyph, size_t character);

  Text& m_Text;
  const Text::Look& m_Look;
  std::vector<Character> m_Characters;
  std::vector<uint16_t> m_Open{0};  // the styles of all open tags; the last one counts
  std::vector<std::string> m_OpenTags;
};

}  // namespace engine
