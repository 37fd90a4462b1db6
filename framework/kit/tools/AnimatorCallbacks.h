#pragma once
#include <functional>

#include "engine/core/Object.h"

namespace QV {

// Calls a function when the animator of its object enters a state. To add it, write in a .template file:
// `Hero Animator AnimatorCallbacks state=Die`
class AnimatorCallbacks : public engine::Component {
 public:
  // Replaces the former callback.
  void SetCallback(std::function<void()> callback) { m_OnStateEnterCallback = std::move(callback); }
  void onCreated() override;
  FIELDS(m_State)

 private:
  std::string m_State;
  std::function<void()> m_OnStateEnterCallback;
};

}  // namespace QV
