#pragma once
// How boosts and abilities show on a hero: by a tint, glowing hands, and an effect that goes along with him.

#include "engine/figures/Figure.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/PooledParticle.h"

struct AimHelper;

namespace QV::Game {

class GamePool;

// The opacity of a hidden hero: a moment after his last shot he fades to `least`.
float alphaOfHidden(const Frame& frame, const ::AimHelper& aim, float least);

class HeroGlow {
 public:
  // Shows the hero, or a ghost of him while he is hidden, or the thing as which he is disguised. `isOwn`: the camera
  // follows him, so he is also seen through effects.
  void dress(engine::Figure& body, engine::Model& disguise, float alpha, bool isTransformed, bool isOwn = false);
  // `isSeen`: he is here, alive and not hidden.
  void show(const Moment& moment, EntityRef hero, engine::Figure& body, GamePool& pool, bool isFriend, bool isSeen);
  engine::Color tint{1, 1, 1, 0};  // of the hero's body, as `show` has set it
  void end();

 private:
  void shine(engine::Figure& body, GamePool& pool, const engine::Color* color);
  void follow(engine::Figure& body, GamePool& pool, std::string_view effect);
  std::array<engine::Ref<PooledParticle>, 2> m_Orbs;  // the glow in his hands
  engine::Ref<PooledParticle> m_CharacterParticles;
  std::string m_Effect;
  std::string_view m_Material = "Fighter";  // the material of his body
};

}  // namespace QV::Game
