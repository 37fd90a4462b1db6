/*
 * Builds the match that the network layer has agreed on, runs it as a lockstep session and closes
 * it again. A start comes from one of two events, everyone being ready or, without matchmaking,
 * all resources being loaded; both lead through StartSimulation() to begin(), which prepares the
 * config, creates the session and announces it. m_IsStarting and m_Session together keep a second
 * start out. s_LastSeen carries a frame from the end of one session to a later return into the
 * same battle, even across scenes. If there is an m_Other, no start event is heard here.
 */
#include "game/match/control/SimGameControl.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneEvents.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/builders/MatchBuilder.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/input/LocalInput.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/view/GameResourceManager.h"
#include "lockstep/streams/Crc64.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/maps/MapCompiler.h"

namespace QV::Game {

COMPONENT(SimGameControl)

void SimGameControl::Construct() {
  m_Runner->gameDestroyed.add(this, [this](const Session& game) { OnGameDestroyed(game); });
  m_Other = Corvane::Core::Project::current().container().find<IMatchControl>();
}

engine::Task<> SimGameControl::InitAsync() {
  // Without a game flow there is no chosen mode to start. The lines below use m_Realtime
  // unchecked, so it has to exist wherever a game flow does.
  if (m_Other || !m_GameFlow) co_return;
  // OnEveryoneReady() uses m_Frames unchecked when a player comes back, so a return into a battle
  // needs the relay.
  if (m_Realtime->hasRelay()) m_Frames.emplace(m_Realtime->client());
  // Nobody awaits this task: it goes on by itself after the event has been handled.
  hear<Events::EveryoneIsReadyToStartGame>([this](auto& event) { (void)OnEveryoneReady(event.isReconnect); });
  hear<Events::BattleEndedForMe>([this](auto&) { m_Realtime->keepOnlyParty(); });
  hear<Events::AllResourcesLoaded>([this](auto&) { OnAllLoaded(); });
  co_return;
}

bool SimGameControl::isGameInProgress() const {
  if (m_Other) return m_Other->isGameInProgress();
  // Only a verified end counts. At a predicted one, the player has no result yet, and would get none if he left.
  return m_Session && m_Session->hasFrames() && !static_cast<Frame&>(m_Session->verified()).Global().gameEnded;
}

bool SimGameControl::gameWaitingNextRound() const {
  if (m_Other) return m_Other->gameWaitingNextRound();
  if (!m_Session || !m_Session->hasFrames()) return false;
  const Frame& frame = static_cast<Frame&>(m_Session->predicted());
  // The predicted frame is the one that the player sees. The start frame itself still counts as
  // waiting: with roundStartFrame 600, this is true up to frame 600 and false from 601 on.
  return frame.Global().mapData.roundStartFrame >= frame.Number;
}

// ---- The start

engine::Task<> SimGameControl::OnEveryoneReady(bool isReconnect) {
  if (isReconnect) {
    // A frame from another player is preferred. The one that this device kept is only the
    // fallback, used when the first question brings no answer.
    m_Snapshot = co_await m_Frames->ask();
    if (!m_Snapshot) m_Snapshot = s_LastSeen;
    // If the connections of all players broke, those who have a frame may come back later than this player.
    constexpr double ASKS_EACH = 3, ASKS_FOR = 30;  // seconds
    const double end = engine::Time::unscaledNow() + ASKS_FOR;
    // Each turn waits before it asks, so 30 seconds allow about ten more questions, fewer if the
    // answers are slow. Unscaled time keeps the limit the same when the game is slowed down or
    // paused.
    while (!m_Snapshot && m_Realtime->isOnline() && engine::Time::unscaledNow() < end) {
      co_await engine::unscaledSeconds(ASKS_EACH);
      m_Snapshot = co_await m_Frames->ask();
    }
    // If his own connection broke, he is asked whether he tries again.
    if (!m_Snapshot && !m_Realtime->isOnline()) co_return;
    if (!m_Snapshot) co_return giveUp(true);
  }
  // Bots take the seats after the people: with 12 players in the mode and 4 bots, the first bot
  // has index 8.
  co_await StartSimulation(m_GameFlow->StartedGameMode()->GetPlayersCount() - m_Realtime->GetBotCount());
}

// Without matchmaking the match starts at once: nobody else has to get ready.
void SimGameControl::OnAllLoaded() {
  // While a connection is managed, the start is left to EveryoneIsReadyToStartGame. The last two
  // checks stop a start that is already done or under way.
  if (!m_Realtime->skipMatchmaking() || m_Realtime->isManagingConnection() || m_Session || m_IsStarting) return;
  engine::logInfo("Simulation starts locally");
  m_Realtime->terms().GenerateEffects(*m_GameFlow->StartedGameMode());
  (void)StartSimulation(1);
}

// Waits a frame, so that all other listeners to AllResourcesLoaded have run before the match begins.
engine::Task<> SimGameControl::StartSimulation(int botStartIndex) {
  // The flag is set in the same step in which it is tested, so a second call during the awaited
  // frame ends here. If a session exists, the flag isn't touched and stays false.
  if (m_Session || std::exchange(m_IsStarting, true)) co_return;  // AllResourcesLoaded came twice
  // Remembered before the wait, to be compared after it: a match with others must not begin once
  // their connection is gone.
  const bool isWithOthers = m_Realtime->isManagingConnection();
  co_await engine::nextFrame();
  // EndGame() clears the flag, so finding it false here means that the start was called off during
  // the wait. It is cleared in either case, so that a later start isn't blocked.
  const bool hasLeft = !std::exchange(m_IsStarting, false);
  // The player has left meanwhile, or his connection broke.
  if (hasLeft || isWithOthers != m_Realtime->isManagingConnection()) co_return;
  try {
    begin(botStartIndex);
  } catch (...) {  // begin() has failed: SceneFailedEvent takes the player back to the main menu
    m_EventAggregator->Publish(Corvane::Core::SceneFailedEvent(object().scene().name()));
    // Thrown on, so that the task still ends with the error.
    throw;
  }
}

// The order of steps matters. loadField() puts the map into the order before Build() reads it;
// dressBots() changes the config before run() turns it into bytes; and m_LocalPlayer has to be
// filled before run(), because OnGameStart() sends it.
void SimGameControl::begin(int botStartIndex) {
  if (!m_Snapshot) s_LastSeen.reset();  // this is a new battle, and s_LastSeen holds a frame of an earlier one
  MatchBuilder builder(m_Tables->tables(), engine::Content::folder("Definitions"), playerRecord());
  MatchOrder order = orderFor(botStartIndex);
  loadField(order);
  // All devices of a match use the same seed, or their assets would differ.
  const std::string battle = m_Realtime->terms().GetBattleId();
  // The battle's id is the same for everyone, so its checksum is too. Only the lower 32 bits are
  // kept, and the seed may be negative: a checksum of 0x1FFFFFFFF gives -1.
  RandomSession random(int32_t(crc64(0, battle.data(), battle.size())));
  RuntimeConfig config = builder.Build(order, m_Assets, random);
  if (m_Resources) m_Resources->cast = builder.cast();
  dressBots(config, order);
  m_LocalPlayer = RuntimePlayer::ToByteArray(localPlayer(builder.localPlayer(order)));
  run(config);
  announce(config, botStartIndex);
}

PlayerRecord SimGameControl::playerRecord() const {
  // All the managers read here are optional members, but a match can't be built without them.
  return {.card = {.playerId = m_PlayerManager->data.playerId(),
                   .playerName = m_PlayerManager->data.playerName(),
                   .ico = m_PlayerCustomizationInventory->GetSelectedIco(),
                   .title = m_PlayerCustomizationInventory->GetSelectedTitle(),
                   .flag = m_PlayerCustomizationInventory->GetSelectedFlag(),
                   .winstreak = m_PlayerManager->data.battleAnalytics().currentWinStreak()},
          .heroes = m_LegendsManager->record(),
          .boosters = m_BoostersManager->record(),
          .gear = m_WeaponAttachmentsManager->record()};
}

// Collects what the mode, the room and the player's history say about this match. The map is still
// missing from the result: loadField() adds it.
MatchOrder SimGameControl::orderFor(int botStartIndex) {
  const Analytics::BattleAnalyticsData& battles = m_PlayerManager->data.battleAnalytics();
  MatchOrder order{*m_GameFlow->StartedGameMode()};
  order.botStartIndex = botStartIndex;
  order.matchmakingDifficulty = m_Realtime->roomMatchmakingDifficulty();
  order.modifiersDifficulty = m_Realtime->terms().modifiersDifficulty();
  order.maxBoosterTier = m_Realtime->terms().maxBoosterTier();
  order.gear = m_Realtime->terms().GetBotWeaponAttachmentLimits();
  // The limits are totals for all slots, while strength counts for one slot. If there were 5
  // slots, a total level of 20 would give 4 for each.
  order.strength = {.slotLevel = order.gear.level / memberCount<WeaponAttachmentSlot>(),
                    .slotQuality = order.gear.quality / memberCount<WeaponAttachmentSlot>(),
                    .heroLevel = m_Realtime->terms().GetRoomHeroLevel(),
                    .playedBattles = m_Realtime->terms().GetPlayedBattlesForCurrentGame(),
                    .isFirstBattle = battles.firstBattleMissing()};
  order.effect1 = m_Realtime->battleEffect1();
  order.effect2 = m_Realtime->battleEffect2();
  order.heroBoss = m_Realtime->GetHeroBossHero(false);
  order.activeHotw = m_Realtime->activeHotw();
  order.activeSh = m_Realtime->activeSh();
  order.bots = m_Realtime->players().playersOfMatch();
  order.localTeam = m_Realtime->terms().GetTeamForPlayer();
  order.friendlyBoost = m_Realtime->terms().UseFriendlyBoost();
  order.passBotPickHeroLimit = m_Realtime->terms().passBotPickHeroLimit();
  return order;
}

void SimGameControl::loadField(MatchOrder& order) {
  const std::string maps = engine::Content::folder("maps");
  const std::string map = variantOf(maps, order.mode.levelName(), m_Realtime->mapVariant());
  // Mistakes in a map or a behaviour are logged, but they don't stop the match.
  for (const std::string& mistake : loadMap(m_Assets, maps, map)) engine::logError(mistake);
  for (const std::string& mistake : Behaviour::load(m_Assets, engine::Content::folder("behaviours")))
    engine::logError(mistake);
  // The path contains the chosen variant, not the plain level name. The map has to be loaded by
  // now, as its Id is read at once.
  order.map = m_Assets.find<GameMapData>("Maps/" + map)->Id;
}

// Sets what a bot looks like: its name in the player's language, its flag and its trail. In survival, bots are the
// player's other heroes: they have the trails and pods that he chose for them.
void SimGameControl::dressBots(RuntimeConfig& config, const MatchOrder& order) {
  const bool isSurvival = order.mode.simulationModeType == GameType::Survival;
  // Offline there is no connected region, so the best one from the ping cache decides which flags
  // fit.
  const std::string region = m_Realtime->isOnline() ? m_Realtime->GetRegion() : m_Realtime->pingCache.bestRegionId();
  for (BotPreset& bot : config.bots) {
    RuntimePlayer& player = bot.playerData;
    // A name that starts with "ID_" is a key into the texts and is replaced by its translation.
    // Other names stay as they are, and so does a missing one, which is read as empty here.
    if (const std::string name = player.playerName.value_or(""); name.starts_with("ID_"))
      player.playerName = m_Localization->Localize(name);
    player.flag = m_PlayerCustomizationInventory->GetRandomFlag(region);
    if (isSurvival) {
      const Meta::PlayerLegend& hero = m_LegendsManager->GetPlayerLegend(player.playerAbility);
      player.trail = m_CustomizationsManager->GetTrailCode(hero.trailId());
      player.dropPad = m_CustomizationsManager->GetDropPadCode(hero.dropPadId());
    } else {
      player.trail = m_CustomizationsManager->GetRandomTraiForBot(order.matchmakingDifficulty, m_Realtime->isFtue());
    }
  }
}

// Works on a copy of the builder's record and adds the seat within the team and the looks of the
// selected hero, so a hero must be selected by now.
RuntimePlayer SimGameControl::localPlayer(RuntimePlayer player) const {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  player.inteamIndex = m_Realtime->terms().GetInTeamIndexForPlayer();
  player.trail = m_CustomizationsManager->GetTrailCode(hero.trailId());
  player.dropPad = m_CustomizationsManager->GetDropPadCode(hero.dropPadId());
  return player;
}

void SimGameControl::run(const RuntimeConfig& config) {
  // The session keeps using this simulation and its assets, so both must outlive it. The order of
  // the members in the class ensures that, since they are destroyed in reverse. StartSimulation()
  // goes on only without a session, so none is using the simulation that is replaced here.
  m_Simulation.emplace(m_Assets);
  m_Simulation->log = [](LogLevel level, const std::string& text) {
    if (level == LogLevel::Error) engine::logError(text);  // messages of lower levels would fill the log
  };
  // Null for a match without a connection. The same pointer then selects the local mode below.
  Connection* line = m_Realtime->isOnline() ? &m_Realtime->client().matchLine() : nullptr;
  // The saved bytes serve only for the checksum in .build, which has nothing to be compared with
  // in a local match. So they aren't made there.
  std::vector<uint8_t> assets = line ? m_Simulation->saveAssets() : std::vector<uint8_t>();
  // The session gets one player slot for each entry of config.bots. An empty m_Snapshot lets it
  // begin at the first tick; otherwise it goes on from that frame. The callbacks hold this
  // component, which owns the session.
  m_Session.emplace(*m_Simulation,
                    StartParameters{.gameMode = line ? GameMode::Multiplayer : GameMode::Local,
                                    .sessionConfig = {.playerCount = int(config.bots.size())},
                                    .runtimeConfig = RuntimeConfig::ToByteArray(config),
                                    .networkClient = line,
                                    .initialFrame = m_Snapshot,
                                    .build = crc64(0, assets.data(), assets.size()),  // must be the same on all devices
                                    .PollInput = [this](int player) { return m_LocalInput->PollInput(player); },
                                    .OnGameStart = [this](Session& game) { OnGameStart(game); },
                                    .log = engine::logWarning});
  // The runner works with the session but doesn't own it: it stays in m_Session.
  m_Runner->run(*m_Session);
}

void SimGameControl::announce(const RuntimeConfig& config, int botStartIndex) {
  const GameModeSetting& mode = *m_GameFlow->StartedGameMode();
  // The smaller value keeps botCount from falling below zero. A local start has botStartIndex 1,
  // so in a mode for 12 it reports 1 player and 11 bots.
  const int players = std::min(mode.GetPlayersCount(), botStartIndex);
  m_EventAggregator->Publish(Events::ConnectedToBattle{.modeAnalyticsName = mode.analyticName(),
                                                       .battleId = m_Realtime->terms().GetBattleId(),
                                                       .region = m_Realtime->GetRegion(),
                                                       .isLocal = !m_Realtime->isOnline(),
                                                       .mapName = mode.pickedMapName,
                                                       .playerCount = players,
                                                       .botCount = mode.GetPlayersCount() - players,
                                                       .reconnect = m_Snapshot.has_value(),
                                                       .partySize = m_GameFlow->othersInParty() + 1,
                                                       .modifier1 = config.effect1,
                                                       .modifier2 = config.effect2});
}

void SimGameControl::OnGameStart(Session& game) {
  // A tick above 0 means that the session goes on from a snapshot. The player's data isn't sent
  // again then, and GameStart isn't published a second time.
  if (game.initialTick() > 0) return m_Realtime->FullRegisteredForGame();
  // Subscribed before the data is sent, or the answer could be missed. The event comes for other
  // players too, so only the one for this device's own slot counts as being registered.
  m_Registered = game.events.Subscribe<EventPlayerDataSet>([this, &game](const EventPlayerDataSet& event, int32_t) {
    if (event.forPlayer == game.localSlot(0)) m_Realtime->FullRegisteredForGame();
  });
  game.sendPlayerData(0, m_LocalPlayer);
  m_EventAggregator->Publish(Events::GameStart{m_GameFlow->StartedGameMode(), m_LegendsManager->selected});
}

// ---- The end

void SimGameControl::OnGameDestroyed(const Session& game) {
  // A failed session must not leave a frame behind, so this comes before anything is kept.
  if (!game.error().empty()) return OnGameFailed(game);
  if (game.gameMode() != GameMode::Multiplayer) return;
  const auto battle = m_Realtime->unfinishedBattle();
  const bool mayReturn = battle && !battle->room.empty();
  // A session that is still catching up shows an old state of the battle. It isn't stored then,
  // and an earlier s_LastSeen stays as it was.
  if (mayReturn && game.hasFrames() && !game.isCatchingUp()) s_LastSeen = game.snapshot();
}

void SimGameControl::OnGameFailed(const Session& game) {
  const std::string why = "the match ended: " + game.error();
  // A local match has no others to fall behind, so its failure is logged as an error and there is
  // no connection to end.
  if (game.gameMode() != GameMode::Multiplayer) return engine::logError(why);
  engine::logWarning(why);  // this device may have fallen so far behind that the others went on without it
  // Without this, a return into the battle could go on from the kept frame instead of one from the
  // other players.
  s_LastSeen.reset();
  m_Realtime->ProcessDisconnect();
}

// Ends the match first and then tells why there is none to return to. OnEveryoneReady() passes
// true when nobody had a frame, which is published as goesOn = false.
void SimGameControl::giveUp(bool isOver) {
  EndGame(false);
  m_EventAggregator->Publish(Networking::NoGameToReconnect{.isConnected = true, .goesOn = !isOver});
}

// Stops a running match at its next update; ViewUpdater then ends the battle in the game flow. If the match is already
// over and the player leaves its end screen, closes the connection, unless his party still needs it.
void SimGameControl::EndGame(bool keepInGameScene) {
  if (m_Other) return m_Other->EndGame(keepInGameScene);
  // Calls off a start that is still waiting for its frame in StartSimulation().
  m_IsStarting = false;
  // Set before a connection may be closed below, so that the game flow already knows what to do
  // when that happens.
  m_GameFlow->setKeepInGameAfterDisconnect(keepInGameScene);
  m_Realtime->keepOnlyParty();
  // True if a session was running. The rest then follows from its shutdown, so the game flow must
  // not be ended here as well.
  if (Session::shutdownAll()) return;
  // With a party the first test is enough: the connection isn't touched, and the game flow ends
  // directly. Without one, the flow is ended here only if there was no connection to close.
  if (m_Realtime->partyBuilder() || !m_Realtime->DisconnectIfConnected()) m_GameFlow->EndGame();
}

}  // namespace QV::Game
