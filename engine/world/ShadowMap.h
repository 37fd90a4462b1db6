#pragma once
#include <functional>

namespace engine {

class Camera;

// How far the sun's light reaches, as a picture of depths seen from the sun. The program has one: each camera that
// wants shadows draws it anew.
struct ShadowMap {
  static constexpr int SIZE = 2048;
  static void draw(const Camera& camera, const std::function<void()>& bodies);
  static bool isOf(const Camera& camera);  // false: another camera has drawn its own since
  static unsigned texture();
};

}  // namespace engine
