#include "engine/core/ComponentClass.h"
#include "engine/interface/Group.h"
#include "engine/interface/RowList.h"
#include "framework/core/TweenManager.h"
#include "framework/gui/GUIWindow.h"

namespace QV::Gui {
using namespace engine;

// The rows of a list come one after the other when its window opens. Windows give it to all of their lists.
class PooledWithMoveShow : public Component {
 public:
  void onEnabled() override { m_IsNew = true; }
  void onLateFrame() override {
    if (!m_IsNew) return;
    int order = 0;
    const auto& list = *get<RowList>();
    for (int i = 0; i < list.count() && order < MOST; i++)
      if (Object* row = list.rowAt(i)) show(*row, order++);
    m_IsNew = order == 0 && list.count() == 0;  // what it shows may still be on its way
  }
  void onDisabled() override { m_Tweens.KillTweens(true); }

 private:
  static constexpr int MOST = 30;
  void show(Object& row, int order) {
    constexpr float EVERY = 0.03f, SECONDS = 0.22f;
    Group* own = row.get<Group>();
    Group& group = own ? *own : row.add<Group>();
    const Vector3 scale = row.localScale();
    const float alpha = group.alpha();
    group.setAlpha(0);
    row.setLocalScale(scale * 0.7f);
    m_Tweens.Add(fadeTo(group, alpha, SECONDS / 2).delay(float(order) * EVERY).unscaled());
    m_Tweens.Add(scaleTo(row, scale, SECONDS).ease(Ease::OutBack).delay(float(order) * EVERY).unscaled());
  }
  TweenManager m_Tweens;
  bool m_IsNew = false;
};
COMPONENT(PooledWithMoveShow)

}  // namespace QV::Gui
