#pragma once
#include "engine/core/Object.h"

namespace QV {
class SettingsManager;
}

namespace QV::Gui {

// Lets the device vibrate when the button on the same object is used.
class HapticFeedbackButton : public engine::Component {
 public:
  NEEDS(m_SettingsManager)
  void onCreated() override;
  bool TemporaryDisabledHaptics = false;
  FIELDS(m_Strong)

 private:
  void DoVibration() const;
  bool m_Strong = false;
  engine::OptionalRef<SettingsManager> m_SettingsManager;
};

}  // namespace QV::Gui
