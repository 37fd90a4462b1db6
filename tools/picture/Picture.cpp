/*
 * Draws with cairo into an image in memory, which save() writes out as PNG. The constructor sets a
 * matrix that turns units into pixels, so shapes, line widths and font sizes are all given in
 * units. Each shape lays a path and then fills or strokes it, which also empties the path for the
 * next one. text() and note() change the matrix for themselves and put it back.
 */
#include "tools/picture/Picture.h"

#include <cairo.h>

#include <cmath>

struct Picture::Surface {
  cairo_surface_t* image;
  cairo_t* pen;
  // `left` and `noteY` are pixels from the top left corner: where the text column begins and where
  // its next line stands.
  double scale, left, noteY = 24;
  ~Surface() {
    cairo_destroy(pen);
    cairo_surface_destroy(image);
  }
  void use(Colour c) { cairo_set_source_rgba(pen, c.r, c.g, c.b, c.a); }
  void stroke(Colour c, double width) {
    use(c);
    cairo_set_line_width(pen, width);
    cairo_stroke(pen);
  }
  void trace(const std::vector<Point>& points) {
    // With an empty path the first call only sets the starting point, so no cairo_move_to is
    // needed.
    for (Point p : points) cairo_line_to(pen, p.x, p.y);
  }
};

Picture::Picture(Point low, Point high, double pixelsPerUnit, int margin, Colour ground) {
  double width = (high.x - low.x) * pixelsPerUnit, height = (high.y - low.y) * pixelsPerUnit;
  // From (0, 0) to (10, 5) with 20 pixels per unit and a margin of 200, the image has 400 x 100
  // pixels and the notes begin at x = 212.
  cairo_surface_t* image = cairo_image_surface_create(CAIRO_FORMAT_RGB24, int(width) + margin, int(height));
  m_Surface.reset(new Surface{image, cairo_create(image), pixelsPerUnit, width + 12});
  m_Surface->use(ground);
  cairo_paint(m_Surface->pen);
  cairo_set_line_join(m_Surface->pen, CAIRO_LINE_JOIN_ROUND);
  cairo_set_line_cap(m_Surface->pen, CAIRO_LINE_CAP_ROUND);
  cairo_select_font_face(m_Surface->pen, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
  cairo_scale(m_Surface->pen, pixelsPerUnit, -pixelsPerUnit);
  // Works on a point before the scaling above does: x becomes (x - low.x) * pixelsPerUnit, and
  // high.y becomes the top row, 0. In the other order it would shift by pixels instead of units.
  cairo_translate(m_Surface->pen, -low.x, -high.y);
}

// These two stand here because unique_ptr can delete a Surface only where its definition is known.
Picture::Picture(Picture&&) noexcept = default;
Picture::~Picture() = default;

void Picture::fill(const std::vector<Point>& polygon, Colour colour) {
  m_Surface->trace(polygon);
  m_Surface->use(colour);
  cairo_fill(m_Surface->pen);
}

void Picture::outline(const std::vector<Point>& polygon, Colour colour, double width, bool closed) {
  m_Surface->trace(polygon);
  if (closed) cairo_close_path(m_Surface->pen);
  m_Surface->stroke(colour, width);
}

void Picture::circle(Point centre, double radius, Colour colour) {
  cairo_arc(m_Surface->pen, centre.x, centre.y, radius, 0, 2 * M_PI);
  m_Surface->use(colour);
  cairo_fill(m_Surface->pen);
}

void Picture::ring(Point centre, double radius, Colour colour, double width) {
  arc(centre, radius, 0, 2 * M_PI, colour, width);
}

void Picture::arc(Point centre, double radius, double from, double to, Colour colour, double width) {
  cairo_new_sub_path(m_Surface->pen);
  cairo_arc(m_Surface->pen, centre.x, centre.y, radius, from, to);
  m_Surface->stroke(colour, width);
}

void Picture::box(Point centre, Point halfSize, double rotation, Colour colour) {
  // Turned by a quarter, the corner (2, 1) becomes (-1, 2).
  double c = std::cos(rotation), s = std::sin(rotation);
  std::vector<Point> corners;
  for (Point p : {Point{-halfSize.x, -halfSize.y},
                  {halfSize.x, -halfSize.y},
                  {halfSize.x, halfSize.y},
                  {-halfSize.x, halfSize.y}})
    corners.push_back({centre.x + p.x * c - p.y * s, centre.y + p.x * s + p.y * c});
  fill(corners, colour);
}

void Picture::text(Point at, std::string_view text, double size, Colour colour, bool centred) {
  cairo_t* pen = m_Surface->pen;
  // cairo reads up to a zero, which a string_view needn't have.
  std::string terminated(text);
  cairo_save(pen);
  cairo_translate(pen, at.x, at.y);
  // Turns y back down for the letters, which would otherwise stand on their heads.
  cairo_scale(pen, 1, -1);
  cairo_set_font_size(pen, size);
  cairo_text_extents_t extents;
  cairo_text_extents(pen, terminated.c_str(), &extents);
  // The bearing is the way from the starting point to the ink. With a width of 10 and a bearing of
  // 1 the text starts at -6, and its ink reaches from -5 to 5.
  cairo_move_to(pen, centred ? -extents.width / 2 - extents.x_bearing : 0,
                centred ? -extents.height / 2 - extents.y_bearing : 0);
  m_Surface->use(colour);
  cairo_show_text(pen, terminated.c_str());
  cairo_new_path(pen);  // or the next line would begin where the text ended
  cairo_restore(pen);
}

void Picture::note(std::string_view line, Colour colour) {
  cairo_t* pen = m_Surface->pen;
  cairo_save(pen);
  // Notes are placed in pixels, so they have the same size at every scale.
  cairo_identity_matrix(pen);
  cairo_set_font_size(pen, 13);
  cairo_move_to(pen, m_Surface->left, m_Surface->noteY);
  m_Surface->use(colour);
  cairo_show_text(pen, std::string(line).c_str());
  cairo_new_path(pen);
  cairo_restore(pen);
  // The image doesn't grow with the column; lines below its edge are not seen.
  m_Surface->noteY += 18;
}

bool Picture::save(const std::string& file) const {
  return cairo_surface_write_to_png(m_Surface->image, file.c_str()) == CAIRO_STATUS_SUCCESS;
}
