/*
 * Listens to the animator on its own object and calls the stored function when the entered state
 * equals m_State.
 */
#include "framework/kit/tools/AnimatorCallbacks.h"

#include "engine/core/ComponentClass.h"
#include "engine/figures/Animator.h"

namespace QV {

COMPONENT(AnimatorCallbacks)

void AnimatorCallbacks::onCreated() {
  get<engine::Animator>()->entered.add(this, [this](std::string_view state) {
    if (state == m_State && m_OnStateEnterCallback) m_OnStateEnterCallback();
  });
}

}  // namespace QV
