#include "servers/relay/RelayRoom.h"

using namespace Corvane::Core;
namespace Of = Corvane::Core::RoomProperty;

namespace {
constexpr size_t MOST_PROPERTIES = 400, MOST_BYTES = 256 << 10;  // a full match's room has some 130, in 5 KB
constexpr size_t LARGEST_EVENT = 64 << 10;                       // bytes
constexpr size_t MOST_SAID = 1 << 20;                            // bytes a second, of one member to all others

// Only short values are listed: a whole lobby reads them.
bool isShort(const PropertyValue& value) {
  const auto* text = std::get_if<std::string>(&value);
  return !std::holds_alternative<std::vector<std::string>>(value) && !std::holds_alternative<CustomValue>(value) &&
         (!text || text->size() <= 200);
}
}  // namespace

size_t RelayRoom::bytesOf(Properties properties) {
  return written([&](FrameSerializer& s) { serialize(properties, s); }).size();
}

bool RelayRoom::mayHave(const Properties& properties) {
  const auto awaited = valueOf<std::vector<std::string>>(properties, Of::EXPECTED_USERS);
  return properties.size() <= MOST_PROPERTIES && bytesOf(properties) <= MOST_BYTES &&
         (!awaited || awaited->size() <= MOST_AWAITED);
}

RelayRoom::RelayRoom(Place place, Place lobby, const relay::Create& wanted, Send send)
    : place(std::move(place)), lobby(std::move(lobby)), m_Listed(wanted.listed), m_Send(std::move(send)) {
  change(m_Properties, wanted.properties);
}

// ---- Who has a place

std::optional<int64_t> RelayRoom::number(const char* property) const {
  if (auto value = valueOf<uint8_t>(m_Properties, property)) return *value;
  if (auto value = valueOf<int32_t>(m_Properties, property)) return *value;
  return std::nullopt;
}
bool RelayRoom::flag(const char* property) const { return valueOf<bool>(m_Properties, property).value_or(true); }

std::vector<std::string> RelayRoom::expectedUsers() const {
  return valueOf<std::vector<std::string>>(m_Properties, Of::EXPECTED_USERS).value_or(std::vector<std::string>());
}

bool RelayRoom::hasSeatOf(const std::string& user) const {
  return std::any_of(m_Members.begin(), m_Members.end(), [&](auto& member) { return member->user == user; });
}

// A room with a guest list is only for the users on the list, and only while its host has a seat.
bool RelayRoom::isFor(const std::string& user) const {
  const auto guests = valueOf<std::vector<std::string>>(m_Properties, Of::GUESTS);
  return !guests || (hasSeatOf(m_Host) && std::ranges::find(*guests, user) != guests->end());
}

std::vector<int> RelayRoom::uninvited() const {
  std::vector<int> devices;
  for (auto& member : m_Members)
    if (member->isPresent && !isFor(member->user)) devices.push_back(member->device);
  return devices;
}

bool RelayRoom::isPartyOf(const std::string& host, const Properties& wanted) const {
  const auto guests = valueOf<std::vector<std::string>>(wanted, Of::GUESTS);
  return guests && hasGuests() && host == m_Host && hasSeatOf(host) &&
         std::ranges::any_of(*guests, [&](auto& guest) { return guest != host && hasSeatOf(guest); });
}

int RelayRoom::freePlaces() const {
  constexpr int64_t MOST_MEMBERS = 64;  // the properties of all members must fit into one message to a newcomer
  const int64_t wanted = number(Of::MAX_PLAYERS).value_or(0),
                size = wanted > 0 ? std::min(wanted, MOST_MEMBERS) : MOST_MEMBERS;
  auto awaited = expectedUsers();
  std::erase_if(awaited, [&](const std::string& user) { return hasSeatOf(user); });
  return int(size) - int(m_Members.size()) - int(awaited.size());
}

bool RelayRoom::hasPlaceFor(const std::string& user, const std::vector<std::string>& more) const {
  auto awaited = expectedUsers();
  auto needsPlace = [&](const std::string& who) {
    return !hasSeatOf(who) && std::find(awaited.begin(), awaited.end(), who) == awaited.end();
  };
  std::set<std::string> wanted(more.begin(), more.end());
  wanted.insert(user);
  return std::count_if(wanted.begin(), wanted.end(), needsPlace) <= std::max(freePlaces(), 0);
}

ListedRoom RelayRoom::listed() const {
  ListedRoom room{name(), int32_t(m_Members.size()), {}};
  for (const std::string& property : m_Listed)
    if (auto found = m_Properties.find(property); found != m_Properties.end() && isShort(found->second))
      room.properties.insert(*found);
  for (const char* property : {Of::MAX_PLAYERS, Of::IS_OPEN})
    if (auto found = m_Properties.find(property); found != m_Properties.end()) room.properties.insert(*found);
  return room;
}

