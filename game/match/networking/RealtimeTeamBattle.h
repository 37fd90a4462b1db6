#pragma once
// A battle of teams. First a team gathers in a room of its own: a party with its leader, or strangers, or bots where
// nobody comes. Then its leader looks for a match that has room for all of them, and the others follow him there.

#include <cmath>

#include "game/match/networking/Party.h"
#include "game/match/networking/RealtimeSingleBattle.h"

namespace QV::Networking {

class RealtimeTeamBattle : public RealtimeSingleBattle {
 public:
  static constexpr float WAIT_FOR_FRIEND_LOBBY = 90;  // seconds
  RealtimeTeamBattle(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client, Mode mode, Party::Mates party,
                     int inPartyIndex);

  void DoUpdate(ConnectGameStatus status) override;
  void Disconnect() override;
  bool goesOnElsewhere(Corvane::Core::DisconnectCause cause) override;
  bool OnMaxCCuReached(RealtimeMaxCCUReached& event) override;
  int maxPlayedBattles() const override;
  bool hasPartyLeaderLeft() const;  // the leader left the match's room more than RETURN_TIMEOUT seconds ago
  bool isSearchingForTeam() const { return phase() == Phase::TeamGathers; }
  std::string missingInMatch() const;  // names of party members for whom the match's room still waits

 protected:
  void OnJoinedLobby() override;
  void OnUpdatedFriendList(const Friends& friends) override;
  void OnRealtimeRandomJoinFailed() override;
  void OnRealtimeJoinRoomFailed() override;
  void OnJoinedRoom() override;
  void OnRealtimePlayerConnected(const Member& player) override;
  void OnRealtimePlayerDisconnected(const Member& player) override;
  void OnRealtimePlayerPropertiesChanged(const Member& player, const Properties& changed) override;
  void OnRealtimeCustomRoomPropertiesChanged(const Properties& changed) override;
  void fillRoom() override;
  void DoAddBot(int bots, Properties changes) override;

 private:
  static constexpr uint8_t TEAM_ID_BASE = 100;       // the first team's, while the match's room fills
  static constexpr float WAIT_FOR_FRIEND_ROOM = 25;  // seconds
  static constexpr int NO_SEAT = -1;
  static constexpr float OFF = -1;  // value of a timer that isn't running
  static constexpr double NEVER = HUGE_VAL, LONG_AGO = -HUGE_VAL;

  // How far the player is on the way into the battle. This isn't stored: phase() derives it from the room.
  enum class Phase {
    SeeksTeam,    // in the lobby
    TeamGathers,  // in a room of its own
    SeeksMatch,   // in the lobby again, with a whole team
    MatchFills,   // in the match's room
    MatchBegins,  // the match's room lets nobody new in, or this player is returning to that room
  };
  Phase phase() const;

  int inTeam() const { return m_Mode->config.TeamSize; }
  bool isLeader() const { return m_LocalInTeamIndex == 0; }
  static bool passes(float& timer);  // subtracts this frame's length from `timer`; true once, when the time is over
  void fail(const char* text);

  // ---- The team's own room
  void joinGathering();
  void joinRandom(const Users& users);  // a room that suits the whole team, with places for them
  void findOthers();
  void follow(const Friends& friends);  // into his leader's room
  void tellWhoIsMissing(const Friends& friends);
  void enterGathering();
  void sayWhoLeads();  // tells the room that this player leads his team
  void becomeLeader();
  void seatNewcomer(const Member& player);
  bool leadsToMatch(const Member& leader) const;  // whether a leader who has just left goes to a match
  void losesMate(const Member& player);
  void pairWithBots();
  bool isSeatKept();
  void CacheTeamMates(const Member& leader);
  bool CheckIfAllTeammatesReady() const;
  int freeSeat() const;  // the last free seat; if there is none, the number of seats
  void forgetTeam();

  // ---- The match's room
  void StartMatchmaking();
  void enterMatch();
  void CheckAllPlayersConnected();
  void giveTeam(const Member& player);
  uint8_t nextTeam() const;
  void keepReservedUsers();
  bool bringFriendBots(int& bots, int& missing);
  std::map<std::string, int> GetBotIds() const;
  Users reserved() const;
  Users teamIds() const;  // of the whole team, bots too

  Party::Mates m_PartyMembers;  // the player's friends in this battle; empty: he came alone
  int m_InPartyIndex;
  std::string m_PartyLeader, m_TeamLeaderId;  // m_TeamLeaderId is empty while he has no team
  const double m_BeganAt;                     // unscaled time
  double m_PartyLeaderLeftAt = NEVER;
  int m_LocalInTeamIndex = NO_SEAT;
  bool m_WasRefused = false;  // his party leader's last room didn't let him in
  // Timers, in seconds.
  float m_FriendCheckTimer = OFF, m_UpdateFriendslistIn = OFF, m_ExpectedPlayersCheck = 1, m_KeepsSeats = OFF;
  float m_NextBotIn = OFF;  // seconds until a bot joins the team
  int m_TeamFillState = 0;  // BotPace's `step` for the team's bots: below 0 while they come slowly
  int m_TeamHeroLevel = 1, m_TeamMMDifficulty = 0, m_MaxFriendPlayedBattles = 0;  // the highest of the team
};

// A change of a room that removes some of its bots. The last bots move into the places that get free.
Properties StripBots(const Properties& room, int count, const std::vector<int>& gone);

}  // namespace QV::Networking
