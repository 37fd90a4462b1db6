#pragma once
#include <functional>

namespace engine {

class Camera;

// How far the sun reaches, seen from it. One for the program: each camera that wants shadows draws it anew.
struct ShadowMap {
  static constexpr int SIZE = 2048;
  static void draw(const Camera& camera, const std::function<void()>& bodies);
  static bool isOf(const Camera& camera);  // or has another one drawn its own since?
  static unsigned texture();
};

}  // namespace engine
