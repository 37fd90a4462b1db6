#include "servers/relay/RelayRegion.h"

#include "framework/basics/Cipher.h"
#include "servers/relay/RoomFilter.h"

using namespace Corvane::Core;

namespace {
constexpr double SILENCE = 10, SILENCE_IN_MATCH = 25, SLEEP = 60;  // seconds until a connection counts as dead
constexpr double SILENT_AFTER = 4;  // seconds without messages until a user counts as silent; devices send one a second
constexpr int64_t TICKET_TICKS = 60 * 60 * 60;                       // a ticket lasts an hour without its user
constexpr size_t MOST_NAMES = 100;                                   // in one message
constexpr size_t LONGEST_NAME = 200;                                 // bytes; of users, rooms and all else
constexpr size_t LONGEST_FILTER = 4096, MOST_ALTERNATIVES = 10;      // the game needs 500 letters and 3 alternatives
constexpr size_t MEMBERS_PROPERTIES = 100, MEMBERS_BYTES = 8 << 10;  // of one member; all others in his room get them
constexpr size_t MOST_LISTED = 20;                                   // properties of a room that its lobby knows
constexpr size_t ROOMS_AT_ONCE = 100;                                // in one message

bool isShort(std::initializer_list<std::string_view> names) {
  return std::ranges::all_of(names, [](std::string_view name) { return name.size() <= LONGEST_NAME; });
}
}  // namespace

void RelayRegion::receive(int device, ToRelay&& message) {
  bool isKnown = m_Devices.contains(device);
  bool needsHello = !std::holds_alternative<relay::AskRegions>(message) &&
                    !std::holds_alternative<relay::Hello>(message) && !std::holds_alternative<relay::Alive>(message);
  if (isKnown || !needsHello) std::visit([&](auto& each) { take(device, std::move(each)); }, message);
}

void RelayRegion::receiveMatch(int device, std::span<const uint8_t> message) {
  auto known = m_Devices.find(device);
  if (known != m_Devices.end() && known->second.room) known->second.room->play(device, message);
}

void RelayRegion::tick() {
  m_Tick++;
  for (auto next = m_Rooms.begin(); next != m_Rooms.end();) {
    RelayRoom& room = *(next++)->second;
    room.tick();
    dropIfEmpty(room);
  }
  if (m_Tick % 3600 == 0)
    std::erase_if(m_Tickets, [&](auto& each) { return each.second.device < 0 && each.second.forgottenAt < m_Tick; });
}

void RelayRegion::take(int id, relay::AskRegions&&) { m_Send(id, relay::Regions{m_Options.regions}); }
void RelayRegion::take(int id, relay::Alive&& alive) { m_Send(id, alive); }

// ---- Who is who

// `hello.ticket` holds the ticket from the user's last welcome, a space, and a proof. If the relay can check proofs
// (Options::isHis), only the proof counts. Otherwise the ticket keeps others from using his id, until an hour after his
// connection ended.
void RelayRegion::take(int id, relay::Hello&& hello) {
  if (m_Devices.contains(id) || hello.user.empty() || !isShort({hello.version, hello.user, hello.name})) return;
  const auto known = m_Tickets.find(hello.user);
  const bool isThere = known != m_Tickets.end() && known->second.device >= 0;  // maybe by a dead connection
  if (!isThere && int(m_Devices.size()) >= m_Options.users) return m_Send(id, relay::Refused{Refusal::UserLimit});
  const size_t blank = std::min(hello.ticket.find(' '), hello.ticket.size());
  const std::string proof = hello.ticket.substr(std::min(blank + 1, hello.ticket.size()));
  hello.ticket.resize(blank);
  const bool isProven = m_Options.isHis && m_Options.isHis(hello.user, proof);
  if (m_Options.isHis && !isProven) return m_Send(id, relay::Refused{Refusal::IdInUse});
  Ticket& ticket = m_Tickets[hello.user];
  if (!isProven && !ticket.text.empty() && ticket.text != hello.ticket)
    return m_Send(id, relay::Refused{Refusal::IdInUse});
  if (ticket.text.empty()) ticket.text = randomText();
  if (ticket.device >= 0) {  // he uses another device, or is back before his old connection was found dead
    m_Send(ticket.device, relay::Refused{Refusal::IdInUse});
    lost(ticket.device);
  }
  ticket.device = id;
  m_Devices[id] = {.version = hello.version, .user = hello.user, .name = hello.name};
  m_Send(id, relay::Welcome{ticket.text});
}

