#pragma once
#include <functional>

namespace engine {

// How far the sun reaches, seen from it. One for the program: each camera that wants shadows draws it anew.
struct ShadowMap {
  static constexpr int SIZE = 2048;
  static unsigned draw(const std::function<void()>& bodies);  // the texture
};

}  // namespace engine
