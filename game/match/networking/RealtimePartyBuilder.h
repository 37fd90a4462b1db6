#pragma once
// A party between its battles: a room in which its leader and up to three friends meet, agree on what they play, and
// from which he leads them into a battle. The game flow hears what happens by the events of PartyEvents.h.

#include "engine/core/Task.h"
#include "framework/events/EventAggregator.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/OnlineObserver.h"
#include "game/match/networking/Party.h"

namespace QV::Networking {

class RealtimePartyBuilder : public OnlineObserver {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  static constexpr int MAX_PARTY_SIZE = 4;
  static constexpr double NO_TEAMMATES_TIMEOUT = 10, MISSING_ROOM_TIMEOUT = 15;  // seconds
  static constexpr double RETURN_TIMEOUT = 90;  // seconds after a battle: mates may still look at their results

  struct Start {
    bool useTimeouts;  // false: the others still come from a battle, and need longer
    Mode gameMode;
    double battleLasts;  // seconds that a mate may still be in the last battle
    // The leader's id, if the program was killed while the player was in this party. The relay lets in only users on
    // the party's guest list: whoever has left it, or was removed, isn't on it.
    std::string rejoins;
  };
  RealtimePartyBuilder(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client, Party& party, Start start);
  ~RealtimePartyBuilder() override;

  void Leave() { Disconnect(); }
  void Disconnect() override;         // tells the others, too, or they would wait for him
  void letIn(const std::string& id);  // the leader lets in a friend who used his code
  void KickPlayer(const std::string& id);
  // Tells the others whether the player is ready. Due when that changes, and when the game goes to the background or
  // returns from it.
  void tellReady();
  void ChangeGameMode(Mode mode, bool force);  // force: also if the mode is the same, for another map
  void SetStartGame();                         // starts the battle, in the region that suits all members best

  Mode startedGameMode() const { return m_Start.gameMode; }
  bool waitingForLeader() const { return m_IsRunning && !m_IsLeader && !m_WasTogether; }
  bool isRejoining() const { return !m_Start.rejoins.empty(); }  // until he is let in
  bool hasSeat(const Meta::DatabasePlayerInfo& card) const;      // he is there, or only his connection broke

  void DoUpdate(ConnectGameStatus status) override;
  void OnConnectionFail(Corvane::Core::DisconnectCause cause, bool isInitial) override;
  void OnDisconnectedFromRealtime() override;
  int maxPlayedBattles() const override;

 private:
  void OnJoinedLobby();
  void OnReceivedRoomListUpdate(const std::vector<Corvane::Core::ListedRoom>& rooms);
  void OnJoinedRoom();
  void OnRealtimePlayerConnected(const Member& player);
  void OnRealtimePlayerDisconnected(const Member& player);
  void OnRealtimePlayerPropertiesChanged(const Member& player, const Properties& changed);
  void OnRealtimeCustomRoomPropertiesChanged(const Properties& changed);

  bool isCompatible() const;
  void ProcessGameMode(const Properties& changed);
  void catchUp();
  void openChat();
  void takeSeatAgain();
  bool isReady() const;
  void publishMates(int myInteamIndex = -1);
  void giveUp(bool isDestroyed, bool isLeader, bool isFull = false);
  void timeOutIn(double seconds);
  bool hasOverslept() const;
  int partySize() const { return Party::placesIn(*m_Start.gameMode); }
  std::vector<std::string> guestList() const;
  void update(const Member& player);
  void forget(const std::string& id, bool isSentAway = false);
  void forgetAbsent();
  void stopAwaitingAbsent();
  void forgetRemoved();
  bool mayKeepSeat(const Meta::DatabasePlayerInfo& card) const;
  void giveSeat(const std::string& id);
  int freeSeat();
  void keepPropertiesCurrent();

  Party& m_Party;
  const bool m_IsLeader;  // as m_Party.isOwn(), which is true for anybody while m_Party is empty
  Start m_Start;
  std::string m_LeaderId;             // empty: he leads
  std::vector<std::string> m_Guests;  // of a leader: the players whom he has invited, until they leave
  double m_TeamTimeoutOn = -1;    // when waiting for mates ends, in game time: it stands still while the phone sleeps
  double m_ReturnTimeoutOn = -1;  // when absent mates lose their seats, in real time
  bool m_WasTogether = false;     // the party has met in its room
  bool m_WasKicked = false, m_HasError = false, m_IsJoining = false;
  Corvane::Core::CompositeDisposable m_Events;
};

}  // namespace QV::Networking
