#pragma once
#include "game/match/networking/OnlineObserver.h"

namespace QV::Networking {

// Measures how far away the regions of the relay are, and ends.
class RealtimePinger : public OnlineObserver {
 public:
  RealtimePinger(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client);
  bool OnMaxCCuReached(RealtimeMaxCCUReached& event) override;

 private:
  void PingsGained();
};

}  // namespace QV::Networking
