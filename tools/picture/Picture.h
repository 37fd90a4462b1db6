#pragma once
// Draws maps, matches and graphs into a PNG file, in the coordinates of what is drawn: y points up.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Colour {
  float r, g, b, a = 1;

  static constexpr Colour hex(unsigned rgb, float a = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, a};
  }
  constexpr Colour faded(float by) const { return {r, g, b, a * by}; }
};

class Picture {
 public:
  struct Point {
    double x, y;
  };

  // Shows the rectangle from `low` to `high`, `pixelsPerUnit` large, with room for a text column of `margin` pixels at
  // the right.
  Picture(Point low, Point high, double pixelsPerUnit, int margin = 0, Colour ground = Colour::hex(0x141821));
  Picture(Picture&&) noexcept;
  ~Picture();

  void fill(const std::vector<Point>& polygon, Colour colour);
  void outline(const std::vector<Point>& polygon, Colour colour, double width, bool closed = true);
  void line(Point from, Point to, Colour colour, double width) { outline({from, to}, colour, width, false); }
  void circle(Point centre, double radius, Colour colour);  // filled
  void ring(Point centre, double radius, Colour colour, double width);
  // A part of a ring, from the angle `from` to the angle `to`: radians, counter-clockwise from the right.
  void arc(Point centre, double radius, double from, double to, Colour colour, double width);
  void box(Point centre, Point halfSize, double rotation, Colour colour);  // radians, counter-clockwise
  void text(Point at, std::string_view text, double size, Colour colour, bool centred = true);  // size in units
  void note(std::string_view line, Colour colour = Colour::hex(0xe8ecf4));  // the next line of the text column

  bool save(const std::string& file) const;  // false when it can't be written

 private:
  struct Surface;
  std::unique_ptr<Surface> m_Surface;
};