void RelayRegion::lost(int id, bool hasClosed) {
  auto known = m_Devices.find(id);
  if (known == m_Devices.end()) return;
  if (known->second.room && !hasClosed) known->second.room->awaitLast();
  leave(id, known->second, true);
  stopListening(id, known->second);
  Ticket& ticket = m_Tickets[known->second.user];
  if (ticket.device == id) {
    ticket.device = -1;
    ticket.forgottenAt = m_Tick + TICKET_TICKS;
  }
  m_Devices.erase(known);
}

// A player whose phone rings may be silent for a minute and still keep his party, or his place in a search. Meanwhile
// his friends see that he is silent, and nobody begins a battle with him.
bool RelayRegion::awaits(int id, double silence) {
  const auto known = m_Devices.find(id);
  if (known == m_Devices.end()) return silence <= SILENCE;
  Device& device = known->second;
  if (device.room && device.room->isPlaying()) return silence <= SILENCE_IN_MATCH;
  const bool isSilent = silence > SILENT_AFTER && isHarmless(id, device);
  if (silence > SILENCE && (silence > SLEEP || !isSilent)) return false;
  if (std::exchange(device.isSilent, isSilent) != isSilent && device.room)
    device.room->setMember(id, {{MemberProperty::IS_SILENT, isSilent ? PropertyValue(true) : Nothing{}}});
  return true;
}

// Whether a silent device may stay connected. In a party's room (hasGuests), its user must be on the guest list. In any
// other room, he must be alone, or the others would wait for him.
bool RelayRegion::isHarmless(int id, const Device& device) const {
  if (device.room) return device.room->hasGuests() ? device.room->isFor(device.user) : device.room->isAlone();
  const auto lobby = m_Lobbies.find(device.lobby);
  return lobby != m_Lobbies.end() && lobby->second.listeners.contains(id);  // he waits for his friends' room
}

void RelayRegion::take(int id, relay::Find&& wanted) {
  relay::Found found;
  if (wanted.users.size() > MOST_NAMES) wanted.users.resize(MOST_NAMES);
  for (const std::string& user : wanted.users) {
    auto ticket = m_Tickets.find(user);
    const bool hasLine = ticket != m_Tickets.end() && ticket->second.device >= 0;
    const RelayRoom* room = hasLine ? m_Devices[ticket->second.device].room : nullptr;
    // Only users who can join a match now count as online. A user in a party's room (hasGuests) must leave it first.
    const bool isInPartyRoom = room && room->hasGuests();
    found.users.push_back(
        {user, room && room->isFor(m_Devices[id].user) ? room->name() : "", hasLine && !isInPartyRoom});
  }
  m_Send(id, found);
}

// ---- Lobbies

void RelayRegion::take(int id, relay::EnterLobby&& wanted) {
  Device& device = m_Devices[id];
  if (device.room || !isShort({wanted.name})) return;
  stopListening(id, device);
  device.lobby = {device.version, wanted.name};
  device.vainSearch.reset();
  m_Send(id, relay::InLobby{});
  if (wanted.isFiltered) return;
  Lobby& lobby = m_Lobbies[device.lobby];
  lobby.listeners.insert(id);
  relay::Rooms rooms;
  for (const RelayRoom* room : lobby.rooms) {
    if (room->isVisible() && room->isFor(device.user)) rooms.rooms.push_back(room->listed());
    if (rooms.rooms.size() >= ROOMS_AT_ONCE) m_Send(id, std::exchange(rooms, {}));
  }
  m_Send(id, rooms);
}

// The devices in the room's lobby that may know of it.
std::vector<int> RelayRegion::audienceOf(const RelayRoom& room) const {
  std::vector<int> devices;
  if (room.isEmpty() || !room.isVisible()) return devices;
  for (int id : m_Lobbies.at(room.lobby).listeners)
    if (room.isFor(m_Devices.at(id).user)) devices.push_back(id);
  return devices;
}

