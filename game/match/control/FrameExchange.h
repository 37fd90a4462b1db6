#pragma once
#include "engine/core/Task.h"
#include "framework/realtime/RealtimeClient.h"
#include "lockstep/session/FrameSnapshot.h"

namespace QV::Game {

// Whoever comes back into a match asks one who plays for the present frame; whoever plays answers.
class FrameExchange : public engine::Referable {
 public:
  explicit FrameExchange(Corvane::Core::RealtimeClient& client);
  engine::Task<std::optional<FrameSnapshot>> ask();  // the room's master first; none: nobody plays any more

 private:
  static constexpr double ASKS_ANOTHER_AFTER = 4;  // seconds without a word, until another one is asked
  static constexpr double WHOLE_WITHIN = 10;       // seconds for all parts, however regularly they come
  static constexpr double GIVES_UP_AFTER = 35;     // seconds; the relay has thrown out by then whoever is silent
  static constexpr double ANSWERS_EACH = 2;        // seconds: the same asker; an honest one is more patient
  static constexpr double KEEPS_FRAME_FOR = 1;     // seconds, for whoever else asks: to take one costs a picture
  engine::Task<> ask(int32_t member, double latest);
  using Raised = Corvane::Core::relay::Raised;
  void OnRealtimeEventReceived(const Raised& event);
  void GetFrameData(int32_t asker);
  std::vector<int32_t> others() const;

  engine::Ref<Corvane::Core::RealtimeClient> m_Client;
  int32_t m_Asked = 0;  // nobody else is heard
  bool m_DoesHePlay = true;
  std::vector<FrameSnapshot::Part> m_SnaphotParts;

  std::map<int32_t, double> m_AnsweredAt;  // by asker
  std::vector<Corvane::Core::Bytes> m_Present;
  double m_PresentSince = -KEEPS_FRAME_FOR;
};

}  // namespace QV::Game
