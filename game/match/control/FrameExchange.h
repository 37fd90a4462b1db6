#pragma once
#include "engine/core/Task.h"
#include "framework/realtime/RealtimeClient.h"
#include "lockstep/session/FrameSnapshot.h"

namespace QV::Game {

// Who comes back into a match asks one who plays for the present frame; who plays answers.
class FrameExchange : public engine::Referable {
 public:
  explicit FrameExchange(Corvane::Core::RealtimeClient& client);
  engine::Task<std::optional<FrameSnapshot>> Ask();  // the room's master first; none: nobody plays any more

 private:
  static constexpr double ASKS_ANOTHER_AFTER = 4;  // seconds without a word, until another one is asked
  static constexpr double GIVES_UP_AFTER = 35;     // seconds; the relay has thrown out by then who is silent
  engine::Task<> Ask(int32_t member, double latest);
  using Raised = Corvane::Core::relay::Raised;
  void OnRealtimeEventReceived(const Raised& event);
  void GetFrameData(int32_t asker);
  std::vector<int32_t> others() const;

  engine::Ref<Corvane::Core::RealtimeClient> m_Client;
  int32_t m_Asked = 0;  // nobody else is heard
  bool m_DoesHePlay = true;
  std::vector<FrameSnapshot::Part> m_SnaphotParts;
};

}  // namespace QV::Game
