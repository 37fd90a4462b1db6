#include "framework/gui/PooledWithMoveShow.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Input.h"
#include "engine/interface/Group.h"
#include "engine/interface/RowList.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(PooledWithMoveShow)

// When a finger touches the screen, all rows get their full size at once, before the pressed one begins to give way.
// Otherwise, that row would keep the size that it had at that moment.
void PooledWithMoveShow::onFrame() {
  const bool isTouched =
      std::ranges::any_of(Input::touches(), [](const Touch& touch) { return touch.phase == TouchPhase::Began; });
  if (isTouched) m_Tweens.KillTweens(true);
}

void PooledWithMoveShow::onLateFrame() {
  constexpr int MOST = 30;
  if (!m_IsNew) return;
  const auto& list = *get<RowList>();
  int order = 0;
  for (int i = 0; i < list.count() && order < MOST; i++)
    if (Object* row = list.rowAt(i)) show(*row, order++);
  m_IsNew = list.count() == 0;  // an empty list may get its rows later
}

void PooledWithMoveShow::show(Object& row, int order) {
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

}  // namespace QV::Gui
