#pragma once
#include "engine/core/Rect.h"

namespace Corvane::Core {

// Keeps its rectangle clear of the device's cameras, corners and bars: moves it inwards from the sides that it is
// anchored to. All widgets get one, except those that fill the screen: their templates name a SafeArea where it
// matters.
class GUISafeAreaAnchor : public engine::Component {
 public:
  void onCreated() override;

 private:
  void follow();
  engine::Vector2 m_MovedMin, m_MovedMax;
};

}  // namespace Corvane::Core
