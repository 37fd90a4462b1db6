#include "game/flow/player/PlayerManager.h"

#include <random>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/accounts/Authentication.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/accounts/RemoteConfigs.h"
#include "framework/content/Constants.h"
#include "framework/gui/GUIModule.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"
#include "framework/server/CommandsRefused.h"
#include "framework/server/GameServerErrors.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/requests/AccountRequests.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/PlayerDataRequest.h"

namespace QV::Meta {
using engine::logInfo, engine::Time;

COMPONENT(PlayerManager)

// The server only carries out the first request of each number. `count` makes the numbers of one millisecond differ.
static std::string requestNumber() {
  static unsigned count = std::random_device()();
  return std::to_string(int64_t(Time::date() * 1000)) + "-" + std::to_string(10000 + count++ % 89999);
}

PlayerManager::PlayerManager() {
  AddDataObject<DatabasePlayerData>(data, "playerData");
  AddDataObject<Server::ServerTimeData>(serverTime, "playerData/time");
  AddDataObject<WalletRaw>(data.wallet, "playerData/wallet");
}

void PlayerManager::Construct(EventAggregator& events) {
  data.Construct(*m_Tables, *m_LocalizationModule, *m_ServerModule, events);

  engine::Ref self = this;
  m_ServerModule->headers.push_back(
      [self] { return TextMap::Entry("token", self && self->isRegistered() ? self->login().token : ""); });
  m_ServerModule->headers.push_back([] { return TextMap::Entry("uid", requestNumber()); });
}

engine::Task<> PlayerManager::InitAsync() {
  hear<ServerError>([this](const ServerError& error) { OnServerError(error); });
  hear<Events::GameFlowEnterMenu>([this](auto&) { StartNewDataCheck(); });
  hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
    if (loading.type == Events::StartLoading::LoadingType::StartGame) StopDataCheck();
  });
  hear<CommandsRefused>([this](auto&) { PlanDataRefresh(); });
  co_await RegisterOrLoginPlayerAsync();
}

engine::Task<> PlayerManager::untilPlayerData() {
  for (bool isThere = false; !isThere;) isThere = co_await m_WaitForPlayerData.task();
}

// ---- To pay

// Advertisements and real money are the shop's business (IPayDesk).
bool PlayerManager::pay(int32_t price, Wallet::Currency currency) {
  const Server::Cost cost{currency, price};
  if (!cost.isForWallet()) return cost.isFree();
  return price <= 0 || data.MenuCanPayCheck(price, currency, true);
}

// Errors that concern the clan alone: its own service loads the clan's data anew.
static bool isOfClan(const ServerError& error) {
  const auto* ofClan = dynamic_cast<const Server::ClanServerError*>(&error);
  return ofClan && ofClan->dataToRefresh != Server::ClanServerError::DataRefresh::Full;
}

// Whether the player is shown why the request was refused, such as a name that is taken.
static bool isTold(const ServerError& error) {
  const auto* info = dynamic_cast<const Server::InfoServerError*>(&error);
  return error.isInfoError() && !(info && info->isToIgnore());
}

using Balances = std::array<int32_t, size_t(Wallet::Currency::EnumerateLimit)>;
static Balances balancesOf(const Wallet& wallet) {
  Balances all;
  for (size_t i = 0; i < all.size(); i++) all[i] = wallet.Get(Wallet::Currency(i));
  return all;
}

engine::Task<bool> PlayerManager::buy(int32_t price, Wallet::Currency currency, std::shared_ptr<ServerAction> request,
                                      std::function<void()> paid) {
  const Balances before = balancesOf(data.wallet);
  if (m_ServerModule->isAsked(*request) || !pay(price, currency)) co_return false;
  if (paid) paid();
  const Balances after = balancesOf(data.wallet);
  const auto isReplaced = std::make_shared<bool>(false);
  const Disposable watch = data.wallet.Subscribe(this, [isReplaced](auto&) { *isReplaced = true; });
  co_await m_ServerModule->LoadRequest(request);
  watch.Dispose();
  // If the player's data were downloaded meanwhile, the new balances don't include this purchase yet: it is applied to
  // them again.
  for (size_t i = 0; *isReplaced && i < after.size(); i++)
    if (after[i] != before[i]) data.wallet.Add(after[i] - before[i], Wallet::Currency(i));
  if (request->isSuccess()) co_return true;
  if (price > 0 && currency != Wallet::Currency::Free) data.wallet.Add(price, currency);
  // If the error doesn't tell why the request was refused, the server may have carried it out all the same. The
  // player's data are downloaded anew to find out.
  if (!isTold(*request->error) && !isOfClan(*request->error)) PlanDataRefresh();
  co_return false;
}

