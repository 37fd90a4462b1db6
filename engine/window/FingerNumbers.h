#pragma once
#include <algorithm>
#include <optional>
#include <vector>

#include "engine/core/Input.h"

namespace engine {

// The system may know a finger by any number, such as an address. Here the fingers on the glass are counted from 1 on.
class FingerNumbers {
 public:
  int of(int64_t finger, TouchPhase phase) {
    auto place = std::find(m_OnGlass.begin(), m_OnGlass.end(), finger);
    if (place == m_OnGlass.end()) place = std::find(m_OnGlass.begin(), m_OnGlass.end(), std::nullopt);
    if (place == m_OnGlass.end()) place = m_OnGlass.insert(place, std::nullopt);
    *place = phase < TouchPhase::Ended ? std::optional(finger) : std::nullopt;
    return 1 + int(place - m_OnGlass.begin());
  }

 private:
  std::vector<std::optional<int64_t>> m_OnGlass;  // the system's numbers, in the order of ours
};

}  // namespace engine
