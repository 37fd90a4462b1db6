// The player's party, as he sees it: who is in it, who is ready, and what its leader starts.
// game/flow/README.md lists where a player can be, and how each of these places ends.
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"
#include "framework/server/ServerModule.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/requests/BattleRequests.h"
#include "simulation/maps/MapCompiler.h"

namespace QV {
using namespace Events;
using engine::logInfo, Meta::DatabasePlayerInfo, Networking::Party;
using enum TeamCreatingState;

// ---- Who is in the party

const DatabasePlayerInfo* GameFlowManager::GetTeamMate(int index) const {
  return index >= 0 && index < othersInParty() ? &m_Party.mates[size_t(index)] : nullptr;
}

std::string GameFlowManager::whoIsMissing() const {
  Party::Mates unready;
  std::string leader;
  for (const DatabasePlayerInfo& mate : m_Party.mates)
    if (mate.isLeader() && mate.isOnline) leader = mate.name;
    else if (!mate.isReady) unready.push_back(mate);
  const std::string missing = Party::namesOf(unready);
  return missing.empty() ? leader : missing;
}

std::string GameFlowManager::whoHasNoPlaceIn(const GameModeSetting& mode) const {
  return Party::namesOf(m_Party.withoutPlaceIn(mode));
}

// Whether the player may invite friends at all; tellIfFull tells whether his party has a free place.
bool GameFlowManager::inviteButtonEnabled() const {
  return m_PlayerManager->data.IsTutorialCompleted(Meta::TutorialId::FirstCrateStartUnlocking) &&
         !isFtuePartMissing() && m_ModeSlotsManager->isPartyModeAvailable();
}

// Tells the player if his party is full. Members who aren't back from a battle don't count, but members whose
// connection broke do.
bool GameFlowManager::tellIfFull(const std::string& invited) {
  const auto* room = m_RealtimeConnection->partyBuilder();
  const auto hasSeat = [&](const DatabasePlayerInfo& mate) {
    return mate.playerId != invited && room && room->hasSeat(mate);
  };
  const int seated = 1 + int(std::ranges::count_if(m_Party.mates, hasSeat));
  const bool isFull = !isFree() && seated >= Party::placesIn(*selectedMode());
  if (isFull) tellParty("ID_Team_Error", "ID_Team_Full");
  return isFull;
}

int GameFlowManager::GetInPartyIndex(const std::string& playerId) const {
  if (!isInParty()) return NOT_IN_PARTY;
  if (playerId == m_PlayerManager->data.playerId()) return m_Party.ownSeat;
  const DatabasePlayerInfo* mate = m_Party.find(playerId);
  return mate ? mate->inTeamIndex : NOT_IN_PARTY;
}

std::shared_ptr<const GameModeSetting> GameFlowManager::selectedMode() const {
  if (m_IsInGameState) return m_StartedGameMode;
  const auto* room = m_RealtimeConnection->partyBuilder();
  return room ? room->startedGameMode() : m_ModeSlotsManager->GetSelectedGameMode();
}

void GameFlowManager::ReportStateEvent() {
  logInfo("#GameFlowManager# report team state changed to " + std::to_string(int(m_Party.state)) + ", have teammates " +
          std::to_string(m_Party.mates.size()));
  GameStatusChangedEvent party;
  party.state = m_Party.state;
  party.myInteamIndex = m_Party.ownSeat;
  party.connectedPlayers = m_Party.mates;
  m_EventAggregator->Publish(party);
}

// A leader who is away may never come back: if his game was killed, it couldn't tell the party. The guests keep
// waiting, but may leave.
bool GameFlowManager::isFree() const {
  const DatabasePlayerInfo* leader = m_Party.leader();
  const bool isLeaderAway = !m_Party.isOwn() && leader && !leader->isOnline;
  const bool isInItsRoom = m_RealtimeConnection->partyBuilder() && m_RealtimeConnection->isOnline();
  return !isInParty() || (isLeaderAway && isInItsRoom);  // without the room, nobody knows whether the leader is away
}

// Guests wait long for a leader who closed the game at the end of a battle. So a guest who is alone in the party may
// join another one, too.
bool GameFlowManager::mayJoin() const {
  return isFree() || (!m_Party.isOwn() && !m_Party.isJoining() && m_Party.isAlone());
}

void GameFlowManager::ClearTeamData() {
  if (isInParty()) {
    m_RealtimeConnection->keepParty("");
    m_RealtimeConnection->forgetBattle();  // or it would lead him back to this party
  }
  m_Party.clear();
}

// ---- Into the party and out

engine::Task<bool> GameFlowManager::JoinTeamAsync(std::string teamCode) {
  if (m_IsInGameState || !mayJoin()) co_return false;
  if (!isInParty()) LeaveTeam();        // ends rejoinParty(): this party is the one that he wants
  const bool wasInParty = isInParty();  // if the code is wrong, he stays in that party
  bool canMeetOthers = wasInParty || co_await GetPingsAsync();
  if (!canMeetOthers) {
    m_EventAggregator->Publish(Networking::ConnectionFailed{});
    co_return false;
  }
  // While GetPingsAsync ran, a battle may have begun, or somebody may have used this player's code: that makes a party.
  if (m_IsInGameState || isInParty() != wasInParty) co_return isInParty();
  if (!wasInParty) m_LastUsedTeamCode.clear();
  const int before = m_Party.number;
  auto join = std::make_shared<Server::JoinTeamAction>(teamCode, m_RealtimeConnection->pingCache.pings);
  co_await m_ServerModule->LoadRequest(join);
  if (!join->isSuccess() || m_IsInGameState) co_return !wasInParty && isInParty();
  const auto leader = join->serverResult->teamLeader.as<DatabasePlayerInfo>();
  // If m_Party.number has changed, the player has left his old party while the request ran.
  if (wasInParty && m_Party.number == before) {
    LeaveTeam();
    // Until it is closed, the former party's room would react to the new party.
    co_await engine::until([this] { return !m_RealtimeConnection->partyBuilder(); });
  }
  co_await engine::until([this] { return !isInParty() || !m_Party.mates.empty(); });  // until the members are known
  if (isInParty()) {
    const bool isMutual = m_Party.isOwn() && m_Party.absent(leader.playerId);
    if (!isMutual || leads(leader.playerId)) co_return true;
    LeaveTeam();
  }
  m_LastUsedTeamCode = teamCode;
  m_Party.ownSeat = 1;
  m_Party.mates = {leader};
  m_Party.state = MatchedWithLeader;
  ReportStateEvent();  // the main screen shows for whom he waits
  co_await RunTeamBuilder(true);
  co_await engine::until([this] {
    const auto* room = m_RealtimeConnection->partyBuilder();
    return !room || !room->waitingForLeader();
  });
  co_return m_Party.state != NoTeam;
}

// Both players compare the same two ids, so they agree.
bool GameFlowManager::leads(const std::string& playerId) const { return m_PlayerManager->data.playerId() < playerId; }

engine::Task<> GameFlowManager::OnPlayerAcceptJoinCode(std::string otherPlayerId, bool wasInvited) {
  logInfo("#GameFlowManager# player " + otherPlayerId + " try connect to me");
  if (isFtuePartMissing())
    co_return engine::logWarning("#GameFlowManager# Not completed ftue battles, ignoring team join");
  // Whether this player is about to return to his party after a restart. While the menu is opened for the first time,
  // nobody knows yet.
  const auto isRejoining = [this] {
    const auto* room = m_RealtimeConnection->partyBuilder();
    const bool isStarting = m_IsSwitchingScenes && !m_IsInGameState;
    return isStarting || m_IsAboutToRejoin || (room && room->isRejoining());
  };
  if (isRejoining()) co_await engine::until([&] { return !isRejoining(); });
  // Whether this player is a guest in another player's party, and waits in it for the absent member otherPlayerId.
  const auto isAwaited = [&] {
    const DatabasePlayerInfo* mate = m_Party.absent(otherPlayerId);
    return !m_Party.isOwn() && mate && (mate->isLeader() || m_Party.isAlone());
  };
  // In a party, isFree() means: the leader is absent. If he is only changing networks, he returns within these seconds.
  constexpr double CHANGES_NETWORK = 8;
  if (!isAwaited() && isInParty() && isFree()) co_await engine::unscaledSeconds(CHANGES_NETWORK);
  if (m_IsInGameState) co_return;
  if (isAwaited() || (isInParty() && isFree())) {  // false if the leader has returned during the wait
    if (m_Party.isJoining() && !leads(otherPlayerId)) co_return;
    LeaveTeam();
  } else if (isInParty()) {  // the other player becomes a member, if this player leads the party
    co_await engine::until(
        [this] { return !isInParty() || (m_RealtimeConnection->partyBuilder() && m_RealtimeConnection->isOnline()); });
    if (!isInParty() || !m_Party.isOwn()) co_return;
    // If the party is full, this player is told here. The other player is refused by the party's room.
    if (wasInvited) (void)tellIfFull(otherPlayerId);
    m_RealtimeConnection->partyBuilder()->letIn(otherPlayerId);
    co_return;
  } else if (m_RealtimeConnection->partyBuilder()) co_return;
  m_Party.state = WaitingTillAllReady;
  const int party = m_Party.number;
  // No pings can be measured until the former party's room is closed.
  co_await engine::until([this] { return !m_RealtimeConnection->partyBuilder(); });
  bool canMeetOthers = co_await GetPingsAsync();
  if (m_Party.number != party) co_return;  // the player has left the party meanwhile
  if (!canMeetOthers) co_return loseParty();
  m_Party.ownSeat = 0;
  m_Party.mates = {DatabasePlayerInfo{.playerId = otherPlayerId, .inTeamIndex = 1}};
  m_ModeSlotsManager->SelectTeamMode();
  // No mode for parties is unlocked yet.
  if (!m_ModeSlotsManager->GetSelectedGameMode()->isForFriends()) co_return ClearTeamData();
  co_await RunTeamBuilder(true);
  ReportStateEvent();
}

// Waits first, as the last party's room or a measurement of pings may still be ending.
engine::Task<> GameFlowManager::RunTeamBuilder(bool useTimeouts) {
  const int party = m_Party.number;
  co_await engine::until([this] { return !m_RealtimeConnection->isBusy(); });
  if (isInParty() && m_Party.number == party)
    m_RealtimeConnection->StartTeamBuilder(m_Party, useTimeouts, m_ModeSlotsManager->GetSelectedGameMode(),
                                           std::max(m_Party.matesFightUntil - engine::Time::unscaledNow(), 0.0));
}

// Called when an absent member is in another party: this party stops waiting for him.
void GameFlowManager::forgetAbsent(const std::string& playerId) {
  const DatabasePlayerInfo* mate = m_IsInGameState ? nullptr : m_Party.absent(playerId);
  if (!mate) return;
  if (mate->isLeader() || (m_Party.isOwn() && m_Party.isAlone())) return LeaveTeam();
  // If no other member is present, `mate` stays in m_Party: OnPlayerAcceptJoinCode looks for him in it.
  if (m_Party.isAlone()) return;
  m_Party.remove(playerId);
  m_Party.countReady();
  ReportStateEvent();
}

void GameFlowManager::LeaveTeam() {
  logInfo("#GameFlowManager# leaving team");
  if (auto* room = m_RealtimeConnection->partyBuilder()) room->Leave();
  ClearTeamData();
  ReportStateEvent();
}

void GameFlowManager::KickPlayer(int index) {
  const DatabasePlayerInfo* mate = GetTeamMate(index);
  auto* room = m_RealtimeConnection->partyBuilder();
  if (m_Party.isOwn() && mate && room) room->KickPlayer(std::string(mate->playerId));
}

void GameFlowManager::setReady(bool isReady) {
  if (m_Party.isOwn() || m_Party.state != (isReady ? MatchedWithLeader : IsReady))
    return engine::logError("#GameFlowManager# " + std::to_string(int(m_Party.state)) + " is wrong state for set " +
                            (isReady ? "Ready" : "NOT Ready"));
  m_Party.state = isReady ? IsReady : MatchedWithLeader;
  if (auto* room = m_RealtimeConnection->partyBuilder()) room->tellReady();
  ReportStateEvent();
}

// ---- What the party's room tells

void GameFlowManager::tellParty(const char* title, const char* text, bool isError) {
  const auto& colors = Graphic::ColorPreset::get();
  m_EventAggregator->Publish(Gui::GenericDialogData::CreateDialog(title, text, "ID_Ok", nullptr, true,
                                                                  isError ? colors.lightRed : colors.azure));
}

void GameFlowManager::loseParty() {
  ClearTeamData();
  ReportStateEvent();
  m_EventAggregator->Publish(Networking::ConnectionFailed{});
}

void GameFlowManager::listenToParty() {
  hear<TeamConnectionFailedEvent>([this](auto& failed) {
    if (!isInParty()) return;  // rejoinParty() has failed: the player needn't know
    using enum TeamConnectionFailedEvent::Why;
    if (failed.why == OtherDevice) return loseParty();  // two devices that return would throw each other out forever
    // A guest whose device slept at the end screen (m_IsInGameState) returns to the party: his friends may await him.
    const bool hasSleptAtEndScreen = failed.why == Overslept && m_IsInGameState && !m_Party.isOwn();
    if (failed.why == Overslept && !hasSleptAtEndScreen) return loseParty();
    if (m_Party.isReturning) return;
    if (failed.why == NotAwaited) return loseParty();
    // The player has removed the last other member: nobody is left to wait for.
    if (m_Party.mates.empty()) return LeaveTeam();
    m_Party.awaitReturn();
    m_Party.countReady();
    (void)returnToParty(hasSleptAtEndScreen);
  });
  hear<TeamNotExistEvent>([this](auto& event) {
    if (!isInParty()) return m_RealtimeConnection->keepParty("");  // rejoinParty() wasn't let in
    if (event.isFull) tellParty("ID_Team_Error", "ID_Team_Full", true);
    else if (m_Party.isJoining() && !event.isLeader) tellParty("ID_Error", "ID_Failed_create_team", true);
    else if (!event.isLeader)
      tellParty("ID_Team_Destroyed_Title", event.isDestroyed ? "ID_Team_Destroyed" : "ID_Team_LeaderGone");
    ClearTeamData();
    ReportStateEvent();
  });
  hear<TeamKickedEvent>([this](auto& kicked) {
    tellParty("ID_Team_Kicked_Title", kicked.hadNoPlace ? "ID_Team_NoPlace" : "ID_Team_Kicked");
    ClearTeamData();
    ReportStateEvent();
  });
  hear<TeamPlayerDisconenctedEvent>([this](auto& event) {
    if (!event.teamMates.empty()) m_Party.countReady();
    else if (auto* room = m_RealtimeConnection->partyBuilder()) {
      ClearTeamData();
      room->Leave();
    }
    ReportStateEvent();
  });
  hear<TeamMatesUpdatedEvent>([this](auto& event) {
    if (!isInParty()) return;  // the player is leaving the party's room
    // Once a friend is there, their room leads him back if the program is killed. At the end screen, he is in it, too.
    const bool isBack = !m_IsInGameState || m_KeepInGameAfterDisconnect;
    if (isBack && !m_Party.isAlone() && m_RealtimeConnection->unfinishedBattle()) m_RealtimeConnection->forgetBattle();
    if (event.myInteamIndex != -1) m_Party.ownSeat = event.myInteamIndex;
    m_Party.countReady();
    ReportStateEvent();
  });
  hear<TeamDisconnectedEvent>([this](auto&) {
    if (!m_IsInGameState) ReportStateEvent();
  });
  // Friends whose games have different tables can't play together. If this game was started before the tables were
  // changed, it can load the new ones. A friend with another version of the program causes the same error: without
  // HOLD_FOR, the tables would be loaded each time.
  hear<Networking::TeamBattleFriendError>([this, holdUntil = 0.0](auto& error) mutable {
    constexpr double HOLD_FOR = 600;  // seconds
    if (error.isFriendMissing()) m_Party.matesFightUntil = 0;
    const double now = engine::Time::unscaledNow();
    if (error.errorText != error.WRONG_VERSION || now < holdUntil) return;
    holdUntil = now + HOLD_FOR;
    m_PlayerManager->PlanDataRefresh();
  });
  hear<TeamBattleStart>([this](auto& start) { (void)followIntoBattle(start); });
  hear<TeamModeSet>([this](auto& set) { OnTeamModeSet(set); });
}

// ---- What the party plays

// Finds a mode and a map by names that came from the party's leader, or were saved with an unfinished battle. None:
// there is no such mode or map.
std::shared_ptr<GameModeSetting> GameFlowManager::modeOnMap(const std::string& modeName,
                                                            const std::string& mapName) const {
  const auto known = m_ModeSlotsManager->GetGameModeSettings(modeName);
  if (!known) return nullptr;
  auto mode = std::make_shared<GameModeSetting>(*known);
  mode->pickedMapName = mapName;
  return std::ranges::count(mapNames(engine::Content::folder("maps")), mode->levelName()) ? mode : nullptr;
}

// The party's room is gone by now: a player who isn't let into the battle has no party any more.
engine::Task<> GameFlowManager::followIntoBattle(TeamBattleStart start) {
  const int party = m_Party.number;
  bool isLetIn = co_await StartGameMode(modeOnMap(start.gameModeName, start.mapName), start.region);
  if (!isLetIn && !m_IsInGameState && m_Party.number == party) LeaveTeam();
}

void GameFlowManager::OnTeamModeSet(const TeamModeSet& set) {
  auto mode = modeOnMap(set.gameModeName, set.mapName);
  auto* room = m_RealtimeConnection->partyBuilder();
  // After a restart, a leader's own mode may have no place for her friends.
  const bool isLeaderBack = room && m_Party.isOwn() && room->isRejoining();
  if (isLeaderBack) m_ModeSlotsManager->SelectModeOfParty(set.gameModeName);
  if (room && mode && (isLeaderBack || !m_Party.isOwn())) room->ChangeGameMode(std::move(mode), true);
  m_ModeSlotsManager->SetPartyMode();
}

void GameFlowManager::ModeChanged() {
  if (auto* room = m_RealtimeConnection->partyBuilder(); room && m_Party.isOwn())
    room->ChangeGameMode(m_ModeSlotsManager->GetSelectedGameMode(), true);
  if (isInParty()) ReportStateEvent();
}

// ---- After a battle

void GameFlowManager::ResetTeamsAfterEnterMenu(bool keepInside) {
  if (!keepInside) ClearTeamData();
  if (isResultTold()) m_Party.matesFightUntil = 0;  // a team's members all get their result at once: no mate fights on
  // Until a friend is back in the party's room, a program that was killed finds the party by this record.
  const double lasts = m_Party.matesFightUntil - engine::Time::unscaledNow();
  if (isInParty() && m_Party.isAlone()) m_RealtimeConnection->keepBattle("", std::max(lasts, 0.0));
  else m_RealtimeConnection->forgetBattle();
  if (isInParty()) {
    m_Party.state = MatchedWithLeader;
    m_Party.countReady();  // his friends may be in the menu, and ready
  } else if (!m_PlayerManager->data.battleAnalytics().firstBattleMissing()) {
    m_RealtimeConnection->HaveRegionPings(true);  // measures them anew, if the last ones are old
  }
}

void GameFlowManager::ReconnectToTeamIfNeeded() {
  if (!isInParty() || m_Party.isReturning) return;
  m_ModeSlotsManager->SelectTeamMode();
  auto* room = m_RealtimeConnection->partyBuilder();
  if (!room) return void(returnToParty());
  if (m_Party.isOwn())  // a friend who came while the player saw the end screen may need a mode with more places
    room->ChangeGameMode(m_ModeSlotsManager->GetSelectedGameMode(), false);
  ReportStateEvent();  // the main screen doesn't know yet who is in the party
}

// Leads the player back to the party in which he was when his program was killed at home. If he isn't let in there any
// longer, he reads nothing: it may be the next day.
engine::Task<> GameFlowManager::rejoinParty() {
  const std::string leader = m_RealtimeConnection->keptParty().leader;
  const auto isElsewhere = [this, number = m_Party.number] {
    return m_IsInGameState || isInParty() || m_Party.number != number;
  };
  if (leader.empty()) co_return;
  m_IsAboutToRejoin = true;
  bool canMeetOthers = co_await GetPingsAsync();
  co_await engine::until([&] { return isElsewhere() || !m_RealtimeConnection->isBusy(); });
  if (canMeetOthers && !isElsewhere())
    m_RealtimeConnection->StartTeamBuilder(m_Party, false, m_ModeSlotsManager->GetSelectedGameMode(), 0, leader);
  m_IsAboutToRejoin = false;
}

// Keeps trying to enter the party's room again, as the relay may be out of reach for a while. The other members wait
// for this player.
engine::Task<> GameFlowManager::returnToParty(bool useTimeouts) {
  constexpr double TRY_FOR = 60, PAUSE = 1;  // seconds; TRY_FOR counts while the device is awake and reaches no relay
  const auto hasLeft = [this, party = m_Party.number] { return m_Party.number != party; };
  // A leader who left the battle long ago is in the party's room by now, or will never come: no need to wait long.
  useTimeouts |= m_RealtimeConnection->hasPartyLeaderLeft();
  m_Party.isReturning = true;
  co_await engine::until([this] { return !m_RealtimeConnection->isBusy(); });
  for (double hadLineAt = engine::Time::now(); !hasLeft();) {
    co_await RunTeamBuilder(useTimeouts);
    co_await engine::until([&] {
      if (m_RealtimeConnection->client().isConnected()) hadLineAt = engine::Time::now();
      return hasLeft() || !m_RealtimeConnection->partyBuilder() || m_RealtimeConnection->isOnline();
    });
    if (hasLeft()) co_return;
    if (m_RealtimeConnection->partyBuilder()) break;
    if (m_IsInGameState) hadLineAt = engine::Time::now();  // TRY_FOR only begins when the player leaves the end screen
    if (engine::Time::now() - hadLineAt > TRY_FOR) co_return loseParty();
    co_await engine::unscaledSeconds(PAUSE);
  }
  if (!hasLeft()) m_Party.isReturning = false;
}

}  // namespace QV
