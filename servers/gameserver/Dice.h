#pragma once
// Random numbers that depend only on the given numbers: for the same simulated player (Neighbours.h) and the same day,
// they are always the same.
//
//   if (Dice{neighbour, day}.share() < 0.75) play();

#include <cstdint>
#include <initializer_list>

class Dice {
 public:
  Dice(std::initializer_list<int64_t> about) {
    for (int64_t one : about) m_State = next() + uint64_t(one);
  }
  int64_t below(int64_t limit) { return int64_t(next() % uint64_t(limit)); }
  double share() { return double(next() >> 11) * 0x1p-53; }  // from 0 to below 1

 private:
  uint64_t next() {  // SplitMix64
    uint64_t x = m_State += 0x9e3779b97f4a7c15;
    x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9;
    x = (x ^ x >> 27) * 0x94d049bb133111eb;
    return x ^ x >> 31;
  }
  uint64_t m_State = 0;
};
