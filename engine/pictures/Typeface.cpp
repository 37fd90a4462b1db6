/*
 * Finds and opens font files, draws their characters as distance images into one shared sheet, and
 * picks a file for each character of a typeface. FontFile::glyph() draws a character when it is
 * first asked for and remembers its place; GlyphSheet::bind() later sends the changed rows to the
 * graphics card. When the sheet is full it is emptied and its version goes up, which makes all
 * remembered places worthless, so whoever adds to it must compare versions. Typefaces share their
 * open font files by name.
 */
#include "engine/pictures/Typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>

#include <filesystem>
#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Tree.h"
#include "engine/pictures/DistanceImage.h"
#include "engine/pictures/OnlyOne.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

FT_Library library() {
  static FT_Library library = [] {
    FT_Library made;
    if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType doesn't start");
    return made;
  }();
  return library;
}

// Fonts come with the program's content or with the system's packages.
std::string pathOf(const std::string& file) {
  if (file.starts_with('/')) return file;
  // Splits the name at its last dot into name and ending, so it must have one.
  if (auto own = Content::find(file.substr(0, file.rfind('.')), file.substr(file.rfind('.')))) return *own;
  // The folders are searched once, when first needed, so a font installed later isn't found until
  // the next start. Of several files with the same name, the first one found counts.
  static const std::map<std::string, std::string> installed = [] {
    std::map<std::string, std::string> found;
    std::error_code error;
    for (auto it = fs::recursive_directory_iterator("/usr/share/fonts", error);
         !error && it != fs::recursive_directory_iterator(); it.increment(error))
      found.emplace(it->path().filename().string(), it->path().string());
    return found;
  }();
  auto known = installed.find(file);
  if (known == installed.end()) throw std::runtime_error("there is no font file " + file);
  return known->second;
}

// ---- The sheet: characters in rows, each row as high as its highest character.

struct Sheet {
  std::vector<uint8_t> pixels = std::vector<uint8_t>(size_t(GlyphSheet::SIZE) * GlyphSheet::SIZE);
  // The next character goes to x, y. The version counts how often the sheet was emptied.
  int x = 0, y = 0, rowHeight = 0, version = 0;
  int count = 0;  // of all characters ever added
};
Sheet& sheet() {
  static Sheet instance;
  return instance;
}

struct SheetTexture : Component {  // the copy of the sheet on the graphics card
  std::unique_ptr<Texture> texture;
  // The state of the sheet when it was last copied; row is where its lowest row of characters
  // began.
  int count = 0, version = 0, row = 0;
};
COMPONENT(SheetTexture)

std::map<std::string, std::unique_ptr<FontFile>>& fontFiles() {
  static std::map<std::string, std::unique_ptr<FontFile>> files;
  return files;
}

// Opens each file once and never removes it, so the pointers stay good and typefaces with the same
// file share its drawn characters.
FontFile* fontFile(const std::string& name) {
  auto& known = fontFiles()[name];
  if (!known) known = std::make_unique<FontFile>(pathOf(name));
  return known.get();
}

// Each line names a typeface and lists its font files in order of preference; a word with a key
// sets something for the file before it. The try is inside the loop, so a mistake costs one word
// and not the whole list.
std::map<std::string, std::vector<FontFile*>, std::less<>> readTypefaces() {
  std::map<std::string, std::vector<FontFile*>, std::less<>> faces;
  std::string file = Content::find("Typefaces", ".fonts").value_or("");
  auto mistake = [&](int line, const std::string& what) { logError(file + ":" + std::to_string(line) + ": " + what); };
  for (const TreeNode& line : parseTree(Content::read(file).value_or(""), mistake))
    for (const TreeNode::Word& word : line.words) try {
        auto& files = faces[line.name];
        if (word.key.empty()) files.push_back(fontFile(word.value.text));
        else if (files.empty()) throw std::runtime_error("a font file comes before " + word.key);
        else if (word.key == "bolder") read(word.value, files.back()->weight);
        else if (word.key == "detail") files.back()->setDetail(int(readInteger(word.value, 16, 200)));
        else throw std::runtime_error("a font file has no setting '" + word.key + "'");
      } catch (const std::runtime_error& e) {
        mistake(word.line, e.what());
      }
  return faces;
}

}  // namespace