// Tells the lobby how the room is now. Devices that knew of it, and may not any longer, hear that it is gone.
void RelayRegion::list(const RelayRoom& room, const std::vector<int>& formerAudience) {
  const std::vector<int> audience = audienceOf(room);
  for (int id : audience) m_Send(id, relay::Rooms{{room.listed()}});
  for (int id : formerAudience)
    if (!std::ranges::binary_search(audience, id)) m_Send(id, relay::Rooms{{{.name = room.name()}}});
}

void RelayRegion::stopListening(int id, const Device& device) {
  auto lobby = m_Lobbies.find(device.lobby);
  if (lobby != m_Lobbies.end() && lobby->second.listeners.erase(id)) forgetIfEmpty(lobby->first);
}
void RelayRegion::forgetIfEmpty(const RelayRoom::Place& name) {
  auto lobby = m_Lobbies.find(name);
  if (lobby->second.rooms.empty() && lobby->second.listeners.empty()) m_Lobbies.erase(lobby);
}

// ---- Rooms

// Throws std::invalid_argument if the filter is malformed or too long.
RelayRoom* RelayRegion::roomFor(const Device& device, const relay::JoinRandom& wanted) const {
  if (wanted.filter.size() > LONGEST_FILTER) throw std::invalid_argument("the filter is too long");
  const RoomFilter filter(wanted.filter);
  if (filter.alternatives() > MOST_ALTERNATIVES) throw std::invalid_argument("the filter has too many alternatives");
  const auto lobby = m_Lobbies.find(device.lobby);
  for (size_t alternative = 0; lobby != m_Lobbies.end() && alternative < filter.alternatives(); alternative++)
    for (RelayRoom* room : lobby->second.rooms)
      if (room->isOpen() && room->isVisible() && !room->hasGuests() && !room->hasSeatOf(device.user) &&
          room->hasPlaceFor(device.user, wanted.expectedUsers) &&
          filter.accepts(alternative, room->listed().properties))
        return room;
  return nullptr;
}

void RelayRegion::take(int id, relay::JoinRandom&& wanted) {
  Device& device = m_Devices[id];
  if (device.room) return;
  wanted.expectedUsers.resize(std::min(wanted.expectedUsers.size(), MOST_NAMES));
  try {
    if (RelayRoom* room = roomFor(device, wanted)) return enter(id, device, *room, wanted.expectedUsers);
    m_Send(id, relay::Failed{"random", "no room fits"});
    device.vainSearch = std::move(wanted);
  } catch (const std::invalid_argument& error) {
    m_Send(id, relay::Failed{"random", error.what()});
  }
}

void RelayRegion::take(int id, relay::Join&& wanted) {
  Device& device = m_Devices[id];
  if (device.room) return;
  wanted.expectedUsers.resize(std::min(wanted.expectedUsers.size(), MOST_NAMES));
  auto found = m_Rooms.find({device.version, wanted.room});
  auto fail = [&](const char* why) { m_Send(id, relay::Failed{"join", why}); };
  if (found == m_Rooms.end()) return fail("there is no such room");
  RelayRoom& room = *found->second;
  if (!room.isFor(device.user)) return fail("he isn't invited");
  if (!room.hasSeatOf(device.user)) {
    if (wanted.isRejoin) return fail("no seat waits there");
    if (!room.isOpen()) return fail("the room is closed");
    if (!room.hasPlaceFor(device.user, wanted.expectedUsers)) return fail(relay::Failed::ROOM_FULL);
  }
  enter(id, device, room, wanted.expectedUsers);
}

