/*
 * Plays the gathering of a battle without a realtime room: the bots exist from the constructor on
 * and are merely shown bit by bit. DoUpdate() starts the clock on its first call, then raises
 * m_ShownBots whenever isTime() allows. Once all are shown, finish() adds the player's substitute
 * and starts the loading. m_Bots must keep the order in which bots appear, as show() takes them
 * from the front.
 */
#include "game/match/networking/OfflineBattles.h"

#include "engine/core/Log.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RoomProperties.h"

namespace QV::Networking {
using Ids = MatchmakingConstants::Ids;

OfflineBase::OfflineBase(RealtimeConnection& owner, Mode mode) : m_Owner(owner), m_Mode(std::move(mode)) {
  m_Owner.terms().GenerateEffects(*m_Mode);
}

void OfflineBase::OnAllresourcesLoaded() { m_Owner.StartGame(false); }
int OfflineBase::maxPlayedBattles() const { return m_Owner.terms().playedBattles(); }
BotPace OfflineBase::pace() const { return {*m_Mode, GameModeSetting::Bots::Enemies, m_Owner.random()}; }

void OfflineBase::addBot(int number, int heroLevel, int team, int seat) {
  m_Bots.push_back(m_Owner.players().CreateRandomBot(RoomKey::numbered("bIDOffline", number), heroLevel, uint8_t(team),
                                                     uint8_t(seat)));
}

// Sends the whole list each time, the player first. Team 0 is his, and a number above that of the
// bots means all of them.
void OfflineBase::show(int bots) {
  m_ShownBots = std::min(bots, int(m_Bots.size()));
  std::vector<LobbyPlayerData> seats{m_Owner.players().ownSeat()};
  for (int i = 0; i < m_ShownBots; i++) seats.push_back(m_Owner.players().seatOf(m_Bots[size_t(i)]));
  for (LobbyPlayerData& seat : seats) seat.isMyTeam = seat.teamId == 0;
  m_Owner.NotifyPlayersUpdated(std::move(seats));
}

// The clock isn't touched: once it has started, the next DoUpdate() finds all bots shown and
// finishes.
void OfflineBase::FastStart() { show(int(m_Bots.size())); }

// The least and the most seats that bots take at once, instead of one by one: percentages of `seats`, but no more than
// `free`. InitAddTeams() passes numbers of teams instead of seats.
OfflineBase::Range OfflineBase::takenAtStart(int free, int seats) const {
  // With 7 free of 8 seats and constants of 25 and 50 percent, the range is 2 to 4. At 100
  // percent, `free` cuts the 8 down to 7. If the least exceeds the most, the most wins.
  const int most = std::min(free, m_Owner.terms().constant(Ids::OfflineBattlesBotsOnStartMax) * seats / 100);
  const int least = std::clamp(m_Owner.terms().constant(Ids::OfflineBattlesBotsOnStartMin) * seats / 100, 0, free);
  return {std::min(least, most), most};
}
int OfflineBase::draw(Range range) const {
  return range.least < range.most ? m_Owner.random().nextInt(range.least, range.most + 1) : range.most;
}

void OfflineBase::startSlow() {
  m_Step = pace().slowStart();
  m_NextTick = m_Owner.serverTime() + pace().wait(m_Step);
}

// True once for each tick, since it also sets the next one. That wait counts from now, so a late
// update doesn't make several bots come in a burst.
bool OfflineBase::isTime() {
  const double now = m_Owner.serverTime();
  if (now <= m_NextTick) return false;
  m_Step = pace().after(m_Step);
  m_NextTick = now + pace().wait(m_Step);
  return true;
}

void OfflineBase::finish(int team, int seat) {
  m_Bots.push_back(m_Owner.players().replacementOfPlayer(RoomKey::numbered("bIDplayer", int(m_Bots.size())) + "-bot",
                                                         uint8_t(team), uint8_t(seat)));
  m_Owner.StartFinalGameLoading();
}

// ---- Solo

OfflineSingle::OfflineSingle(RealtimeConnection& owner, Mode mode, bool FTUEBattle)
    : OfflineBase(owner, std::move(mode)), m_Ftue(FTUEBattle) {
  const int players = m_Mode->GetPlayersCount(), level = m_Owner.terms().heroLevelForMatchmaking();
  // In an m_Ftue battle the difficulty is -1 and the bots have the player's own matchmaking level
  // instead of a random one near it.
  m_MatchMakingDifficulty = m_Ftue ? -1 : m_Owner.terms().mmDifficulty(*m_Mode);
  for (int team = 1; team < players; team++)
    addBot(team, m_Ftue ? level : m_Owner.players().GetRandomHeroLevel(level), team, 0);
  m_ShownBots = draw(takenAtStart(players - 1, players));
}

void OfflineSingle::DoUpdate(ConnectGameStatus status) {
  if (status != ConnectGameStatus::startConnecting) return;
  // A negative m_NextTick means that the clock hasn't started, so this branch shows the first bots
  // and reports the room as entered.
  if (m_NextTick < 0) {
    startSlow();
    if (m_Ftue) {
      m_Step = int(m_Bots.size()) + 1;
      m_NextTick = m_Owner.serverTime() + pace().wait(m_Step);
    }
    show(m_ShownBots);
    return m_Owner.Publish(RealtimeRoomEntered{"offline"});
  }
  // Tested before isTime(), so the battle starts on the update after the last bot appeared,
  // without another wait.
  if (m_ShownBots == int(m_Bots.size())) return finish(255, 255);
  if (isTime()) show(m_ShownBots + 1);
}

// ---- Teams

OfflineTeam::OfflineTeam(RealtimeConnection& owner, Mode mode) : OfflineBase(owner, std::move(mode)) {
  m_MatchMakingDifficulty = m_Owner.terms().mmDifficulty(*m_Mode);
  const int level = m_Owner.terms().heroLevelForMatchmaking();
  // Seat 0 of team 0 is the player's, so numbers start at 1. With teams of 3, his mates are 1 and
  // 2 and the next team 3 to 5; showing bots from the front thus fills his team first.
  for (int team = 0; team < m_Mode->config.Teams; team++)
    for (int seat = team == 0 ? 1 : 0; seat < inTeam(); seat++) addBot(seat + inTeam() * team, level, team, seat);
  m_ShownBots = draw(takenAtStart(inTeam() - 1, inTeam()));
  engine::logInfo("#OFFLINE# start with " + std::to_string(m_ShownBots) + " bots (in team " + std::to_string(inTeam()) +
                  ")");
}

void OfflineTeam::DoUpdate(ConnectGameStatus status) {
  if (status != ConnectGameStatus::startConnecting) return;
  if (m_NextTick < 0) {
    startSlow();
    show(m_ShownBots);
    return m_Owner.Publish(RealtimeRoomEntered{"offline"});
  }
  if (m_ShownBots == int(m_Bots.size())) return finish(0, 0);
  if (!isTime()) return;
  // Mates come one by one, then InitAddTeams() runs once, and from then on each tick brings a
  // whole team. The last step lands exactly on the number of bots.
  if (m_ShownBots < inTeam() - 1) show(m_ShownBots + 1);
  else if (m_MyTeamShow) show(m_ShownBots + inTeam());
  else InitAddTeams();
}

void OfflineTeam::InitAddTeams() {
  m_MyTeamShow = true;
  const int teams = m_Mode->config.Teams;
  const Range atOnce = takenAtStart(teams - 1, teams);
  // Begins the pace anew, as the ticks now bring teams instead of single mates.
  startSlow();
  // If the range holds a single number above 0, that number is ignored, and all enemy teams come at once.
  const int whole = atOnce.most > 0 && atOnce.least == atOnce.most ? teams - 1 : draw(atOnce);
  // With teams of 3 and one whole enemy team, this shows 2 + 3 = 5 bots.
  show(inTeam() - 1 + inTeam() * whole);
}

}  // namespace QV::Networking
