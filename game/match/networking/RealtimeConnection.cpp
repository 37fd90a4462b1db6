#include "game/match/networking/RealtimeConnection.h"

#include <cinttypes>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/content/tables/BotTables.h"
#include "framework/core/Cipher.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/builders/MatchSheets.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/OfflineBattles.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/networking/RealtimePinger.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "game/requests/ConnectionManager.h"
#include "lockstep/session/Session.h"
#include "lockstep/streams/Crc64.h"

namespace QV::Networking {

using Corvane::Core::RealtimeClient, Corvane::Core::RealtimeRoom, Corvane::Core::valueOf;
using Ids = MatchmakingConstants::Ids;

COMPONENT(RealtimeConnection)

// Each region gives its own proof of who somebody is.
static std::string ticketName(const RealtimeClient& client) {
  return "RelayTicket " + client.region() + " " + client.userId;
}

RealtimeConnection::RealtimeConnection() : m_Random(engine::Random::between(0, INT32_MAX)) {}
RealtimeConnection::~RealtimeConnection() = default;

void RealtimeConnection::Constructor(IGameFlow& gameFlow, Meta::PlayerManager& playerManager,
                                     Meta::LegendsManager& legendsManager, Meta::ModeSlotsManager& modeSlots,
                                     Meta::SeasonManager& season, Meta::CustomizationsManager& looks,
                                     Meta::PlayerCustomizationInventory& inventory, Corvane::Core::TablesModule& tables,
                                     Corvane::Core::PersistenceModule& persistence, Corvane::Core::RelayAddress* relay,
                                     Corvane::Core::PlayerLogin* login, Meta::HeroOfTheWeekManager* week,
                                     Meta::ScavengerHuntManager* hunt, ConnectionManager* chats) {
  m_GameFlow = &gameFlow;
  m_PlayerManager = &playerManager;
  m_LegendsManager = &legendsManager;
  m_ModeSlots = &modeSlots;
  m_SeasonManager = &season;
  m_CustomizationsManager = &looks;
  m_PlayerCustomizationInventory = &inventory;
  m_Tables = &tables;
  m_PersistenceModule = &persistence;
  m_Relay = relay;
  m_Login = login;
  m_Week = week;
  m_Hunt = hunt;
  m_Chats = chats;
}

engine::Task<> RealtimeConnection::InitAsync() {
  Hear<Events::AllResourcesLoaded>([this](auto&) {
    m_ResourcesLoaded = true;
    checkResources();
  });
  co_return;
}

// Once a picture, also in the menu: what the relay says arrives here.
void RealtimeConnection::onFrame() {
  if (m_RealtimeClient) m_RealtimeClient->pump(int64_t(engine::Time::unscaledNow() * 1000));
  if (isManagingConnection() && m_ConnectionStatus != ConnectGameStatus::inGame)
    m_ActiveObserver->DoUpdate(m_ConnectionStatus);
}

// ---- The relay

bool RealtimeConnection::hasRelay() const { return m_Relay && !m_Relay->address.empty(); }

RealtimeClient& RealtimeConnection::client() {
  if (!m_RealtimeClient) {
    m_RealtimeClient = std::make_unique<RealtimeClient>(Corvane::Core::relayAt(m_Relay->address));
    m_RealtimeClient->appVersion = "p:" + engine::Device::get().appVersion;
    m_RealtimeClient->connectedToMaster.add(this, [this] {
      m_IsInInitialConnect = false;
      m_PersistenceModule->SaveText(ticketName(*m_RealtimeClient), m_RealtimeClient->ticket);
    });
    m_RealtimeClient->joinedRoom.add(this, [this] { ApplyRoom(m_RealtimeClient->room()->properties); });
    m_RealtimeClient->roomPropertiesChanged.add(this, [this](const Properties& changed) { ApplyRoom(changed); });
    m_RealtimeClient->disconnected.add(this, [this](Cause cause) { OnDisconnected(cause); });
  }
  return *m_RealtimeClient;
}

void RealtimeConnection::connectToRegion(const std::string& code) {
  RealtimeClient& relay = client();
  relay.userId = m_PlayerManager->data.playerId();
  relay.nickName = m_PlayerManager->data.playerName();
  relay.connectToRegion(code);
  // The second part proves that he is a player of the game server, without telling his session.
  const std::string session = m_Login ? m_Login->loginData.GetLogin().token : "";
  relay.ticket =
      m_PersistenceModule->Load(ticketName(relay)).value_or("") + " " + Corvane::Core::sha256(session + relay.userId);
}

// The observer hears of it last: it may lead on to another scene.
void RealtimeConnection::OnDisconnected(Cause cause) {
  engine::logInfo("#NETWORK# disconnected: " + std::to_string(int(cause)));
  const bool isInitial = std::exchange(m_IsInInitialConnect, false);
  if (cause == Cause::UserLimit && OnUserLimit()) return;
  if (cause != Cause::OwnWish) {
    engine::logWarning(std::string("#NETWORK# the relay is gone") + (isInitial ? ", from the start" : ""));
    if (isInitial) pingCache.Clear();
    if (isManagingConnection()) m_ActiveObserver->OnConnectionFail(isInitial);
  }
  m_ConnectionStatus = ConnectGameStatus::disconnected;
  m_ConnectedPlayersCache.clear();
  if (m_ActiveObserver) m_ActiveObserver->OnDisconnectedFromRealtime();
}

bool RealtimeConnection::OnUserLimit() {
  RealtimeMaxCCUReached event;
  const bool canPlayOffline =
      m_ActiveObserver && m_ActiveObserver->IsRunning() && m_ActiveObserver->OnMaxCCuReached(event);
  Publish(event);
  if (canPlayOffline) SwitchToSoloOffline();
  return canPlayOffline;
}

// The match's scene stands already: only the others are missing.
void RealtimeConnection::SwitchToSoloOffline() {
  engine::logInfo("#OFFLINE# the relay can't be used now");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<OfflineSingle>(*this, m_GameFlow->StartedGameMode(), false);
}

// ---- Regions

bool RealtimeConnection::isPingInProgress() const {
  return m_ActiveObserver && m_ActiveObserver->IsRunning() && dynamic_cast<RealtimePinger*>(m_ActiveObserver.get());
}
bool RealtimeConnection::isManagingConnection() const {
  return m_ActiveObserver && m_ActiveObserver->IsRunning() && !isPingInProgress();
}

bool RealtimeConnection::HaveRegionPings(bool allowAsk) {
  if (!hasRelay()) return false;
  if (!pingCache.needAsk()) return !allowAsk || !isPingInProgress();
  if (allowAsk) AskForRegionPings();
  return false;
}

void RealtimeConnection::AskForRegionPings() {
  if (m_ActiveObserver && m_ActiveObserver->IsRunning()) return;
  m_IsInInitialConnect = true;
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<RealtimePinger>(*this, client());
}

// ---- The way into a battle

void RealtimeConnection::SetOffline(bool ftue, bool offline, bool noMatchmaking) {
  m_IsFtue = ftue;
  m_IsForcedOffline = offline;
  m_SkipMatchmaking = noMatchmaking;
}

void RealtimeConnection::ClerBeforeGameLoad(bool isReconnect, Mode startedGameMode) {
  if (!isReconnect) m_BattleEffects = {};
  m_ResourcesLoaded = false;
  m_Bots.reset();  // the tables or the player's heroes may be others by now
  m_ConnectionStatus = ConnectGameStatus::disconnected;
  const std::string& map = startedGameMode->pickedMapName;
  const size_t variant = map.find('#', 1);
  m_MapVariant = variant == std::string::npos ? 0 : std::atoi(map.c_str() + variant + 1);
}

Properties RealtimeConnection::playerProperties(const GameModeSetting& mode) const {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  const AttachmentSlotsData& gear = m_GameFlow->attachmentSlotsData();
  return {{PlayerKey::SCENE_PREPARED, false},
          {PlayerKey::ABILITY, uint8_t(hero.ability())},
          {PlayerKey::SKIN, hero.selectedVariantIndex()},
          {PlayerKey::HERO_LEVEL, int32_t(hero.levelClampedGui())},
          {PlayerKey::HERO_MATCHMAKING, int32_t(hero.levelForMatchmaking())},
          {PlayerKey::PLAYED_BATTLES, int32_t(playedBattles())},
          {PlayerKey::MM_DIFFICULTY, int32_t(mmDifficulty(mode))},
          {PlayerKey::ICO, int32_t(m_PlayerCustomizationInventory->GetSelectedIco())},
          {PlayerKey::TITLE, int32_t(m_PlayerCustomizationInventory->GetSelectedTitle())},
          {PlayerKey::DROP_POD, int32_t(m_CustomizationsManager->GetDropPadCode(hero.dropPadId()))},
          {PlayerKey::GEAR_LEVEL, int32_t(gear.level)},
          {PlayerKey::GEAR_QUALITY, int32_t(gear.quality)},
          {PlayerKey::GEAR_DIFFERENCE, int32_t(gear.diff)}};
}

int RealtimeConnection::botsOnStart(const GameModeSetting& mode) {
  const int players = mode.GetPlayersCount();
  const int most = std::min(players - 1, players * constant(Ids::OnlineBattlesBotsOnStartMax) / 100);
  const int least = std::max(players * constant(Ids::OnlineBattlesBotsOnStartMin) / 100, 0);
  return least < most ? m_Random.nextInt(least, most + 1) : std::max(most, 0);
}

void RealtimeConnection::StartConnection(Mode gameSettings, const Party& expectedTeammates, int inTeamIndex,
                                         const std::string& useRegion) {
  if (isManagingConnection()) return engine::logError("Can not start connection because already have one");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ConnectedPlayersCache.clear();
  m_CanReconnect = false;
  Publish(StartConnecting{});
  const bool isTooFar = useRegion.empty() && pingCache.bestRegionPing() > constant(Ids::pingLimit);
  const bool isTeam = gameSettings->isPartyMode(), hasFriends = isTeam && !expectedTeammates.empty();
  if (!hasFriends && (!hasRelay() || m_SkipMatchmaking || m_IsForcedOffline || isTooFar)) {
    engine::logInfo("#OFFLINE# starting an offline battle");
    if (isTeam) m_ActiveObserver = std::make_unique<OfflineTeam>(*this, gameSettings);
    else m_ActiveObserver = std::make_unique<OfflineSingle>(*this, gameSettings, m_IsFtue);
    return;
  }
  m_IsInInitialConnect = true;
  client().clearPlayerProperties();
  client().setPlayerProperties(playerProperties(*gameSettings));
  std::unique_ptr<RealtimeSingleBattle> battle;
  if (isTeam)
    battle = std::make_unique<RealtimeTeamBattle>(*this, client(), gameSettings, expectedTeammates,
                                                  hasFriends ? inTeamIndex : 0);
  else battle = std::make_unique<RealtimeSingleBattle>(*this, client(), gameSettings, botsOnStart(*gameSettings));
  battle->Connect(useRegion);
  m_ActiveObserver = std::move(battle);
}

// ---- A party

RealtimePartyBuilder* RealtimeConnection::StartTeamBuilder(bool leader, bool ready, Party& teamMates, bool useTimeouts,
                                                           Mode gameMode) {
  if (m_ActiveObserver && m_ActiveObserver->IsRunning()) {
    engine::logError("#TEAM# no party now: something else is under way");
    return nullptr;
  }
  m_IsInInitialConnect = true;
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<RealtimePartyBuilder>(
      *this, client(), teamMates, RealtimePartyBuilder::Start{leader, ready, useTimeouts, std::move(gameMode)});
  return partyBuilder();
}

RealtimePartyBuilder* RealtimeConnection::partyBuilder() const {
  auto* party = dynamic_cast<RealtimePartyBuilder*>(m_ActiveObserver.get());
  return party && party->IsRunning() ? party : nullptr;
}

PartyChatChannel* RealtimeConnection::partyChat() const { return m_Chats ? m_Chats->partyChat.get() : nullptr; }

Properties RealtimeConnection::partyProperties(const GameModeSetting& mode) const {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  return {{PartyKey::READY, false},
          {PartyKey::HERO, hero.definitionName()},
          {PartyKey::HERO_LEVEL, int32_t(hero.levelClampedGui())},
          {PlayerKey::HERO_MATCHMAKING, int32_t(hero.levelForMatchmaking())},
          {PartyKey::SKIN, hero.selectedVariantIndex()},
          {PartyKey::LEVEL, int32_t(m_PlayerManager->data.playerLevel())},
          {PlayerKey::MM_DIFFICULTY, int32_t(mmDifficulty(mode))},
          {PartyKey::PINGS, pingCache.ToJson()},
          {PlayerKey::PLAYED_BATTLES, int32_t(playedBattles())},
          {PlayerKey::ICO, int32_t(m_PlayerCustomizationInventory->GetSelectedIco())},
          {PlayerKey::TITLE, int32_t(m_PlayerCustomizationInventory->GetSelectedTitle())},
          {PartyKey::FLAG, int32_t(m_PlayerCustomizationInventory->GetSelectedFlag())}};
}

// ---- Back into one

void RealtimeConnection::FullRegisteredForGame() {
  const auto* battle = dynamic_cast<RealtimeSingleBattle*>(m_ActiveObserver.get());
  if (!isOnline() || !battle) return;
  m_CanReconnect = true;
  const GameModeSetting& mode = *m_GameFlow->StartedGameMode();
  m_PersistenceModule->Save(UnfinishedBattle{m_PlayerManager->data.playerId(), mode.modeName(), mode.pickedMapName,
                                             client().region(), battle->roomName(), serverTime()});
}

std::optional<UnfinishedBattle> RealtimeConnection::unfinishedBattle() const {
  auto battle = m_PersistenceModule->Load<UnfinishedBattle>();
  const bool isHis = !battle.playerId.empty() && battle.playerId == m_PlayerManager->data.playerId();
  const bool mayGoOn = hasRelay() && isHis && serverTime() - battle.began < UnfinishedBattle::LONGEST;
  return mayGoOn ? std::optional(std::move(battle)) : std::nullopt;
}

void RealtimeConnection::ForgetBattle() { m_PersistenceModule->Save(UnfinishedBattle{}); }

void RealtimeConnection::ProcessDisconnect() {
  if (m_CanReconnect) m_GameFlow->AllowReconnect();
  Publish(GameDisconnected{m_CanReconnect});
}

void RealtimeConnection::TryReconnectAndRejoin() {
  m_ConnectedPlayersCache.clear();
  const auto unfinished = unfinishedBattle();
  if (!dynamic_cast<RealtimeSingleBattle*>(m_ActiveObserver.get()) && unfinished) {
    const Mode mode = m_GameFlow->StartedGameMode();
    client().setPlayerProperties(playerProperties(*mode));
    auto battle = mode->isPartyMode() ? std::make_unique<RealtimeTeamBattle>(*this, client(), mode, Party(), 0)
                                      : std::make_unique<RealtimeSingleBattle>(*this, client(), mode, 0);
    battle->Remember(unfinished->region, unfinished->room);
    m_ActiveObserver = std::move(battle);
    m_CanReconnect = true;  // as often as he likes
  }
  const bool isTried = m_ActiveObserver && m_ActiveObserver->Reconnect();
  engine::logInfo(std::string("#NETWORK# rejoining the battle: ") + (isTried ? "tried" : "there is none"));
  if (!isTried) return Publish(NoGameToReconnect{false});
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  Publish(StartConnecting{});
}

bool RealtimeConnection::DisconnectIfConnected() {
  if (m_ActiveObserver) m_ActiveObserver->Disconnect();
  return m_RealtimeClient && m_RealtimeClient->hasLine();
}

void RealtimeConnection::FastStart() {
  if (auto* offline = dynamic_cast<OfflineBase*>(m_ActiveObserver.get())) offline->FastStart();
}

void RealtimeConnection::PrepareToStart() {
  if (!isOnline() || !client().room()->isMaster()) return;
  const int level = GetRoomHeroLevel();
  const MatchSeats seats{.makeBot =
                             [&](const std::string& playerId, uint8_t team, uint8_t inTeamIndex) {
                               return CreateRandomBot(playerId, GetRandomHeroLevel(level), team, inTeamIndex);
                             },
                         .makeName = [this] { return newBotName(); }};
  client().setRoomProperties(seats.close(*client().room(), *m_GameFlow->StartedGameMode()));
}

void RealtimeConnection::StartFinalGameLoading() {
  m_ConnectionStatus = ConnectGameStatus::preparingGame;
  checkResources();
}

void RealtimeConnection::checkResources() {
  if (m_ResourcesLoaded && isManagingConnection() && m_ConnectionStatus == ConnectGameStatus::preparingGame)
    m_ActiveObserver->OnAllresourcesLoaded();
}

void RealtimeConnection::StartGame(bool reconnecting) {
  m_ConnectionStatus = ConnectGameStatus::inGame;
  m_EventAggregator->Publish(Events::EveryoneIsReadyToStartGame{reconnecting});
}

// ---- Who plays

MatchBots& RealtimeConnection::bots() {
  if (!m_Bots)
    m_Bots.emplace(m_Tables->tables(), m_LegendsManager->roster(), m_LegendsManager->record(), "content/Definitions");
  return *m_Bots;
}

std::string RealtimeConnection::nameOfBot(const std::string& botId) {
  RandomSession random(int32_t(crc64(0, botId.data(), botId.size())));
  return bots().GetBotName(random);
}

BotForGame RealtimeConnection::CreateRandomBot(std::string playerId, int heroLevel, uint8_t team, uint8_t inTeamIndex) {
  const int difficulty = roomMatchmakingDifficulty();
  const HeroKind& hero =
      m_LegendsManager->roster().kind(m_LegendsManager->roster().GetRandomLegend(passBotPickHeroLimit(), m_Random));
  BotForGame bot;
  bot.playerId = std::move(playerId);
  bot.botName = newBotName();
  bot.ability = hero.ability;
  bot.skinVariant = skinForBot(hero);
  bot.heroLevel = heroLevel;
  bot.ico = m_PlayerCustomizationInventory->GetRandomIco(hero.definitionName, difficulty, m_IsFtue);
  bot.title = m_PlayerCustomizationInventory->GetRandomTitle(difficulty, m_IsFtue);
  bot.dropPod = m_CustomizationsManager->GetRandomDropPodForBot(difficulty, m_IsFtue);
  bot.botTeam = team;
  bot.botInTeamIndex = inTeamIndex;
  return bot;
}

uint8_t RealtimeConnection::skinForBot(const HeroKind& hero) {
  const auto* row = m_Tables->tables().Need<BotCustomizations>().GetCustomizationRow(roomMatchmakingDifficulty());
  if (m_IsFtue || !row) return uint8_t(hero.config.StartSkin);
  const int group = row->GetRandomSkinGroup(m_Random);
  const std::vector<Meta::HeroSkin> skins = m_LegendsManager->GetPlayerLegend(hero.ability).allSkins();
  std::vector<int32_t> chances;
  for (const Meta::HeroSkin& skin : skins) chances.push_back(skin.botGroup == group ? skin.chance : 0);
  const bool hasAny = std::ranges::any_of(chances, [](int chance) { return chance > 0; });
  return hasAny ? skins[drawWeighted(chances, m_Random)].skinVariant : uint8_t(hero.config.StartSkin);
}

BotForGame RealtimeConnection::ReplacementOfPlayer(std::string playerId, uint8_t team, uint8_t inTeamIndex) const {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  return {std::move(playerId),
          "You",
          hero.ability(),
          hero.selectedVariantIndex(),
          hero.levelClampedGui(),
          m_PlayerCustomizationInventory->GetSelectedIco(),
          m_PlayerCustomizationInventory->GetSelectedTitle(),
          m_CustomizationsManager->GetDropPadCode(hero.dropPadId()),
          team,
          inTeamIndex};
}

std::string RealtimeConnection::faceOf(PlayerAbility hero, uint8_t skin) const {
  return m_LegendsManager->GetLegend({hero, skin}).skinName();
}

LobbyPlayerData RealtimeConnection::ownSeat() const {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  return {.playerId = m_PlayerManager->data.playerId(),
          .playerName = m_PlayerManager->data.playerName(),
          .playerSkinIco = hero.skinName(),
          .heroLevel = hero.levelClampedGui(),
          .ico = m_PlayerCustomizationInventory->GetSelectedIco(),
          .title = m_PlayerCustomizationInventory->GetSelectedTitle(),
          .isMe = true,
          .teamId = 0,
          .inTeamIndex = 0,
          .inPartyIndex = 0};
}

LobbyPlayerData RealtimeConnection::seatOf(const BotForGame& bot) const {
  return {.playerId = bot.playerId,
          .playerName = bot.botName,
          .playerSkinIco = faceOf(bot.ability, bot.skinVariant),
          .heroLevel = bot.heroLevel,
          .heroMMLevel = bot.heroLevel,
          .ico = bot.ico,
          .title = bot.title,
          .matchMakingDifficulty = roomMatchmakingDifficulty(),
          .isPrepared = true,
          .teamId = bot.botTeam,
          .inTeamIndex = bot.botInTeamIndex};
}

LobbyPlayerData RealtimeConnection::ParseFromBot(const BotForGame& bot) const {
  LobbyPlayerData seat = seatOf(bot);
  seat.playerId = GenerateBotId(bot, true);
  seat.isMyTeam = true;
  return seat;
}

void RealtimeConnection::NotifyPlayersUpdated(std::vector<LobbyPlayerData> seats) {
  m_ConnectedPlayersCache = std::move(seats);
  PlayersChanged();
}

int RealtimeConnection::GetMaxPlayers() const {
  const Mode mode = m_GameFlow->StartedGameMode();
  return mode ? mode->GetPlayersCount() : 0;
}

std::vector<BotForGame> RealtimeConnection::PlayersOfMatch() {
  const GameModeSetting& mode = *m_GameFlow->StartedGameMode();
  std::vector<BotForGame> players;
  if (isManagingConnection()) {
    for (int seat = mode.GetPlayersCount() - 1; seat >= m_ActiveObserver->GetBotCount(); seat--)
      players.push_back(m_ActiveObserver->GetBot(seat));
    for (int i = 0; i < m_ActiveObserver->GetBotCount(); i++) players.push_back(m_ActiveObserver->GetBot(i));
    // Where everybody plays for himself, nobody has a team.
    if (!mode.isPartyMode())
      for (BotForGame& player : players) player.botTeam = 255;
    return players;
  }
  const bool isFirst = m_PlayerManager->data.battleAnalytics().firstBattleMissing();
  players = bots().Prepare(mode, {}, isFirst, passBotPickHeroLimit(), m_Random);
  if (mode.isTutorial() || mode.simulationModeType == GameType::Survival) return players;
  for (size_t i = 1; i < players.size(); i++) {
    const std::string& heroId = m_LegendsManager->roster().kind(players[i].ability).definitionName;
    players[i].ico = m_PlayerCustomizationInventory->GetRandomIco(heroId, roomMatchmakingDifficulty(), isFirst);
    players[i].title = m_PlayerCustomizationInventory->GetRandomTitle(roomMatchmakingDifficulty(), isFirst);
    players[i].dropPod = m_CustomizationsManager->GetRandomDropPodForBot(roomMatchmakingDifficulty(), isFirst);
  }
  return players;
}

// ---- What the players have agreed on

int RealtimeConnection::heroLevelForMatchmaking() const { return m_LegendsManager->selected->levelForMatchmaking(); }
int RealtimeConnection::mmDifficulty(const GameModeSetting& mode) const { return m_ModeSlots->mmDifficulty(mode); }
int RealtimeConnection::playedBattles() const {
  return m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles();
}
double RealtimeConnection::serverTime() const { return m_PlayerManager->serverTime.currentTimeStamp(); }

int RealtimeConnection::constant(MatchmakingConstants::Ids id) const {
  const auto* row = m_Tables->tables().Need<MatchmakingConstants>().GetRow(id);
  return row ? row->Value : 0;
}

int RealtimeConnection::roomMatchmakingDifficulty() const {
  return isManagingConnection() ? m_ActiveObserver->matchMakingDifficulty()
                                : mmDifficulty(*m_GameFlow->StartedGameMode());
}

bool RealtimeConnection::passBotPickHeroLimit() const {
  return constant(MatchmakingConstants::Ids::BattlesBotNonbaseHero) < m_PlayerManager->data.totalPlayedBattles();
}

bool RealtimeConnection::UseFriendlyBoost() const {
  return isManagingConnection() && dynamic_cast<OfflineTeam*>(m_ActiveObserver.get()) &&
         m_GameFlow->NeedBoostedBattle();
}

// A room has one for all of its players.
HeroBossDef RealtimeConnection::GetHeroBossHero(bool forceDefault) const {
  if (isOnline() && !forceDefault) {
    if (const auto agreed = heroBossOf(m_RealtimeClient->room()->properties)) return *agreed;
    engine::logError("#NETWORK# the room has no hero boss");
  }
  const Meta::PlayerLegend* ofWeek = m_Week ? m_Week->hero() : nullptr;
  if (!ofWeek) return {m_LegendsManager->selected->ability(), 0};
  return {ofWeek->ability(), m_LegendsManager->roster().kind(ofWeek->ability()).bossPreset.skinVariant};
}
bool RealtimeConnection::activeHotw() const { return m_Week && m_Week->haveActive(); }
bool RealtimeConnection::activeSh() const { return m_Hunt && m_Hunt->haveScavengeHunt(); }
std::string RealtimeConnection::huntTheme() const { return m_Hunt ? m_Hunt->themeId() : ""; }

static std::pair<BattleEffect, BattleEffect> effectsOfMode(const GameModeSetting& mode) {
  RuntimeConfig config;
  mode.PrepareBattleModifiers(config);
  return {config.effect1, config.effect2};
}
static constexpr auto DRAWN = BattleEffect(255);

void RealtimeConnection::GenerateEffects(const GameModeSetting& mode) {
  m_BattleEffects = effectsOfMode(mode);
  if (m_BattleEffects.first != DRAWN) return;
  const int limit = GetBattleModifierCode(GetPlayedBattlesForCurrentGame());
  m_BattleEffects = m_SeasonManager->GetRandomBattleEffects(limit, mode, nullptr);
}

int RealtimeConnection::GetBattleModifierCode(int playedBattles) const {
  const auto fixed = effectsOfMode(*m_GameFlow->StartedGameMode());
  if (fixed.first != DRAWN) return fixed.first != BattleEffect::None || fixed.second != BattleEffect::None;
  const auto& rules = m_Tables->tables().Need<GameplayConstants>();
  int code = 1;
  for (int limit : rules.value<std::vector<int32_t>>(GameplayConstants::Ids::ModifiersDifficultyLimits)) {
    if (limit < 0 || limit > playedBattles) break;
    code++;
  }
  return code;
}

// Players meet only where all of this is the same for them.
int RealtimeConnection::GetSpecialLimitCode(int playedBattles) const {
  const auto& rules = m_Tables->tables().Need<GameplayConstants>();
  const auto reductions = rules.value<std::vector<uint8_t>>(GameplayConstants::Ids::MaxDamageReductionFTUE);
  const int helped = m_GameFlow->StartedGameMode()->GetDamageReductionIndex(playedBattles);
  return GetBattleModifierCode(playedBattles) + 8 * passBotPickHeroLimit() +
         16 * std::min(helped, int(reductions.size()));
}

uint8_t RealtimeConnection::GetTeamForPlayer() const {
  if (!m_GameFlow->StartedGameMode()->isPartyMode()) return 255;
  if (!isOnline()) return 0;
  const RealtimeRoom& room = *m_RealtimeClient->room();
  return valueOf<uint8_t>(room.properties, RoomKey::team(m_RealtimeClient->userId)).value_or(255);
}
uint8_t RealtimeConnection::GetInTeamIndexForPlayer() const {
  if (!isOnline()) return 0;
  return uint8_t(valueOf<int32_t>(m_RealtimeClient->playerProperties(), PlayerKey::INTEAM_INDEX).value_or(0));
}

int RealtimeConnection::modifiersDifficulty() const {
  if (!isOnline()) return m_GameFlow->cachedModifiersDifficulty();
  return valueOf<int32_t>(m_RealtimeClient->room()->properties, RoomKey::SPECIAL_LIMIT).value_or(0) & 7;
}

// Where two parts of a season meet, the players' clocks may differ.
int RealtimeConnection::maxBoosterTier() const {
  constexpr int WITHOUT_SEASON = 2;
  const int own = m_SeasonManager->hasSeason() ? m_SeasonManager->maxBoosterTierInSeasonPart() : WITHOUT_SEASON;
  const auto agreed =
      isOnline() ? valueOf<int32_t>(m_RealtimeClient->room()->properties, RoomKey::BOOSTER_TIER) : std::nullopt;
  return std::clamp<int>(agreed.value_or(own), 1, BoosterCatalogue::BOOSTER_TIER_MAX);
}

AttachmentSlotsData RealtimeConnection::GetBotWeaponAttachmentLimits() const {
  AttachmentSlotsData sum;
  int players = 0;
  if (isOnline())
    for (const Corvane::Core::RoomMember* player : presentIn(*m_RealtimeClient->room())) {
      auto told = [&](const char* key) {
        constexpr int32_t MOST = 1000;  // whatever he says
        const auto value = valueOf<int32_t>(player->properties, key);
        return value ? std::optional(std::clamp(*value, 0, MOST)) : std::nullopt;
      };
      const auto level = told(PlayerKey::GEAR_LEVEL), quality = told(PlayerKey::GEAR_QUALITY),
                 diff = told(PlayerKey::GEAR_DIFFERENCE);
      if (!level || !quality || !diff) continue;
      players++;
      sum.level += *level;
      sum.quality += *quality;
      sum.diff = std::max<int>(sum.diff, *diff);
    }
  if (players == 0) return m_GameFlow->attachmentSlotsData();
  sum.level /= players;
  sum.quality /= players;
  return sum;
}

int RealtimeConnection::GetRoomHeroLevel() const {
  const auto agreed =
      isOnline() ? valueOf<int32_t>(m_RealtimeClient->room()->properties, RoomKey::HERO_LEVEL) : std::nullopt;
  return agreed.value_or(heroLevelForMatchmaking());
}

int RealtimeConnection::GetPlayedBattlesForCurrentGame() const {
  return isManagingConnection() ? m_ActiveObserver->maxPlayedBattles() : playedBattles();
}

Properties RealtimeConnection::CreateGameProperties(const GameModeSetting& mode) const {
  Properties room = fingerprints();
  room[RoomKey::GAME_DEFINITION] = mode.pickedMapName;
  room[RoomKey::SPECIAL_LIMIT] = int32_t(GetSpecialLimitCode(playedBattles()));
  room[RoomKey::FIND_FRIEND_ROOM] = int32_t(0);
  return room;
}

Properties RealtimeConnection::fingerprints() const {
  return {{RoomKey::SIM_VERSION, engine::Device::get().appVersion}, {RoomKey::CONFIG_VERSION, configFingerprint()}};
}

// Of the tables that a match is made from; it wraps.
std::string RealtimeConnection::configFingerprint() const {
  int64_t sum = 0, place = 0;
  for (const auto& [sheet, version] : m_Tables->loaded().configs)
    if (isMatchSheet(sheet)) sum += (version * 6012343 - 10569974359309400) * ++place;
  return place ? std::to_string(sum) : "NOT YET LOADED";
}

void RealtimeConnection::ApplyRoom(const Properties& room) {
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_1)) m_BattleEffects.first = BattleEffect(*effect);
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_2)) m_BattleEffects.second = BattleEffect(*effect);
  if (auto variant = valueOf<int32_t>(room, RoomKey::MAP_VARIANT)) m_MapVariant = *variant;
}

// The server answers a battle that it knows already with what it said before: no two may have one id.
std::string RealtimeConnection::GetBattleId() {
  if (isOnline())
    if (auto id = valueOf<std::string>(m_RealtimeClient->room()->properties, RoomKey::BATTLE_ID)) return *id;
  return GenerateBatlleId();
}

std::string RealtimeConnection::GenerateBatlleId() {
  char id[40];
  std::snprintf(id, sizeof id, "%" PRId64 "-%06d", int64_t(engine::Time::date()), m_Random.nextInt(1, 1000000));
  return id;
}

}  // namespace QV::Networking
