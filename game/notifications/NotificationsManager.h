#pragma once
// Calls the player back when there is something for him: a crate that is open, a full battery, another mode. It is
// planned whenever the game loses the focus, and forgotten as soon as he is back.

#include "framework/core/NotificationService.h"
#include "framework/core/Scene.h"

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV {
class SettingsManager;
}
namespace QV::Meta {
class CratesManager;
class ModeSlotsManager;
class PlayerManager;
class XpPoolManager;
}  // namespace QV::Meta

namespace QV {

class NotificationsManager : public Corvane::Core::GameManager {
 public:
  using Notification = Corvane::Core::NotificationService::Notification;
  void Construct(Corvane::Core::NotificationService& service, Corvane::Core::LocalizationModule& localization,
                 SettingsManager& settings, Meta::PlayerManager& playerManager, Meta::CratesManager& crates,
                 Meta::XpPoolManager& pool, Meta::ModeSlotsManager& modes);
  void onAppFocused(bool isFocused) override;
  std::vector<Notification> PrepareNotifications() const;  // what would be told if he left now

 private:
  engine::Ref<Corvane::Core::NotificationService> m_Service;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::Ref<SettingsManager> m_Settings;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::CratesManager> m_CratesManager;
  engine::Ref<Meta::XpPoolManager> m_XpPoolManager;
  engine::Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
};

}  // namespace QV
