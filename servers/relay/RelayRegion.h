#pragma once
// One region of the relay: its devices, the lobbies and their rooms. It knows neither the game nor a clock nor a
// socket: its owner passes on what devices send, and calls tick() 60 times a second.

#include "servers/relay/RelayRoom.h"

class RelayRegion {
 public:
  struct Options {
    std::vector<Corvane::Core::RegionInfo> regions;  // all regions, for devices that ask
    int users = 100000;                              // at most so many at once
    // Whether the proof shows that a device belongs to this user. Without such a function, every device is believed.
    std::function<bool(const std::string& user, const std::string& proof)> isHis;
  };
  RelayRegion(Options options, RelayRoom::Send send) : m_Options(std::move(options)), m_Send(std::move(send)) {}

  void receive(int device, Corvane::Core::ToRelay&& message);
  void receiveMatch(int device, std::span<const uint8_t> message);
  // The device's connection is gone without a Leave message. The user may keep his seat in the room for a while.
  // `hasClosed`: the device itself closed the connection, so a match without other players isn't kept.
  void lost(int device, bool hasClosed = false);
  void tick();
  // Whether the relay keeps the connection of a device that has sent nothing for `silence` seconds. Call it for every
  // device at least once a second: the function also tells the other members of a room who is silent.
  bool awaits(int device, double silence);
  bool knows(int device) const { return m_Devices.contains(device); }

 private:
  using Names = std::vector<std::string>;
  struct Device {
    std::string version, user, name;
    Corvane::Core::Properties properties;
    RelayRoom::Place lobby;
    RelayRoom* room = nullptr;
    std::optional<Corvane::Core::relay::JoinRandom> vainSearch;  // the last one in this lobby, if no room suited it
    bool isSilent = false;  // nothing is heard of it, and the others in its room know that
  };
  struct Lobby {
    std::vector<RelayRoom*> rooms;  // the oldest first
    std::set<int> listeners;        // devices that hear of every change
  };
  struct Ticket {
    std::string text;
    int device = -1;          // the user's; below 0: he isn't connected
    int64_t forgottenAt = 0;  // tick after which the ticket is deleted, if its user isn't connected
  };

  void take(int id, Corvane::Core::relay::AskRegions&&);
  void take(int id, Corvane::Core::relay::Hello&& hello);
  void take(int id, Corvane::Core::relay::EnterLobby&& wanted);
  void take(int id, Corvane::Core::relay::JoinRandom&& wanted);
  void take(int id, Corvane::Core::relay::Join&& wanted);
  void take(int id, Corvane::Core::relay::Create&& wanted);
  void take(int id, Corvane::Core::relay::Leave&& wanted);
  void take(int id, Corvane::Core::relay::SetRoom&& wanted);
  void take(int id, Corvane::Core::relay::SetMember&& wanted);
  void take(int id, Corvane::Core::relay::Raise&& wanted);
  void take(int id, Corvane::Core::relay::Find&& wanted);
  void take(int id, Corvane::Core::relay::Alive&& alive);
  void take(int id, Corvane::Core::relay::Match&& match);

  RelayRoom* roomFor(const Device& device, const Corvane::Core::relay::JoinRandom& wanted) const;  // null: none suits
  void enter(int id, Device& device, RelayRoom& room, const Names& expectedUsers);
  void leave(int id, Device& device, bool keepsSeat);
  void dropIfEmpty(const RelayRoom& room);
  bool isHarmless(int id, const Device& device) const;  // whether the device may stay connected while it is silent
  void showOutUninvited(const RelayRoom& room);         // may destroy `room`, as leave() deletes empty rooms
  std::vector<int> audienceOf(const RelayRoom& room) const;
  void list(const RelayRoom& room, const std::vector<int>& formerAudience = {});
  void stopListening(int id, const Device& device);
  void forgetIfEmpty(const RelayRoom::Place& lobby);

  Options m_Options;
  RelayRoom::Send m_Send;
  std::map<int, Device> m_Devices;
  std::map<std::string, Ticket> m_Tickets;  // by user
  std::map<RelayRoom::Place, std::unique_ptr<RelayRoom>> m_Rooms;
  std::map<RelayRoom::Place, Lobby> m_Lobbies;  // only lobbies with a room or a listener
  int64_t m_Tick = 0, m_RoomCount = 0;
};
