#include "engine/pictures/DistanceImage.h"

#include <ft2build.h>
#include FT_OUTLINE_H

#include "engine/core/Vector.h"

namespace engine {
namespace {
constexpr int STEPS = 6;  // straight pieces that stand for a curve; at this size nobody sees more

struct Piece {
  Vector2 from, to;
};
struct Pen {
  std::vector<Piece> pieces;
  Vector2 at;
  void line(Vector2 to) {
    if (!(to == at)) pieces.push_back({at, to});
    at = to;
  }
};
Vector2 pixels(const FT_Vector* v) { return {float(v->x) / 64, float(v->y) / 64}; }

std::vector<Piece> piecesOf(FT_Outline& outline) {
  FT_Outline_Funcs draw{};
  draw.move_to = [](const FT_Vector* to, void* pen) {
    static_cast<Pen*>(pen)->at = pixels(to);
    return 0;
  };
  draw.line_to = [](const FT_Vector* to, void* pen) {
    static_cast<Pen*>(pen)->line(pixels(to));
    return 0;
  };
  draw.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* pen) {
    Vector2 a = static_cast<Pen*>(pen)->at, b = pixels(control), c = pixels(to);
    for (int i = 1; i <= STEPS; i++) {
      float t = float(i) / STEPS;
      static_cast<Pen*>(pen)->line(mix(mix(a, b, t), mix(b, c, t), t));
    }
    return 0;
  };
  draw.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* pen) {
    Vector2 a = static_cast<Pen*>(pen)->at, b = pixels(first), c = pixels(second), d = pixels(to);
    for (int i = 1; i <= STEPS; i++) {
      float t = float(i) / STEPS;
      Vector2 middle = mix(b, c, t);
      static_cast<Pen*>(pen)->line(mix(mix(mix(a, b, t), middle, t), mix(middle, mix(c, d, t), t), t));
    }
    return 0;
  };
  Pen pen;
  FT_Outline_Decompose(&outline, &draw, &pen);
  return std::move(pen.pieces);
}
}  // namespace

DistanceImage::DistanceImage(FT_Outline_& outline, int reach) {
  FT_BBox box;
  FT_Outline_Get_CBox(&outline, &box);
  if (box.xMax <= box.xMin || box.yMax <= box.yMin) return;
  left = int(box.xMin >> 6) - reach;
  bottom = int(box.yMin >> 6) - reach;
  width = int((box.xMax + 63) >> 6) + reach - left;
  height = int((box.yMax + 63) >> 6) + reach - bottom;
  auto count = size_t(width) * size_t(height);
  std::vector<float> nearest(count, float(reach * reach));  // squared distances, the lowest row first
  // How often the outline goes around a pixel, minus the same for the pixel to its left. Added up along a row, these
  // differences tell which pixels lie inside.
  std::vector<int8_t> turnDifferences(count + 1);
  Vector2 corner{float(left) + 0.5f, float(bottom) + 0.5f};

  for (Piece piece : piecesOf(outline)) {
    Vector2 a = piece.from - corner, b = piece.to - corner, way = b - a;
    auto low = [reach](float v) { return std::max(0, int(std::ceil(v - float(reach)))); };
    auto high = [reach](float v, int end) { return std::min(end - 1, int(std::floor(v + float(reach)))); };
    int fromX = low(std::min(a.x, b.x)), toX = high(std::max(a.x, b.x), width);
    int fromY = low(std::min(a.y, b.y)), toY = high(std::max(a.y, b.y), height);
    float scale = 1 / way.squaredLength();
    for (int y = fromY; y <= toY; y++) {
      float* row = &nearest[size_t(y) * size_t(width)];
      for (int x = fromX; x <= toX; x++) {
        Vector2 p = Vector2{float(x), float(y)} - a;
        row[x] = std::min(row[x], (p - way * clamp01(dot(p, way) * scale)).squaredLength());
      }
      bool isRising = a.y <= float(y) && b.y > float(y), isFalling = b.y <= float(y) && a.y > float(y);
      if (!isRising && !isFalling) continue;
      int crossing = std::clamp(int(std::ceil(a.x + way.x * (float(y) - a.y) / way.y)), 0, width);
      if (crossing < width) turnDifferences[size_t(y) * size_t(width) + size_t(crossing)] += isRising ? 1 : -1;
    }
  }

  pixels.resize(count);
  for (int y = 0; y < height; y++) {
    int around = 0;
    for (int x = 0; x < width; x++) {
      size_t from = size_t(y) * size_t(width) + size_t(x);
      around += turnDifferences[from];
      float distance = std::sqrt(nearest[from]) / float(reach) * (around != 0 ? 1 : -1);
      pixels[size_t(height - 1 - y) * size_t(width) + size_t(x)] =
          uint8_t(std::clamp(128 + distance * 128, 0.0f, 255.0f));
    }
  }
}

}  // namespace engine
