#pragma once
#include "game/match/networking/OnlineObserver.h"

namespace QV::Networking {

// An observer that measures how far away the relay's regions are, and stops when it is done.
class RealtimePinger : public OnlineObserver {
 public:
  RealtimePinger(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client);
  bool OnMaxCCuReached(RealtimeMaxCCUReached& event) override;

 private:
  void PingsGained();
};

}  // namespace QV::Networking
