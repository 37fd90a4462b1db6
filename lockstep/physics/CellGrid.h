#pragma once
// Finds numbered things by where they lie: each cell of a coarse grid lists those whose upright boxes touch it.

#include <span>
#include <vector>

#include "lockstep/numbers/Vec2.h"

class CellGrid {
 public:
  struct Box {
    Vec2 center, reach;
  };
  void fill(std::span<const Box> boxes);

  // Writes the numbers of those that may touch the box, in ascending order.
  void near(Vec2 center, Vec2 reach, std::vector<int32_t>& found) const;

 private:
  int cell(Fixed position, Fixed low, int count) const;

  Vec2 m_Low;
  int m_Columns = 0, m_Rows = 0;
  std::vector<std::vector<int32_t>> m_Cells;
};
