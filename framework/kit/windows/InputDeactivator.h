#pragma once
#include "engine/interface/Group.h"

namespace QV::Gui {

// Blocks touches on a part of a window as long as anybody holds one of its guards.
class InputDeactivator : public engine::Component {
 public:
  using Guard = std::shared_ptr<void>;
  [[nodiscard]] Guard Deactivate();
  FIELDS(m_CanvasGroup)

 private:
  engine::Ref<engine::Group> m_CanvasGroup;
  std::weak_ptr<void> m_Held;
};

}  // namespace QV::Gui
