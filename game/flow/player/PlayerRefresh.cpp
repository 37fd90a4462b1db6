// The download of all that the server knows of the player, and when it is repeated.
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/interface/TextField.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/gui/GUIMenu.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/PlayerDataRequest.h"

namespace QV::Meta {
using engine::logInfo, engine::Time;

static constexpr double PAUSE_MAKES_OLD = 600;  // seconds; after a longer pause of the game, the player's data are old

engine::Task<bool> PlayerManager::GetPlayerDataAsync() {
  double start = Time::unscaledNow();
  auto download = std::make_shared<GetQuasarVolleyDataServerAction>(*m_Tables, *m_LocalizationModule);
  const std::string variant = wantedVariant();
  if (variant != m_Tables->loaded().variant) download->setConfigsVariant(variant);
  download->AddData(m_DataFunctions);
  co_await m_ServerModule->LoadRequest(download);
  m_LastGetDataTime = Time::unscaledNow() - start;
  if (!download->isSuccess()) co_return false;
  m_IsSessionAnswered = true;
  m_Login->confirm();
  m_LocalizationModule->RequestSystemText(data.playerName() + m_LocalizationModule->Localize("ID_You"));
  m_RequestedVariant = variant;
  m_RefreshPlanned = m_QuietRefreshPlanned = false;
  m_WaitForPlayerData.complete(true);
  m_EventAggregator->Publish(Events::PlayerDataGetDone{});
  co_return true;
}

engine::Task<> PlayerManager::RefreshPlayerDayaAsync() {
  m_EventAggregator->Publish(Server::PlayerDataRefresh{.started = true});
  co_await GetPlayerDataAsync();
  m_EventAggregator->Publish(Server::PlayerDataRefresh{.started = false});
}

engine::Task<> PlayerManager::ChangeLanguage(std::string language) {
  if (language == m_LocalizationModule->currentLanguage().name) {
    engine::logError("Try set same language as selected!!! Skip change");
    co_return;
  }
  m_EventAggregator->Publish(Server::PlayerDataRefresh{.started = true});
  co_await engine::nextFrame();
  co_await m_LocalizationModule->ChangeLanguageAsync(m_LocalizationModule->GetLanguageByName(language));
  co_await engine::nextFrame();
  co_await GetPlayerDataAsync();
  m_EventAggregator->Publish(Server::PlayerDataRefresh{.started = false});
}

// ---- Data grow old

bool PlayerManager::isDataOld(bool isAfterBattle, Reasons reasons) const {
  // The remote settings may have named another variant of the tables since the last download. Each variant is asked for
  // only once.
  const std::string variant = wantedVariant();
  const bool isOther = variant != m_Tables->loaded().variant && variant != m_RequestedVariant;
  const bool isAny = reasons == Reasons::All;
  if (m_RefreshPlanned || isOther) return true;
  if (isAny && (m_QuietRefreshPlanned || serverTime.shouldGetNewData())) return true;
  return std::any_of(m_RefreshReasons.begin(), m_RefreshReasons.end(), [&](const auto& reason) {
    return reason && (isAny || !reason->canWait()) && reason->needsNewData(isAfterBattle);
  });
}

void PlayerManager::onAppPaused(bool isPaused) {
  if (isPaused) {
    m_LastPauseTime = Time::unscaledNow();
    return;
  }
  m_IsSessionAnswered = false;  // until the next login, or the next download of the player's data
  double seconds = Time::unscaledNow() - m_LastPauseTime;
  logInfo("#PlayerManager# game resumed after " + std::to_string(int(seconds)));
  if (seconds <= PAUSE_MAKES_OLD) return;
  PlanDataRefresh();
  if (m_DataChecker == 0) return;
  StopDataCheck();
  StartNewDataCheck();
}

engine::Task<> PlayerManager::RefreshPlayerDataIfNeeded() {
  if (!isDataOld(true)) co_return;
  if (m_GuiModule) m_GuiModule->ShowScreen(nullptr);
  co_await RefreshPlayerDayaAsync();
}

void PlayerManager::StartNewDataCheck() {
  if (m_DataChecker != 0) return;
  m_DataChecker = ++m_DataChecks;
  (void)OldPlayerDataCheckerAsync(m_DataChecker);
}
void PlayerManager::StopDataCheck() { m_DataChecker = 0; }

// Downloads the player's data again whenever they are old.
engine::Task<> PlayerManager::OldPlayerDataCheckerAsync(int check) {
  constexpr double LONGEST_WAIT = 600;  // seconds, for dialogs that the player leaves open
  // A planned download begins at once, before the player opens windows: it would close them.
  bool isUrgent = m_RefreshPlanned;
  if (!isUrgent) co_await engine::unscaledSeconds(1);
  for (double lastFresh = Time::unscaledNow(); m_DataChecker == check; co_await engine::unscaledSeconds(1)) {
    if (!isDataOld(false)) {
      lastFresh = Time::unscaledNow();
      continue;
    }
    // Waits longer if the server is slow.
    if (!std::exchange(isUrgent, false)) co_await engine::unscaledSeconds(m_LastGetDataTime / 2);
    co_await AreNoBlockingDialogsShown();
    const bool canWait = !isDataOld(false, Reasons::Urgent) && Time::unscaledNow() < lastFresh + LONGEST_WAIT;
    if (m_DataChecker == check && !(canWait && isInDialog())) co_await RefreshPlayerDayaAsync();
  }
}

// A dialog that ends at midnight doesn't count once midnight has passed.
bool PlayerManager::isInDialog() const {
  return m_GuiModule && std::ranges::any_of(m_GuiModule->visibleDialogs, [&](const auto& dialog) {
           return !serverTime.shouldGetNewData() || !dynamic_cast<const IEndsAtMidnight*>(dialog.get());
         });
}

static bool isWriting() {
  const engine::Object* selected = engine::Pointer::selected();
  const auto* line = selected ? selected->get<engine::TextField>() : nullptr;
  return line && line->isSelected() && !line->text().empty();
}

// Waits while the player is writing, is in a lesson, or has a dialog open that he must read: a download of his data
// would close all windows.
engine::Task<> PlayerManager::AreNoBlockingDialogsShown() {
  auto isBlocked = [this] {
    if (isWriting()) return true;
    if (!m_GuiModule) return false;
    GUIMenu* menu = m_GuiModule->menu();
    const auto* lessons = menu ? menu->container().find<IMenuTutorials>() : nullptr;
    if (lessons && lessons->tutorialInProgress()) return true;
    const auto& dialogs = m_GuiModule->visibleDialogs;
    return std::any_of(dialogs.begin(), dialogs.end(), [](const auto& dialog) {
      auto* blocking = dynamic_cast<const IBlockDataRefresh*>(dialog.get());
      return dialog && (dialog->menu().isSystem() || (blocking && blocking->NeedBlockRefresh()));
    });
  };
  while (isBlocked()) co_await engine::unscaledSeconds(0.1);
}

}  // namespace QV::Meta