// ---- Coming and going

void RelayRoom::enter(int device, const std::string& user, const std::string& userName, const Properties& properties,
                      const std::vector<std::string>& expected) {
  Member* member = nullptr;
  for (auto& known : m_Members)
    if (known->user == user) member = known.get();
  if (!member) {
    member = m_Members.emplace_back(std::make_unique<Member>()).get();
    member->number = ++m_LastNumber;
    member->user = user;
  }
  member->device = device;
  member->name = userName;
  member->isPresent = true;
  member->properties = properties;
  tell(relay::Came{*member}, device);
  if (!m_Master) m_Master = member->number;
  if (m_Host.empty()) m_Host = user;

  auto awaited = expectedUsers();
  size_t before = awaited.size();
  for (const std::string& each : expected)
    if (awaited.size() < MOST_AWAITED && std::find(awaited.begin(), awaited.end(), each) == awaited.end())
      awaited.push_back(each);
  if (awaited.size() > before) {
    m_Properties[Of::EXPECTED_USERS] = awaited;
    tell(relay::Changed{0, {{Of::EXPECTED_USERS, awaited}}}, device);
  }
  relay::Entered entered{name(), member->number, m_Master, {}, m_Properties};
  for (auto& each : m_Members) entered.members.push_back(*each);
  m_Send(device, entered);
}

void RelayRoom::leave(int device, bool keepsSeat) {
  Member* member = memberOf(device);
  if (!member) return;
  int64_t milliseconds = number(Of::PLAYER_TTL).value_or(0);  // below 0: for ever
  // A party's room is kept as long as its members' seats, even if all are away (isAwaited). Without a limit, two users
  // could fill the relay with such rooms.
  constexpr int64_t LONGEST = 120000;  // milliseconds
  if (hasGuests() && (milliseconds < 0 || milliseconds > LONGEST)) milliseconds = LONGEST;
  keepsSeat &= milliseconds != 0;
  member->isPresent = false;
  member->device = -1;
  member->seatEnds = milliseconds < 0 ? INT64_MAX : m_Tick + milliseconds * 60 / 1000;
  if (m_Authority) m_Authority->leave(member->number);
  int number = member->number;
  tell(relay::Gone{number, keepsSeat});
  if (!keepsSeat) remove(*member);
  if (m_Master == number && !(keepsSeat && hasGuests())) chooseMaster();  // a party's absent leader stays its master
}

// The last players of a match may come back by another network, or when theirs works again. Nobody else could send them
// the present state of the match, so the room keeps the match for a while. If others still play, tick() ends the wait.
void RelayRoom::awaitLast() {
  constexpr int64_t AWAITS_FOR = 60 * 60;  // ticks
  constexpr int32_t BARELY_BEGUN = 240;    // ticks; a shorter match isn't kept, or one device could fill the relay
  if (isPlaying() && m_Authority->open() > BARELY_BEGUN) m_AwaitsUntil = m_Tick + AWAITS_FOR;
}

// Whether a room in which nobody is present is kept. A party is, while its host and a guest still have their seats:
// both may have put their games away, and come back. Once its battle has begun, nobody could enter its room again.
bool RelayRoom::isAwaited() const {
  const bool isParty = hasGuests() && !m_HasBegunBattle && hasSeatOf(m_Host) && m_Members.size() > 1;
  return !m_Members.empty() && (isParty || m_Tick < m_AwaitsUntil);
}

void RelayRoom::endSeatOf(const std::string& user) {
  const auto found = std::ranges::find(m_Members, user, [](auto& member) { return member->user; });
  if (found != m_Members.end() && !(*found)->isPresent) endSeat(**found);
}

// Ends the seat of a member who is away.
void RelayRoom::endSeat(const Member& member) {
  const int number = member.number;
  remove(member);
  tell(relay::Gone{number, false});
  if (m_Master == number) chooseMaster();
}

void RelayRoom::remove(const Member& member) {
  std::erase_if(m_Members, [&](auto& each) { return each.get() == &member; });
}

void RelayRoom::chooseMaster() {
  m_Master = 0;
  for (auto& member : m_Members)
    if (member->isPresent && (!m_Master || member->number < m_Master)) m_Master = member->number;
  if (m_Master) tell(relay::Master{m_Master});
}

int RelayRoom::presentCount() const {
  return int(std::count_if(m_Members.begin(), m_Members.end(), [](auto& member) { return member->isPresent; }));
}

