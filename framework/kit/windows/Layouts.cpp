// Layouts for things of different sizes. The other layouts are in engine/interface/Layout.h.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Layout.h"

namespace Corvane::Core {
using namespace engine;

// Arranges its children in their order or, if m_Sorted is set, by their names.
class SortedLayout : public Layout {
 public:
  FIELDS(m_Sorted)

 protected:
  std::vector<Rect*> sortedItems() const {
    std::vector<Rect*> rects = items();
    if (m_Sorted) std::ranges::stable_sort(rects, {}, [](const Rect* rect) { return rect->object().name(); });
    return rects;
  }

 private:
  bool m_Sorted = false;
};
COMPONENT(SortedLayout)

// Cells of one size. Each child keeps its own size, in the middle of its cell.
class GUIGrid : public SortedLayout {
 public:
  FIELDS(m_IsVertical, m_MaxGroupedItems, m_ItemWidth, m_ItemHeight)

 protected:
  void arrange() override {
    const auto rects = sortedItems();
    const Vector2 cell{m_ItemWidth > 0 ? m_ItemWidth : inner().x, m_ItemHeight > 0 ? m_ItemHeight : inner().y};
    const int inGroup = m_MaxGroupedItems > 0 ? m_MaxGroupedItems : int(rects.size());
    for (int i = 0; i < int(rects.size()); i++) {
      const float place = float(i % inGroup), group = float(i / inGroup);
      const Vector2 at = m_IsVertical ? Vector2{group, place} : Vector2{place, group};
      const Vector2 size = rects[size_t(i)]->size();
      put(*rects[size_t(i)], cell * at + (cell - size) / 2, size);
    }
  }

 private:
  bool m_IsVertical = false;                    // column by column
  int m_MaxGroupedItems = 0;                    // items in a row or column; 0: all are in one
  float m_ItemWidth = 200, m_ItemHeight = 200;  // 0: as wide or as high as the layout
};
COMPONENT(GUIGrid)

// Columns are as wide as the widest thing in them, rows as high as the highest.
class GUITable : public SortedLayout {
 public:
  FIELDS(m_IsUpward, m_Columns, m_Padding)

 protected:
  void arrange() override {
    const auto rects = sortedItems();
    const size_t columns = size_t(std::max(1, m_Columns));
    std::vector<float> widths(columns), heights((rects.size() + columns - 1) / columns);
    for (size_t i = 0; i < rects.size(); i++) {
      widths[i % columns] = std::max(widths[i % columns], rects[i]->size().x);
      heights[i / columns] = std::max(heights[i / columns], rects[i]->size().y);
    }
    Vector2 at;
    for (size_t i = 0; i < rects.size(); i++) {
      const Vector2 size = rects[i]->size(), cell{widths[i % columns], heights[i / columns]};
      const float top = m_IsUpward ? -at.y - cell.y : at.y;
      put(*rects[i], {at.x + (cell.x - size.x) / 2, top + (cell.y - size.y) / 2}, size);
      at.x += cell.x + m_Padding.x;
      if (i % columns + 1 == columns) at = {0, at.y + cell.y + m_Padding.y};
    }
  }

 private:
  bool m_IsUpward = false;  // true: the rows lie above the layout's upper edge, the first one lowest
  int m_Columns = 1;
  Vector2 m_Padding;
};
COMPONENT(GUITable)

}  // namespace Corvane::Core

// A grid of cells of one size. The children in bigElementIndices take two by two cells each.
class CustomGridLayoutGroup : public engine::Layout {
 public:
  FIELDS(cellSize, spacing, bigElementIndices, m_Along, m_Across)

 protected:
  void arrange() override {
    const engine::Vector2 step = cellSize + spacing;
    const int columns = std::max(1, int((inner().x + spacing.x) / step.x));
    const auto rects = items();
    Taken taken;
    std::vector<Block> blocks;
    for (int i = 0; i < int(rects.size()); i++) {
      const bool isBig = std::ranges::find(bigElementIndices, i) != bigElementIndices.end();
      blocks.push_back(take(taken, columns, isBig ? std::min(2, columns) : 1));
    }
    int widest = 0;
    for (const Block& block : blocks) widest = std::max(widest, block.column + block.size);
    const engine::Vector2 left = inner() - step * engine::Vector2{float(widest), float(taken.size())} + spacing;
    const engine::Vector2 from{left.x * partBefore(m_Along), left.y * partBefore(m_Across)};
    for (size_t i = 0; i < blocks.size(); i++) {
      const Block& block = blocks[i];
      put(*rects[i], from + step * engine::Vector2{float(block.column), float(block.row)},
          step * float(block.size) - spacing);
    }
  }

 private:
  using Taken = std::vector<std::vector<bool>>;  // by row
  struct Block {
    int row, column, size;
  };
  static bool isFree(Taken& taken, int columns, const Block& block) {
    if (block.column + block.size > columns) return false;
    while (int(taken.size()) < block.row + block.size) taken.emplace_back(size_t(columns));
    for (int y = 0; y < block.size; y++)
      for (int x = 0; x < block.size; x++)
        if (taken[size_t(block.row + y)][size_t(block.column + x)]) return false;
    return true;
  }
  static Block take(Taken& taken, int columns, int size) {  // takes the first free block
    Block block{0, 0, size};
    while (!isFree(taken, columns, block))
      if (++block.column == columns) block = {block.row + 1, 0, size};
    for (int y = 0; y < size; y++)
      for (int x = 0; x < size; x++) taken[size_t(block.row + y)][size_t(block.column + x)] = true;
    return block;
  }
  static float partBefore(engine::Place place) {  // how much of the spare space lies before the grid
    return place == engine::Place::Middle ? 0.5f : place == engine::Place::End ? 1 : 0;
  }

  engine::Vector2 cellSize{200, 200}, spacing{10, 10};
  std::vector<int> bigElementIndices;
  engine::Place m_Along = engine::Place::Start, m_Across = engine::Place::Start;  // where the whole grid stands
};
COMPONENT(CustomGridLayoutGroup)
