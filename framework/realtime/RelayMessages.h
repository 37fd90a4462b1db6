#pragma once
// What a device and the relay tell each other. Messages come in order on one stream. Only those of a match may travel
// as datagrams, which can get lost.

#include "framework/realtime/Properties.h"

namespace Corvane::Core {

using Bytes = std::vector<uint8_t>;

struct RegionInfo {
  std::string code;  // "eu"
  uint16_t port = 0;
  FIELDS(code, port)
};

// Numbers of members begin with 1 in each room, and are never given twice.
struct RoomMember {
  int32_t number = 0;
  std::string user, name;
  bool isPresent = true;  // false: he is away, and his seat is kept for him
  Properties properties;
  FIELDS(number, user, name, isPresent, properties)
};

struct ListedRoom {
  std::string name;
  int32_t members = 0;    // 0: the room is gone
  Properties properties;  // those that its creator wanted in the list
  FIELDS(name, members, properties)
};

enum class Refusal : uint8_t { None, UserLimit, IdInUse, OtherVersion };
enum class Receivers : uint8_t { Others, All, Master };

namespace relay {

// ---- A device says

struct AskRegions {
  FIELDS()
};
struct Hello {
  std::string version, user, name;
  std::string ticket;  // from an earlier Welcome: proves that the user's id is his
  FIELDS(version, user, name, ticket)
};
struct EnterLobby {
  std::string name;
  bool isFiltered = false;  // true: the device finds a room by JoinRandom's filter, so the relay sends it no list
  FIELDS(name, isFiltered)
};
struct JoinRandom {
  std::string filter;  // as RoomFilter.h of the relay reads it
  std::vector<std::string> expectedUsers;
  FIELDS(filter, expectedUsers)
};
struct Join {
  std::string room;
  std::vector<std::string> expectedUsers;
  bool isRejoin = false;  // true: only if the room keeps a seat for the user
  FIELDS(room, expectedUsers, isRejoin)
};
// Whoever names no room, and has just searched in vain, enters a room that suits this search if one has been opened
// since.
struct Create {
  std::string room;  // the creator's user id, the only name that he may choose; empty: the relay makes one up
  Properties properties;
  std::vector<std::string> listed;  // names of the properties that the lobby's list shows
  FIELDS(room, properties, listed)
};
struct Leave {
  bool keepsSeat = false;
  FIELDS(keepsSeat)
};
struct SetRoom {  // only the room's master may send it
  Properties changes, expected;
  FIELDS(changes, expected)
};
struct SetMember {  // the sender's properties, in a room or before
  Properties changes;
  FIELDS(changes)
};
struct Raise {
  uint8_t code = 0;
  Bytes payload;
  Receivers receivers = Receivers::Others;
  std::vector<int32_t> to;  // if it isn't empty, only these members get the message
  FIELDS(code, payload, receivers, to)
};
struct Find {
  std::vector<std::string> users;
  FIELDS(users)
};
struct Alive {
  uint32_t sentAt = 0;  // the relay sends it back, to measure the round trip
  FIELDS(sentAt)
};
struct Match {  // a session's message (lockstep/session/Messages.h), in both directions
  Bytes message;
  FIELDS(message)
};

// ---- The relay answers

struct Regions {
  std::vector<RegionInfo> regions;
  FIELDS(regions)
};
struct Welcome {
  std::string ticket;
  uint32_t device = 0;  // device and key begin each datagram of this device
  uint64_t key = 0;
  FIELDS(ticket, device, key)
};
struct Refused {
  Refusal why = Refusal::None;
  FIELDS(why)
};
struct InLobby {
  FIELDS()
};
struct Rooms {  // first all rooms, later only those that changed
  std::vector<ListedRoom> rooms;
  FIELDS(rooms)
};
struct Entered {
  std::string room;
  int32_t number = 0, master = 0;
  std::vector<RoomMember> members;
  Properties properties;
  FIELDS(room, number, master, members, properties)
};
// A room couldn't be joined or created.
struct Failed {
  static constexpr const char* ROOM_FULL = "the room is full";  // a value of `why`
  std::string what, why;
  FIELDS(what, why)
};
struct Left {
  FIELDS()
};
struct Came {
  RoomMember member;
  FIELDS(member)
};
struct Gone {
  int32_t number = 0;
  bool keepsSeat = false;
  FIELDS(number, keepsSeat)
};
struct Master {
  int32_t number = 0;
  FIELDS(number)
};
struct Changed {
  int32_t member = 0;  // whose properties have changed; 0: those of the room
  Properties changes;
  FIELDS(member, changes)
};
struct Raised {
  int32_t from = 0;
  uint8_t code = 0;
  Bytes payload;
  FIELDS(from, code, payload)
};
struct Found {
  struct User {
    std::string user, room;  // empty room: the user is in none
    bool isOnline = false;
    FIELDS(user, room, isOnline)
  };
  std::vector<User> users;
  FIELDS(users)
};

}  // namespace relay

using ToRelay =
    std::variant<relay::AskRegions, relay::Hello, relay::EnterLobby, relay::JoinRandom, relay::Join, relay::Create,
                 relay::Leave, relay::SetRoom, relay::SetMember, relay::Raise, relay::Find, relay::Alive, relay::Match>;
using FromRelay = std::variant<relay::Regions, relay::Welcome, relay::Refused, relay::InLobby, relay::Rooms,
                               relay::Entered, relay::Failed, relay::Left, relay::Came, relay::Gone, relay::Master,
                               relay::Changed, relay::Raised, relay::Found, relay::Alive, relay::Match>;

template <class Message> Bytes pack(Message message);
template <class Message> std::optional<Message> unpack(std::span<const uint8_t> data);  // none: malformed

}  // namespace Corvane::Core
