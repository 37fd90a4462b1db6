#pragma once
// Characters of the program's typefaces. content/.../Typefaces.fonts names them and the font files that each is made
// of: the first file that has a character draws it. Characters are kept as distances to their outline, so that one
// image serves every size, outline and glow.

#include <memory>
#include <string_view>
#include <vector>

#include "engine/pictures/Drawing.h"

struct hb_font_t;
struct FT_FaceRec_;

namespace engine {

struct DistanceImage;

struct Glyph {
  Area box;          // the character's rectangle as seen from the pen, as fractions of the font size
  Area place;        // in the image of all characters
  float detail = 1;  // the size at which it is drawn in that image, in pixels
  bool isEmpty() const { return box.isEmpty(); }
};

class FontFile {
 public:
  explicit FontFile(const std::string& file);  // throws std::runtime_error
  void setDetail(int pixels);                  // sets Glyph::detail for all glyphs; call it before glyph()
  ~FontFile();

  bool has(char32_t character) const;
  unsigned named(const std::string& glyph) const;  // the number of a glyph; 0: there is none
  std::vector<std::string> glyphNames() const;
  const Glyph& glyph(unsigned number);
  hb_font_t* shaper() const { return m_Shaper; }
  // How far characters reach above and below the line, as fractions of the font size.
  float ascent() const { return m_Ascent; }
  float descent() const { return m_Descent; }
  float weight = 0;  // added to its strokes, as a fraction of the font size, so that they match those of other files

 private:
  Glyph draw(unsigned number);
  FT_FaceRec_* m_Face = nullptr;
  hb_font_t* m_Shaper = nullptr;
  float m_Ascent = 0, m_Descent = 0;
  int m_Detail = 0;
  std::unordered_map<unsigned, Glyph> m_Glyphs;
};

class Typeface {
 public:
  static const Typeface& named(std::string_view name);  // `body`, if there is none of this name

  FontFile& fileFor(char32_t character) const;  // the first file, if none has it
  bool has(char32_t character) const { return fileFor(character).has(character); }

  // Adds a font file in which every typeface looks for characters that its own files lack: one for a language, or one
  // of the device.
  static void addFallback(const std::string& file);
  static void removeFallback(const std::string& file);
  FontFile& main() const { return *m_Files[0]; }

 private:
  std::vector<FontFile*> m_Files;
};

// The image of all characters that were needed until now.
class GlyphSheet {
 public:
  // In pixels. SIZE: the width and height of the image. SPREAD: the largest distance to a character's outline that the
  // image stores.
  static constexpr int SIZE = 2048, SPREAD = 6;
  static void bind(int unit);
  static int version();  // changes when all characters have moved to other places

 private:
  friend class FontFile;
  static Area add(const DistanceImage& image);
};

}  // namespace engine
