#include "lockstep/physics/CellGrid.h"

#include <cassert>

void CellGrid::fill(std::span<const Box> boxes) {
  assert(boxes.size() <= MOST_BOXES);
  m_Words = (boxes.size() + 63) / 64;
  if (boxes.empty()) return;
  Vec2 high = m_Low = boxes.front().center;
  for (const Box& box : boxes) {
    m_Low = {fixed::min(m_Low.x, box.center.x - box.reach.x), fixed::min(m_Low.y, box.center.y - box.reach.y)};
    high = {fixed::max(high.x, box.center.x + box.reach.x), fixed::max(high.y, box.center.y + box.reach.y)};
  }
  Vec2 size = high - m_Low;
  for (m_Shift = SMALLEST_SHIFT; fixed::max(size.x, size.y).raw >> m_Shift >= WIDEST;) m_Shift++;
  m_Columns = int(size.x.raw >> m_Shift) + 1;
  m_Rows = int(size.y.raw >> m_Shift) + 1;
  m_Bits.assign(size_t(m_Columns) * size_t(m_Rows) * m_Words, 0);
  for (size_t i = 0; i < boxes.size(); i++) {
    auto [center, reach] = boxes[i];
    int left = column(center.x - reach.x), right = column(center.x + reach.x), top = row(center.y + reach.y);
    for (int y = row(center.y - reach.y); y <= top; y++)
      for (uint64_t *cell = &m_Bits[cellOf(i / 64, left, y)], *last = cell + right - left; cell <= last; cell++)
        *cell |= uint64_t(1) << (i % 64);
  }
}

void CellGrid::fill(std::span<const PlacedShape> shapes) {
  std::vector<Box> boxes;
  for (const PlacedShape& shape : shapes) boxes.push_back({shape.center, shape.reach});
  fill(boxes);
}

CellGrid::Numbers CellGrid::near(Vec2 center, Vec2 reach) const {
  Numbers found;
  found.m_Words = m_Words;
  if (!m_Words) return found;
  int left = column(center.x - reach.x), right = column(center.x + reach.x), top = row(center.y + reach.y);
  const int bottom = row(center.y - reach.y);
  for (size_t word = 0; word < m_Words; word++) {
    uint64_t bits = 0;
    for (int y = bottom; y <= top; y++)
      for (const uint64_t *cell = &m_Bits[cellOf(word, left, y)], *last = cell + right - left; cell <= last; cell++)
        bits |= *cell;
    found.m_Bits[word] = bits;
  }
  return found;
}
