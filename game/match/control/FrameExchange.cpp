/*
 * Hands a running match's state from one player to another through room events. The asking side
 * goes through the members one at a time and collects the parts of an answer in m_SnaphotParts,
 * which the event handler fills while the coroutine waits. These members are shared, so only one
 * ask() may run at a time.
 */
#include "game/match/control/FrameExchange.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/match/networking/RoomProperties.h"
#include "lockstep/session/Session.h"

namespace QV::Game {
using Networking::RealtimeEventCodes, Corvane::Core::RoomMember;

FrameExchange::FrameExchange(Corvane::Core::RealtimeClient& client) : m_Client(&client) {
  client.eventReceived.add(this, [this](const Raised& event) { OnRealtimeEventReceived(event); });
}

void FrameExchange::OnRealtimeEventReceived(const Raised& event) {
  if (event.code == RealtimeEventCodes::AskForState) return GetFrameData(event.from);
  // Drops parts that come too late from a member who is no longer being asked.
  if (event.code != RealtimeEventCodes::SendState || event.from != m_Asked) return;
  FrameSnapshot::Part part;
  // An empty payload is how GetFrameData says that it has no match to show. A part that can't be
  // read is treated the same, and that member isn't asked again.
  if (event.payload.empty() || !readFrom(event.payload, [&](FrameSerializer& s) { serialize(part, s); }).empty())
    m_DoesHePlay = false;
  else m_SnaphotParts.push_back(std::move(part));
}

// ---- Answering other players who ask for the frame

// Answers are limited: otherwise a player who asks all the time would make this player's screen stutter.
void FrameExchange::GetFrameData(int32_t asker) {
  constexpr size_t MOST_BYTES = 50000;
  const double now = engine::Time::unscaledNow();
  // A refused request doesn't move the stored time: of requests at 0, 1 and 2 seconds, those at 0
  // and 2 are answered.
  const auto [answeredAt, isFirst] = m_AnsweredAt.try_emplace(asker, now);
  if (!isFirst && now - answeredAt->second < ANSWERS_EACH) return;
  answeredAt->second = now;
  auto send = [&](const Corvane::Core::Bytes& part) {
    m_Client->raiseEvent(RealtimeEventCodes::SendState, part, Corvane::Core::Receivers::Others, {asker});
  };
  const Session* game = Session::Default();
  // Answers with nothing instead of staying silent, so that the asker moves on at once and doesn't
  // wait out ASKS_ANOTHER_AFTER.
  if (!game || !game->isRunning() || !game->hasFrames() || game->isCatchingUp()) return send({});
  if (now - m_PresentSince >= KEEPS_FRAME_FOR) {
    const FrameSnapshot snapshot = game->snapshot();
    m_Present.clear();
    for (const FrameSnapshot::Part& part : FrameSnapshot::encode(snapshot.tick, snapshot.data))
      m_Present.push_back(toBytes(part, MOST_BYTES));
    m_PresentSince = now;
  }
  for (const Corvane::Core::Bytes& part : m_Present) send(part);
}

// ---- Asking other players for the frame, to come back into the match

std::vector<int32_t> FrameExchange::others() const {
  std::vector<int32_t> others;
  const Corvane::Core::RealtimeRoom* room = m_Client->room();
  if (!room) return others;
  for (const RoomMember& member : room->members)
    if (member.isPresent && member.number != room->localNumber) others.push_back(member.number);
  // Puts the master first and leaves the others in their order.
  std::ranges::stable_partition(others, [&](int32_t number) { return number == room->master; });
  return others;
}

engine::Task<std::optional<FrameSnapshot>> FrameExchange::ask() {
  std::vector<int32_t> left = others();
  const double end = engine::Time::unscaledNow() + GIVES_UP_AFTER;
  while (!left.empty() && engine::Time::unscaledNow() < end) {
    const int32_t member = left.front();
    left.erase(left.begin());
    co_await ask(member, end);
    if (auto snapshot = FrameSnapshot::decode(m_SnaphotParts)) co_return snapshot;
    engine::logInfo("#NETWORK# member " + std::to_string(member) + (m_DoesHePlay ? " is silent" : " doesn't play"));
    // A player who is silent is asked again later: his game may have paused.
    if (m_DoesHePlay && std::ranges::count(others(), member)) left.push_back(member);
  }
  co_return std::nullopt;
}

engine::Task<> FrameExchange::ask(int32_t member, double latest) {
  // The state is reset before the request goes out, so that no old part mixes with the new answer.
  m_Asked = member;
  m_DoesHePlay = true;
  m_SnaphotParts.clear();
  m_Client->raiseEvent(RealtimeEventCodes::AskForState, {}, Corvane::Core::Receivers::Others, {member});
  // Two limits: end moves on with new parts, latest doesn't. Parts after 3 and 6 seconds move end
  // to 7 and then 10, but after 10 seconds it is over in any case.
  latest = std::min(latest, engine::Time::unscaledNow() + WHOLE_WITHIN);
  double end = engine::Time::unscaledNow() + ASKS_ANOTHER_AFTER;
  size_t parts = 0;
  co_await engine::until([&] {
    // exchange returns the count of the last check, so this is true when parts have arrived since
    // then.
    if (std::exchange(parts, m_SnaphotParts.size()) < m_SnaphotParts.size())
      end = engine::Time::unscaledNow() + ASKS_ANOTHER_AFTER;
    const bool isWhole = !m_SnaphotParts.empty() && m_SnaphotParts.back().last;
    return isWhole || !m_DoesHePlay || engine::Time::unscaledNow() > std::min(end, latest);
  });
  // Ends the collecting; the parts stay for ask() to decode.
  m_Asked = 0;
}

}  // namespace QV::Game
