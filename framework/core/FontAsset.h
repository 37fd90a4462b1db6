#pragma once
// A font of the program: the characters that were added to it from a font file, and the fonts that are asked for those
// it lacks.

#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

namespace Corvane::Core {

class FontAsset {
 public:
  FontAsset(std::string name, std::string sourceFontFile) : name(std::move(name)), sourceFontFile(std::move(sourceFontFile)) {}
  // The font file of that name in the program's content or among the device's fonts; none, if there is no such file.
  static std::shared_ptr<FontAsset> load(const std::string& fontFile);

  bool HasCharacter(char32_t character) const;  // here or in a fall-back; fall-backs of fall-backs don't count
  // What neither this font nor its fall-backs have.
  std::u32string GetMissingChars(std::u32string_view characters) const;
  void AddCharacters(std::u32string_view characters) { m_Characters.insert(characters.begin(), characters.end()); }
  bool isIn(char32_t character) const { return m_Characters.contains(character); }

  std::string name, sourceFontFile;  // the file may be empty
  std::vector<std::shared_ptr<FontAsset>> fallbacks;

 private:
  std::unordered_set<char32_t> m_Characters;
};

// What a font file lacks: everything, if it can't be read.
std::u32string missingInFile(const std::string& fontFile, std::u32string_view characters);

// The font files that come with the device.
std::vector<std::string> deviceFonts();

}  // namespace Corvane::Core
