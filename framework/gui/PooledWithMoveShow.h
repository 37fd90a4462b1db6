#pragma once
#include "framework/basics/TweenManager.h"

namespace QV::Gui {

// When a window opens, the rows of its list appear one after the other. Windows add this to all of their lists.
class PooledWithMoveShow : public engine::Component {
 public:
  void onEnabled() override { begin(); }
  void begin() {  // shows the rows anew, as when the window opened
    m_Tweens.KillTweens(true);
    m_IsNew = true;
  }
  void onFrame() override;
  void onLateFrame() override;
  void onDisabled() override { m_Tweens.KillTweens(true); }

 private:
  void show(engine::Object& row, int order);
  TweenManager m_Tweens;
  bool m_IsNew = false;
};

}  // namespace QV::Gui
