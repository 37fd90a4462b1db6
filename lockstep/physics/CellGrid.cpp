#include "lockstep/physics/CellGrid.h"

static constexpr int CELL = 8;

void CellGrid::fill(std::span<const Box> boxes) {
  m_Cells.clear();
  if (boxes.empty()) return;
  Vec2 high = m_Low = boxes.front().center;
  for (const Box& box : boxes) {
    m_Low = {fixed::min(m_Low.x, box.center.x - box.reach.x), fixed::min(m_Low.y, box.center.y - box.reach.y)};
    high = {fixed::max(high.x, box.center.x + box.reach.x), fixed::max(high.y, box.center.y + box.reach.y)};
  }
  m_Columns = (high.x - m_Low.x).floor() / CELL + 1;
  m_Rows = (high.y - m_Low.y).floor() / CELL + 1;
  m_Cells.resize(size_t(m_Columns) * size_t(m_Rows));
  for (size_t i = 0; i < boxes.size(); i++) {
    auto [center, reach] = boxes[i];
    for (int y = cell(center.y - reach.y, m_Low.y, m_Rows); y <= cell(center.y + reach.y, m_Low.y, m_Rows); y++)
      for (int x = cell(center.x - reach.x, m_Low.x, m_Columns); x <= cell(center.x + reach.x, m_Low.x, m_Columns); x++)
        m_Cells[size_t(y * m_Columns + x)].push_back(int32_t(i));
  }
}

int CellGrid::cell(Fixed position, Fixed low, int count) const { return std::clamp((position - low).floor() / CELL, 0, count - 1); }

void CellGrid::near(Vec2 center, Vec2 reach, std::vector<int32_t>& found) const {
  found.clear();
  if (m_Cells.empty()) return;
  int left = cell(center.x - reach.x, m_Low.x, m_Columns), right = cell(center.x + reach.x, m_Low.x, m_Columns);
  int bottom = cell(center.y - reach.y, m_Low.y, m_Rows), top = cell(center.y + reach.y, m_Low.y, m_Rows);
  for (int y = bottom; y <= top; y++)
    for (int x = left; x <= right; x++) {
      const std::vector<int32_t>& here = m_Cells[size_t(y * m_Columns + x)];
      found.insert(found.end(), here.begin(), here.end());
    }
  if (left == right && bottom == top) return;
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
}