// Drops the requests that wait, and keeps all commands back until the next login: the server would refuse them now.
static void endSession(ServerModule& server) {
  server.RemoveUnprocessedActions();
  server.requestBuffer.Pause(true);
}

// Begins the wait for the next session's data. Callers that still wait for the old session's data get false.
void PlayerManager::startNewWait() {
  engine::Completion<bool> former = std::exchange(m_WaitForPlayerData, {});
  former.complete(false);
}

// ---- The account of the identity service

PlayerLoginInfo& PlayerManager::login() const { return m_Login->loginData.GetLogin(); }
std::string PlayerManager::accountId() const { return m_Authentication->primaryAccount().firebaseAccountId(); }
bool PlayerManager::isRegistered() const {
  return login().isAlreadyRegistered() && login().firebaseAccountId == accountId();
}

engine::Task<std::string> PlayerManager::proveAccount() {
  try {
    std::string proof = co_await m_Authentication->primaryAccount().GetLoginToken();
    co_return proof;
  } catch (...) {
    engine::logCaught("#ACCOUNT# no proof of the account");
  }
  co_return "";
}

// ---- The session

std::string PlayerManager::wantedVariant() const { return m_RemoteConfigs->GetValue("config_variant"); }

void PlayerManager::keepSession(const std::string& token, const std::string& accountId) {
  m_IsSessionAnswered = true;
  login().token = token;
  const std::string former = std::exchange(login().firebaseAccountId, accountId);
  m_Login->Save();
  // Commands of the former account must not be sent.
  if (!former.empty() && former != accountId) m_ServerModule->requestBuffer.clearAll();
  m_ServerModule->requestBuffer.Pause(false);
}

engine::Task<> PlayerManager::RegisterOrLoginPlayerAsync() {
  logInfo("#ACCOUNT# start register or login");
  co_await m_Authentication->WaitForInitializationAsync();
  if (isRegistered()) {
    constexpr double HALF_A_DAY = 12 * 60 * 60;
    m_RemoteConfigs->Download(login().registerTimestamp, HALF_A_DAY);
  } else {
    co_await m_RemoteConfigs->DownloadWithTimeOutAsync(int64_t(Time::date()), 1);
    std::string proof = co_await proveAccount();
    if (proof.empty()) {
      (void)ClearAndRegisterAgain();
      co_return;
    }
    bool isAccepted = co_await RegisterAccount(accountId(), proof);
    if (!isAccepted) co_return;  // OnServerError decides what follows
  }
  // The record that is downloaded must contain the player's last battle, even if the program was killed before the
  // battle's report was answered.
  bool isReported = !data.battleReport || co_await data.battleReport->sendUnanswered();
  if (!isReported) co_return;
  bool isThere = co_await GetPlayerDataAsync();
  if (!isThere) co_return;
  m_PauseToRegister = 0;
  m_ServerModule->requestBuffer.StartBuffer();
}

engine::Task<bool> PlayerManager::RegisterAccount(std::string accountId, std::string proof) {
  auto action = std::make_shared<Server::QvRegisterOrLoginAction>(
      serverPassword, proof, accountId, m_LocalizationModule->currentLanguage().name, wantedVariant());
  co_await m_ServerModule->LoadRequest(action);
  if (action->isSuccess()) {
    login().registerTimestamp = int64_t(Time::date());
    keepSession(action->serverResult->token, accountId);
  }
  co_return action->isSuccess();
}

engine::Task<bool> PlayerManager::LoginAsync(std::string accountId, std::string proof) {
  auto action = std::make_shared<LoginServerAction>(proof);
  co_await m_ServerModule->LoadRequest(action);
  if (action->isSuccess()) keepSession(action->serverResult->token, accountId);
  co_return action->isSuccess();
}

