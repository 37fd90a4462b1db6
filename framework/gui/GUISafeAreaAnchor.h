#pragma once
#include "engine/core/Rect.h"

namespace Corvane::Core {

// Moves its rectangle as far inside as a camera, corner or bar of the device reaches on the sides that it hangs on. All
// widgets have one, but those that fill the screen: they say SafeArea where it matters.
class GUISafeAreaAnchor : public engine::Component {
 public:
  void onCreated() override;

 private:
  void follow();
  engine::Vector2 m_MovedMin, m_MovedMax;
};

}  // namespace Corvane::Core
