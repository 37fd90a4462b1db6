#pragma once
#include "framework/modules/Scene.h"

namespace QV {

struct ShowTrackingQuestion {};

// Some platforms ask the player by themselves whether the game may track him for its advertisements. The scene for such
// a platform has this component: it tells him beforehand why he is asked. The answer stays with the platform.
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