engine::Task<> PlayerManager::RelogAsync(bool keepsCommands) {
  logInfo("PlayerManager Reloging");
  if (!m_WaitForPlayerData.isDone()) startNewWait();
  endSession(*m_ServerModule);
  if (!keepsCommands) m_ServerModule->requestBuffer.ClearSavedBuffers();
  m_EventAggregator->Publish(Server::RelogEvent{.isStart = true});
  co_await m_Authentication->WaitForInitializationAsync();
  std::string proof = co_await proveAccount();
  if (proof.empty()) {
    (void)ClearAndRegisterAgain();
    co_return;
  }
  bool isAccepted = co_await LoginAsync(accountId(), proof);
  if (!isAccepted) co_return;
  bool isReported = !data.battleReport || co_await data.battleReport->sendUnanswered();
  if (!isReported) co_return;
  bool isThere = co_await GetPlayerDataAsync();
  if (!isThere) co_return;
  m_ServerModule->requestBuffer.StartBuffer();  // the first login may have failed before it started the buffer
  m_EventAggregator->Publish(Server::RelogEvent{.isEnd = true});
}

engine::Task<> PlayerManager::ClearAndRegisterAgain() {
  m_EventAggregator->Publish(Server::RelogEvent{.isStart = true});
  startNewWait();
  const engine::Task<bool> wait = waitForPlayerData();
  logInfo("#ACCOUNT# clearing login");
  endSession(*m_ServerModule);
  login().token.clear();
  co_await engine::unscaledSeconds(m_PauseToRegister);
  m_PauseToRegister = std::clamp(m_PauseToRegister * 2, 1.0, 30.0);
  co_await m_Authentication->WaitForInitializationAsync();
  bool isKnown = co_await m_Authentication->primaryAccount().CheckAndRecreateAccount();
  if (isKnown) {
    m_EventAggregator->Publish(Server::RelogEvent{.isEnd = true});
    co_await RegisterOrLoginPlayerAsync();
  } else {
    auto dialog = Gui::GenericDialogData::CreateDialog("ID_Error", "ID_UnableToConnectToServer", "ID_Ok", nullptr, true,
                                                       Graphic::ColorPreset::get().lightRed);
    dialog.answered = [self = engine::Ref(this), wait](bool) {
      if (self) (void)self->registerOnceRead(wait);
    };
    m_EventAggregator->Publish(dialog);
  }
}

// The player must first have read any open dialog: if the login failed again, a new dialog would cover it.
engine::Task<> PlayerManager::registerOnceRead(engine::Task<bool> wait) {
  co_await AreNoBlockingDialogsShown();
  if (!wait.isDone()) co_await ClearAndRegisterAgain();  // startNewWait() ends `wait` when another login begins
}

// The player logs in or registers again once ServerErrorHandler has cancelled the failed request.
void PlayerManager::OnServerError(const ServerError& error) {
  if (error.canRetry || error.isInfoError()) return;
  if (isOfClan(error)) return;
  StopDataCheck();
  auto* fatal = dynamic_cast<const Server::FatalServerError*>(&error);
  if (fatal && fatal->needRegister) error.canceled.add(this, [this] { (void)ClearAndRegisterAgain(); });
  else error.canceled.add(this, [this] { Relog(); });
}

// ---- Small things

engine::Task<> PlayerManager::GenerateTeamCodeAction() {
  auto action = std::make_shared<Server::GenerateTeamCodeAction>();
  co_await m_ServerModule->LoadRequest(action);
  if (action->isSuccess()) data.setTeamCode(action->serverResult->teamCode);
}

Gui::GenericDialogData PlayerManager::GetReportPlayerGenericData(
    const std::string& playerName, const std::string& playerId, const std::string& place,
    const std::map<std::string, std::string>& details) const {
  auto report = [events = m_EventAggregator, reported = Events::PlayerReported{playerId, place, details}] {
    events->Publish(reported);
  };
  return Gui::GenericDialogData::CreateDialog(m_LocalizationModule->Localize("ID_ReportAPlayer"),
                                              m_LocalizationModule->LocalizeFormat("ID_ReportPlayerXText", playerName),
                                              m_LocalizationModule->Localize("ID_Report"), report, nullptr,
                                              Graphic::ColorPreset::get().softRed, true);
}

int PlayerManager::PlayerPointsForCard(std::string_view rarity) const {
  return generalNumber(m_Tables->tables(), "HeroCardValue" + std::string(rarity));
}

}  // namespace QV::Meta
