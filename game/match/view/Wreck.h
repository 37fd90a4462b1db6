#pragma once
// What is left of something that burst. It breaks into slices like a cake: they fly, lie there for some seconds and
// sink.

#include "engine/figures/Figure.h"
#include "framework/basics/ObjectPools.h"

namespace QV::Game {

class GamePool;

class Wreck : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  // Shows broken pieces of `thing` at its place. The caller must hide `thing` itself.
  static void Leave(GamePool& pool, const engine::Model& thing);

  void onFrame() override;
  FIELDS(m_Pieces)

 private:
  void burst(const engine::Model& thing);
  engine::Ref<engine::Figure> m_Pieces;
  float m_LiveTime = 0;  // seconds that the pieces still lie there
};

}  // namespace QV::Game
