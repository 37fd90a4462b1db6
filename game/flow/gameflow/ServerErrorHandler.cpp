#include "game/flow/gameflow/ServerErrorHandler.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"
#include "framework/server/GameServerErrors.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/requests/PlayerDataRequest.h"

namespace QV::Meta {
using Server::AutoRetryError, Server::ClanServerError, Server::FatalServerError, Server::InfoServerError;

COMPONENT(ServerErrorHandler)

engine::Task<> ServerErrorHandler::InitAsync() {
  hear<ServerError>([this](const ServerError& error) { OnServerError(error); });
  co_return;
}

void ServerErrorHandler::OnServerError(const ServerError& error) {
  // isTakingTurns: the player has used another device, and has just come back to this one. ProcessFatalError lets him
  // log in again without a message.
  const bool isTakingTurns = dynamic_cast<const AccountUsedOnOtherDeviceServerError*>(&error) &&
                             !m_GameFlow->isSessionAnswered() && m_GameFlow->canShowServerErrorDialog();
  if (isTakingTurns || dynamic_cast<const FatalServerError*>(&error)) (void)ProcessFatalError(error);
  else if (dynamic_cast<const AutoRetryError*>(&error)) (void)AutoRetry(error);
  else if (error.isInfoError()) tell(error);
  else if (!m_GameFlow->canShowServerErrorDialog()) (void)HandleServerErrorDuringGameplay(error);
  else ask(error);
}

void ServerErrorHandler::tell(const ServerError& error) {
  if (auto* ban = dynamic_cast<const PlayerBannedServerError*>(&error)) {
    (void)ProcessBan(ban->responce.playerId, ban->responce.playerName);
    return;
  }
  if (dynamic_cast<const MaintenanceServerError*>(&error)) {
    (void)ProcessMaintenance();
    return;
  }
  const auto* taken = dynamic_cast<const NameAlreadyTakenServerError*>(&error);
  const bool isClanName = taken && taken->result == DatabaseResult::AllianceNameAlreadyTaken;
  if (isClanName || dynamic_cast<const ClanServerError*>(&error)) return tellOfClan(error.error, "ID_Ok", nullptr);
  auto* info = dynamic_cast<const InfoServerError*>(&error);
  if (info && info->isToIgnore()) return engine::logError(info->ToString());
  dialog(info ? info->title : "ID_Error", error.error, "ID_Ok", [] {});
}

void ServerErrorHandler::ask(const ServerError& error) {
  Error waiting = error;
  if (error.canRetry)
    return dialog(
        "ID_Error", error.error, "ID_Retry",
        [waiting] {
          if (waiting) waiting->Retry();
        },
        waiting);
  if (dynamic_cast<const OldClientServerError*>(&error))
    return m_EventAggregator->Publish(Events::UpdateDialogNeeded{.isMaintenance = false});

  m_EventAggregator->Publish(Events::StartLoading{Events::StartLoading::LoadingType::ServerError});
  if (auto* ofClan = dynamic_cast<const ClanServerError*>(&error)) {
    const bool isClanOnly = ofClan->dataToRefresh != ClanServerError::DataRefresh::Full;
    return tellOfClan(error.error, isClanOnly ? "ID_RefreshClan" : "ID_Relog", waiting);
  }
  dialog(
      "ID_Error", error.error, "ID_Relog",
      [waiting] {
        if (waiting) waiting->Cancel();  // the session hears of it and begins anew
      },
      waiting);
}

// The dialog may close without an answer, because another dialog replaces it or newer data close all windows. The
// player is then asked again, as the failed request holds up all later ones.
void ServerErrorHandler::dialog(std::string title, std::string text, std::string button, std::function<void()> action,
                                Error waiting) {
  auto dialog = Gui::GenericDialogData::CreateDialog(std::move(title), std::move(text), std::move(button),
                                                     std::move(action), true, Graphic::ColorPreset::get().lightRed);
  dialog.answered = [self = engine::Ref(this), waiting](bool isAnswered) {
    if (!isAnswered && self && waiting) (void)self->HandleServerErrorDuringGameplay(waiting);
  };
  m_EventAggregator->Publish(dialog);
}

// However the dialog is closed, the request that waits is given up.
void ServerErrorHandler::tellOfClan(std::string text, const char* button, Error waiting) {
  auto message = Gui::Clan::ClanGenericSettings::CreateData();
  message.title = "ID_Error";
  message.text1 = std::move(text);
  message.buttonText = button;
  message.buttonAction = [] {};
  message.hideXButton = true;
  message.answered = [waiting] {
    if (waiting) waiting->Cancel();
  };
  m_EventAggregator->Publish(message);
}

engine::Task<> ServerErrorHandler::ProcessFatalError(Error error) {
  co_await engine::unscaledSeconds(0.5);
  if (error) error->Cancel();
}

engine::Task<> ServerErrorHandler::AutoRetry(Error error) {
  engine::logError(error->error);
  co_await engine::seconds(engine::Random::between(0.02f, 0.25f));  // so that clients don't all ask again at once
  if (error) error->Retry();
}

// Asks the player about the error as soon as a dialog may be shown, which isn't during a battle. After PATIENCE, a
// request that can be tried again is sent again without asking.
engine::Task<> ServerErrorHandler::HandleServerErrorDuringGameplay(Error error) {
  constexpr double PATIENCE = 10;  // seconds of game time
  const double start = engine::Time::now();
  const bool mayRetry = m_GameFlow->canAutoRetryEddorDialog();  // false if a dialog is open now
  while (error && !m_GameFlow->canShowServerErrorDialog()) {
    if (mayRetry && error->canRetry && engine::Time::now() > start + PATIENCE) {
      engine::logInfo("#ERROR_HANDLER# try retry after error " + error->error);
      error->Retry();
      co_return;
    }
    co_await engine::nextFrame();
  }
  if (error) OnServerError(*error);
}

engine::Task<> ServerErrorHandler::ProcessBan(std::string playerId, std::string playerName) {
  m_EventAggregator->Publish(Server::RelogEvent{.isStart = true});
  co_await engine::seconds(0.5);
  engine::logInfo("banned: " + playerId + " " + playerName);
  // The dialog has no button. It shows the player's id and name, for which the support desk asks him.
  m_EventAggregator->Publish(Gui::GenericDialogData::CreateDialog(
      m_Localization->Localize("ID_ACCOUNT_HAS_BEEN_BANNED"),
      m_Localization->LocalizeFormat("ID_ACCOUNT_HAS_BEEN_BANNED_DESC", playerId, playerName), "", nullptr, true,
      Graphic::ColorPreset::get().rageRed, true));
}

engine::Task<> ServerErrorHandler::ProcessMaintenance() {
  m_EventAggregator->Publish(Server::RelogEvent{.isStart = true});
  co_await engine::seconds(0.5);
  m_EventAggregator->Publish(Events::UpdateDialogNeeded{.isMaintenance = true});
}

}  // namespace QV::Meta
