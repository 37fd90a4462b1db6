#pragma once
// Texts of any language, with tags. A text is read and shaped once; laying it out in another size or width is cheap, so
// that a label can try sizes until it fits.
//
//   <b> <i> <color=#RRGGBB> <size=130%> <size=40> <uppercase> <nobr> <link=name> until </b> and so on; <icon=coin>
//
// What is no known tag is shown as it was written.

#include <string>
#include <string_view>
#include <vector>

#include "engine/pictures/Typeface.h"
#include "tools/names/Enum.h"

namespace engine {

struct Sprite;

ENUM(TextSide, uint8_t, Left, Center, Right)  // where lines stand; in right-to-left languages, Left means Right

class Text {
 public:
  struct Look {
    std::string typeface = "body";
    bool isUpperCase = false, hasTags = true;
    float spacing = 0;  // between characters, as a fraction of the font size
    bool operator==(const Look&) const = default;
  };
  Text() = default;
  Text(std::string_view text, const Look& look);

  int characterCount() const { return m_CharacterCount; }  // without the tags

  struct Room {
    float size = 32;    // of the characters
    float width = 0;    // 0: lines only end where the text says so
    float leading = 1;  // distance of the lines, as a multiple of the usual one
    TextSide side = TextSide::Left;
    // The most lines, where a width is given: a longer text ends with "…". 0: any number.
    size_t lines = 0;
  };
  Vector2 measure(const Room& room) const;
  // The largest font size from `smallest` to room.size at which the text fits into `space`.
  float fit(Room room, float smallest, Vector2 space) const;

  struct Style {
    // scale: a multiple of the room's size. size: if above 0, it is used instead of the scaled size.
    float scale = 1, size = 0;
    bool hasColor = false, isBold = false, isItalic = false, isUpperCase = false, isUnbroken = false;
    Color color;
    int link = -1;
  };
  struct Placed {
    Glyph glyph;
    float weight;          // how much thicker its strokes are drawn (FontFile::weight)
    const Sprite* sprite;  // drawn in place of the glyph; null: the glyph is drawn
    Vector2 pen;           // from the upper left corner of the text's room
    float size;
    const Style* style;
    int character, line;
  };
  struct Line {
    float top, bottom, left, right;
  };
  struct Layout {
    std::vector<Placed> glyphs;
    std::vector<Line> lines;
    Vector2 size;
    bool isWhole = true;  // else it ends with dots
  };
  Layout layOut(const Room& room) const;
  const std::vector<std::string>& links() const { return m_Links; }

 private:
  friend class TextReader;
  struct Shaped {
    FontFile* file;
    unsigned number;
    float x, y, advance;  // as fractions of the font size
    const Sprite* sprite = nullptr;
  };
  // Glyphs that belong together: a letter and its marks, or a ligature.
  struct Cluster {
    uint32_t first, count;
    float advance;
    int character;
    uint16_t style;
    uint8_t level;  // odd: written from right to left
    bool isBlank, mayBreakAfter, endsLine;
  };
  struct Span {
    size_t first, end;     // indices of clusters
    float width;           // without blanks at the end
    float size;            // of its largest characters
    bool hasDots = false;  // the text goes on, but no more of it is seen
  };
  std::vector<Span> breakLines(const Room& room) const;
  std::vector<Span> breakEvenly(const Room& room) const;
  void endWithDots(Span& line, const Room& room) const;
  Shaped dots() const;
  float sizeOf(const Cluster& cluster, const Room& room) const;

  const Typeface* m_Face = nullptr;
  std::vector<Style> m_Styles;
  std::vector<std::string> m_Links;
  std::vector<Shaped> m_Glyphs;
  std::vector<Cluster> m_Clusters;
  int m_CharacterCount = 0;
  bool m_IsRightToLeft = false;
};

}  // namespace engine
