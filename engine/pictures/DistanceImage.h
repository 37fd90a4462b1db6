#pragma once
// The image of an outline in which each pixel holds its distance to the outline: 128 on it, 255 at `reach` pixels
// inside, 0 at `reach` pixels outside. Distances are only computed near the outline; how often a row has crossed the
// outline tells whether a pixel lies inside. A letter takes some hundredths of a millisecond.

#include <cstdint>
#include <vector>

struct FT_Outline_;

namespace engine {

struct DistanceImage {
  DistanceImage(FT_Outline_& outline, int reach);   // outline: 64 units to a pixel; reach: pixels
  int left = 0, bottom = 0, width = 0, height = 0;  // the width is 0 if there is nothing to see
  std::vector<uint8_t> pixels;                      // the top row first
};

}  // namespace engine
