#pragma once
#include "framework/modules/Scene.h"

namespace QV {

struct ShowTrackingQuestion {};

// Some platforms ask by themselves whether the game may follow the player for its advertisements. There its scene has
// this: he reads first why. What he then answers is the platform's affair.
class ATTDisplayer : public Corvane::Core::GameManager {
 public:
  engine::Task<> ask() {
    m_Read = {};
    m_EventAggregator->Publish(ShowTrackingQuestion{});
    co_await m_Read.task();
  }
  void ATTDone() { m_Read.complete(); }

 private:
  engine::Completion<> m_Read;
};

}  // namespace QV
