#include "game/match/networking/RealtimeConnection.h"

#include <cinttypes>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/content/tables/BotTables.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/OfflineBattles.h"
#include "game/match/networking/RealtimeSingleBattle.h"
#include "lockstep/session/Session.h"

namespace QV::Networking {

COMPONENT(RealtimeConnection)

RealtimeConnection::RealtimeConnection() : m_Random(engine::Random::between(0, INT32_MAX)) {}
RealtimeConnection::~RealtimeConnection() = default;

void RealtimeConnection::Constructor(IGameFlow& gameFlow, Meta::PlayerManager& playerManager,
                                     Meta::LegendsManager& legendsManager, Meta::ModeSlotsManager& modeSlots,
                                     Meta::SeasonManager& season, Meta::CustomizationsManager& looks,
                                     Meta::PlayerCustomizationInventory& inventory, Corvane::Core::TablesModule& tables,
                                     Corvane::Core::PersistenceModule& persistence,
                                     Corvane::Core::RelayAddress* relay) {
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
}

engine::Task<> RealtimeConnection::InitAsync() {
  m_EventAggregator->GetEvent<Events::AllResourcesLoaded>()
      .Subscribe(this,
                 [this](auto&) {
                   m_ResourcesLoaded = true;
                   checkResources();
                 })
      .AddTo(disposables);
  co_return;
}

void RealtimeConnection::onFrame() {
  pumpClient();
  if (isManagingConnection() && m_ConnectionStatus != ConnectGameStatus::inGame)
    m_ActiveObserver->DoUpdate(m_ConnectionStatus);
}

// ---- The way into a battle

void RealtimeConnection::SetOffline(bool ftue, bool offline, bool noMatchmaking) {
  m_IsFtue = ftue, m_IsForcedOffline = offline, m_SkipMatchmaking = noMatchmaking;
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

// Once a picture, also in the menu: what the relay says arrives here.
void RealtimeConnection::pumpClient() {
  if (!m_RealtimeClient) return;
  m_RealtimeClient->pump(int64_t(engine::Time::unscaledNow() * 1000));
  auto* online = dynamic_cast<RealtimeSingleBattle*>(m_ActiveObserver.get());
  if (!online || !online->hasFailed() || !online->IsRunning()) return;
  if (m_ConnectionStatus != ConnectGameStatus::inGame) return SwitchToSoloOffline();
  online->Disconnect();
  m_EventAggregator->Publish(GameDisconnected{false});
  Session::ShutdownAll();
}

// The match's scene stands already: only the others are missing.
void RealtimeConnection::SwitchToSoloOffline() {
  engine::logInfo("#OFFLINE# the relay can't be used now");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ActiveObserver = std::make_unique<OfflineSingle>(*this, m_GameFlow->StartedGameMode(), false);
}

void RealtimeConnection::playOnline(Mode mode) {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  const std::string& user = m_PlayerManager->data.playerId();
  m_RealtimeClient = std::make_unique<Corvane::Core::RealtimeClient>(Corvane::Core::relayAt(m_Relay->address));
  m_RealtimeClient->appVersion = "p:" + engine::Device::get().appVersion;
  m_RealtimeClient->userId = user;
  m_RealtimeClient->nickName = m_PlayerManager->data.playerName();
  m_RealtimeClient->ticket = m_PersistenceModule->Load(std::string_view("RelayTicket " + user)).value_or("");
  m_RealtimeClient->connectedToMaster.add(
      this, [this, user] { m_PersistenceModule->SaveText("RelayTicket " + user, m_RealtimeClient->ticket); });
  m_RealtimeClient->setPlayerProperties(
      {{PlayerKey::SCENE_PREPARED, false},
       {PlayerKey::ABILITY, uint8_t(hero.ability())},
       {PlayerKey::SKIN, hero.selectedVariantIndex()},
       {PlayerKey::HERO_LEVEL, int32_t(hero.levelClampedGui())},
       {PlayerKey::ICO, int32_t(m_PlayerCustomizationInventory->GetSelectedIco())},
       {PlayerKey::TITLE, int32_t(m_PlayerCustomizationInventory->GetSelectedTitle())},
       {PlayerKey::DROP_POD, int32_t(m_CustomizationsManager->GetDropPadCode(hero.dropPadId()))}});
  m_ActiveObserver = std::make_unique<RealtimeSingleBattle>(*this, *m_RealtimeClient, std::move(mode));
}

void RealtimeConnection::connectToBestRegion() {
  const auto& regions = m_RealtimeClient->regions();
  auto best = std::min_element(regions.begin(), regions.end(), [](const auto& a, const auto& b) {
    return std::pair(!a.wasPinged, a.ping) < std::pair(!b.wasPinged, b.ping);
  });
  m_RealtimeClient->connectToRegion(best == regions.end() ? "us" : best->code);
}

void RealtimeConnection::StartConnection(Mode gameSettings, const std::string&) {
  if (isManagingConnection()) return engine::logError("Can not start connection because already have one");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ConnectedPlayersCache.clear();
  m_EventAggregator->Publish(StartConnecting{});
  const bool canMeetOthers = m_Relay && !m_Relay->address.empty() && !m_IsForcedOffline && !m_SkipMatchmaking;
  if (canMeetOthers && !gameSettings->isPartyMode()) return playOnline(gameSettings);
  engine::logInfo("#OFFLINE# starting an offline battle");
  if (gameSettings->isPartyMode()) m_ActiveObserver = std::make_unique<OfflineTeam>(*this, gameSettings);
  else m_ActiveObserver = std::make_unique<OfflineSingle>(*this, gameSettings, m_IsFtue);
}

void RealtimeConnection::TryReconnectAndRejoin() { m_EventAggregator->Publish(NoGameToReconnect{false}); }

bool RealtimeConnection::DisconnectIfConnected() {
  if (m_ActiveObserver) m_ActiveObserver->Disconnect();
  return false;
}

void RealtimeConnection::FastStart() {
  if (auto* offline = dynamic_cast<OfflineBase*>(m_ActiveObserver.get())) offline->FastStart();
}

void RealtimeConnection::EnterRoom(const std::string& battleId) {
  m_EventAggregator->Publish(RealtimeRoomEntered{battleId});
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

BotForGame RealtimeConnection::CreateRandomBot(std::string playerId, int heroLevel, uint8_t team, uint8_t inTeamIndex) {
  const int difficulty = roomMatchmakingDifficulty();
  const HeroKind& hero =
      m_LegendsManager->roster().kind(m_LegendsManager->roster().GetRandomLegend(passBotPickHeroLimit(), m_Random));
  BotForGame bot;
  bot.playerId = std::move(playerId);
  bot.botName = bots().GetBotName(m_Random);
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
  const auto* row =
      m_Tables->tables().Need<BotCustomizations>("BotCustomizations").GetCustomizationRow(roomMatchmakingDifficulty());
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

void RealtimeConnection::ShowSeats(const std::vector<BotForGame>& bots, int shown) {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  m_ConnectedPlayersCache = {{.playerId = m_PlayerManager->data.playerId(),
                              .playerName = m_PlayerManager->data.playerName(),
                              .playerSkinIco = hero.skinName(),
                              .heroLevel = hero.levelClampedGui(),
                              .ico = m_PlayerCustomizationInventory->GetSelectedIco(),
                              .title = m_PlayerCustomizationInventory->GetSelectedTitle(),
                              .isMe = true,
                              .isMyTeam = true,
                              .teamId = 0,
                              .inTeamIndex = 0,
                              .inPartyIndex = 0}};
  for (int i = 0; i < shown; i++) {
    const BotForGame& bot = bots[size_t(i)];
    m_ConnectedPlayersCache.push_back(
        {.playerId = bot.playerId,
         .playerName = bot.botName,
         .playerSkinIco = m_LegendsManager->GetLegend({bot.ability, bot.skinVariant}).skinName(),
         .heroLevel = bot.heroLevel,
         .ico = bot.ico,
         .title = bot.title,
         .isMyTeam = bot.botTeam == 0,
         .teamId = bot.botTeam,
         .inTeamIndex = bot.botInTeamIndex});
  }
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
double RealtimeConnection::serverTime() const { return m_PlayerManager->serverTime.currentTimeStamp(); }

int RealtimeConnection::constant(MatchmakingConstants::Ids id) const {
  const auto* row = m_Tables->tables().Need<MatchmakingConstants>("MatchmakingConstants").GetRow(id);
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

HeroBossDef RealtimeConnection::GetHeroBossHero(bool) const { return {m_LegendsManager->selected->ability(), 0}; }

static std::pair<BattleEffect, BattleEffect> effectsOfMode(const GameModeSetting& mode) {
  RuntimeConfig config;
  mode.PrepareBattleModifiers(config);
  return {config.effect1, config.effect2};
}
static constexpr auto DRAWN = BattleEffect(255);

void RealtimeConnection::GenerateEffects(const GameModeSetting& mode) {
  m_BattleEffects = effectsOfMode(mode);
  if (m_BattleEffects.first != DRAWN) return;
  const int limit = GetBattleModifierCode(m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles());
  m_BattleEffects = m_SeasonManager->GetRandomBattleEffects(limit, mode, nullptr);
}

int RealtimeConnection::GetBattleModifierCode(int playedBattles) const {
  const auto fixed = effectsOfMode(*m_GameFlow->StartedGameMode());
  if (fixed.first != DRAWN) return fixed.first != BattleEffect::None || fixed.second != BattleEffect::None;
  const auto& rules = m_Tables->tables().Need<GameplayConstants>("GameplayConstants");
  int code = 1;
  for (int limit : rules.value<std::vector<int32_t>>(GameplayConstants::Ids::ModifiersDifficultyLimits)) {
    if (limit < 0 || limit > playedBattles) break;
    code++;
  }
  return code;
}

Corvane::Core::Properties RealtimeConnection::CreateGameProperties(const GameModeSetting& mode) const {
  const int modifiers = GetBattleModifierCode(m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles());
  return {{RoomKey::GAME_DEFINITION, mode.pickedMapName},
          {RoomKey::SIM_VERSION, engine::Device::get().appVersion},
          {RoomKey::CONFIG_VERSION, configFingerprint()},
          {RoomKey::SPECIAL_LIMIT, int32_t(modifiers & 7)},
          {RoomKey::FIND_FRIEND_ROOM, int32_t(0)}};
}

// Of the tables that a match is made from; it wraps.
std::string RealtimeConnection::configFingerprint() const {
  int64_t sum = 0, place = 0;
  for (const auto& [sheet, version] : m_Tables->loaded().configs)
    sum += (version * 6012343 - 10569974359309400) * ++place;
  return place ? std::to_string(sum) : "NOT YET LOADED";
}

void RealtimeConnection::ApplyRoom(const Corvane::Core::Properties& room) {
  using Corvane::Core::valueOf;
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_1)) m_BattleEffects.first = BattleEffect(*effect);
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_2)) m_BattleEffects.second = BattleEffect(*effect);
  if (auto variant = valueOf<int32_t>(room, RoomKey::MAP_VARIANT)) m_MapVariant = *variant;
}

// The server answers a battle that it knows already with what it said before: no two may have one id.
std::string RealtimeConnection::GetBattleId() {
  if (isOnline())
    if (auto id = Corvane::Core::valueOf<std::string>(m_RealtimeClient->room()->properties, RoomKey::BATTLE_ID))
      return *id;
  char id[40];
  std::snprintf(id, sizeof id, "%" PRId64 "-%06d", int64_t(engine::Time::date()), m_Random.nextInt(1, 1000000));
  return id;
}

}  // namespace QV::Networking
