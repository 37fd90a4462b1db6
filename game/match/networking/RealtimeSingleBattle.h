#pragma once
// A battle in which everybody plays for himself, against people who look for a battle at the same time. Bots take the
// seats that stay free: the room's master adds them. The time at which the next bot comes is written in the room, so
// that another master can go on.

#include "game/match/networking/BotPace.h"
#include "game/match/networking/LobbyPlayerData.h"
#include "game/match/networking/OnlineObserver.h"
#include "game/match/networking/RoomProperties.h"

namespace QV::Networking {

class RealtimeSingleBattle : public OnlineObserver {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  RealtimeSingleBattle(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client, Mode mode, int forceBots,
                       const char* lobbyPrefix = "single");

  void Connect(const std::string& useRegion);  // empty: the nearest region, then farther ones
  // Sets the room to which Reconnect() returns. This object doesn't know the room if the program was restarted during
  // the match.
  void remember(const std::string& region, const std::string& roomName) {
    m_Region = region;
    m_RoomName = roomName;
  }
  bool Reconnect() override;
  const std::string& roomName() const { return m_RoomName; }

  void DoUpdate(ConnectGameStatus status) override;
  void OnAllresourcesLoaded() override;
  void OnConnectionFail(Corvane::Core::DisconnectCause cause, bool isInitial) override;
  void OnDisconnectedFromRealtime() override;
  bool goesOnElsewhere(Corvane::Core::DisconnectCause cause) override;
  bool OnMaxCCuReached(RealtimeMaxCCUReached& event) override;

  int matchMakingDifficulty() const override { return m_MatchMakingDifficulty; }
  int maxPlayedBattles() const override;
  int GetBotCount() const override;
  BotForGame GetBot(int index) const override;

 protected:
  using Room = Corvane::Core::RealtimeRoom;
  using Users = std::vector<std::string>;
  using Friends = std::vector<Corvane::Core::relay::Found::User>;

  // ---- Into a room
  virtual void OnJoinedLobby();
  virtual void OnRealtimeRandomJoinFailed();
  virtual void OnRealtimeJoinRoomFailed();
  virtual void OnJoinedRoom();
  virtual void OnUpdatedFriendList(const Friends&) {}
  void CreateRoom(int players, const Users& expectedPlayers, int heroLevel, int mmDifficulty);
  std::string GetRoomFilter(int level, int mmDifficulty, bool findFriend) const;

  // ---- In the room
  virtual void OnRealtimePlayerConnected(const Member& player);
  virtual void OnRealtimePlayerDisconnected(const Member&) { CachePlayers(); }
  virtual void OnRealtimePlayerPropertiesChanged(const Member&, const Properties&) {}
  virtual void OnRealtimeCustomRoomPropertiesChanged(const Properties& changed);
  virtual void fillRoom();  // only the room's master does it
  virtual void DoAddBot(int bots, Properties changes);
  // Writes one more bot into `changes`, and lowers the number of people whom the room lets in by one.
  void AddBot(int bots, const BotForGame& bot, bool useSuffix, Properties& changes) const;
  void CheckAddBot(int bots);
  bool isPrepared() const;  // the room is closed, and all seats are known
  void leaveIfHeld();       // the player leaves the room if its master never starts the battle

  // ---- Who is there
  void CachePlayers();
  LobbyPlayerData ParseFromPlayer(const Member& member, uint8_t myTeamId, uint8_t defaultTeam) const;
  const Room* room() const { return m_Client.room(); }
  const Properties& properties() const { return room()->properties; }
  int memberCount() const;

  const Mode m_Mode;
  Properties m_GameProperties;  // what a room must have, so that this player can enter it
  int m_MatchMakingDifficulty, m_RoomHeroLevel = 1;
  std::vector<std::optional<LobbyPlayerData>> teammates;  // by seat; empty where everybody plays for himself
  bool m_IsReconnecting = false;

 private:
  bool DoCheckNextRegion();
  void goToRegion(int step);
  void CheckGameStart();
  BotPace pace() const;

  // ---- Back into the match's room after the connection broke
  bool returnsToRoom(Corvane::Core::DisconnectCause cause);
  bool returnsBeforeStart() const { return m_IsReconnecting && m_HadLineAt && !m_SeesStart; }
  void tryToReturn();
  bool hasStarted() const;  // the battle
  bool hasBotInHisPlace() const;
  void missBattle();

  const std::string m_Lobby;
  std::string m_Region, m_RoomName;  // the relay's region; the match's room, empty until the player has entered it
  int m_ConnectRegionStep = -1;      // which of the nearest regions is tried; below 0: only m_Region
  int m_ForcedBots;                  // bots that are in a new room from the start
  double m_LedSince = 0;             // when leaveIfHeld() last began to wait for the room's master
  int m_FreePlaces = 0;              // the fewest free places that this room has had
  bool m_SeesStart = false;
  // When the player began to wait: first for the battle's start, and after it for his own game to load.
  std::optional<double> m_WaitsSince;
  std::optional<double> m_HadLineAt;  // when the player last had a connection in the match's room
  double m_HadAllAt = 0;              // when all members of that room were last present
  double m_TriedAt = 0;               // when he last tried to return to that room
};

}  // namespace QV::Networking