// Gives the place as fractions of the sheet, from 0 to 1. An empty area may mean that the sheet
// was full: the image is then not in it, and the caller must add it again.
Area GlyphSheet::add(const DistanceImage& image) {
  Sheet& s = sheet();
  auto [width, height] = std::pair(image.width, image.height);
  if (s.x + width > SIZE) {
    s.x = 0;
    // One point stays free between rows, as between neighbours, so that smooth filtering doesn't
    // mix in a piece of another character.
    s.y += s.rowHeight + 1;
    s.rowHeight = 0;
  }
  if (s.y + height > SIZE) {  // full: the sheet is emptied, and all characters that are still shown will be added again
    int version = s.version + 1, count = s.count;
    s = {};
    // Both numbers outlive the emptying, or bind() could take the new sheet for the one it has
    // already copied.
    s.version = version;
    s.count = count;
    return {};
  }
  for (int row = 0; row < height; row++)
    std::copy_n(&image.pixels[size_t(row) * size_t(width)], width, &s.pixels[size_t(s.y + row) * SIZE + size_t(s.x)]);
  Area place{Vector2{float(s.x), float(s.y)} / SIZE, Vector2{float(s.x + width), float(s.y + height)} / SIZE};
  s.x += width + 1;
  s.count++;
  s.rowHeight = std::max(s.rowHeight, height);
  return place;
}

int GlyphSheet::version() { return sheet().version; }

// Only the rows that have changed go to the graphics card.
void GlyphSheet::bind(int unit) {
  const Sheet& s = sheet();
  SheetTexture& shown = onlyOne<SheetTexture>();
  if (!shown.texture) shown.texture = std::make_unique<Texture>(SIZE, SIZE, Texture::Format::Mask);
  // After a lost context or an emptied sheet nothing on the card can be used, so copying starts at
  // row 0.
  bool isKnown = shown.texture->isOnCard() && shown.version == s.version;
  if (!isKnown || shown.count != s.count) {
    // Starts at the row that was being filled at the last copy, as characters may have been added
    // beside the old ones. Rows above it are complete and don't change.
    int first = isKnown ? shown.row : 0, end = std::min(SIZE, s.y + s.rowHeight + 1);
    shown.texture->changeRows(first, end - first, &s.pixels[size_t(first) * SIZE]);
    shown.count = s.count;
    shown.version = s.version;
    shown.row = s.y;
  }
  shown.texture->bind(unit);
}

// The file is opened twice: FreeType gives the outlines, HarfBuzz the arrangement of the glyphs.
FontFile::FontFile(const std::string& file) {
  if (FT_New_Face(library(), file.c_str(), 0, &m_Face)) throw std::runtime_error(file + " is no font");
  setDetail(52);
  m_Ascent = float(m_Face->ascender) / float(m_Face->units_per_EM);
  // The font counts downwards as negative, so the sign is turned: with 1000 units, a descender of
  // -200 becomes 0.2 of the font size.
  m_Descent = -float(m_Face->descender) / float(m_Face->units_per_EM);
  hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
  hb_face_t* face = hb_face_create(blob, 0);
  m_Shaper = hb_font_create(face);
  hb_font_set_scale(m_Shaper, 1 << 16, 1 << 16);  // m_Shaper gives lengths in units of 1/65536 of the font size
  // HarfBuzz counts references, and m_Shaper holds its own, so these two can go.
  hb_face_destroy(face);
  hb_blob_destroy(blob);
}

// Affects only characters drawn from now on; those already drawn keep the detail stored with them.
void FontFile::setDetail(int pixels) {
  m_Detail = pixels;
  FT_Set_Pixel_Sizes(m_Face, 0, FT_UInt(pixels));
}

FontFile::~FontFile() {
  hb_font_destroy(m_Shaper);
  FT_Done_Face(m_Face);
}

