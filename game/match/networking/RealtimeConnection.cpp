/*
 * Gathers the players of a battle or a party by handing the work to one active observer at a time,
 * which uses the relay or bots. ClerBeforeGameLoad() resets the terms and players, then
 * StartConnection() picks the observer, which gets a DoUpdate() each frame until StartGame() sets
 * the status to inGame. The observers that need the relay share one client, whose disconnects
 * arrive here first and then go on to the observer, unless it moves elsewhere or bots take over. A
 * record of the battle on the device lets the player rejoin after a break or a restart.
 */
#include "game/match/networking/RealtimeConnection.h"

#include <sstream>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/basics/Cipher.h"
#include "framework/content/config/Json.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/OfflineBattles.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/networking/RealtimePinger.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "game/progression/SeasonManager.h"
#include "game/social/chat/ConnectionManager.h"
#include "lockstep/session/Session.h"

namespace QV::Networking {

using Corvane::Core::RealtimeClient, Corvane::Core::RealtimeRoom, Corvane::Core::valueOf;
using Ids = MatchmakingConstants::Ids;

COMPONENT(RealtimeConnection)

// Each region of the relay gives the player a ticket of its own, which proves who he is.
static std::string ticketName(const RealtimeClient& client) {
  // The player's id is part of the name, so several players on one device don't use each other's
  // tickets.
  return "RelayTicket " + client.region() + " " + client.userId;
}

RealtimeConnection::RealtimeConnection() : m_Random(engine::Random::between(0, INT32_MAX)) {}
RealtimeConnection::~RealtimeConnection() = default;

void RealtimeConnection::Constructor(Meta::LegendsManager& legendsManager, Meta::ModeSlotsManager& modeSlots,
                                     Meta::SeasonManager& season, Meta::CustomizationsManager& looks,
                                     Meta::PlayerCustomizationInventory& inventory, Corvane::Core::TablesModule& tables,
                                     Meta::HeroOfTheWeekManager* week, Meta::ScavengerHuntManager* hunt) {
  const MatchServices services{*m_GameFlow, *m_PlayerManager, legendsManager, modeSlots, season,
                               looks,       inventory,        tables,         week,      hunt};
  // The order matters: m_Players gets a reference to *m_Terms, so the terms must exist first. Both
  // draw from the same m_Random.
  m_Terms.emplace(*this, services, m_Random);
  m_Players.emplace(*this, *m_Terms, services, m_Random);
}

engine::Task<> RealtimeConnection::InitAsync() {
  hear<Events::AllResourcesLoaded>([this](auto&) {
    // The scene may be loaded before or after the players are gathered, so the flag stays set
    // until ClerBeforeGameLoad(), and checkResources() is also called by StartFinalGameLoading().
    m_ResourcesLoaded = true;
    checkResources();
  });
  co_return;
}

// Sends what is waiting, and handles what the relay has sent.
void RealtimeConnection::pump() {
  // The client counts in milliseconds of unscaled time, so 1.5 seconds become 1500, and its clock
  // runs on when the game's time is slowed or stopped.
  if (m_RealtimeClient) m_RealtimeClient->pump(int64_t(engine::Time::unscaledNow() * 1000));
}

// Once a frame, also in the menu.
void RealtimeConnection::onFrame() {
  pump();
  // The relay is pumped in every state, but DoUpdate() ends with the gathering. A RealtimePinger
  // gets no DoUpdate() from here either, as isManagingConnection() leaves it out.
  if (isManagingConnection() && m_ConnectionStatus != ConnectGameStatus::inGame)
    m_ActiveObserver->DoUpdate(m_ConnectionStatus);
}

// Tells the player's party at once whether he is there: a paused program may not run again for long.
void RealtimeConnection::onAppPaused(bool isPaused) {
  auto* party = partyBuilder();
  if (!party) return;
  party->tellReady();
  // On a return, the next onFrame() sends the message; before a pause there may be no next frame.
  if (isPaused) pump();
}

// Tells the player's party that he has left, or his friends would wait for him. In a battle his place is kept: he may
// come back.
void RealtimeConnection::OnQuit() {
  auto* party = partyBuilder();
  if (!party) return;
  party->Leave();
  // Leave() needs this last pump, as no further frame can be relied on to send its message.
  pump();
}

// ---- The relay

bool RealtimeConnection::hasRelay() const { return m_Relay && !m_Relay->address.empty(); }

// Made once and then reused by each observer, so the listeners below are attached a single time.
// The caller must have made sure of hasRelay(), as the address is read without a check.
RealtimeClient& RealtimeConnection::client() {
  if (!m_RealtimeClient) {
    m_RealtimeClient = std::make_unique<RealtimeClient>(Corvane::Core::relayAt(m_Relay->address));
    m_RealtimeClient->appVersion = "p:" + engine::Device::get().appVersion;
    m_RealtimeClient->connectedToMaster.add(this, [this] {
      // From here on, a break counts as the loss of a working connection and no longer as a failed
      // first attempt. The ticket is saved for the next visit to this region.
      m_IsInInitialConnect = false;
      m_PersistenceModule->saveText(ticketName(*m_RealtimeClient), m_RealtimeClient->ticket);
    });
    // On joining, all properties of the room are applied; later, just those that have changed.
    m_RealtimeClient->joinedRoom.add(this, [this] { m_Terms->applyRoom(m_RealtimeClient->room()->properties); });
    m_RealtimeClient->roomPropertiesChanged.add(this,
                                                [this](const Properties& changed) { m_Terms->applyRoom(changed); });
    m_RealtimeClient->playerEntered.add(this, [this](const auto&) { noteCompany(); });
    m_RealtimeClient->playerLeft.add(this, [this](const auto&) { noteCompany(); });
    m_RealtimeClient->disconnected.add(this, [this](Cause cause) { onDisconnected(cause); });
  }
  return *m_RealtimeClient;
}

void RealtimeConnection::connectToRegion(const std::string& code) {
  RealtimeClient& relay = client();
  relay.userId = m_PlayerManager->data.playerId();
  relay.nickName = m_PlayerManager->data.playerName();
  relay.connectToRegion(code);
  // The ticket's second part proves that this is a player of the game server, without revealing his session.
  const std::string session = m_Login ? m_Login->loginData.GetLogin().token : "";
  // ticketName() reads the region from the client, so the ticket is looked up after
  // connectToRegion(). If none is saved, the first part is empty, but the space stays and the hash
  // is still the second part.
  relay.ticket =
      m_PersistenceModule->Load(ticketName(relay)).value_or("") + " " + Corvane::Core::sha256(session + relay.userId);
}

void RealtimeConnection::onDisconnected(Cause cause) {
  engine::logInfo("#NETWORK# disconnected: " + std::to_string(int(cause)));
  // Read and reset at once, so that the flag can't leak into the next connection, whichever way
  // this method returns.
  const bool isInitial = std::exchange(m_IsInInitialConnect, false);
  // If the observer goes on elsewhere, this isn't a failure: the status, the lobby's list and the
  // observer stay as they are.
  if (cause != Cause::OwnWish && isManagingConnection() && m_ActiveObserver->goesOnElsewhere(cause))
    return void(m_IsInInitialConnect = true);  // the observer now opens a new connection, which counts as a first one
  // With bots in place of the people, the battle goes on and nothing more is reported. Otherwise a
  // full relay is handled below like other failures.
  if (cause == Cause::UserLimit && onUserLimit()) return;
  if (cause != Cause::OwnWish) {
    engine::logWarning(std::string("#NETWORK# the relay is gone") + (isInitial ? ", from the start" : ""));
    isInitial ? pingCache.Clear() : pingCache.measureAgain();
    // Returns before the observer is told of a failure. By then the old observer has been
    // replaced, and the new one has no connection to lose.
    if (cause == Cause::TimeOut && canGoOnWithBots()) return SwitchToSoloOffline();
    if (isManagingConnection()) m_ActiveObserver->OnConnectionFail(cause, isInitial);
  }
  // Reached by the player's own wish as well as by failures. The status and the list are reset
  // before the observer is told, so whatever it starts finds them in order.
  m_ConnectionStatus = ConnectGameStatus::disconnected;
  m_ConnectedPlayersCache.clear();
  if (m_ActiveObserver) m_ActiveObserver->OnDisconnectedFromRealtime();  // last, as it may load another scene
}

// Whether the player's battle hasn't begun, and can be played with bots alone.
bool RealtimeConnection::canGoOnWithBots() const {
  // OnMaxCCuReached() is called only for its result: whether the battle can be played with bots alone. The event isn't
  // published, as the relay isn't full.
  RealtimeMaxCCUReached unpublished;
  // The status is checked first, so the observer isn't asked once the gathering is over.
  return isManagingConnection() && m_ConnectionStatus == ConnectGameStatus::startConnecting &&
         m_ActiveObserver->OnMaxCCuReached(unpublished);
}

bool RealtimeConnection::onUserLimit() {
  RealtimeMaxCCUReached event;
  const bool canPlayOffline =
      m_ActiveObserver && m_ActiveObserver->IsRunning() && m_ActiveObserver->OnMaxCCuReached(event);
  // Published whether or not bots can take over. The observer is replaced only after that, as
  // SwitchToSoloOffline() destroys the one that was just asked.
  Publish(event);
  if (canPlayOffline) SwitchToSoloOffline();
  return canPlayOffline;
}

// Plays on with bots alone. The match's scene is loaded already; only the other players are missing.
void RealtimeConnection::SwitchToSoloOffline() {
  engine::logInfo("#OFFLINE# the relay can't be used now");
  // Back to the first stage, as the seats are filled anew. Replacing the observer also ends the
  // listeners that an OnlineObserver has added to the client.
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<OfflineSingle>(*this, m_GameFlow->StartedGameMode(), false);
}

// ---- Regions

bool RealtimeConnection::isPingInProgress() const {
  return m_ActiveObserver && m_ActiveObserver->IsRunning() && dynamic_cast<RealtimePinger*>(m_ActiveObserver.get());
}
bool RealtimeConnection::isManagingConnection() const {
  // A running pinger counts as busy, but not as managing a connection. So StartConnection() may
  // replace it, while StartTeamBuilder() refuses until it is done.
  return m_ActiveObserver && m_ActiveObserver->IsRunning() && !isPingInProgress();
}

const IRealtimeObserver* RealtimeConnection::battleObserver() const {
  return isManagingConnection() ? m_ActiveObserver.get() : nullptr;
}

// Meant to be called again until it is true: a call that starts the measuring still returns false.
// With allowAsk, it also stays false while a pinger runs, even if the cache is already filled;
// without it, a filled cache is enough.
bool RealtimeConnection::HaveRegionPings(bool allowAsk) {
  if (!hasRelay()) return false;
  if (!pingCache.needAsk()) return !allowAsk || !isPingInProgress();
  if (allowAsk) AskForRegionPings();
  return false;
}

void RealtimeConnection::AskForRegionPings() {
  // Repeated calls don't restart a measurement, and a battle or party under way isn't disturbed.
  if (m_ActiveObserver && m_ActiveObserver->IsRunning()) return;
  m_IsInInitialConnect = true;
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<RealtimePinger>(*this, client());
}

// ---- From the menu into a battle

void RealtimeConnection::SetOffline(bool ftue, bool offline, bool noMatchmaking) {
  // The three flags keep their values over several battles until the next call.
  m_IsFtue = ftue;
  m_IsForcedOffline = offline;
  m_SkipMatchmaking = noMatchmaking;
}

void RealtimeConnection::ClerBeforeGameLoad(bool isReconnect, Mode startedGameMode) {
  // This has to come before the match's scene reports that it is loaded. If it came later, it
  // would wipe out that report, and checkResources() would wait for another.
  m_ResourcesLoaded = false;
  m_ConnectionStatus = ConnectGameStatus::disconnected;
  m_Terms->Begin(*startedGameMode, isReconnect);
  m_Players->Begin();
}

// The bounds are percentages of all players, rounded down. With 10 players, a minimum of 25 and a
// maximum of 50, least is 10 * 25 / 100 = 2 and most is 5. Even at 100 percent, most is 9, which
// leaves a seat for the player.
int RealtimeConnection::botsOnStart(const GameModeSetting& mode) {
  const int players = mode.GetPlayersCount();
  const int most = std::min(players - 1, players * m_Terms->constant(Ids::OnlineBattlesBotsOnStartMax) / 100);
  const int least = std::max(players * m_Terms->constant(Ids::OnlineBattlesBotsOnStartMin) / 100, 0);
  // If the bounds meet or cross, such as 8 and 5, nothing is drawn and the upper one wins. The + 1
  // makes `most` itself a possible result.
  return least < most ? m_Random.nextInt(least, most + 1) : std::max(most, 0);
}

void RealtimeConnection::StartConnection(Mode gameSettings, const Party& party, const std::string& useRegion) {
  if (isManagingConnection()) return engine::logError("Can not start connection because already have one");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ConnectedPlayersCache.clear();
  // Until the match knows the player, there is nothing that he could come back to.
  // FullRegisteredForGame() sets it again.
  m_CanReconnect = false;
  Publish(StartConnecting{});
  // The ping counts only if no region is prescribed; with useRegion, the player goes there however
  // far it is.
  const bool isTooFar = useRegion.empty() && pingCache.bestRegionPing() > m_Terms->constant(Ids::pingLimit);
  const bool isTeam = gameSettings->isPartyMode(), hasFriends = isTeam && !party.mates.empty();
  // Friends keep a team battle on the relay in spite of the other conditions, as an OfflineTeam
  // gets only the mode and would play without them.
  if (!hasFriends && (!hasRelay() || m_SkipMatchmaking || m_IsForcedOffline || isTooFar)) {
    engine::logInfo("#OFFLINE# starting an offline battle");
    if (isTeam) m_ActiveObserver = std::make_unique<OfflineTeam>(*this, gameSettings);
    else m_ActiveObserver = std::make_unique<OfflineSingle>(*this, gameSettings, m_IsFtue);
    return;
  }
  m_IsInInitialConnect = true;
  // The client is reused, so properties from an earlier room or party would otherwise remain
  // beside the new ones.
  client().clearPlayerProperties();
  client().setPlayerProperties(m_Players->playerProperties(*gameSettings));
  std::unique_ptr<RealtimeSingleBattle> battle;
  // A player without mates gets seat 0, the leader's, even if his party object still holds another
  // seat.
  if (isTeam)
    battle = std::make_unique<RealtimeTeamBattle>(*this, client(), gameSettings, party.mates,
                                                  hasFriends ? party.ownSeat : 0);
  else battle = std::make_unique<RealtimeSingleBattle>(*this, client(), gameSettings, botsOnStart(*gameSettings));
  // The battle becomes the active observer only after Connect(), so whatever is called back during
  // it still finds the former one.
  battle->Connect(useRegion);
  m_ActiveObserver = std::move(battle);
}

// ---- A party

RealtimePartyBuilder* RealtimeConnection::StartTeamBuilder(Party& party, bool useTimeouts, Mode gameMode,
                                                           double battleLasts, const std::string& rejoins) {
  if (m_ActiveObserver && m_ActiveObserver->IsRunning()) {
    engine::logError("#TEAM# no party now: something else is under way");
    return nullptr;
  }
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<RealtimePartyBuilder>(
      *this, client(), party, RealtimePartyBuilder::Start{useTimeouts, std::move(gameMode), battleLasts, rejoins});
  // The builder belongs to m_ActiveObserver. The pointer is void as soon as another observer takes
  // its place, so callers should ask partyBuilder() again rather than keep it.
  return partyBuilder();
}

RealtimePartyBuilder* RealtimeConnection::partyBuilder() const {
  auto* party = dynamic_cast<RealtimePartyBuilder*>(m_ActiveObserver.get());
  // A builder that has stopped may still be the active observer; it counts as no party.
  return party && party->IsRunning() ? party : nullptr;
}

PartyChatChannel* RealtimeConnection::partyChat() const { return m_Chats ? m_Chats->partyChat.get() : nullptr; }

bool RealtimeConnection::hasPartyLeaderLeft() const {
  // IsRunning() isn't asked, so the answer can still be had after the battle has ended, until
  // another observer replaces it.
  const auto* battle = dynamic_cast<RealtimeTeamBattle*>(m_ActiveObserver.get());
  return battle && battle->hasPartyLeaderLeft();
}

void RealtimeConnection::keepParty(const std::string& leader) {
  const std::string name = "Party " + playerId();  // several players may use this device
  std::string party = leader;
  // The text has the leader's id on its first line and the code on its second, which is how
  // keptParty() reads it. An empty leader gives an empty text, and the device is written to only
  // if something has changed.
  if (!leader.empty() && m_Party) party += "\n" + m_Party->lastUsedTeamCode();
  if (m_PersistenceModule->Load(name).value_or("") != party) m_PersistenceModule->saveText(name, party);
}
RealtimeConnection::KeptParty RealtimeConnection::keptParty() const {
  KeptParty party;
  std::istringstream lines(m_PersistenceModule->Load("Party " + playerId()).value_or(""));
  // If a line is missing, getline() leaves its string empty, so a text without a code gives a
  // leader alone.
  std::getline(lines, party.leader);
  std::getline(lines, party.code);
  return party;
}

// ---- Back into a battle

void RealtimeConnection::FullRegisteredForGame() {
  const auto* battle = dynamic_cast<RealtimeSingleBattle*>(m_ActiveObserver.get());
  if (!isOnline() || !battle) return;
  // The old value tells a first entry from a return: StartConnection() has set it to false, while
  // a player who rejoins finds it true.
  const bool isBack = std::exchange(m_CanReconnect, true);
  // A player who has returned to his battle has it kept since its beginning, and maybe as one that is decided.
  if (!isBack || !unfinishedBattle()) keepBattle(battle->roomName());
  // Comes after keepBattle(), as it changes the kept record and needs the room's name in it.
  noteCompany();
}

void RealtimeConnection::keepBattle(const std::string& room, double lasts) {
  const GameModeSetting& mode = *m_GameFlow->StartedGameMode();
  // The end is kept as a point in server time, so it holds after a restart: at 1000 with `lasts`
  // 600, the record is good until 1600.
  UnfinishedBattle kept{m_PlayerManager->data.playerId(),
                        mode.modeName(),
                        mode.pickedMapName,
                        GetRegion(),
                        room,
                        serverTime() + lasts,
                        m_Terms->version()};
  // The mates are stored under their seats, not under i. Without a party the map stays empty, and
  // keepOnlyParty() will then forget the battle altogether.
  for (int i = 0; const auto* mate = m_Party ? m_Party->GetTeamMate(i) : nullptr; i++)
    kept.party[mate->inTeamIndex] = Corvane::Core::jsonText(*mate);
  kept.inTeamIndex = m_GameFlow->inTeamIndex();
  m_PersistenceModule->Save(kept);
}

// Notes in the kept battle whether other people are in it at the moment.
void RealtimeConnection::noteCompany() {
  auto battle = unfinishedBattle();
  if (!battle || !room() || battle->room != room()->name) return;  // the player isn't in that battle, or it is decided
  // The player himself is one of those present, so a count of 1 means that he is alone.
  const bool isAlone = presentIn(*room()).size() == 1;
  if (std::exchange(battle->isAlone, isAlone) != isAlone) m_PersistenceModule->Save(*battle);
}

std::optional<UnfinishedBattle> RealtimeConnection::unfinishedBattle() const {
  auto battle = m_PersistenceModule->Load<UnfinishedBattle>();
  const bool isHis = !battle.playerId.empty() && battle.playerId == m_PlayerManager->data.playerId();
  // When a battle is over, the player's friends may still look at their results.
  const double lapses = battle.until + (battle.room.empty() ? RealtimePartyBuilder::RETURN_TIMEOUT : 0);
  // The record counts only for the same player, the same version of the terms and before it
  // lapses. A record that fails is left on the device, but treated as if there were none.
  const bool mayGoOn = hasRelay() && isHis && battle.version == m_Terms->version() && serverTime() < lapses;
  return mayGoOn ? std::optional(std::move(battle)) : std::nullopt;
}

void RealtimeConnection::keepOnlyParty() {
  auto battle = unfinishedBattle();
  if (!battle) return;
  if (battle->party.empty()) return forgetBattle();
  // Moves the end from the time for rejoining to the time for watching: with 600 and 900 seconds,
  // 1600 becomes 1900. This must happen before the room is cleared, as the empty room keeps a
  // second call from adding the difference again.
  if (!battle->room.empty()) battle->until += UnfinishedBattle::WATCHED_WITHIN - UnfinishedBattle::REJOIN_WITHIN;
  battle->room.clear();
  m_PersistenceModule->Save(*battle);
}

// The saved blank has no player's id, and so unfinishedBattle() turns it down.
void RealtimeConnection::forgetBattle() { m_PersistenceModule->Save(UnfinishedBattle{}); }

void RealtimeConnection::ProcessDisconnect() {
  if (m_GameFlow->keepInGameAfterDisconnect()) return;  // the match has ended, and the player sees who has won
  // The game flow permits the return before the event goes out, so those who hear it can act on it
  // at once.
  if (m_CanReconnect) m_GameFlow->AllowReconnect();
  Publish(GameDisconnected{m_CanReconnect});
}

// There are two ways back. If the connection broke while the program ran, the battle's observer is
// still there and reconnects itself. If not, for instance after a restart, one is built from the
// kept record, and remember() tells it the region and the room to return to.
void RealtimeConnection::TryReconnectAndRejoin() {
  m_ConnectedPlayersCache.clear();
  const auto unfinished = unfinishedBattle();
  if (!dynamic_cast<RealtimeSingleBattle*>(m_ActiveObserver.get()) && unfinished) {
    const Mode mode = m_GameFlow->StartedGameMode();
    client().setPlayerProperties(m_Players->playerProperties(*mode));
    auto battle = mode->isPartyMode() ? std::make_unique<RealtimeTeamBattle>(*this, client(), mode, Party::Mates(), 0)
                                      : std::make_unique<RealtimeSingleBattle>(*this, client(), mode, 0);
    battle->remember(unfinished->region, unfinished->room);
    m_ActiveObserver = std::move(battle);
    m_CanReconnect = true;  // if the connection breaks again, the player may rejoin once more
  }
  const bool isTried = m_ActiveObserver && m_ActiveObserver->Reconnect();
  engine::logInfo(std::string("#NETWORK# rejoining the battle: ") + (isTried ? "tried" : "there is none"));
  if (!isTried) return Publish(NoGameToReconnect{false});
  // Set only once the observer has taken up the attempt; otherwise the status stays as it was and
  // NoGameToReconnect is the answer.
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  Publish(StartConnecting{});
}

bool RealtimeConnection::DisconnectIfConnected() {
  if (m_ActiveObserver) m_ActiveObserver->Disconnect();
  // True means that the line is still there after the request, so the caller has to wait for the
  // disconnection to arrive.
  return m_RealtimeClient && m_RealtimeClient->hasLine();
}

void RealtimeConnection::FastStart() {
  // Has no effect on battles over the relay, where the observer isn't an OfflineBase.
  if (auto* offline = dynamic_cast<OfflineBase*>(m_ActiveObserver.get())) offline->FastStart();
}

void RealtimeConnection::PrepareToStart() {
  // Only the room's master fills the seats. If each player did it, their bots would contradict one
  // another; the others get the result as changed room properties.
  if (!isOnline() || !client().room()->isMaster()) return;
  const int level = m_Terms->GetRoomHeroLevel();
  // The level is read once, so the heroes of all bots are drawn around the same value. The lambdas
  // refer to this method's locals and must not outlive it.
  const MatchSeats seats{.makeBot =
                             [&](const std::string& playerId, uint8_t team, uint8_t inTeamIndex) {
                               return m_Players->CreateRandomBot(playerId, m_Players->GetRandomHeroLevel(level), team,
                                                                 inTeamIndex);
                             },
                         .makeName = [this] { return m_Players->newBotName(); }};
  client().setRoomProperties(seats.close(*client().room(), *m_GameFlow->StartedGameMode()));
}

void RealtimeConnection::StartFinalGameLoading() {
  m_ConnectionStatus = ConnectGameStatus::preparingGame;
  checkResources();
}

void RealtimeConnection::checkResources() {
  // Two things must have happened, in either order: the scene is loaded, and the gathering has
  // ended. Whichever comes last gets through here and lets the observer go on.
  if (m_ResourcesLoaded && isManagingConnection() && m_ConnectionStatus == ConnectGameStatus::preparingGame)
    m_ActiveObserver->OnAllresourcesLoaded();
}

void RealtimeConnection::StartGame(bool reconnecting) {
  // Set before the event, so listeners already find the battle begun. It also ends the DoUpdate()
  // calls of onFrame(), while the relay is still pumped.
  m_ConnectionStatus = ConnectGameStatus::inGame;
  m_EventAggregator->Publish(Events::EveryoneIsReadyToStartGame{reconnecting});
}

// ---- The lobby

void RealtimeConnection::NotifyPlayersUpdated(std::vector<LobbyPlayerData> seats) {
  // The list is replaced before PlayersChanged is raised, as listeners read it through
  // GetConnectedPlayerList().
  m_ConnectedPlayersCache = std::move(seats);
  PlayersChanged();
}

int RealtimeConnection::GetMaxPlayers() const {
  const Mode mode = m_GameFlow->StartedGameMode();
  return mode ? mode->GetPlayersCount() : 0;
}

double RealtimeConnection::serverTime() const { return m_PlayerManager->serverTime.currentTimeStamp(); }
const std::string& RealtimeConnection::playerId() const { return m_PlayerManager->data.playerId(); }

}  // namespace QV::Networking
