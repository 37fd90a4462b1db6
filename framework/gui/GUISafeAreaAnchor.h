#pragma once
#include "engine/core/Rect.h"

namespace Corvane::Core {

// Keeps its rectangle clear of the device's cameras, corners and bars: moves it inwards from the sides that it is
// anchored to. Every widget gets this component, except widgets that fill the screen: in their templates, a SafeArea
// surrounds the parts that must be kept clear.
class GUISafeAreaAnchor : public engine::Component {
 public:
  void onCreated() override;

 private:
  void follow();
  engine::Vector2 m_MovedMin, m_MovedMax;
};

}  // namespace Corvane::Core
