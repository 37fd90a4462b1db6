#include "game/match/networking/RealtimeConnection.h"

#include <cinttypes>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/content/tables/BotTables.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/OfflineBattles.h"

namespace QV::Networking {

COMPONENT(RealtimeConnection)

RealtimeConnection::RealtimeConnection() : m_Random(engine::Random::between(0, INT32_MAX)) {}
RealtimeConnection::~RealtimeConnection() = default;

void RealtimeConnection::Constructor(IGameFlow& gameFlow, Meta::PlayerManager& playerManager,
                                     Meta::LegendsManager& legendsManager, Meta::ModeSlotsManager& modeSlots,
                                     Meta::SeasonManager& season, Meta::CustomizationsManager& looks,
                                     Meta::PlayerCustomizationInventory& inventory,
                                     Corvane::Core::TablesModule& tables) {
  m_GameFlow = &gameFlow;
  m_PlayerManager = &playerManager;
  m_LegendsManager = &legendsManager;
  m_ModeSlots = &modeSlots;
  m_SeasonManager = &season;
  m_CustomizationsManager = &looks;
  m_PlayerCustomizationInventory = &inventory;
  m_Tables = &tables;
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

void RealtimeConnection::StartConnection(Mode gameSettings, const std::string&) {
  if (isManagingConnection()) return engine::logError("Can not start connection because already have one");
  m_ConnectionStatus = ConnectGameStatus::startConnecting;
  m_ConnectedPlayersCache.clear();
  m_EventAggregator->Publish(StartConnecting{});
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
    players.push_back(m_ActiveObserver->GetBot(m_ActiveObserver->GetBotCount()));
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

// The server answers a battle that it knows already with what it said before: no two may have one id.
std::string RealtimeConnection::GetBattleId() {
  char id[40];
  std::snprintf(id, sizeof id, "%" PRId64 "-%06d", int64_t(engine::Time::date()), m_Random.next(1, 1000000));
  return id;
}

}  // namespace QV::Networking
