#pragma once
// Notifications that call the player back when there is something for him: an open crate, a full battery, another mode.
// They are planned whenever the game loses the focus, and cancelled as soon as he is back. A notification that he
// clicked may name the screen that he wants to see.

#include "framework/accounts/GDPRModule.h"
#include "framework/device/INotificationService.h"
#include "framework/modules/Scene.h"
#include "game/flow/events/Notifications.h"

namespace Corvane::Core {
class LocalizationModule;
class ServerModule;
}  // namespace Corvane::Core

namespace QV {
class SettingsManager;
}
namespace QV::Meta {
class PlayerManager;
}

namespace QV {

class NotificationsManager : public Corvane::Core::GameManager, public Corvane::Core::IGDPRManager {
 public:
  void Construct(Corvane::Core::INotificationService& service, Corvane::Core::LocalizationModule& localization,
                 SettingsManager& settings, Meta::PlayerManager& playerManager, Corvane::Core::ServerModule& server,
                 Corvane::Core::IGDPRModule& consent, std::vector<INotificationProvider*> providers);
  engine::Task<> InitAsync() override;
  void AcceptConsent(const Corvane::Core::GdprConsent&) override { (void)InitializeService(); }
  void onAppFocused(bool isFocused) override;
  std::vector<LocalNotificationDefinition> PrepareNotifications() const;  // those to plan if the player left now

  engine::Event<> notificationClicked;
  std::string GetClickedScreenAndClear() { return std::exchange(m_ScreenFromNotification, ""); }

 private:
  engine::Task<> InitializeService();
  engine::Task<> AskForPermissionIfNeeded();
  engine::Task<> SendDeviceTokenToServer();
  void OnNotificationClicked(const Corvane::Core::INotificationService::UserData& data);
  bool isReady() const;

  engine::Ref<Corvane::Core::INotificationService> m_Service;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::Ref<SettingsManager> m_Settings;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  std::vector<engine::Ref<INotificationProvider>> m_AllProviders;
  std::string m_ScreenFromNotification;  // empty: none
};

}  // namespace QV
