#pragma once
#include <algorithm>
#include <optional>
#include <vector>

#include "engine/core/Input.h"

namespace engine {

// Systems call fingers what they like, some by an address. Here they are counted, from 1 on.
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
  std::vector<std::optional<int64_t>> m_OnGlass;  // by their numbers
};

}  // namespace engine
