#pragma once
// What boosts and abilities let shine on a hero: a tint, glowing hands, and whatever goes along with him.

#include "engine/figures/Figure.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/PooledParticle.h"

struct AimHelper;

namespace QV::Game {

class GamePool;

// How much one sees of whoever hides: he fades a moment after his last shot, to `least`.
float alphaOfHidden(const Frame& frame, const ::AimHelper& aim, float least);

class HeroGlow {
 public:
  // He is seen, or a ghost of him while he hides, or the thing as which he does. No effect covers one's own.
  void dress(engine::Figure& body, engine::Model& disguise, float alpha, bool isTransformed, bool isOwn = false);
  // `isSeen`: he is here, alive and not hidden.
  void show(const Moment& moment, EntityRef hero, engine::Figure& body, GamePool& pool, bool isFriend, bool isSeen);
  engine::Color tint{1, 1, 1, 0};  // that his body has by now
  void end();

 private:
  void shine(engine::Figure& body, GamePool& pool, const engine::Color* color);
  void follow(engine::Figure& body, GamePool& pool, std::string_view effect);
  std::array<engine::Ref<PooledParticle>, 2> m_Orbs;  // in his hands
  engine::Ref<PooledParticle> m_CharacterParticles;
  std::string m_Effect;
  std::string_view m_Material = "Fighter";  // of his body
};

}  // namespace QV::Game
