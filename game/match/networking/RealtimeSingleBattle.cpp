#include "game/match/networking/RealtimeSingleBattle.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/basics/Unicode.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/RealtimeConnection.h"
#include "lockstep/session/Session.h"

namespace QV::Networking {
using namespace Corvane::Core;
using Ids = MatchmakingConstants::Ids;

// Seconds for which a player whose connection broke is awaited. A phone needs up to three to change its network.
static constexpr double AWAITS_RETURN = 5;

RealtimeSingleBattle::RealtimeSingleBattle(RealtimeConnection& owner, RealtimeClient& client, Mode mode, int forceBots,
                                           const char* lobbyPrefix)
    : OnlineObserver(owner, client),
      m_Mode(std::move(mode)),
      m_GameProperties(owner.terms().CreateGameProperties(*m_Mode)),
      m_MatchMakingDifficulty(owner.terms().mmDifficulty(*m_Mode)),
      m_Lobby(lobbyPrefix + ("-" + m_Mode->modeName())),
      m_ForcedBots(forceBots) {
  on(m_Client.connectedToMaster, [this] {
    if (m_IsReconnecting) m_Client.rejoinRoom(m_RoomName);
    else m_Client.joinLobby(m_Lobby, true);
  });
  on(m_Client.joinedLobby, [this] { OnJoinedLobby(); });
  on(m_Client.joinRandomFailed, [this](auto&) { OnRealtimeRandomJoinFailed(); });
  on(m_Client.joinRoomFailed, [this](auto&) { OnRealtimeJoinRoomFailed(); });
  on(m_Client.joinedRoom, [this] {
    m_LedSince = engine::Time::unscaledNow();
    // This number comes from the mode, because a cheating master could write a false one into the room's properties.
    m_FreePlaces = m_Mode->GetPlayersCount();
    OnJoinedRoom();
  });
  on(m_Client.masterSwitched, [this](auto) { m_LedSince = engine::Time::unscaledNow(); });
  on(m_Client.friendListUpdated, [this](const Friends& friends) { OnUpdatedFriendList(friends); });
  on(m_Client.playerEntered, [this](const Member& player) { OnRealtimePlayerConnected(player); });
  on(m_Client.playerLeft, [this](const Member& player) { OnRealtimePlayerDisconnected(player); });
  on(m_Client.playerPropertiesChanged,
     [this](const Member& player, const Properties& changed) { OnRealtimePlayerPropertiesChanged(player, changed); });
  on(m_Client.roomPropertiesChanged,
     [this](const Properties& changed) { OnRealtimeCustomRoomPropertiesChanged(changed); });
}

// ---- The connection

void RealtimeSingleBattle::Connect(const std::string& useRegion) {
  m_ConnectRegionStep = useRegion.empty() ? 0 : -1;
  m_Region = useRegion.empty() ? m_Owner.pingCache.bestRegionId() : useRegion;
  m_Owner.connectToRegion(m_Region);
}

bool RealtimeSingleBattle::Reconnect() {
  if (m_RoomName.empty()) return false;
  m_IsReconnecting = m_IsRunning = true;
  m_Client.setPlayerProperties({{PlayerKey::SCENE_PREPARED, false}});
  m_Owner.connectToRegion(m_Region);
  return true;
}

void RealtimeSingleBattle::OnConnectionFail(DisconnectCause, bool isInitial) {
  if (!std::exchange(m_IsRunning, false)) return;
  // If an attempt to return to the match's room fails, isInitial is true, but m_HadLineAt is set.
  const bool losesBattle = !isInitial || m_HadLineAt;
  losesBattle ? m_Owner.ProcessDisconnect() : m_Owner.Publish(ConnectionFailed{});
}

// Ends a running match; ViewUpdater then ends the battle in the game flow. If no match runs, the battle ends at once.
void RealtimeSingleBattle::OnDisconnectedFromRealtime() {
  m_IsRunning = false;
  if (!Session::shutdownAll()) m_Owner.gameFlow().EndGame();
}

bool RealtimeSingleBattle::OnMaxCCuReached(RealtimeMaxCCUReached& event) {
  event.when = m_IsReconnecting ? RealtimeMaxCCUReached::RECONNECT : RealtimeMaxCCUReached::SOLO;
  return !m_IsReconnecting;
}

// ---- Into a room

std::string RealtimeSingleBattle::GetRoomFilter(int level, int mmDifficulty, bool findFriend) const {
  auto spread = [this](Ids levelId, Ids difficultyId) {
    return RoomWish::Spread{m_Owner.terms().constant(levelId), m_Owner.terms().constant(difficultyId)};
  };
  const std::string filter =
      Networking::GetRoomFilter(m_GameProperties, {level,
                                                   mmDifficulty,
                                                   findFriend,
                                                   {{spread(Ids::heroLevelDiff1, Ids::matchmakingDifficultyDiff1),
                                                     spread(Ids::heroLevelDiff2, Ids::matchmakingDifficultyDiff2),
                                                     spread(Ids::heroLevelDiff3, Ids::matchmakingDifficultyDiff3)}}});
  engine::logInfo("#MATCHMAKING# filter string is: " + filter);
  return filter;
}

void RealtimeSingleBattle::OnJoinedLobby() {
  m_Client.joinRandomRoom(GetRoomFilter(m_Owner.terms().heroLevelForMatchmaking(), m_MatchMakingDifficulty, false));
}

void RealtimeSingleBattle::OnRealtimeRandomJoinFailed() {
  if (!DoCheckNextRegion())
    CreateRoom(m_Mode->GetPlayersCount(), {}, m_Owner.terms().heroLevelForMatchmaking(), m_MatchMakingDifficulty);
}

// Connects to the next farther region, and for the last try to the nearest one again. False: no try is left.
bool RealtimeSingleBattle::DoCheckNextRegion() {
  const auto& nearest = m_Owner.pingCache.sortedPings;
  if (m_ConnectRegionStep < 0 || nearest.size() < 2) return false;
  const int next = m_ConnectRegionStep + 1;
  const bool canGoOn = next < std::min(m_Owner.terms().constant(Ids::maxRegionsToCheck), int(nearest.size())) &&
                       nearest[size_t(next)].second <= m_Owner.terms().constant(Ids::pingLimit);
  if (!canGoOn && m_ConnectRegionStep == 0) return false;
  goToRegion(canGoOn ? next : -1);
  return true;
}

void RealtimeSingleBattle::goToRegion(int step) {
  m_ConnectRegionStep = step;
  m_Region = m_Owner.pingCache.sortedPings[size_t(std::max(step, 0))].first;
  engine::logInfo("#MATCHMAKING# goes on in region " + m_Region);
  m_Owner.connectToRegion(m_Region);
}

// If a farther region can't be reached, or is full, the player opens his own room in the nearest one.
bool RealtimeSingleBattle::goesOnElsewhere(DisconnectCause cause) {
  if (returnsToRoom(cause)) return true;
  if (m_ConnectRegionStep < 1 || !m_RoomName.empty()) return false;
  m_Owner.pingCache.forget(m_Region);
  goToRegion(-1);
  return true;
}

// Whether the connection broke before the battle began, while the others still wait for this player.
bool RealtimeSingleBattle::returnsToRoom(DisconnectCause cause) {
  const bool isLineBroken = cause == DisconnectCause::TimeOut || cause == DisconnectCause::CannotConnect;
  const bool isSeatKept = m_Mode->isPartyMode() || m_WaitsSince;
  const bool isAwaited = m_HadLineAt && engine::Time::unscaledNow() - *m_HadLineAt < AWAITS_RETURN;
  if (!isLineBroken || !isSeatKept || !isAwaited || m_SeesStart) return false;
  m_IsReconnecting = true;
  return true;
}

// Tries to return to the match's room, once every EACH seconds while there is no connection.
void RealtimeSingleBattle::tryToReturn() {
  constexpr double EACH = 0.2;  // seconds
  const double now = engine::Time::unscaledNow();
  if (!returnsBeforeStart() || m_Client.hasLine() || now < m_TriedAt + EACH) return;
  m_TriedAt = now;
  m_Owner.connectToRegion(m_Region);
}

void RealtimeSingleBattle::CreateRoom(int players, const Users& expectedPlayers, int heroLevel, int mmDifficulty) {
  Properties room = m_GameProperties;
  if (!IsFindFriendRoom(room)) {
    m_Owner.terms().GenerateEffects(*m_Mode);
    room[RoomKey::BATTLE_ID] = m_Owner.terms().GenerateBatlleId();
    room[RoomKey::BATTLE_EFFECT_1] = uint8_t(m_Owner.battleEffect1());
    room[RoomKey::BATTLE_EFFECT_2] = uint8_t(m_Owner.battleEffect2());
    room[RoomKey::MAP_VARIANT] = int32_t(m_Owner.mapVariant());
    room[RoomKey::BOOSTER_TIER] = int32_t(m_Owner.terms().maxBoosterTier());
    setHeroBoss(room, m_Owner.GetHeroBossHero(true));
    // Seats are kept for a moment: otherwise a player whose connection breaks would make his whole team leave.
    if (m_Mode->isPartyMode()) room[RoomProperty::PLAYER_TTL] = int32_t(AWAITS_RETURN * 1000);
  }
  room[RoomKey::HERO_LEVEL] = int32_t(heroLevel);
  room[RoomKey::MM_DIFFICULTY] = int32_t(mmDifficulty);
  m_RoomHeroLevel = heroLevel;
  m_MatchMakingDifficulty = mmDifficulty;
  for (int i = 0; i < m_ForcedBots; i++) {
    const int level = m_Owner.players().GetRandomHeroLevel(heroLevel);
    AddBot(i, m_Owner.players().CreateRandomBot(RoomKey::numbered("bIDSingle", i), level, 255, 0), false, room);
  }
  room[RoomProperty::MAX_PLAYERS] = uint8_t(players - m_ForcedBots);
  if (!expectedPlayers.empty()) room[RoomProperty::EXPECTED_USERS] = expectedPlayers;
  m_Client.createRoom("", room,
                      {RoomKey::GAME_DEFINITION, RoomKey::SIM_VERSION, RoomKey::CONFIG_VERSION, RoomKey::MM_DIFFICULTY,
                       RoomKey::HERO_LEVEL, RoomKey::SPECIAL_LIMIT, RoomKey::FIND_FRIEND_ROOM});
}

void RealtimeSingleBattle::OnJoinedRoom() {
  if (returnsBeforeStart()) {
    if (hasBotInHisPlace()) return missBattle();
    m_IsReconnecting = false;  // else he would rejoin a match that hasn't begun
  }
  m_RoomName = room()->name;
  m_RoomHeroLevel = valueOf<int32_t>(properties(), RoomKey::HERO_LEVEL).value_or(m_RoomHeroLevel);
  m_MatchMakingDifficulty = valueOf<int32_t>(properties(), RoomKey::MM_DIFFICULTY).value_or(m_MatchMakingDifficulty);
  CachePlayers();
  m_Owner.Publish(RealtimeRoomEntered{m_Owner.terms().GetBattleId()});
}

// Whether the others have begun without this player.
bool RealtimeSingleBattle::hasBotInHisPlace() const {
  return hasStarted() && GetBotCount() + int(room()->members.size()) > m_Mode->GetPlayersCount();
}

void RealtimeSingleBattle::missBattle() {
  OnConnectionFail(DisconnectCause::TimeOut, false);
  Disconnect();
}

void RealtimeSingleBattle::OnRealtimeJoinRoomFailed() {
  if (returnsBeforeStart()) return missBattle();
  m_IsRunning = false;
  if (m_IsReconnecting) m_Owner.Publish(NoGameToReconnect{true});
  else m_Owner.Publish(ConnectionFailed{});
  Disconnect();
}

// ---- In the room

int RealtimeSingleBattle::memberCount() const { return int(presentIn(*room()).size()); }
int RealtimeSingleBattle::maxPlayedBattles() const { return m_Owner.terms().playedBattles(); }
int RealtimeSingleBattle::GetBotCount() const {
  return room() ? botCountOf(properties(), m_Mode->GetPlayersCount()) : 0;
}
BotForGame RealtimeSingleBattle::GetBot(int index) const { return room() ? botOf(properties(), index) : BotForGame(); }
bool RealtimeSingleBattle::isPrepared() const {
  return properties().contains(RoomKey::botName(m_Mode->GetPlayersCount() - 1));
}
bool RealtimeSingleBattle::hasStarted() const { return valueOf<bool>(properties(), RoomKey::START).value_or(false); }
BotPace RealtimeSingleBattle::pace() const { return {*m_Mode, GameModeSetting::Bots::Enemies, m_Owner.random()}; }

void RealtimeSingleBattle::DoUpdate(ConnectGameStatus status) {
  if (!room()) return tryToReturn();
  m_HadLineAt = engine::Time::unscaledNow();
  if (status == ConnectGameStatus::preparingGame) return CheckGameStart();
  if (status != ConnectGameStatus::startConnecting) return;
  if (isPrepared()) {
    m_LedSince = engine::Time::unscaledNow();
    m_Owner.StartFinalGameLoading();
    CheckGameStart();  // sets m_WaitsSince at once: without it, a player whose connection breaks now couldn't return
  } else if (room()->isMaster()) fillRoom();
  else leaveIfHeld();
}

// Only the room's master can start the battle, and players can't leave the room before that. If nobody has come for a
// long time, not even a bot, the master's game hangs or holds the players back: then this player's game leaves by
// itself.
void RealtimeSingleBattle::leaveIfHeld() {
  const double longest = 120 + m_Mode->longestBotAddTime();  // seconds; somebody usually comes within half a minute
  const int free = valueOf<uint8_t>(properties(), RoomProperty::MAX_PLAYERS).value_or(0) - memberCount();
  if (free < m_FreePlaces) m_LedSince = engine::Time::unscaledNow();
  m_FreePlaces = std::min(free, m_FreePlaces);
  if (!room()->isMaster() && engine::Time::unscaledNow() - m_LedSince > longest)
    RealtimeSingleBattle::OnRealtimeJoinRoomFailed();
}

void RealtimeSingleBattle::fillRoom() {
  const int bots = GetBotCount();
  if (bots + memberCount() < m_Mode->GetPlayersCount()) CheckAddBot(bots);
  else m_Owner.PrepareToStart();
}

void RealtimeSingleBattle::CheckAddBot(int bots) {
  // Seconds. A time that is further ahead was set by a former master with another clock, and doesn't count.
  const double longest = 60 + m_Mode->longestBotAddTime();
  const double now = m_Owner.serverTime();
  const auto time = valueOf<double>(properties(), RoomKey::BOT_ADD_TIME);
  const auto step = valueOf<int32_t>(properties(), RoomKey::BOT_ADD_TYPE);
  if (time && step && now <= *time && *time < now + longest) return;
  const int next = time && step ? pace().after(*step) : pace().slowStart();
  const Properties timer{{RoomKey::BOT_ADD_TIME, now + pace().wait(next)}, {RoomKey::BOT_ADD_TYPE, int32_t(next)}};
  if (time && step) DoAddBot(bots, timer);
  else m_Client.setRoomProperties(timer);
}

void RealtimeSingleBattle::DoAddBot(int bots, Properties changes) {
  const int level = m_Owner.players().GetRandomHeroLevel(m_RoomHeroLevel);
  AddBot(bots, m_Owner.players().CreateRandomBot(RoomKey::numbered("bIDSingle", bots), level, 255, 0), false, changes);
  m_Client.setRoomProperties(changes);
}

void RealtimeSingleBattle::AddBot(int bots, const BotForGame& bot, bool useSuffix, Properties& changes) const {
  setBot(changes, bots, bot, useSuffix);
  changes[RoomKey::BOT_COUNT] = int32_t(bots + 1);
  changes[RoomProperty::MAX_PLAYERS] = uint8_t(m_Mode->GetPlayersCount() - bots - 1);
}

// Restarts the wait for the next bot, and changes its pace from slow (`step` below 0) to fast, or from fast to slow.
void RealtimeSingleBattle::OnRealtimePlayerConnected(const Member&) {
  CachePlayers();
  const auto step = valueOf<int32_t>(properties(), RoomKey::BOT_ADD_TYPE);
  if (!step || isPrepared()) return;
  m_Client.setRoomProperties({{RoomKey::BOT_ADD_TIME, m_Owner.serverTime() + pace().wait(*step < 0 ? 1 : -1)}});
}

void RealtimeSingleBattle::OnRealtimeCustomRoomPropertiesChanged(const Properties& changed) {
  if (changed.contains(RoomKey::BOT_COUNT)) CachePlayers();
}

// ---- The start

void RealtimeSingleBattle::OnAllresourcesLoaded() { m_Client.setPlayerProperties({{PlayerKey::SCENE_PREPARED, true}}); }

static bool isPlayerPrepared(const RoomMember& member) {
  return valueOf<bool>(member.properties, PlayerKey::SCENE_PREPARED).value_or(false);
}

// The room's master starts the battle once all players have loaded it, or after LONGEST_WAIT. Bots replace players
// whose connection broke and who aren't back soon.
void RealtimeSingleBattle::CheckGameStart() {
  constexpr double LONGEST_WAIT = 30;  // seconds until the battle starts even if somebody isn't ready
  constexpr double LATEST_ENTRY = 10;  // seconds after the start; a bot replaces a player who isn't ready by then
  const double now = engine::Time::unscaledNow();
  if (!m_WaitsSince || memberCount() == int(room()->members.size())) m_HadAllAt = now;
  const bool sawStart = std::exchange(m_SeesStart, hasStarted());
  if (m_SeesStart != sawStart || !m_WaitsSince) m_WaitsSince = now;
  const double waited = now - *m_WaitsSince;
  if (m_SeesStart && waited > LATEST_ENTRY && !m_IsReconnecting)
    return RealtimeSingleBattle::OnRealtimeJoinRoomFailed();
  if (m_SeesStart && isPlayerPrepared(room()->local())) return m_Owner.StartGame(m_IsReconnecting);
  if (m_SeesStart) return;
  if (!room()->isMaster()) return leaveIfHeld();
  const auto players = presentIn(*room());
  const int bots = m_Mode->GetPlayersCount() - int(players.size());
  Properties changes{{RoomKey::BOT_COUNT, int32_t(bots)}, {RoomProperty::MAX_PLAYERS, uint8_t(players.size())}};
  const bool isAnybodyAwaited = players.size() < room()->members.size() && now - m_HadAllAt < AWAITS_RETURN;
  const bool areAllReady =
      std::ranges::all_of(players, [](const RoomMember* player) { return isPlayerPrepared(*player); });
  if (waited > LONGEST_WAIT || (areAllReady && !isAnybodyAwaited)) changes[RoomKey::START] = true;
  else if (bots == GetBotCount()) return;
  m_Client.setRoomProperties(changes);
}

// ---- Who is there

void RealtimeSingleBattle::CachePlayers() {
  if (!room()) return m_Owner.NotifyPlayersUpdated({});
  std::vector<LobbyPlayerData> seats;
  const bool isGathering = IsFindFriendRoom(properties()), isTeam = m_Mode->isPartyMode();
  const uint8_t myTeamId =
      isGathering ? 0 : valueOf<uint8_t>(properties(), RoomKey::team(m_Client.userId)).value_or(255);
  for (const RoomMember* member : presentIn(*room()))
    seats.push_back(ParseFromPlayer(*member, myTeamId, isGathering ? 0 : isTeam ? 255 : uint8_t(seats.size())));
  for (int i = 0; i < GetBotCount() && !isGathering; i++) {
    LobbyPlayerData& seat = seats.emplace_back(m_Owner.players().seatOf(GetBot(i)));
    if (!isTeam) seat.teamId = uint8_t(seats.size() - 1);
    seat.isMyTeam = myTeamId != 255 && seat.teamId == myTeamId;
  }
  // Mates who are still awaited are shown already.
  for (const auto& mate : teammates) {
    if (!mate || (!isGathering && IsIdForBot(mate->playerId))) continue;
    if (std::ranges::find(seats, mate->playerId, &LobbyPlayerData::playerId) != seats.end()) continue;
    seats.push_back(*mate);
    seats.back().teamId = myTeamId;
  }
  m_Owner.NotifyPlayersUpdated(std::move(seats));
}

LobbyPlayerData RealtimeSingleBattle::ParseFromPlayer(const Member& member, uint8_t myTeamId,
                                                      uint8_t defaultTeam) const {
  auto number = [&](const char* key, int missing) {
    return valueOf<int32_t>(member.properties, key).value_or(missing);
  };
  LobbyPlayerData seat;
  seat.playerId = member.user;
  seat.playerName = shownName(member.name);
  seat.playerSkinIco =
      m_Owner.players().faceOf(PlayerAbility(valueOf<uint8_t>(member.properties, PlayerKey::ABILITY).value_or(0)),
                               valueOf<uint8_t>(member.properties, PlayerKey::SKIN).value_or(0));
  seat.heroLevel = number(PlayerKey::HERO_LEVEL, 1);
  seat.heroMMLevel = number(PlayerKey::HERO_MATCHMAKING, seat.heroLevel);
  seat.ico = number(PlayerKey::ICO, 0);
  seat.title = number(PlayerKey::TITLE, 0);
  seat.playedBattles = number(PlayerKey::PLAYED_BATTLES, 0);
  seat.matchMakingDifficulty = number(PlayerKey::MM_DIFFICULTY, 0);
  seat.isPrepared = isPlayerPrepared(member);
  seat.isMe = member.user == m_Client.userId;
  seat.teamId = room() ? valueOf<uint8_t>(properties(), RoomKey::team(member.user)).value_or(defaultTeam) : defaultTeam;
  seat.inTeamIndex = uint8_t(number(PlayerKey::INTEAM_INDEX, m_Mode->isPartyMode() ? 255 : 0));
  seat.isMyTeam = seat.isMe || (myTeamId != 255 && myTeamId == seat.teamId);
  seat.inPartyIndex = m_Owner.gameFlow().GetInPartyIndex(member.user);
  return seat;
}

}  // namespace QV::Networking
