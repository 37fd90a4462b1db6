/*
 * Polls a caller's function for the seconds left and writes them on a label when the number
 * changes. Initialize draws at once, then onFrame repeats DoUpdate until less than 1 second is
 * left and the component disables itself.
 */
#include "framework/gui/TimeUpdater.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Label.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/NumberFormatting.h"

namespace QV::Gui {

COMPONENT(TimeUpdater)

void TimeUpdater::Initialize(std::function<int()> getTimeFunc) {
  setEnabled(true);
  m_GetTimeFunc = std::move(getTimeFunc);
  m_LastSec = -1;
  DoUpdate();
}

void TimeUpdater::DoUpdate() {
  // Without a function the time counts as over.
  int seconds = m_GetTimeFunc ? m_GetTimeFunc() : -1;
  bool isOver = seconds < 1;
  // Skips formatting while the second is unchanged. Time that is over passes on, so that the
  // objects are still switched.
  if (!isOver && seconds == m_LastSec) return;
  if (m_NoTimeObject) m_NoTimeObject->setActive(isOver);
  if (m_TimeObject) m_TimeObject->setActive(!isOver);
  if (isOver) return setEnabled(false);
  m_LastSec = seconds;
  m_TimeLabel->setText(textOf(seconds));
}

std::string TimeUpdater::textOf(int seconds) const {
  using Corvane::Core::NumberFormatting;
  std::string time = m_IsCountdown     ? NumberFormatting::FormatTimeCountdown(seconds)
                     : m_ShowShortTime ? NumberFormatting::FormatTimeShort(seconds, *m_Localization)
                                       : NumberFormatting::FormatTime(seconds, *m_Localization);
  return m_LocalizeTimeIntoLocId.empty() ? time : m_Localization->LocalizeFormat(m_LocalizeTimeIntoLocId, time);
}

}  // namespace QV::Gui