RelayRoom::Member* RelayRoom::memberOf(int device) {
  for (auto& member : m_Members)
    if (member->device == device) return member.get();
  return nullptr;
}

void RelayRoom::tell(const Message& message, int except) {
  for (size_t i = 0; i < m_Members.size(); i++)
    if (m_Members[i]->isPresent && m_Members[i]->device != except) m_Send(m_Members[i]->device, message);
}

// ---- What they tell

// A member may send only so much a second: otherwise he could throw out others, whose connections are too slow for it.
bool RelayRoom::maySay(Member& member, size_t bytes) const {
  if (m_Tick - member.saidAt >= 60) {
    member.saidAt = m_Tick;
    member.said = 0;
  }
  return (member.said += bytes) <= MOST_SAID;
}
bool RelayRoom::mayTell(Member& member, const Properties& changes) const {
  return maySay(member, bytesOf(changes) * m_Members.size());
}

// The sender applies a change without a condition (`expected`) at once, so the relay tells only the others. A change
// with a condition may be refused: the sender, too, waits until the relay tells that it was accepted.
bool RelayRoom::setRoom(int device, const relay::SetRoom& wanted) {
  Member* member = memberOf(device);
  if (!member || member->number != m_Master || !matches(m_Properties, wanted.expected)) return false;
  const bool changesGuests = wanted.changes.contains(Of::GUESTS);
  if (changesGuests && (member->user != m_Host || !m_Properties.contains(Of::GUESTS))) return false;
  // Otherwise the master could throw others out of a match, and keep out players who lost their connection.
  if (isPlaying() && (changesGuests || wanted.changes.contains(Of::PLAYER_TTL))) return false;
  if (!mayTell(*member, wanted.changes)) return false;
  Properties next = m_Properties;
  change(next, wanted.changes);
  if (!mayHave(next)) return false;
  m_Properties = std::move(next);
  m_HasBegunBattle |= !wanted.expected.empty();
  tell(relay::Changed{0, wanted.changes}, wanted.expected.empty() ? device : -1);
  // Ends the seats of absent members who aren't guests any longer: new guests may need these places.
  for (size_t i = m_Members.size(); changesGuests && i-- > 0;)
    if (!m_Members[i]->isPresent && !isFor(m_Members[i]->user)) endSeat(*m_Members[i]);
  return true;
}

void RelayRoom::setMember(int device, const Properties& changes) {
  Member* member = memberOf(device);
  if (!member || !mayTell(*member, changes)) return;
  change(member->properties, changes);
  tell(relay::Changed{member->number, changes}, device);
}

void RelayRoom::raise(int device, const relay::Raise& event) {
  Member* sender = memberOf(device);
  if (!sender || event.payload.size() > LARGEST_EVENT) return;
  auto isMeant = [&](const Member& member) {
    if (!event.to.empty()) return std::find(event.to.begin(), event.to.end(), member.number) != event.to.end();
    if (event.receivers == Receivers::Master) return member.number == m_Master;
    return event.receivers == Receivers::All || &member != sender;
  };
  for (auto& member : m_Members)
    if (member->isPresent && isMeant(*member) && maySay(*sender, event.payload.size()))
      m_Send(member->device, relay::Raised{sender->number, event.code, event.payload});
}

// ---- Their match

// Any member may send the first message, which creates m_Authority. The match's settings still come from the room's
// master, for whom m_Authority waits.
void RelayRoom::play(int device, std::span<const uint8_t> message) {
  Member* member = memberOf(device);
  if (!member) return;
  if (!m_Authority)
    m_Authority =
        std::make_unique<InputAuthority>(InputAuthority::Settings{}, [this](int number, std::vector<uint8_t> answer) {
          for (auto& each : m_Members)
            if (each->number == number && each->isPresent) return m_Send(each->device, relay::Match{std::move(answer)});
        });
  m_Authority->receive(member->number, message);
}

void RelayRoom::tick() {
  m_Tick++;
  for (size_t i = m_Members.size(); i-- > 0;)
    if (!m_Members[i]->isPresent && m_Tick >= m_Members[i]->seatEnds) endSeat(*m_Members[i]);
  if (!m_Authority || presentCount() == 0) return;  // the match stands still until somebody is back
  if (!m_Authority->started()) m_Authority->expect(presentCount(), m_Master, !isVisible());
  // While no participant is heard, the match stands still: their heroes would be undefended. A player who has restarted
  // his game is none yet, as he first needs a frame from the others. If the match went on for him alone, they would
  // come back too late for it.
  if (isPlaying() && !m_Authority->hearsAnybody()) return;
  m_AwaitsUntil = 0;
  m_Authority->tick();
}