// Number 0 is the glyph for missing characters.
bool FontFile::has(char32_t character) const { return FT_Get_Char_Index(m_Face, character) != 0; }

unsigned FontFile::named(const std::string& glyph) const { return FT_Get_Name_Index(m_Face, glyph.c_str()); }

std::vector<std::string> FontFile::glyphNames() const {
  std::vector<std::string> names;
  char name[100];
  // Begins at 1 to leave out the glyph for missing characters. Glyphs without a name are skipped.
  for (FT_UInt i = 1; i < FT_UInt(m_Face->num_glyphs); i++)
    if (!FT_Get_Glyph_Name(m_Face, i, name, sizeof name)) names.push_back(name);
  return names;
}

// The place in the result holds only until the sheet is emptied, which drawing a new character of
// any font may cause.
const Glyph& FontFile::glyph(unsigned number) {
  auto known = m_Glyphs.find(number);
  if (known != m_Glyphs.end()) return known->second;
  int version = GlyphSheet::version();
  Glyph drawn = draw(number);
  if (GlyphSheet::version() != version) {
    // The places remembered by all fonts point into the emptied sheet, not just those of this one.
    // The character itself found no room either, so it is drawn once more.
    for (auto& [name, file] : fontFiles()) file->m_Glyphs.clear();
    drawn = draw(number);
  }
  return m_Glyphs[number] = drawn;
}

Glyph FontFile::draw(unsigned number) {
  // Hinting would fit the outline to one pixel size, but the image is used for all sizes.
  if (FT_Load_Glyph(m_Face, number, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return {};
  DistanceImage image(m_Face->glyph->outline, GlyphSheet::SPREAD);
  // A blank has no outline. Its empty glyph is remembered too.
  if (image.width == 0) return {};
  Area place = GlyphSheet::add(image);
  Vector2 lower{float(image.left), float(image.bottom)}, size{float(image.width), float(image.height)};
  auto detail = float(m_Detail);
  // The box is in units of the font size: 26 pixels at a detail of 52 are 0.5.
  return {{lower / detail, (lower + size) / detail}, place, detail};
}

const Typeface& Typeface::named(std::string_view name) {
  static const auto files = readTypefaces();
  static std::map<std::string, Typeface, std::less<>> faces;
  auto known = faces.find(name);
  if (known != faces.end()) return known->second;
  auto own = files.find(name);
  if (own == files.end()) {
    if (files.empty()) throw std::runtime_error("there are no typefaces: Typefaces.fonts is missing in content/");
    logWarning("there is no typeface " + std::string(name));
    // An unknown name gets the files of body or, without that, of the first typeface in the
    // alphabet. The result is stored under the unknown name, so the warning comes once.
    own = files.find("body") == files.end() ? files.begin() : files.find("body");
  }
  Typeface& face = faces[std::string(name)];
  face.m_Files = own->second;
  // These files come last, so they serve only characters that the typeface's own files lack.
  if (auto any = files.find("any"); any != files.end())
    face.m_Files.insert(face.m_Files.end(), any->second.begin(), any->second.end());
  return face;
}

// Shared by all typefaces, and asked after their own files.
static std::vector<FontFile*> s_Fallbacks;

void Typeface::addFallback(const std::string& file) {
  FontFile* added = fontFile(file);
  if (std::find(s_Fallbacks.begin(), s_Fallbacks.end(), added) == s_Fallbacks.end()) s_Fallbacks.push_back(added);
}

// Only takes the file off the list; it stays open, and adding it again is cheap.
void Typeface::removeFallback(const std::string& file) { std::erase(s_Fallbacks, fontFile(file)); }

FontFile& Typeface::fileFor(char32_t character) const {
  for (const auto* files : {&m_Files, &std::as_const(s_Fallbacks)})
    for (FontFile* file : *files)
      if (file->has(character)) return *file;
  // No file has the character, so the first one shows its sign for missing characters. A typeface
  // therefore needs at least one file.
  return *m_Files[0];
}

}  // namespace engine
