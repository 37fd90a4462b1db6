#pragma once
// Connects a device with those of other players: regions, lobbies, rooms, and the match that is played in a room. Its
// owner calls pump() once a frame; all events are raised inside that call.
//
//   client.connectToRegion("eu");
//   client.connectedToMaster.add(this, [this] { client.joinLobby("single-Deathmatch", true); });
//
// A match's session takes `client.matchLine()` as its network.

#include <deque>

#include "engine/core/Event.h"
#include "framework/realtime/RelayLine.h"
#include "lockstep/session/Participant.h"

namespace Corvane::Core {

enum class DisconnectCause { OwnWish, TimeOut, CannotConnect, UserLimit, IdInUse };

struct RelayRegionPing {
  std::string code;
  int ping = 0;  // milliseconds
  bool wasPinged = false;
  uint16_t port = 0;
};

struct RealtimeRoom {
  std::string name;
  int32_t localNumber = 0, master = 0;
  std::vector<RoomMember> members;  // in the order in which they entered; also those who are away and keep their seats
  Properties properties;

  const RoomMember* member(int32_t number) const;
  const RoomMember* memberWithUser(const std::string& user) const;
  const RoomMember& local() const { return *member(localNumber); }
  bool isMaster() const { return master == localNumber; }
};

class RealtimeClient : public engine::Referable {
 public:
  explicit RealtimeClient(std::unique_ptr<RelayNetwork> network) : m_Network(std::move(network)) {}

  // Who the player is. The relay hands out a ticket for the user's id. After a restart, the ticket proves that the
  // player is the same user.
  std::string appVersion, userId, nickName, ticket;

  // ---- Connecting
  void connectToNameServer() { begin(Goal::Regions); }  // the answer comes as regionListReceived
  void pingRegions();                                   // ends with regionsPinged
  void connectToRegion(const std::string& code);        // ends with connectedToMaster
  void disconnect();
  void pump(int64_t milliseconds);  // the time by any steady clock; a long gap means that the process slept

  bool isConnected() const { return m_IsWelcome; }
  bool hasLine() const { return bool(m_Line); }  // a connection is open, or being opened
  const std::string& region() const { return m_Region; }
  const std::vector<RelayRegionPing>& regions() const { return m_Regions; }
  int roundTripTime() const { return m_RoundTrip; }
  int roundTripTimeVariance() const { return m_RoundTripVariance; }

  // ---- Rooms
  void joinLobby(const std::string& name, bool isFiltered) { say(relay::EnterLobby{name, isFiltered}); }
  void joinRandomRoom(const std::string& filter, const std::vector<std::string>& expectedUsers = {}) {
    say(relay::JoinRandom{filter, expectedUsers});
  }
  void joinRoom(const std::string& name, const std::vector<std::string>& expectedUsers = {}) {
    say(relay::Join{name, expectedUsers});
  }
  void rejoinRoom(const std::string& name) { say(relay::Join{name, {}, true}); }
  void createRoom(const std::string& name, const Properties& properties, const std::vector<std::string>& listed = {}) {
    say(relay::Create{name, properties, listed});
  }
  void leaveRoom(bool keepsSeat = false) { say(relay::Leave{keepsSeat}); }
  void findFriends(const std::vector<std::string>& users) { say(relay::Find{users}); }
  const RealtimeRoom* room() const { return m_Room ? &*m_Room : nullptr; }

  // A change takes effect at once; its event comes with the next pump. If there are expected values, the relay compares
  // them first, and the change takes effect for everybody or not at all.
  void setRoomProperties(const Properties& changes, const Properties& expected = {});  // only for the room's master
  void setPlayerProperties(const Properties& changes);  // also before the player is in a room
  void clearPlayerProperties();
  const Properties& playerProperties() const { return m_PlayerProperties; }
  void raiseEvent(uint8_t code, const Bytes& payload, Receivers receivers, const std::vector<int32_t>& to = {}) {
    say(relay::Raise{code, payload, receivers, to});
  }

  Connection& matchLine() { return m_MatchLine; }  // for the match in the present room

  engine::Event<> regionListReceived, regionsPinged, connectedToMaster, joinedLobby, joinedRoom, leftRoom;
  engine::Event<DisconnectCause> disconnected;
  engine::Event<std::string> joinRoomFailed, joinRandomFailed, createRoomFailed;
  engine::Event<std::vector<ListedRoom>> roomListUpdated;  // only rooms that have changed
  engine::Event<std::vector<relay::Found::User>> friendListUpdated;
  engine::Event<RoomMember> playerEntered, playerLeft;  // after playerLeft, one who keeps his seat is still a member
  engine::Event<int32_t> masterSwitched;
  engine::Event<Properties> roomPropertiesChanged;
  engine::Event<RoomMember, Properties> playerPropertiesChanged;
  engine::Event<relay::Raised> eventReceived;

 private:
  enum class Goal { Regions, Region };
  class MatchLine final : public Connection {
   public:
    explicit MatchLine(RealtimeClient& client) : m_Client(client) {}
    void send(Bytes message) override { m_Client.sendMatch(std::move(message)); }
    std::optional<Bytes> receive() override;
    std::deque<Bytes> arrived;

   private:
    RealtimeClient& m_Client;
  };
  struct Pinging {
    std::unique_ptr<RelayLine> line;
    size_t region;
    int64_t started;
    int sent = 0, best = 0;
  };

  void begin(Goal goal);
  void end(DisconnectCause cause);
  void say(ToRelay message);
  void sendMatch(Bytes message);
  void keepAlive();
  bool isInMatch() const;
  void pumpPings();
  void later(std::function<void()> tell) { m_Later.push_back(std::move(tell)); }

  void hear(relay::Regions& regions);
  void hear(relay::Welcome& welcome);
  void hear(relay::Refused& refused);
  void hear(relay::InLobby&) { joinedLobby(); }
  void hear(relay::Rooms& rooms) { roomListUpdated(rooms.rooms); }
  void hear(relay::Entered& entered);
  void hear(relay::Failed& failed);
  void hear(relay::Left&);
  void hear(relay::Came& came);
  void hear(relay::Gone& gone);
  void hear(relay::Master& master);
  void hear(relay::Changed& changed);
  void hear(relay::Raised& raised) { eventReceived(raised); }
  void hear(relay::Found& found) { friendListUpdated(found.users); }
  void hear(relay::Alive& alive);
  void hear(relay::Match& match) { m_MatchLine.arrived.push_back(std::move(match.message)); }

  std::unique_ptr<RelayNetwork> m_Network;
  std::unique_ptr<RelayLine> m_Line;
  int m_LineNumber = 0;
  Goal m_Goal = Goal::Regions;
  std::string m_Region;
  std::vector<RelayRegionPing> m_Regions;
  std::vector<Pinging> m_Pings;
  bool m_IsWelcome = false, m_SaidHello = false, m_IsLeaving = false;
  // The time that the last pump() was given.
  int64_t m_PumpedAt = 0;
  // m_Now is a clock that leaves out the time in which the process sleeps, except in a match. The times beside it are
  // by this clock.
  int64_t m_Now = 0, m_LastHeard = 0, m_LastAlive = 0, m_LastDatagram = 0, m_LastMatch = 0;
  int m_RoundTrip = 0, m_RoundTripVariance = 0;
  Properties m_PlayerProperties;
  std::optional<RealtimeRoom> m_Room;
  std::vector<std::function<void()>> m_Later;
  MatchLine m_MatchLine{*this};
};

}  // namespace Corvane::Core
