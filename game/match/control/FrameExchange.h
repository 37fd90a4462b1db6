#pragma once
#include "engine/core/Task.h"
#include "framework/realtime/RealtimeClient.h"
#include "lockstep/session/FrameSnapshot.h"

namespace QV::Game {

// A player who comes back into a match asks another player for the match's present frame, which is its whole state.
// This class asks for it, and answers other players who ask.
class FrameExchange : public engine::Referable {
 public:
  explicit FrameExchange(Corvane::Core::RealtimeClient& client);
  engine::Task<std::optional<FrameSnapshot>> ask();  // asks the room's master first; none: no player answered

 private:
  static constexpr double ASKS_ANOTHER_AFTER = 4;  // seconds without an answer, until another player is asked
  static constexpr double WHOLE_WITHIN = 10;  // seconds in which all parts must arrive, however regularly they come
  // Seconds until ask() gives up. The relay removes silent players from a match after 25 seconds. Until then, they may
  // return, and their answer takes up to WHOLE_WITHIN.
  static constexpr double GIVES_UP_AFTER = 35;
  static constexpr double ANSWERS_EACH = 2;  // seconds between answers to the same player; honest ones ask less often
  // For so many seconds, the same copy of the frame answers all players who ask: making a copy delays the screen.
  static constexpr double KEEPS_FRAME_FOR = 1;
  engine::Task<> ask(int32_t member, double latest);
  using Raised = Corvane::Core::relay::Raised;
  void OnRealtimeEventReceived(const Raised& event);
  void GetFrameData(int32_t asker);
  std::vector<int32_t> others() const;

  engine::Ref<Corvane::Core::RealtimeClient> m_Client;
  int32_t m_Asked = 0;  // the player who is asked now; answers of others are ignored
  bool m_DoesHePlay = true;
  std::vector<FrameSnapshot::Part> m_SnaphotParts;

  std::map<int32_t, double> m_AnsweredAt;  // when each player who asks was last answered, in seconds
  std::vector<Corvane::Core::Bytes> m_Present;
  double m_PresentSince = -KEEPS_FRAME_FOR;
};

}  // namespace QV::Game
