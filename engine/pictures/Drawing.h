#pragma once
// A Drawing holds 2D shapes, pictures and letters as pieces with four corners each. One shader draws all pieces, so
// that a page with hundreds of them takes a few draw calls (Painting.h). y points up.

#include "engine/core/Vector.h"
#include "engine/pictures/Texture.h"
#include "tools/names/Enum.h"

namespace engine {

struct Glyph;

struct Area {
  Vector2 min, max;
  Vector2 size() const { return max - min; }
  Vector2 middle() const { return (min + max) / 2; }
  bool isEmpty() const { return max.x <= min.x || max.y <= min.y; }
  bool contains(Vector2 p) const { return p.x >= min.x && p.y >= min.y && p.x <= max.x && p.y <= max.y; }
  Area operator&(const Area& o) const {
    return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y)}, {std::min(max.x, o.max.x), std::min(max.y, o.max.y)}};
  }
  bool operator==(const Area&) const = default;
};

// Where a flat thing lies on the sheet that it is drawn on.
struct Plane {
  Vector2 x{1, 0}, y{0, 1}, origin;
  Plane() = default;
  explicit Plane(const Matrix& m) : x(m.x.xy()), y(m.y.xy()), origin(m.origin.xy()) {}
  Vector2 point(Vector2 p) const { return x * p.x + y * p.y + origin; }
};

// The part of a drawing that is shown: what lies inside `area` and on the inner side of all `edges`.
struct Opening {
  struct Edge {
    Vector2 inward;
    float distance;  // of the edge from the origin, along `inward`
    float depth(Vector2 p) const { return dot(p, inward) - distance; }
    bool operator==(const Edge&) const = default;
  };
  Area area{{-1e9f, -1e9f}, {1e9f, 1e9f}};
  std::vector<Edge> edges;  // of areas that are turned or slanted

  Opening() = default;
  Opening(const Area& area) : area(area) {}
  Opening(const Plane& plane, const Area& area);
  bool isEmpty() const { return area.isEmpty(); }
  bool contains(Vector2 p) const;
  Opening operator&(const Opening& other) const;
  bool operator==(const Opening&) const = default;
};

ENUM(Pattern, uint8_t, None, Stripes, Dots, Honeycomb)

// A filled rectangle. Its settings also make a plate, a ring, a disc or a shadow of it.
struct Shape {
  enum Corner : uint8_t { TopLeft = 1, TopRight = 2, BottomRight = 4, BottomLeft = 8, All = 15 };
  Color top, bottom;  // the colour changes evenly from one to the other
  float radius = 0;   // of the corners named next
  uint8_t corners = All;
  bool isCut = false;  // these corners are straight instead of round
  float edge = 0;      // the width of a line along the inside
  Color edgeColor;
  float softness = 0;  // for a shadow or glow: how far it fades out, inwards and outwards
  float arc = 1;       // the part of a full turn that is shown, clockwise from the top
  Pattern pattern = Pattern::None;
  float lip = 0;    // height of a darker strip below the shape, as on a thick button; Drawing::picture() ignores it
  float glint = 0;  // how far a bright band has passed over it; at 0 and 1 it isn't seen
};

class Drawing {
 public:
  struct Vertex {
    Vector2 position, local, uv, half;
    float radius, edge, softness, arc;
    uint32_t color, edgeColor;
    uint8_t texture, corners, kind, pattern;
  };
  enum TextureSlot : uint8_t { NoTexture, Glyphs, OwnTexture };

  void clear();
  void shape(const Plane& plane, const Area& area, const Shape& look);
  // Draws a part of a texture, 0..1 from its lower left corner, shaped by the look, whose colours tint it.
  void picture(const Plane& plane, const Area& area, const std::shared_ptr<Texture>& texture, const Area& part,
               const Shape& look);

  struct Ink {
    Color top, bottom;
    float outline = 0;  // a fraction of the font size, like softness and weight
    Color outlineColor;
    float softness = 0, weight = 0, slant = 0;
  };
  // Draws a character whose pen stands at this place. Its colour changes evenly from lineTop to lineBottom.
  void glyph(const Plane& plane, Vector2 pen, const Glyph& glyph, float size, const Ink& ink, float lineTop,
             float lineBottom);

  Opening clip;                      // nothing is drawn outside
  float alpha = 1;                   // of all that is added
  bool isDull = false;               // grey and dark, like a button that can't be used
  std::vector<Vertex> vertices;      // four for each piece
  std::shared_ptr<Texture> texture;  // of its pictures; one drawing has one at most

 private:
  void add(const Vertex (&corners)[4]);
};

}  // namespace engine
