#pragma once
#include "engine/core/Object.h"

namespace engine {
class Label;
}
namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Gui {

// Shows on a label how much time is left. Call Initialize each time the label is shown: the countdown stops when the
// time is over, or the label is hidden. To add it, write in a .template file:
// `Left countdown localizeTimeIntoLocId=ID_ResetsInX`
class TimeUpdater : public engine::Component {
 public:
  NEEDS(m_Localization)
  void Initialize(std::function<int()> getTimeFunc);  // the seconds that are left
  void SetTextLocalization(std::string locId) {
    m_LocalizeTimeIntoLocId = std::move(locId);
    m_LastSec = -1;
  }

  void onFrame() override { DoUpdate(); }
  void onDisabled() override {
    m_GetTimeFunc = nullptr;
    m_LastSec = -1;
  }
  FIELDS(m_TimeLabel, m_TimeObject, m_NoTimeObject, m_LocalizeTimeIntoLocId, m_IsCountdown, m_ShowShortTime)

 private:
  void DoUpdate();
  std::string textOf(int seconds) const;

  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::Ref<engine::Label> m_TimeLabel;
  // m_TimeObject is shown while time is left, m_NoTimeObject afterwards.
  engine::OptionalRef<engine::Object> m_TimeObject, m_NoTimeObject;
  std::string m_LocalizeTimeIntoLocId;  // id of a text with the time in it
  bool m_IsCountdown = false;           // shows the time as in 62:05
  bool m_ShowShortTime = false;         // shows the time in only one unit
  std::function<int()> m_GetTimeFunc;
  int m_LastSec = -1;
};

}  // namespace QV::Gui
