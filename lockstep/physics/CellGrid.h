#pragma once
// Finds numbered things by where they lie. Each column and each row of a coarse grid has a bit for each thing: set if
// the thing's bounding box touches this column or row. A search near a place finds the things that touch one of the
// columns and one of the rows there, in ascending order of their numbers.

#include <algorithm>
#include <array>
#include <bit>
#include <span>
#include <vector>

#include "lockstep/physics/Shapes.h"

class CellGrid {
 public:
  static constexpr int MOST_BOXES = 2048;
  struct Box {
    Vec2 center, reach;
  };
  class Numbers;

  void fill(std::span<const Box> boxes);
  void fill(std::span<const PlacedShape> shapes);

  // for (int32_t number : grid.near(position, reach)): all things that touch the box, and some near it.
  Numbers near(Vec2 center, Vec2 reach) const;

 private:
  static constexpr int MOST_LINES = 64;  // the most columns, and the most rows; on larger maps, these are wider
  static constexpr int SMALLEST_SHIFT = Fixed::FRACTION_BITS + 2;

  int column(Fixed x) const { return std::clamp(int((x.raw - m_Low.x.raw) >> m_Shift), 0, m_Columns - 1); }
  int row(Fixed y) const { return std::clamp(int((y.raw - m_Low.y.raw) >> m_Shift), 0, m_Rows - 1); }

  Vec2 m_Low;
  int m_Shift = SMALLEST_SHIFT;  // a cell is 1 << m_Shift raw units wide
  int m_Columns = 0, m_Rows = 0;
  size_t m_Words = 0;            // 64-bit words for each column or row
  std::vector<uint64_t> m_Bits;  // the first words of all columns and rows, then their second words, and so on
};

class CellGrid::Numbers {
 public:
  struct End {};
  class Iterator {
   public:
    explicit Iterator(const Numbers& numbers) : m_Numbers(numbers), m_Rest(numbers.m_Words ? numbers.m_Bits[0] : 0) {
      settle();
    }
    int32_t operator*() const { return int32_t(m_Word * 64) + std::countr_zero(m_Rest); }
    Iterator& operator++() {
      m_Rest &= m_Rest - 1;
      settle();
      return *this;
    }
    bool operator==(End) const { return m_Word >= m_Numbers.m_Words; }

   private:
    void settle() {
      while (!m_Rest && ++m_Word < m_Numbers.m_Words) m_Rest = m_Numbers.m_Bits[m_Word];
    }
    const Numbers& m_Numbers;
    size_t m_Word = 0;
    uint64_t m_Rest;
  };
  Iterator begin() const { return Iterator(*this); }
  End end() const { return {}; }

 private:
  friend CellGrid;
  size_t m_Words = 0;
  std::array<uint64_t, MOST_BOXES / 64> m_Bits;  // only the first m_Words elements are valid
};
