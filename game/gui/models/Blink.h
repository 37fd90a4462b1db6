#pragma once
#include "engine/core/Object.h"

namespace QV::Gui {

// Closes the eyes of a figure for a moment: now and then, and sometimes twice.
class Blink : public engine::Component {
 public:
  void onEnabled() override;
  void onFrame() override;

 private:
  float m_Time = 0;  // seconds since the lids began to fall; below 0: until they do
  bool m_IsSecond = false;
};

}  // namespace QV::Gui
