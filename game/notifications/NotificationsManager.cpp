#include "game/notifications/NotificationsManager.h"

#include <ctime>

#include "engine/core/ComponentClass.h"
#include "game/crates/CratesManager.h"
#include "game/flow/player/SettingsManager.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV {

COMPONENT(NotificationsManager)

void NotificationsManager::Construct(Corvane::Core::NotificationService& service,
                                     Corvane::Core::LocalizationModule& localization, SettingsManager& settings,
                                     Meta::PlayerManager& playerManager, Meta::CratesManager& crates,
                                     Meta::XpPoolManager& pool, Meta::ModeSlotsManager& modes) {
  m_Service = service;
  m_Localization = localization;
  m_Settings = settings;
  m_PlayerManager = playerManager;
  m_CratesManager = crates;
  m_XpPoolManager = pool;
  m_ModeSlotsManager = modes;
}

void NotificationsManager::onAppFocused(bool isFocused) {
  m_Service->CancelAll();
  if (isFocused || !m_Settings->allowedNotifications()) return;
  for (const Notification& notification : PrepareNotifications()) m_Service->Schedule(notification);
}

static double untilMorning(int days) {  // seven o'clock, so many days from today
  constexpr int MORNING = 7;
  const time_t now = time(nullptr);
  tm day = *localtime(&now);
  day.tm_mday += days;
  day.tm_hour = MORNING;
  day.tm_min = day.tm_sec = 0;
  day.tm_isdst = -1;
  return difftime(mktime(&day), now);
}

std::vector<NotificationsManager::Notification> NotificationsManager::PrepareNotifications() const {
  std::vector<Notification> all;
  const auto add = [&](double seconds, const std::string& what) {
    all.push_back({seconds, m_Localization->Localize("ID_NotificationTitle" + what),
                   m_Localization->Localize("ID_NotificationDescription" + what)});
  };
  for (int days : {1, 3, 7, 14, 30}) add(untilMorning(days), "LapsedPlayer" + std::to_string(days));
  if (m_PlayerManager->data.playerId().empty()) return all;  // nobody knows him yet

  if (const int slot = m_CratesManager->GetUnlockingSlotIndex(); slot != Meta::CratesManager::NONE)
    add(m_CratesManager->secondsToUnlock(slot), "CrateUnlocked");
  if (const auto pool = m_XpPoolManager->GetValuesForUI(); m_XpPoolManager->isUnlocked() && !pool.isFull()) {
    const int missing = m_XpPoolManager->maxXp() - pool.xp, fill = std::max(1, m_XpPoolManager->fillXp());
    const int later = (missing + fill - 1) / fill - 1;  // refills after the next one
    add(m_XpPoolManager->secondsUntil(pool.nextRefill) + later * m_XpPoolManager->fillTick(), "XpPool");
  }
  constexpr int NEWCOMER = 3, MOMENT = 10;  // battles; seconds until the server has the next mode
  const int64_t next = m_ModeSlotsManager->ClosestSlotExpireTime();
  if (next > 0 && m_PlayerManager->data.totalPlayedBattles() > NEWCOMER)
    add(m_PlayerManager->serverTime.secondsUntil(next) + MOMENT, "NewMode");
  return all;
}

}  // namespace QV
