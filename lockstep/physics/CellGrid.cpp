/*
 * Turns boxes into bit sets, one for each column and row, and answers a search by combining these
 * sets 64 boxes at a time. The fill() for shapes hands their boxes to the other one, which builds
 * bounds, cell width and bits anew. near() works on what the last fill() left, so a box that moves
 * later is still found at its old place.
 */
#include "lockstep/physics/CellGrid.h"

#include <cassert>

void CellGrid::fill(std::span<const Box> boxes) {
  assert(boxes.size() <= MOST_BOXES);
  m_Words = (boxes.size() + 63) / 64;
  // With m_Words at 0, near() returns before it reads any bits, so the old bounds and bits may
  // stay.
  if (boxes.empty()) return;
  Vec2 high = m_Low = boxes.front().center;
  for (const Box& box : boxes) {
    m_Low = {fixed::min(m_Low.x, box.center.x - box.reach.x), fixed::min(m_Low.y, box.center.y - box.reach.y)};
    high = {fixed::max(high.x, box.center.x + box.reach.x), fixed::max(high.y, box.center.y + box.reach.y)};
  }
  Vec2 size = high - m_Low;
  // Cells begin 4 units wide. A map 300 units long gives 300 / 4 = 75, which is too many, so the
  // shift grows by one; 300 / 8 gives 37, and that makes 38 columns.
  for (m_Shift = SMALLEST_SHIFT; fixed::max(size.x, size.y).raw >> m_Shift >= MOST_LINES;) m_Shift++;
  m_Columns = int(size.x.raw >> m_Shift) + 1;
  m_Rows = int(size.y.raw >> m_Shift) + 1;
  const auto lines = size_t(m_Columns + m_Rows);
  m_Bits.assign(lines * m_Words, 0);
  for (size_t i = 0; i < boxes.size(); i++) {
    auto [center, reach] = boxes[i];
    const uint64_t bit = uint64_t(1) << (i % 64);
    // Box 70 has bit 6 in the second block of words, which begins at m_Bits[lines]; in a block,
    // the rows follow the columns.
    uint64_t *columns = &m_Bits[lines * (i / 64)], *rows = columns + m_Columns;
    for (int x = column(center.x - reach.x), last = column(center.x + reach.x); x <= last; x++) columns[x] |= bit;
    for (int y = row(center.y - reach.y), last = row(center.y + reach.y); y <= last; y++) rows[y] |= bit;
  }
}

void CellGrid::fill(std::span<const PlacedShape> shapes) {
  std::vector<Box> boxes;
  for (const PlacedShape& shape : shapes) boxes.push_back({shape.center, shape.reach});
  fill(boxes);
}

// All bits that are set in any column (or row) from the first to the last.
static uint64_t joined(const uint64_t* first, const uint64_t* last) {
  // The last word is taken here and the loop stops before it, so a range of a single line works
  // too.
  uint64_t bits = *first | *last;
  while (++first < last) bits |= *first;
  return bits;
}

CellGrid::Numbers CellGrid::near(Vec2 center, Vec2 reach) const {
  Numbers found;
  found.m_Words = m_Words;
  if (!m_Words) return found;
  // Places outside the grid are clamped to its edge lines, so a search out there may return boxes
  // that are far away. Callers have to test the shapes themselves.
  const int left = column(center.x - reach.x), right = column(center.x + reach.x), bottom = row(center.y - reach.y),
            top = row(center.y + reach.y), lines = m_Columns + m_Rows;
  const uint64_t *columns = m_Bits.data(), *rows = columns + m_Columns;
  const bool isSmall = right - left < 2 && top - bottom < 2;  // nearly always true: at most two columns and two rows
  for (size_t word = 0; word < m_Words; word++, columns += lines, rows += lines)
    found.m_Bits[word] = (columns[left] | columns[right]) & (rows[bottom] | rows[top]);
  // For a wider search, the loop above has left out the lines between the first and the last, so
  // every word is calculated again.
  if (isSmall) return found;
  columns = m_Bits.data();
  for (size_t word = 0; word < m_Words; word++, columns += lines)
    found.m_Bits[word] =
        joined(columns + left, columns + right) & joined(columns + m_Columns + bottom, columns + m_Columns + top);
  return found;
}
