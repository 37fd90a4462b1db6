#pragma once
// Calls the player back when there is something for him: a crate that is open, a full battery, another mode. It is
// planned whenever the game loses the focus, and forgotten as soon as he is back.

#include "framework/core/Scene.h"
#include "game/flow/events/Notifications.h"

namespace Corvane::Core {
class LocalizationModule;
class NotificationService;
}  // namespace Corvane::Core

namespace QV {
class SettingsManager;
}
namespace QV::Meta {
class PlayerManager;
}

namespace QV {

class NotificationsManager : public Corvane::Core::GameManager {
 public:
  void Construct(Corvane::Core::NotificationService& service, Corvane::Core::LocalizationModule& localization,
                 SettingsManager& settings, Meta::PlayerManager& playerManager,
                 std::vector<INotificationProvider*> providers);
  void onAppFocused(bool isFocused) override;
  std::vector<LocalNotificationDefinition> PrepareNotifications() const;  // what would be told if he left now

 private:
  engine::Ref<Corvane::Core::NotificationService> m_Service;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::Ref<SettingsManager> m_Settings;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  std::vector<engine::Ref<INotificationProvider>> m_AllProviders;
};

}  // namespace QV
