/*
 * Keeps one line to the relay and turns what arrives on it into the state of the room and into
 * events. Calls of the owner send messages; the answers come in a later pump(), which first runs
 * postponed events, then the pings, then reads the line and hands each message to the hear() of
 * its type. A connection starts in begin(), asks for the regions, says hello to the wanted one and
 * waits for its Welcome; end() closes it at any stage. Match messages raise no event: they gather
 * in m_MatchLine, whether they came as datagrams or on the stream.
 */
#include "framework/realtime/RealtimeClient.h"

namespace Corvane::Core {

namespace {
// Milliseconds. ALIVE_EACH: between two messages that tell the relay that this device is still there. SILENCE: after so
// long without a message from the relay, the connection counts as dead.
constexpr int64_t ALIVE_EACH = 1000, SILENCE = 10000;
constexpr int64_t SILENCE_IN_MATCH = 25000;   // milliseconds; after a shorter silence, a match catches up by itself
constexpr int64_t DATAGRAMS_WORK_FOR = 3000;  // milliseconds without a datagram, after which the stream is used
// Rounds for each region. The best one counts, as a slow frame lengthens a trip.
constexpr int PINGS_EACH = 3;
// Milliseconds for all rounds of a region together, including the time that its line takes to
// open.
constexpr int64_t LONGEST_PING = 2000;
// Bytes, without the mark that the line puts in front. A large datagram may be split on its way,
// and is lost with any one of its pieces.
constexpr size_t LARGEST_DATAGRAM = 1200;
}  // namespace

const RoomMember* RealtimeRoom::member(int32_t number) const {
  for (const RoomMember& member : members)
    if (member.number == number) return &member;
  return nullptr;
}
const RoomMember* RealtimeRoom::memberWithUser(const std::string& user) const {
  for (const RoomMember& member : members)
    if (member.user == user) return &member;
  return nullptr;
}

// ---- The connection

void RealtimeClient::begin(Goal goal) {
  m_Line = m_Network->open(0);
  // A disconnect() that still waits for its pump compares this number, so it can't end the new
  // connection.
  m_LineNumber++;
  m_Goal = goal;
  m_IsWelcome = m_SaidHello = m_IsLeaving = false;
  m_LastHeard = m_Now;
  m_Room.reset();
  m_MatchLine.arrived.clear();
}

void RealtimeClient::connectToRegion(const std::string& code) {
  m_Region = code;
  begin(Goal::Region);
}

void RealtimeClient::disconnect() {
  if (!m_Line) return;
  m_IsLeaving = true;
  later([this, line = m_LineNumber] {
    if (line == m_LineNumber) end(DisconnectCause::OwnWish);
  });
}

void RealtimeClient::end(DisconnectCause cause) {
  if (!m_Line) return;
  if (m_IsLeaving) cause = DisconnectCause::OwnWish;  // the player wanted to leave anyway
  // All is cleared before the event, so that a listener can start a new connection at once.
  m_Line.reset();
  m_Pings.clear();
  m_IsWelcome = false;
  m_Room.reset();
  disconnected(cause);
}

void RealtimeClient::say(ToRelay message) {
  if (m_Line) m_Line->send(pack(std::move(message)));
}

// While the process slept, it heard nobody: that time doesn't count, or the connection would seem dead. In a match it
// does count, as the match goes on without the player.
void RealtimeClient::pump(int64_t milliseconds) {
  const int64_t passed = milliseconds - std::exchange(m_PumpedAt, milliseconds);
  // Outside a match, a gap of 60000 moves the clock by 1000; in a match, by the full 60000. The
  // first call, with m_PumpedAt still 0, adds at most 1000 too.
  m_Now += isInMatch() ? passed : std::min(passed, ALIVE_EACH);
  // The list is taken out first: what these calls postpone themselves waits for the next pump().
  for (auto& tell : std::exchange(m_Later, {})) tell();
  pumpPings();
  if (!m_Line) return;
  if (m_Line->isOpen() && !m_SaidHello) {
    m_SaidHello = true;
    say(relay::AskRegions{});
  }
  // A listener may end the connection, or open another one.
  for (RelayLine* line = m_Line.get(); m_Line && line == m_Line.get();) {
    std::optional<Bytes> bytes = line->receive();
    if (!bytes) break;
    m_LastHeard = m_Now;
    if (auto message = unpack<FromRelay>(*bytes)) std::visit([&](auto& each) { hear(each); }, *message);
  }
  while (m_Line) {
    std::optional<Bytes> datagram = m_Line->receiveDatagram();
    if (!datagram) break;
    m_LastHeard = m_LastDatagram = m_Now;
    // An empty datagram shows that datagrams get through, but holds nothing for the match.
    if (!datagram->empty()) m_MatchLine.arrived.push_back(std::move(*datagram));
  }
  // Comes last: messages that gathered during a long gap have been heard by now, before the
  // silence is judged.
  keepAlive();
}

// m_LastMatch is 0 until this device sends its first match message in the room; receiving one
// doesn't move it.
bool RealtimeClient::isInMatch() const { return m_Room && m_LastMatch && m_Now - m_LastMatch < SILENCE_IN_MATCH; }

void RealtimeClient::keepAlive() {
  if (!m_Line) return;
  if (m_Line->isBroken() || m_Now - m_LastHeard > (isInMatch() ? SILENCE_IN_MATCH : SILENCE))
    return end(m_IsWelcome ? DisconnectCause::TimeOut : DisconnectCause::CannotConnect);
  if (!m_Line->isOpen() || m_Now - m_LastAlive < ALIVE_EACH) return;
  m_LastAlive = m_Now;
  say(relay::Alive{uint32_t(m_Now)});
  if (m_IsWelcome) m_Line->sendDatagram({});
}

void RealtimeClient::hear(relay::Alive& alive) {
  // The unsigned difference stays right when the 32-bit clock wraps: sent at 4294967290 and back
  // at 20, the trip is 26.
  int trip = int(uint32_t(m_Now) - alive.sentAt);
  // Moving averages. The variance comes first, as it needs the old mean: with 80 and 0 before, a
  // trip of 120 gives a variance of 40 / 4 = 10 and a mean of 80 + 40 / 8 = 85.
  if (m_RoundTrip) m_RoundTripVariance += (std::abs(trip - m_RoundTrip) - m_RoundTripVariance) / 4;
  m_RoundTrip = m_RoundTrip ? m_RoundTrip + (trip - m_RoundTrip) / 8 : trip;
}

// ---- Regions

void RealtimeClient::hear(relay::Regions& regions) {
  if (m_Goal == Goal::Regions) {
    m_Regions.clear();
    m_Pings.clear();  // they belong to the former list of regions
    for (const RegionInfo& region : regions.regions) m_Regions.push_back({.code = region.code, .port = region.port});
    return regionListReceived();
  }
  if (m_IsWelcome) return;
  for (const RegionInfo& region : regions.regions)
    if (region.code == m_Region) {
      // A region with a port of its own needs another connection.
      if (region.port) {
        // m_SaidHello stays true, so pump() doesn't ask the new line for regions. Hello is handed
        // over before the line is open, and the line has to hold it back until then.
        m_Line = m_Network->open(region.port);
      }
      return say(relay::Hello{appVersion, userId, nickName, ticket});
    }
  end(DisconnectCause::CannotConnect);
}

void RealtimeClient::pingRegions() {
  m_Pings.clear();
  for (size_t i = 0; i < m_Regions.size(); i++) m_Pings.push_back({m_Network->open(m_Regions[i].port), i, m_Now});
}

void RealtimeClient::pumpPings() {
  if (m_Pings.empty()) return;
  for (Pinging& each : m_Pings) {
    if (!each.line) continue;
    // The first ping waits for the open line, so the time to connect doesn't count as part of a
    // trip.
    if (each.line->isOpen() && each.sent == 0) {
      each.sent = 1;
      each.line->send(pack(ToRelay(relay::Alive{uint32_t(m_Now)})));
    }
    while (auto bytes = each.line->receive()) {
      auto message = unpack<FromRelay>(*bytes);
      auto* alive = message ? std::get_if<relay::Alive>(&*message) : nullptr;
      if (!alive) continue;
      // At least 1, because 0 in `best` means that no answer has come.
      int trip = std::max(int(uint32_t(m_Now) - alive->sentAt), 1);
      each.best = each.best ? std::min(each.best, trip) : trip;
      // Each answer sets off the next ping. `sent` is 3 after the third ping, and the third answer
      // raises it to 4, which marks the region as done.
      if (each.sent++ < PINGS_EACH) each.line->send(pack(ToRelay(relay::Alive{uint32_t(m_Now)})));
    }
    bool isDone = each.sent > PINGS_EACH;
    // A line that broke or took too long is judged by the answers it got so far.
    if (!isDone && !each.line->isBroken() && m_Now - each.started < LONGEST_PING) continue;
    m_Regions[each.region].ping = each.best;
    m_Regions[each.region].wasPinged = each.best > 0;
    each.line.reset();
  }
  if (std::any_of(m_Pings.begin(), m_Pings.end(), [](const Pinging& each) { return each.line != nullptr; })) return;
  // Cleared before the event, as a listener may call pingRegions() again.
  m_Pings.clear();
  regionsPinged();
}

void RealtimeClient::hear(relay::Welcome& welcome) {
  // The Hello of the next connection shows this ticket.
  ticket = welcome.ticket;
  m_IsWelcome = true;
  m_Line->beginDatagrams(welcome.device, welcome.key);
  m_Line->sendDatagram({});
  // Properties that were set before the Welcome have not been sent yet.
  if (!m_PlayerProperties.empty()) say(relay::SetMember{m_PlayerProperties});
  connectedToMaster();
}

void RealtimeClient::hear(relay::Refused& refused) {
  end(refused.why == Refusal::UserLimit ? DisconnectCause::UserLimit : DisconnectCause::IdInUse);
}

// ---- Rooms

void RealtimeClient::hear(relay::Entered& entered) {
  m_Room = RealtimeRoom{entered.room, entered.number, entered.master, std::move(entered.members),
                        std::move(entered.properties)};
  // local() dereferences what member() finds, so a room without the local player must not stay.
  if (!m_Room->member(m_Room->localNumber))
    // The relay doesn't list this player as a member: such a room is useless.
    return end(DisconnectCause::CannotConnect);
  // Nothing from a former room's match may reach the session of this one.
  m_MatchLine.arrived.clear();
  m_LastMatch = 0;
  joinedRoom();
}

void RealtimeClient::hear(relay::Failed& failed) {
  auto& event = failed.what == "random" ? joinRandomFailed : failed.what == "join" ? joinRoomFailed : createRoomFailed;
  event(failed.why);
}

void RealtimeClient::hear(relay::Left&) {
  // The postponed end() will raise disconnected(); connectedToMaster() would invite listeners to
  // enter another room before that.
  if (m_IsLeaving) return;
  m_Room.reset();
  leftRoom();
  // A listener of leftRoom() may have ended the connection.
  if (m_IsWelcome) connectedToMaster();
}

void RealtimeClient::hear(relay::Came& came) {
  if (!m_Room) return;
  auto known = std::find_if(m_Room->members.begin(), m_Room->members.end(),
                            [&](const RoomMember& member) { return member.number == came.member.number; });
  // A member who comes back to his seat keeps his place in the list, with fresh data.
  if (known == m_Room->members.end()) m_Room->members.push_back(came.member);
  else *known = came.member;
  playerEntered(came.member);
}

void RealtimeClient::hear(relay::Gone& gone) {
  if (!m_Room || gone.number == m_Room->localNumber) return;  // the player's own leaving comes as relay::Left
  auto known = std::find_if(m_Room->members.begin(), m_Room->members.end(),
                            [&](const RoomMember& member) { return member.number == gone.number; });
  if (known == m_Room->members.end()) return;
  // For one who keeps his seat, playerLeft() comes when he goes away, and again when the seat is
  // given up. A repeated notice that he is away raises nothing.
  bool wasPresent = std::exchange(known->isPresent, false);
  RoomMember member = *known;
  if (!gone.keepsSeat) m_Room->members.erase(known);
  if (wasPresent || !gone.keepsSeat) playerLeft(member);
}

void RealtimeClient::hear(relay::Master& master) {
  if (!m_Room) return;
  m_Room->master = master.number;
  masterSwitched(master.number);
}

void RealtimeClient::hear(relay::Changed& changed) {
  if (!m_Room) return;
  if (changed.member == 0) {
    change(m_Room->properties, changed.changes);
    return roomPropertiesChanged(changed.changes);
  }
  for (RoomMember& member : m_Room->members)
    if (member.number == changed.member) {
      change(member.properties, changed.changes);
      // Listeners get a copy, since one of them may end the connection and with it m_Room.
      return playerPropertiesChanged(RoomMember(member), changed.changes);
    }
}

void RealtimeClient::setRoomProperties(const Properties& changes, const Properties& expected) {
  if (!m_Room || !m_Room->isMaster()) return;
  say(relay::SetRoom{changes, expected});
  // With expected values the relay decides, and the change is made here when its relay::Changed
  // arrives.
  if (!expected.empty()) return;
  change(m_Room->properties, changes);
  later([this, changes] {
    if (m_Room) roomPropertiesChanged(changes);
  });
}

void RealtimeClient::setPlayerProperties(const Properties& changes) {
  // Kept beyond the room and the connection, so that the next Welcome can send them again.
  change(m_PlayerProperties, changes);
  if (m_IsWelcome) say(relay::SetMember{changes});
  if (!m_Room) return;
  for (RoomMember& member : m_Room->members)
    if (member.number == m_Room->localNumber) change(member.properties, changes);
  later([this, changes] {
    if (m_Room) playerPropertiesChanged(RoomMember(m_Room->local()), changes);
  });
}

void RealtimeClient::clearPlayerProperties() {
  Properties none;
  for (const auto& [name, value] : m_PlayerProperties) none[name] = Nothing{};
  setPlayerProperties(none);
}

// ---- A match

void RealtimeClient::sendMatch(Bytes message) {
  if (!m_Line || !m_Room) return;
  m_LastMatch = m_Now;
  // Nothing tells whether a sent datagram arrives, so a recently received one has to serve as
  // proof. If the last came at 5000, datagrams are used up to 7999 and the stream from 8000 on.
  bool datagramsWork = m_LastDatagram && m_Now - m_LastDatagram < DATAGRAMS_WORK_FOR;
  if (message.size() <= LARGEST_DATAGRAM && datagramsWork) m_Line->sendDatagram(message);
  else say(relay::Match{std::move(message)});
}

std::optional<Bytes> RealtimeClient::MatchLine::receive() {
  if (arrived.empty()) return std::nullopt;
  Bytes message = std::move(arrived.front());
  arrived.pop_front();
  return message;
}

}  // namespace Corvane::Core
