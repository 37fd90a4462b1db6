/*
 * Starts the notification service once the player's consent arrives, then plans notifications
 * whenever the app loses the focus and cancels them when it comes back. Construct() registers with
 * the consent module, and AcceptConsent() leads to InitializeService(), while InitAsync() only
 * subscribes to events. Planning waits for isReady(), so nothing is scheduled before the service
 * runs and has permission. The device token goes its own way to the server, set off by the service
 * or by the player's data. A click leaves a screen's name behind until GetClickedScreenAndClear()
 * fetches it.
 */
#include "game/notifications/NotificationsManager.h"

#include <ctime>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/flow/player/SettingsManager.h"
#include "game/requests/AccountRequests.h"

namespace QV {

COMPONENT(NotificationsManager)

using Service = Corvane::Core::INotificationService;

// The index is LocalNotificationDefinition::channel; names and descriptions are ids of texts.
static const Service::Channel CHANNELS[] = {{"default", "ID_DEFAULT_CHANNEL_NAME", "ID_DEFAULT_CHANNEL_DESCRIPTION"},
                                            {"support", "ID_SUPPORT_CHANNEL_NAME", "ID_SUPPORT_CHANNEL_DESCRIPTION"}};

void NotificationsManager::Construct(Service& service, Corvane::Core::LocalizationModule& localization,
                                     SettingsManager& settings, Meta::PlayerManager& playerManager,
                                     Corvane::Core::ServerModule& server, Corvane::Core::IGDPRModule& consent,
                                     std::vector<INotificationProvider*> providers) {
  m_Service = service;
  m_Localization = localization;
  m_Settings = settings;
  m_PlayerManager = playerManager;
  m_ServerModule = server;
  m_AllProviders.assign(providers.begin(), providers.end());
  // Comes last, because the consent starts InitializeService(), which uses the members set above.
  consent.Add(*this);
}

engine::Task<> NotificationsManager::InitAsync() {
  hear(m_Service->OnClickedNotification, [this](const auto& data) { OnNotificationClicked(data); });
  // The token and the account may arrive in either order. Both events call the same method, which
  // gives up as long as there is no player id.
  hear(m_Service->OnDeviceTokenReceived, [this](auto&) { (void)SendDeviceTokenToServer(); });
  hear<Events::PlayerDataGetDone>([this](auto&) { (void)SendDeviceTokenToServer(); });
  hear(m_Settings->OnSettingsChanged, [this] { (void)AskForPermissionIfNeeded(); });
  co_return;
}

// ---- The service, as soon as the player has agreed

engine::Task<> NotificationsManager::InitializeService() {
  engine::logInfo("#NOTIFICATIONS# start init");
  // The channels get translated names below, so the texts must be there first.
  co_await m_Localization->waitForInit.task();
  co_await engine::nextFrame();
  std::vector<Service::Channel> channels;
  for (const auto& [id, name, description] : CHANNELS)
    channels.push_back({id, m_Localization->Localize(name), m_Localization->Localize(description)});
  const bool isInitialized = co_await m_Service->InitializeAsync(channels);
  engine::logInfo(std::string("#NOTIFICATIONS# Notifications service initialization completed with status: ") +
                  (isInitialized ? "Success" : "Failed"));
  if (!isInitialized) co_return;
  // Clears what an earlier run of the game has planned. onAppFocused() can't have done so yet, as
  // it returns until the service is initialized.
  m_Service->CancellAllNotifications();
  co_await AskForPermissionIfNeeded();
}

// Runs after the start and again after each change of the settings, so a player who switches
// notifications on later is asked then. A refusal switches the setting off, which makes further
// calls return at once until he switches it on again.
engine::Task<> NotificationsManager::AskForPermissionIfNeeded() {
  if (m_Service->HasPermission() || !m_Settings->allowedNotifications()) co_return;
  engine::logInfo("#NOTIFICATIONS# Try ask.");
  const bool isAllowed = co_await m_Service->RequestPermissionAsync();
  if (!isAllowed) m_Settings->setAllowedNotifications(false);
}

// Gives the player's account the token with which the server sends push notifications to this device. The log shows
// only the token's beginning: whoever knows all of it could send notifications to the player.
engine::Task<> NotificationsManager::SendDeviceTokenToServer() {
  if (m_PlayerManager->data.playerId().empty()) co_return;
  const auto token = co_await m_Service->GetDeviceTokenAsync();
  // A token that the account already has isn't sent again. The copy stored at the end makes this
  // comparison hold from then on.
  if (!token || m_PlayerManager->data.pushToken() == token->Token) co_return;
  engine::logInfo("#NOTIFICATIONS# Obtained PN device token: " + token->ServiceProviderKey + "|" +
                  token->Token.substr(0, 4) + "...");
  m_ServerModule->BufferAction(Server::RegisterPushCommand(token->Token));
  m_PlayerManager->data.setPushToken(token->Token);
}

void NotificationsManager::OnNotificationClicked(const Service::UserData& data) {
  const auto screen = data.find(LocalNotificationDefinition::TARGET_SCREEN);
  // A click without a target screen also overwrites the name left by an earlier click. The name
  // must be set before notificationClicked() fires, so that listeners can fetch it.
  m_ScreenFromNotification = screen == data.end() ? "" : screen->second;
  engine::logInfo("OnNotificationClicked: " + (screen == data.end() ? "null" : screen->second));
  notificationClicked();
}

// ---- What is planned

bool NotificationsManager::isReady() const {
  return m_Service->initializationStatus() == Service::InitializationStatus::Success && m_Service->HasPermission();
}

void NotificationsManager::onAppFocused(bool isFocused) {
  if (!isReady()) return;
  // Cancels in both directions: when the focus is lost, the new plan replaces the old one instead
  // of adding to it.
  m_Service->CancellAllNotifications();
  if (isFocused) return;
  // triggerTime is a point in time, but the service is given the seconds from now until then. The
  // channel is used as an index without a check, so it must be 0 or 1.
  for (const LocalNotificationDefinition& call : PrepareNotifications())
    m_Service->ScheduleNotification({.time = double(call.triggerTime) - engine::Time::date(),
                                     .title = m_Localization->Localize(call.tileId),
                                     .text = m_Localization->Localize(call.descriptionId),
                                     .channel = CHANNELS[call.channel].id,
                                     .userData = call.customData});
}

// Asked at 22:00 with days = 1, it returns nine hours, 32400, unless the clocks change that night.
// mktime() carries surplus days into the next month: 30 January plus 3 becomes 2 February. The -1
// lets it find out whether summer time holds on that day; today's flag could shift the result by
// an hour. With days = 0 the result is negative after seven o'clock.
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

// The player's setting only concerns what features announce: players who stay away for days are reminded in any case.
std::vector<LocalNotificationDefinition> NotificationsManager::PrepareNotifications() const {
  std::vector<LocalNotificationDefinition> all;
  // Each reminder counts from the day on which the player leaves. Coming back cancels those still
  // to come, and leaving again starts the count anew.
  for (int days : {1, 3, 7, 14, 30})
    all.push_back(LocalNotificationDefinition::in(untilMorning(days), "LapsedPlayer" + std::to_string(days)));
  if (m_PlayerManager->data.playerId().empty()) return all;  // the player has no account yet
  // Providers are asked even if the setting is off; they are told so and choose what to return.
  for (const auto& provider : m_AllProviders)
    std::ranges::copy(provider->ScheduleNotifications(m_Settings->allowedNotifications()), std::back_inserter(all));
  return all;
}

}  // namespace QV
