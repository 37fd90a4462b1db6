/*
 * The first caller blocks the group and later ones share its guard; when the last copy is dropped,
 * the guard's deleter unblocks the group, if it still exists.
 */
#include "framework/kit/windows/InputDeactivator.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {

COMPONENT(InputDeactivator)

InputDeactivator::Guard InputDeactivator::Deactivate() {
  if (Guard held = m_Held.lock()) return held;
  m_CanvasGroup->setInteractable(false);
  Guard held(this, [group = m_CanvasGroup](void*) {
    if (group) group->setInteractable(true);
  });
  m_Held = held;
  return held;
}

}  // namespace QV::Gui
