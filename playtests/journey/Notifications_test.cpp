/*
 * Runs the real notifications manager against a phone that counts the questions for permission and
 * answers them as the test wishes. The player's setting is the other end: switching it on asks the
 * phone again, and a refusal switches it back off.
 */
#include "game/notifications/NotificationsManager.h"

#include <doctest/doctest.h>

#include "game/flow/player/SettingsManager.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
struct Phone : engine::Referable, INotificationService {
  bool willAllow = false, isAllowed = false;
  int questions = 0;
  engine::Task<bool> InitializeAsync(std::vector<Channel>) override { co_return true; }
  InitializationStatus initializationStatus() const override { return InitializationStatus::Success; }
  bool HasPermission() const override { return isAllowed; }
  engine::Task<bool> RequestPermissionAsync() override {
    questions++;
    // Stores the answer as well as returning it, so that HasPermission agrees with it from then
    // on.
    co_return isAllowed = willAllow;
  }
  engine::Task<std::optional<DeviceToken>> GetDeviceTokenAsync() override { co_return std::nullopt; }
  void ScheduleNotification(const Notification&) override {}
  void CancellAllNotifications() override {}
};
}  // namespace

TEST_CASE_FIXTURE(HomeServices,
                  "a phone is asked for notifications whenever the player wants them; its no turns them off") {
  Phone phone;
  auto& settings = service<SettingsManager>();
  engine::Object& object = engine::Object::create("Notifications");
  auto& manager = object.add<NotificationsManager>();
  manager.GameManager::Construct(service<Scene>(), bus());
  manager.Construct(phone, container().get<LocalizationModule>(), settings, *player, container().get<ServerModule>(),
                    container().get<IGDPRModule>(), {});
  await(manager.InitAsync());
  wait(0.2);
  // The first question comes from the initialisation, without the player touching the setting.
  CHECK(phone.questions == 1);
  CHECK_FALSE(settings.allowedNotifications());

  settings.setAllowedNotifications(true);
  CHECK(phone.questions == 2);
  CHECK_FALSE(settings.allowedNotifications());

  phone.willAllow = true;
  settings.setAllowedNotifications(true);
  CHECK(phone.questions == 3);
  CHECK(settings.allowedNotifications());
  // The phone is a local that ends with this test, and the manager still asks it whenever the
  // setting changes, so the manager has to go first.
  object.destroy();
}
