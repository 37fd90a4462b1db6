// Layouts for things of different sizes. The others are in engine/interface/Layout.h.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Layout.h"

namespace Corvane::Core {
using namespace engine;

// Columns are as wide as the widest thing in them, rows as high as the highest.
class GUITable : public Layout {
 public:
  FIELDS(m_IsUpward, m_Columns, m_Padding)

 protected:
  void arrange() override {
    const auto rects = items();
    const size_t columns = size_t(std::max(1, m_Columns));
    // Rows are rounded up: 7 things in 3 columns give (7 + 2) / 3 = 3 rows. All sizes are measured
    // before anything is placed, since a later row can widen a column.
    std::vector<float> widths(columns), heights((rects.size() + columns - 1) / columns);
    for (size_t i = 0; i < rects.size(); i++) {
      widths[i % columns] = std::max(widths[i % columns], rects[i]->size().x);
      heights[i / columns] = std::max(heights[i / columns], rects[i]->size().y);
    }
    Vector2 at;
    for (size_t i = 0; i < rects.size(); i++) {
      const Vector2 size = rects[i]->size(), cell{widths[i % columns], heights[i / columns]};
      // Upward, rows of heights 50 and 30 with a padding of 10 get their tops at -50 and -60 - 30
      // = -90.
      const float top = m_IsUpward ? -at.y - cell.y : at.y;
      put(*rects[i], {at.x + (cell.x - size.x) / 2, top + (cell.y - size.y) / 2}, size);
      at.x += cell.x + m_Padding.x;
      if (i % columns + 1 == columns) at = {0, at.y + cell.y + m_Padding.y};
    }
  }

 private:
  bool m_IsUpward = false;  // from its upper edge
  int m_Columns = 1;
  Vector2 m_Padding;
};
COMPONENT(GUITable)

}  // namespace Corvane::Core

// Cells of one size, of which some children take two by two.
class CustomGridLayoutGroup : public engine::Layout {
 public:
  FIELDS(cellSize, spacing, bigElementIndices)

 protected:
  void arrange() override {
    const auto rects = items();
    // The last column needs no spacing after it, so one is added to the width: 830 gives 840 / 210
    // = 4 columns, 829 only 3.
    const int columns = std::max(1, int((inner().x + spacing.x) / (cellSize.x + spacing.x)));
    std::vector<std::vector<bool>> taken;  // by row
    auto isFree = [&](int row, int column, int size) {
      if (column + size > columns) return false;
      while (int(taken.size()) < row + size) taken.emplace_back(size_t(columns));
      for (int y = row; y < row + size; y++)
        for (int x = column; x < column + size; x++)
          if (taken[size_t(y)][size_t(x)]) return false;
      return true;
    };
    for (size_t i = 0; i < rects.size(); i++) {
      const bool isBig = std::count(bigElementIndices.begin(), bigElementIndices.end(), int(i)) > 0;
      // Limited to the number of columns, or a big cell in a single column would never fit and the
      // search below wouldn't end.
      const int size = isBig ? std::min(2, columns) : 1;
      // Each search starts at the top left, so later cells fill gaps. With 3 columns and index 2
      // big, that one goes to the second row and index 3 takes the free cell above.
      int row = 0, column = 0;
      while (!isFree(row, column, size))
        if (++column == columns) {
          column = 0;
          row++;
        }
      for (int y = row; y < row + size; y++)
        for (int x = column; x < column + size; x++) taken[size_t(y)][size_t(x)] = true;
      const engine::Vector2 step = cellSize + spacing;
      // A big cell also covers the gap between its two: 2 * 210 - 10 = 410.
      put(*rects[i], {step.x * float(column), step.y * float(row)}, step * float(size) - spacing);
    }
  }

 private:
  engine::Vector2 cellSize{200, 200}, spacing{10, 10};
  std::vector<int> bigElementIndices;
};
COMPONENT(CustomGridLayoutGroup)
