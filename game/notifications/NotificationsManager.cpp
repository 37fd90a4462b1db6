#include "game/notifications/NotificationsManager.h"

#include <ctime>

#include "engine/core/ComponentClass.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/NotificationService.h"
#include "game/flow/player/PlayerManager.h"
#include "game/flow/player/SettingsManager.h"

namespace QV {

COMPONENT(NotificationsManager)

void NotificationsManager::Construct(Corvane::Core::NotificationService& service,
                                     Corvane::Core::LocalizationModule& localization, SettingsManager& settings,
                                     Meta::PlayerManager& playerManager,
                                     std::vector<INotificationProvider*> providers) {
  m_Service = service;
  m_Localization = localization;
  m_Settings = settings;
  m_PlayerManager = playerManager;
  m_AllProviders.assign(providers.begin(), providers.end());
}

void NotificationsManager::onAppFocused(bool isFocused) {
  m_Service->CancelAll();
  if (isFocused) return;
  for (const LocalNotificationDefinition& call : PrepareNotifications())
    m_Service->Schedule({double(call.triggerTime) - engine::Time::date(), m_Localization->Localize(call.tileId),
                         m_Localization->Localize(call.descriptionId)});
}

static int64_t untilMorning(int days) {  // seconds until seven o'clock, so many days from today
  constexpr int MORNING = 7;
  const auto now = time_t(engine::Time::date());
  tm day = *localtime(&now);
  day.tm_mday += days;
  day.tm_hour = MORNING;
  day.tm_min = day.tm_sec = 0;
  day.tm_isdst = -1;
  return mktime(&day) - now;
}

// The player's setting is about what features tell: who stays away for days is reminded in any case.
std::vector<LocalNotificationDefinition> NotificationsManager::PrepareNotifications() const {
  std::vector<LocalNotificationDefinition> all;
  for (int days : {1, 3, 7, 14, 30})
    all.push_back(LocalNotificationDefinition::in(untilMorning(days), "LapsedPlayer" + std::to_string(days)));
  if (m_PlayerManager->data.playerId().empty()) return all;  // nobody knows him yet
  for (const auto& provider : m_AllProviders)
    std::ranges::copy(provider->ScheduleNotifications(m_Settings->allowedNotifications()), std::back_inserter(all));
  return all;
}

}  // namespace QV
