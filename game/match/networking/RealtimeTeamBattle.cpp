#include "game/match/networking/RealtimeTeamBattle.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimePartyBuilder.h"

namespace QV::Networking {
using namespace Corvane::Core;
using Error = TeamBattleFriendError;

static std::string leaderOf(const RoomMember& player) {
  return valueOf<std::string>(player.properties, PlayerKey::TEAM_LEADER_ID).value_or("");
}
static std::string mateOf(const RoomMember& leader, int seat) {
  return valueOf<std::string>(leader.properties, PlayerKey::teammate(seat)).value_or("");
}

RealtimeTeamBattle::RealtimeTeamBattle(RealtimeConnection& owner, RealtimeClient& client, Mode mode, Party::Mates party,
                                       int inPartyIndex)
    : RealtimeSingleBattle(owner, client, std::move(mode), 0, "team"),
      m_PartyMembers(std::move(party)),
      m_InPartyIndex(inPartyIndex),
      m_BeganAt(engine::Time::unscaledNow()) {
  for (const Meta::DatabasePlayerInfo& member : m_PartyMembers) {
    if (member.isLeader()) m_PartyLeader = member.playerId;
    m_MatchMakingDifficulty = std::max(m_MatchMakingDifficulty, int(member.matchMakingDifficulty));
  }
}

int RealtimeTeamBattle::maxPlayedBattles() const {
  int most = std::max(m_Owner.terms().playedBattles(), m_MaxFriendPlayedBattles);
  for (const auto& mate : teammates) most = mate ? std::max(most, mate->playedBattles) : most;
  return most;
}

RealtimeTeamBattle::Phase RealtimeTeamBattle::phase() const {
  if (!room() && !roomName().empty()) return Phase::MatchBegins;
  if (!room()) return m_TeamLeaderId.empty() ? Phase::SeeksTeam : Phase::SeeksMatch;
  if (IsFindFriendRoom(properties())) return Phase::TeamGathers;
  return isPrepared() ? Phase::MatchBegins : Phase::MatchFills;
}

bool RealtimeTeamBattle::OnMaxCCuReached(RealtimeMaxCCUReached& event) {
  event.when = m_IsReconnecting ? RealtimeMaxCCUReached::RECONNECT : RealtimeMaxCCUReached::TEAM;
  return false;
}

// If the connection breaks while friends wait for this player, he reconnects, and the result is true.
bool RealtimeTeamBattle::goesOnElsewhere(DisconnectCause cause) {
  // Not IdInUse: the player has gone on with another device, and the two devices would throw each other out forever.
  const bool isLineBroken = cause == DisconnectCause::TimeOut || cause == DisconnectCause::CannotConnect;
  // True if the player has a seat in a team that somebody else leads. The leader's own seat is 0.
  const bool followsLeader = m_LocalInTeamIndex > 0;
  // A leader whose team was still gathering isn't on the way to a match yet, though phase() says SeeksMatch.
  const bool goesToMatch = phase() == Phase::SeeksMatch && (followsLeader || !IsFindFriendRoom(m_GameProperties));
  const bool isAwaited = !m_PartyMembers.empty() && (teammates.size() < 2 || goesToMatch) &&
                         engine::Time::unscaledNow() - m_BeganAt < WAIT_FOR_FRIEND_LOBBY;
  if (!isLineBroken || !isAwaited) return RealtimeSingleBattle::goesOnElsewhere(cause);
  if (!goesToMatch) forgetTeam();
  m_FriendCheckTimer = OFF;
  m_UpdateFriendslistIn = 1;  // findOthers() reconnects when this timer has run out
  return true;
}

// When a battle ends, its players leave one after another and look at their results first: a leader who has just left
// may still come back to the party.
bool RealtimeTeamBattle::hasPartyLeaderLeft() const {
  return engine::Time::unscaledNow() - m_PartyLeaderLeftAt > RealtimePartyBuilder::RETURN_TIMEOUT;
}

void RealtimeTeamBattle::fail(const char* text) {
  engine::logInfo(std::string("#TEAM# given up: ") + text);
  m_IsRunning = false;
  m_Owner.Publish(Error{text});
  Disconnect();
}

// While the match's room fills, a player who leaves gives up his place. Otherwise the others would wait for him.
void RealtimeTeamBattle::Disconnect() {
  if (phase() == Phase::MatchFills) m_Client.leaveRoom();
  RealtimeSingleBattle::Disconnect();
}

bool RealtimeTeamBattle::passes(float& timer) {
  if (timer <= 0) return false;
  timer -= engine::Time::unscaledDelta();
  return timer <= 0;
}

// ---- The lobby, where a team gathers

void RealtimeTeamBattle::OnJoinedLobby() {
  const bool seeksTeam = phase() == Phase::SeeksTeam;
  m_GameProperties[RoomKey::FIND_FRIEND_ROOM] = int32_t(seeksTeam);
  if (seeksTeam && m_PartyMembers.empty()) return joinGathering();
  m_FriendCheckTimer = WAIT_FOR_FRIEND_LOBBY;
  m_UpdateFriendslistIn = 0.1f;
  CachePlayers();
  m_Owner.Publish(TeamBattleConnectionProgress{true});
}

// Looks for a team's room with places for the whole party.
void RealtimeTeamBattle::joinGathering() {
  m_FriendCheckTimer = m_UpdateFriendslistIn = OFF;
  m_TeamHeroLevel = m_Owner.terms().heroLevelForMatchmaking();
  m_TeamMMDifficulty = m_MatchMakingDifficulty;
  Users party;
  for (const Meta::DatabasePlayerInfo& member : m_PartyMembers) {
    party.push_back(member.playerId);
    m_TeamHeroLevel = std::max(m_TeamHeroLevel, int(member.heroLevelForMatchmaking));
    m_MaxFriendPlayedBattles = std::max(m_MaxFriendPlayedBattles, int(member.playedBattles));
  }
  joinRandom(party);
}

void RealtimeTeamBattle::joinRandom(const Users& users) {
  m_GameProperties[RoomKey::SPECIAL_LIMIT] = int32_t(m_Owner.terms().GetSpecialLimitCode(maxPlayedBattles()));
  const bool seeksTeam = phase() == Phase::SeeksTeam;
  m_Client.joinRandomRoom(GetRoomFilter(m_TeamHeroLevel, m_TeamMMDifficulty, seeksTeam), users);
}

void RealtimeTeamBattle::findOthers() {
  if (passes(m_FriendCheckTimer)) return fail(Error::FRIEND_TIMEOUT);
  if (!passes(m_UpdateFriendslistIn)) return;
  if (!m_Client.hasLine()) {
    m_Owner.Publish(StartConnecting{});  // otherwise the screen would say that he waits for friends
    return m_Owner.connectToRegion(m_Client.region());
  }
  m_UpdateFriendslistIn = 10;
  Users wanted;
  if (phase() == Phase::SeeksTeam)
    for (const Meta::DatabasePlayerInfo& member : m_PartyMembers) wanted.push_back(member.playerId);
  else
    for (const std::string& id : teamIds())
      if (id != m_Client.userId && !IsIdForBot(id)) wanted.push_back(id);
  m_Client.findFriends(wanted);
}

void RealtimeTeamBattle::OnUpdatedFriendList(const Friends& friends) {
  if (room() || m_UpdateFriendslistIn <= 0) return;
  m_UpdateFriendslistIn = std::min(m_UpdateFriendslistIn, 2.f);
  const bool seeksTeam = phase() == Phase::SeeksTeam;
  if (seeksTeam ? m_InPartyIndex != 0 : !isLeader()) return follow(friends);
  // The leader waits for all: friends who aren't in the lobby yet can't follow.
  if (!std::ranges::all_of(friends, [](const auto& found) { return found.isOnline; })) return tellWhoIsMissing(friends);
  seeksTeam ? joinGathering() : StartMatchmaking();
}

void RealtimeTeamBattle::follow(const Friends& friends) {
  const bool hasTeam = phase() == Phase::SeeksMatch;
  const std::string& leader = hasTeam ? m_TeamLeaderId : m_PartyLeader;
  for (const auto& found : friends) {
    if (found.user != leader || found.room.empty()) continue;
    if (found.isOnline) {
      m_UpdateFriendslistIn = OFF;
      return m_Client.joinRoom(found.room, {leader});
    }
    // isOnline is false because the leader is in the party's room. Early on, she hasn't left it yet; later, she has
    // gone back to it.
    const bool isHomeAgain = hasTeam || engine::Time::unscaledNow() - m_BeganAt > WAIT_FOR_FRIEND_ROOM;
    if (isHomeAgain) return fail(Error::FRIEND_DISCONNECTED);
  }
  tellWhoIsMissing(friends);
}

void RealtimeTeamBattle::tellWhoIsMissing(const Friends& friends) {
  Party::Mates missing = m_PartyMembers;
  std::erase_if(missing, [&](const Meta::DatabasePlayerInfo& member) {
    return std::ranges::none_of(friends,
                                [&](const auto& found) { return found.user == member.playerId && !found.isOnline; });
  });
  m_Owner.Publish(TeamBattleConnectionProgress{true, Party::namesOf(missing)});
}

void RealtimeTeamBattle::StartMatchmaking() {
  m_FriendCheckTimer = m_UpdateFriendslistIn = OFF;
  for (const auto& mate : teammates)
    if (mate) m_MaxFriendPlayedBattles = std::max(m_MaxFriendPlayedBattles, mate->playedBattles);
  joinRandom(teamIds());
}

void RealtimeTeamBattle::OnRealtimeRandomJoinFailed() {
  if (phase() == Phase::SeeksMatch)
    return CreateRoom(m_Mode->GetPlayersCount(), teamIds(), m_TeamHeroLevel, m_TeamMMDifficulty);
  Users party;
  for (const Meta::DatabasePlayerInfo& member : m_PartyMembers) party.push_back(member.playerId);
  sayWhoLeads();  // before CreateRoom(), as friends may enter the room at once, and would leave it if it had no leader
  CreateRoom(inTeam(), party, m_TeamHeroLevel, m_TeamMMDifficulty);
}

void RealtimeTeamBattle::OnRealtimeJoinRoomFailed() {
  const bool isLate = !m_IsReconnecting && !m_PartyMembers.empty() && m_TeamLeaderId.empty();
  // After a first refusal, looks for the leader again in a second: if her connection broke, she opens a new room.
  if (isLate && !room() && !std::exchange(m_WasRefused, true)) return void(m_UpdateFriendslistIn = 1);
  // No fail() here: it would make the player leave his party, but his friends return to it after their battle.
  if (isLate) return RealtimeSingleBattle::OnRealtimeJoinRoomFailed();
  if (!m_IsReconnecting) return fail(Error::FRIENDS_HAVE_DIFFERENT_TEAM);
  if (!m_PartyLeader.empty()) m_PartyLeaderLeftAt = LONG_AGO;  // the match's room is gone, so the leader has left it
  RealtimeSingleBattle::OnRealtimeJoinRoomFailed();
}

// ---- Events of both rooms

void RealtimeTeamBattle::OnJoinedRoom() {
  const Member* leader = room()->memberWithUser(m_PartyLeader);
  m_PartyLeaderLeftAt = m_PartyLeader.empty() || (leader && leader->isPresent) ? NEVER : LONG_AGO;
  phase() == Phase::TeamGathers ? enterGathering() : enterMatch();
}

void RealtimeTeamBattle::OnRealtimePlayerConnected(const Member& player) {
  if (player.user == m_PartyLeader) m_PartyLeaderLeftAt = NEVER;
  if (phase() == Phase::TeamGathers) return seatNewcomer(player);
  if (phase() == Phase::MatchBegins) return;
  const auto mate =
      std::ranges::find_if(teammates, [&](const auto& mate) { return mate && mate->playerId == player.user; });
  if (isLeader() && mate != teammates.end()) {
    if (const std::string leader = leaderOf(player); !leader.empty() && leader != m_Client.userId)
      return fail(Error::FRIENDS_HAVE_DIFFERENT_TEAM);
    CheckAllPlayersConnected();
  }
  if (room()->isMaster()) giveTeam(player);
  CachePlayers();
}

void RealtimeTeamBattle::OnRealtimePlayerDisconnected(const Member& player) {
  if (player.user == m_PartyLeader) m_PartyLeaderLeftAt = engine::Time::unscaledNow();
  if (phase() == Phase::TeamGathers) return losesMate(player);
  if (phase() == Phase::MatchBegins) return;
  if (room()->memberWithUser(player.user)) return CachePlayers();  // his connection broke; his place is kept
  const bool isMate =
      std::ranges::any_of(teammates, [&](const auto& mate) { return mate && mate->playerId == player.user; });
  if (player.user == m_TeamLeaderId || (isLeader() && isMate)) return fail(Error::FRIEND_DISCONNECTED);
  CachePlayers();
}

void RealtimeTeamBattle::OnRealtimeCustomRoomPropertiesChanged(const Properties& changed) {
  const bool changesTeams =
      std::ranges::any_of(changed, [](const auto& each) { return each.first.starts_with("pt-"); });
  if (changesTeams) CachePlayers();
  else RealtimeSingleBattle::OnRealtimeCustomRoomPropertiesChanged(changed);
}

void RealtimeTeamBattle::DoUpdate(ConnectGameStatus status) {
  if (status != ConnectGameStatus::startConnecting) return RealtimeSingleBattle::DoUpdate(status);
  const Phase now = phase();
  if (now == Phase::SeeksTeam || now == Phase::SeeksMatch) return findOthers();
  if (now == Phase::TeamGathers) return isLeader() ? pairWithBots() : leaveIfHeld();
  if (now == Phase::MatchFills && passes(m_FriendCheckTimer)) return fail(Error::FRIEND_TIMEOUT);
  RealtimeSingleBattle::DoUpdate(status);
}

// ---- The team's own room

void RealtimeTeamBattle::enterGathering() {
  m_WasRefused = false;
  m_TeamMMDifficulty = valueOf<int32_t>(properties(), RoomKey::MM_DIFFICULTY).value_or(0);
  m_TeamHeroLevel = valueOf<int32_t>(properties(), RoomKey::HERO_LEVEL).value_or(1);
  const BotPace pace{*m_Mode, GameModeSetting::Bots::Friends, m_Owner.random()};
  m_TeamFillState = pace.slowStart();
  m_NextBotIn = float(pace.wait(m_TeamFillState));
  m_FriendCheckTimer = OFF;
  const auto players = presentIn(*room());
  // The player may have told that he leads, too: he wanted to open a room, and the relay has led him to this one.
  const auto leader = std::ranges::find_if(players, [this](const Member* player) {
    return player->user != m_Client.userId && leaderOf(*player) == player->user;
  });
  if (players.size() == 1) becomeLeader();
  else if (leader != players.end()) {
    m_TeamLeaderId = (*leader)->user;
    CacheTeamMates(**leader);
  } else return forgetTeam();
  CachePlayers();
  m_Owner.Publish(TeamBattleConnectionProgress{false});
  m_Owner.Publish(RealtimeRoomEntered{""});
}

void RealtimeTeamBattle::sayWhoLeads() {
  m_Client.setPlayerProperties({{PlayerKey::INTEAM_INDEX, int32_t(0)}, {PlayerKey::TEAM_LEADER_ID, m_Client.userId}});
}
void RealtimeTeamBattle::becomeLeader() {
  m_TeamLeaderId = m_Client.userId;
  m_LocalInTeamIndex = 0;
  sayWhoLeads();
  teammates = {ParseFromPlayer(room()->local(), 0, 0)};
  if (!m_PartyMembers.empty()) m_KeepsSeats = WAIT_FOR_FRIEND_ROOM;
}

// The player leaves his team, and looks for another one.
void RealtimeTeamBattle::forgetTeam() {
  m_LocalInTeamIndex = NO_SEAT;
  m_TeamLeaderId.clear();
  teammates.clear();
  m_Client.leaveRoom();
  m_Client.setPlayerProperties({{PlayerKey::TEAM_LEADER_ID, Nothing{}}});
}

void RealtimeTeamBattle::CacheTeamMates(const Member& leader) {
  teammates = {ParseFromPlayer(leader, 0, 0)};
  for (int seat = 1; seat < inTeam(); seat++) {
    const std::string id = mateOf(leader, seat);
    const Member* player = room()->memberWithUser(id);
    teammates.emplace_back();
    if (IsIdForBot(id))
      teammates.back() = m_Owner.players().ParseFromBot(ParseBotId(id, m_Owner.players().nameOfBot(id), 0));
    else if (player) teammates.back() = ParseFromPlayer(*player, 0, 0);
  }
}

int RealtimeTeamBattle::freeSeat() const {
  for (size_t seat = teammates.size(); seat-- > 1;)
    if (!teammates[seat]) return int(seat);
  return int(teammates.size());
}

void RealtimeTeamBattle::seatNewcomer(const Member& player) {
  m_NextBotIn = float(BotPace{*m_Mode, GameModeSetting::Bots::Friends, m_Owner.random()}.wait(m_TeamFillState));
  m_KeepsSeats = WAIT_FOR_FRIEND_ROOM;
  const int seat = freeSeat();
  if (!isLeader() || seat >= inTeam()) return CachePlayers();
  teammates.resize(std::max(teammates.size(), size_t(seat) + 1));
  teammates[size_t(seat)] = ParseFromPlayer(player, 0, 0);
  m_Client.setPlayerProperties({{PlayerKey::teammate(seat), player.user}, {PlayerKey::INTEAM_INDEX, int32_t(0)}});
  CachePlayers();
}

void RealtimeTeamBattle::OnRealtimePlayerPropertiesChanged(const Member& player, const Properties& changed) {
  if (phase() != Phase::TeamGathers) return;
  if (player.user == m_TeamLeaderId && !isLeader()) {
    CacheTeamMates(player);
    for (int seat = 1; seat < inTeam(); seat++)
      if (valueOf<std::string>(changed, PlayerKey::teammate(seat)) == m_Client.userId) {
        m_LocalInTeamIndex = seat;
        m_Client.setPlayerProperties(
            {{PlayerKey::TEAM_LEADER_ID, m_TeamLeaderId}, {PlayerKey::INTEAM_INDEX, int32_t(seat)}});
      }
  }
  CachePlayers();
  if (isLeader() && CheckIfAllTeammatesReady()) m_Client.leaveRoom();
}

bool RealtimeTeamBattle::CheckIfAllTeammatesReady() const {
  auto isReady = [this](const std::optional<LobbyPlayerData>& mate) {
    if (!mate) return false;
    const Member* player = room()->memberWithUser(mate->playerId);
    return mate->isMe || IsIdForBot(mate->playerId) ||
           (player && leaderOf(*player) == m_Client.userId && player->properties.contains(PlayerKey::INTEAM_INDEX));
  };
  return int(teammates.size()) == inTeam() && std::ranges::all_of(teammates, isReady);
}

// Places are kept for a while, for friends of those who came.
bool RealtimeTeamBattle::isSeatKept() {
  (void)passes(m_KeepsSeats);
  const auto taken = std::ranges::count_if(teammates, [](const auto& mate) { return mate.has_value(); });
  const auto awaited =
      std::ranges::count_if(reserved(), [this](const auto& id) { return !room()->memberWithUser(id); });
  return m_KeepsSeats > 0 && inTeam() - taken <= awaited;
}

void RealtimeTeamBattle::pairWithBots() {
  const int seat = freeSeat();
  if (!isLeader() || isSeatKept() || seat >= inTeam() || !passes(m_NextBotIn)) return;
  BotForGame bot = m_Owner.players().CreateRandomBot(
      m_Client.userId, m_Owner.players().GetRandomHeroLevel(m_TeamHeroLevel), 0, uint8_t(seat));
  bot.botName = m_Owner.players().nameOfBot(GenerateBotId(bot, true));
  engine::logInfo("#MM# paired with bot " + bot.botName);
  teammates.resize(std::max(teammates.size(), size_t(seat) + 1));
  teammates[size_t(seat)] = m_Owner.players().ParseFromBot(bot);
  m_Client.setPlayerProperties({{PlayerKey::teammate(seat), teammates[size_t(seat)]->playerId}});
  const auto bots =
      std::ranges::count_if(teammates, [](const auto& mate) { return mate && IsIdForBot(mate->playerId); });
  m_Client.setRoomProperties({{RoomProperty::MAX_PLAYERS, uint8_t(inTeam() - bots)}});
  const BotPace pace{*m_Mode, GameModeSetting::Bots::Friends, m_Owner.random()};
  m_TeamFillState = pace.after(m_TeamFillState);
  m_NextBotIn = float(pace.wait(m_TeamFillState));
}

// True if the leader's team is complete and includes this player. A leader whose team is complete leaves the room to
// look for a match.
bool RealtimeTeamBattle::leadsToMatch(const Member& leader) const {
  bool isHis = false;
  for (int seat = 1; seat < inTeam(); seat++) {
    const std::string mate = mateOf(leader, seat);
    if (!IsIdForBot(mate) && !room()->memberWithUser(mate)) return false;
    isHis |= mate == m_Client.userId;
  }
  return isHis;
}

void RealtimeTeamBattle::losesMate(const Member& player) {
  const bool leaderLeft = player.user == m_TeamLeaderId;
  if (leaderLeft && leadsToMatch(player)) return m_Client.leaveRoom();  // and follow the leader to the match
  const bool isLeaving = !leaderLeft && !room()->memberWithUser(m_TeamLeaderId);
  if (isLeaving) return;  // the local player is already leaving the room, because the leader isn't in it any more
  const bool isOfParty = std::ranges::count(m_PartyMembers, player.user, &Meta::DatabasePlayerInfo::playerId);
  // The leader lost her connection before she gave the local player a seat. forgetTeam() makes him look for her again.
  const bool leaderWasGone = isOfParty && player.user == m_PartyLeader && m_LocalInTeamIndex == NO_SEAT;
  if (leaderWasGone) return forgetTeam();
  if (isOfParty && (player.user == m_PartyLeader || m_InPartyIndex == 0)) return fail(Error::FRIEND_DISCONNECTED);
  if (leaderLeft) return forgetTeam();
  for (size_t seat = 1; seat < teammates.size() && isLeader(); seat++)
    if (teammates[seat] && teammates[seat]->playerId == player.user) {
      teammates[seat].reset();
      m_Client.setPlayerProperties({{PlayerKey::teammate(int(seat)), Nothing{}}});
    }
  CachePlayers();
}

// ---- The match's room

RealtimeTeamBattle::Users RealtimeTeamBattle::teamIds() const {
  Users ids;
  for (const auto& mate : teammates)
    if (mate) ids.push_back(mate->playerId);
  return ids;
}
RealtimeTeamBattle::Users RealtimeTeamBattle::reserved() const {
  return valueOf<Users>(properties(), RoomProperty::EXPECTED_USERS).value_or(Users());
}
uint8_t RealtimeTeamBattle::nextTeam() const {
  const auto last = valueOf<uint8_t>(properties(), RoomKey::TEAM_LAST_USED_ID);
  return last ? uint8_t(*last + 1) : TEAM_ID_BASE;
}

void RealtimeTeamBattle::enterMatch() {
  if (m_IsReconnecting && phase() == Phase::MatchBegins) return RealtimeSingleBattle::OnJoinedRoom();
  const bool isBack = std::exchange(m_IsReconnecting, false);  // the player has returned after his connection broke
  if (!matches(properties(), m_Owner.terms().fingerprints())) return fail(Error::WRONG_VERSION);
  const Member* leader = room()->memberWithUser(m_TeamLeaderId);
  if (isBack && !leader) return fail(Error::FRIEND_DISCONNECTED);
  bool isHis = isLeader();
  for (int seat = 1; seat < inTeam() && leader; seat++) isHis |= mateOf(*leader, seat) == m_Client.userId;
  if (!isHis) return OnRealtimeJoinRoomFailed();
  if (room()->isMaster()) giveTeam(room()->local());
  const bool wasWhole = isBack && m_FriendCheckTimer == OFF;
  m_FriendCheckTimer = isLeader() ? WAIT_FOR_FRIEND_ROOM : OFF;
  m_ExpectedPlayersCheck = 1;
  RealtimeSingleBattle::OnJoinedRoom();
  if (!isLeader()) return;
  CheckAllPlayersConnected();
  const bool hasLostMate = wasWhole && m_FriendCheckTimer != OFF;  // m_FriendCheckTimer runs while a mate is missing
  if (hasLostMate) fail(Error::FRIEND_DISCONNECTED);
}

void RealtimeTeamBattle::CheckAllPlayersConnected() {
  const bool isWhole = std::ranges::all_of(
      teamIds(), [this](const std::string& id) { return IsIdForBot(id) || room()->memberWithUser(id); });
  if (isWhole) m_FriendCheckTimer = OFF;
}

std::string RealtimeTeamBattle::missingInMatch() const {
  if (phase() != Phase::MatchFills) return "";
  Party::Mates missing = m_PartyMembers;
  std::erase_if(missing, [this](const Meta::DatabasePlayerInfo& member) {
    const Member* player = room()->memberWithUser(member.playerId);
    return player && player->isPresent;
  });
  return Party::namesOf(missing);
}

// Gives a player the team of his leader; the first player of a team opens a new one.
void RealtimeTeamBattle::giveTeam(const Member& player) {
  const uint8_t next = nextTeam();
  const uint8_t team = valueOf<uint8_t>(properties(), RoomKey::team(leaderOf(player))).value_or(next);
  Properties changes{{RoomKey::team(player.user), team}};
  if (team == next) changes[RoomKey::TEAM_LAST_USED_ID] = team;
  m_Client.setRoomProperties(changes);
}

std::map<std::string, int> RealtimeTeamBattle::GetBotIds() const {
  std::map<std::string, int> ids;
  for (int i = 0; i < GetBotCount(); i++)
    if (const auto id = valueOf<std::string>(properties(), RoomKey::botId(i))) ids[*id] = i;
  return ids;
}

void RealtimeTeamBattle::fillRoom() {
  // If the last master's game hung, players who came meanwhile have no team yet. They get one in the order in which
  // they came: a leader first, then his mates, who get the same one.
  for (const Member* player : presentIn(*room()))
    if (!properties().contains(RoomKey::team(player->user))) giveTeam(*player);

  const auto botIds = GetBotIds();
  const int players = memberCount(), places = m_Mode->GetPlayersCount();
  int missing = int(room()->members.size()) - players, bots = GetBotCount();  // a broken connection counts as missing
  for (const std::string& id : reserved()) missing += !room()->memberWithUser(id) && !botIds.contains(id);
  if (missing == 0 && bots + players == places) return m_Owner.PrepareToStart();

  // Bots give way to people, a whole team at a time. Bots that a team's leader brought along leave with him.
  auto teamOfBot = [this](int i) { return valueOf<uint8_t>(properties(), RoomKey::botTeam(i)).value_or(255); };
  std::vector<int> gone;
  for (int i = bots - 1; i >= 0 && gone.empty(); i--) {
    const std::string id = valueOf<std::string>(properties(), RoomKey::botId(i)).value_or("");
    const bool isLonely = IsIdForBot(id) && !room()->memberWithUser(ParseBotId(id, "", 0).playerId);
    const bool isOfPeople = std::ranges::any_of(room()->members, [&](const Member& player) {
      return valueOf<uint8_t>(properties(), RoomKey::team(player.user)) == teamOfBot(i);
    });
    std::vector<int> team;
    for (int j = 0; j < bots; j++)
      if (teamOfBot(j) == teamOfBot(i)) team.push_back(j);
    // IsIdForBot() is true only for bots that a leader brought along. All other bots come as whole teams, which nobody
    // else can join: a smaller team is broken.
    const bool isBroken = !IsIdForBot(id) && int(team.size()) != inTeam();
    if (isLonely) gone = {i};
    else if (!isOfPeople && (isBroken || bots + missing + players > places)) gone = team;
  }
  if (!gone.empty()) {
    Properties changes = StripBots(properties(), bots, gone);
    changes[RoomProperty::MAX_PLAYERS] = uint8_t(places - bots + int(gone.size()));
    return m_Client.setRoomProperties(changes);
  }
  if (bringFriendBots(bots, missing)) return;
  if (bots + missing + players < places) CheckAddBot(bots);
  keepReservedUsers();
}

// Bots of a team come with its leader, and take their seats when he has his.
bool RealtimeTeamBattle::bringFriendBots(int& bots, int& missing) {
  const auto botIds = GetBotIds();
  Properties changes;
  for (const std::string& id : reserved()) {
    if (!IsIdForBot(id) || botIds.contains(id)) continue;
    const Member* leader = room()->memberWithUser(ParseBotId(id, "", 0).playerId);
    const auto team = leader ? valueOf<uint8_t>(properties(), RoomKey::team(leader->user)) : std::nullopt;
    if (!team) continue;
    AddBot(bots++, ParseBotId(id, m_Owner.players().nameOfBot(id), *team), true, changes);
    missing--;
  }
  if (!changes.empty()) m_Client.setRoomProperties(changes);
  return !changes.empty();
}

// Reserves places in the match's room for the people of each team whose leader has already entered.
void RealtimeTeamBattle::keepReservedUsers() {
  if (!passes(m_ExpectedPlayersCheck)) return;
  m_ExpectedPlayersCheck = 1;
  Users wanted;
  for (const Member& player : room()->members) {
    if (leaderOf(player) != player.user) continue;
    wanted.push_back(player.user);
    for (int seat = 1; seat < inTeam(); seat++)
      if (const std::string mate = mateOf(player, seat); !mate.empty() && !IsIdForBot(mate)) wanted.push_back(mate);
  }
  Users now = reserved();
  if (!std::ranges::is_permutation(now, wanted))
    m_Client.setRoomProperties({{RoomProperty::EXPECTED_USERS, wanted}}, {{RoomProperty::EXPECTED_USERS, now}});
}

void RealtimeTeamBattle::DoAddBot(int bots, Properties changes) {
  const uint8_t team = nextTeam();
  changes[RoomKey::TEAM_LAST_USED_ID] = team;
  for (int seat = 0; seat < inTeam(); seat++) {
    const int level = m_Owner.players().GetRandomHeroLevel(m_RoomHeroLevel);
    AddBot(bots + seat,
           m_Owner.players().CreateRandomBot(RoomKey::numbered("bIDTeam", bots + seat), level, team, uint8_t(seat)),
           false, changes);
  }
  m_Client.setRoomProperties(changes);
}

Properties StripBots(const Properties& room, int count, const std::vector<int>& gone) {
  const int kept = count - int(gone.size());
  Properties changes{{RoomKey::BOT_COUNT, int32_t(kept)}};
  int mover = count - 1;
  auto isGone = [&](int bot) { return std::ranges::count(gone, bot) > 0; };
  for (int hole = 0; hole < kept; hole++) {
    if (!isGone(hole)) continue;
    while (isGone(mover)) mover--;
    for (auto key : {RoomKey::botName, RoomKey::botId, RoomKey::botTeam}) {
      const auto known = room.find(key(mover));  // the former master may have set only some of them
      changes[key(hole)] = known == room.end() ? Nothing{} : known->second;
    }
    mover--;
  }
  for (int bot = kept; bot < count; bot++)
    for (auto key : {RoomKey::botName, RoomKey::botId, RoomKey::botTeam}) changes[key(bot)] = Nothing{};
  return changes;
}

}  // namespace QV::Networking
