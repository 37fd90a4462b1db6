#pragma once
// What is left of something that burst. It breaks into slices like a cake: they fly, lie there for some seconds and
// sink.

#include "engine/figures/Figure.h"
#include "framework/basics/ObjectPools.h"

namespace QV::Game {

class GamePool;

class Wreck : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  static void Leave(GamePool& pool, const engine::Model& thing);  // pieces of it, where it stands; the caller hides it

  void onFrame() override;
  FIELDS(m_Pieces)

 private:
  void burst(const engine::Model& thing);
  engine::Ref<engine::Figure> m_Pieces;
  float m_LiveTime = 0;  // seconds that the pieces still lie there
};

}  // namespace QV::Game