void RelayRegion::take(int id, relay::Create&& wanted) {
  Device& device = m_Devices[id];
  if (device.room) return;
  // Two users who search at the same moment both hear that no room fits, and both open one: the second comes into the
  // first one's room.
  if (wanted.room.empty() && device.vainSearch)
    if (RelayRoom* room = roomFor(device, *device.vainSearch))
      return enter(id, device, *room, device.vainSearch->expectedUsers);
  std::string name = wanted.room.empty() ? "room " + std::to_string(++m_RoomCount) + " " + randomText() : wanted.room;
  RelayRoom::Place place(device.version, name);
  // Friends look for a player's room under his id, so nobody else may open a room with that name.
  if (!wanted.room.empty() && wanted.room != device.user)
    return m_Send(id, relay::Failed{"create", "a room is called after whoever opens it"});
  if (const auto former = m_Rooms.find(place); former != m_Rooms.end()) {
    RelayRoom& room = *former->second;
    if (room.isPartyOf(device.user, wanted.properties)) return enter(id, device, room, {});  // he returns to his party
    room.endSeatOf(device.user);  // his game was closed, and he opens another party
    if (room.isEmpty()) dropIfEmpty(room);
    else showOutUninvited(room);  // guests of his last party who have stayed
  }
  if (m_Rooms.contains(place)) return m_Send(id, relay::Failed{"create", "there is such a room"});
  if (!isShort({name}) || !RelayRoom::mayHave(wanted.properties))
    return m_Send(id, relay::Failed{"create", "the room says too much of itself"});
  wanted.listed.resize(std::min(wanted.listed.size(), MOST_LISTED));
  auto& room = m_Rooms[place] = std::make_unique<RelayRoom>(place, device.lobby, wanted, m_Send);
  m_Lobbies[device.lobby].rooms.push_back(room.get());
  enter(id, device, *room, {});
}

void RelayRegion::enter(int id, Device& device, RelayRoom& room, const Names& expectedUsers) {
  device.room = &room;
  stopListening(id, device);
  room.enter(id, device.user, device.name, device.properties, expectedUsers);
  device.vainSearch.reset();  // only now, as expectedUsers may be a part of it
  list(room);
}

void RelayRegion::take(int id, relay::Leave&& wanted) {
  Device& device = m_Devices[id];
  if (!device.room) return;
  leave(id, device, wanted.keepsSeat);
  m_Send(id, relay::Left{});
}

void RelayRegion::leave(int id, Device& device, bool keepsSeat) {
  RelayRoom* room = std::exchange(device.room, nullptr);
  if (!room) return;
  const std::vector<int> audience = audienceOf(*room);
  room->leave(id, keepsSeat);
  list(*room, audience);
  dropIfEmpty(*room);
}

void RelayRegion::dropIfEmpty(const RelayRoom& room) {
  if (!room.isEmpty()) return;
  std::erase(m_Lobbies[room.lobby].rooms, &room);
  forgetIfEmpty(RelayRoom::Place(room.lobby));
  m_Rooms.erase(RelayRoom::Place(room.place));  // a copy, as the room's own `place` is destroyed with the room
}

void RelayRegion::showOutUninvited(const RelayRoom& room) {
  for (int guest : room.uninvited()) {
    leave(guest, m_Devices[guest], false);
    m_Send(guest, relay::Left{});
  }
}

void RelayRegion::take(int id, relay::SetRoom&& wanted) {
  const Device& device = m_Devices[id];
  RelayRoom* room = device.room;
  if (!room) return;
  // A party's leader starts the battle by a change with `expected` values. If her device was silent, that change may be
  // old, and is ignored.
  if (device.isSilent && !wanted.expected.empty()) return;
  const std::vector<int> audience = audienceOf(*room);
  if (!room->setRoom(id, wanted)) return;
  list(*room, audience);
  if (wanted.changes.contains(Corvane::Core::RoomProperty::GUESTS)) showOutUninvited(*room);
}

void RelayRegion::take(int id, relay::SetMember&& wanted) {
  Device& device = m_Devices[id];
  Properties next = device.properties;
  change(next, wanted.changes);
  if (next.size() > MEMBERS_PROPERTIES || RelayRoom::bytesOf(next) > MEMBERS_BYTES) return;
  device.properties = std::move(next);
  if (device.room) device.room->setMember(id, wanted.changes);
}

void RelayRegion::take(int id, relay::Raise&& wanted) {
  if (RelayRoom* room = m_Devices[id].room) room->raise(id, wanted);
}

void RelayRegion::take(int id, relay::Match&& match) { receiveMatch(id, match.message); }
