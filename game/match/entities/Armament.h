#pragma once
// What a fighter has in his hands, and how he stands with it.

#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "game/match/view/GameResourceManager.h"

struct PlayerAbilityManager;
struct Shooter;

namespace QV::Game {

struct Stance {
  // Values of the animator's "weaponType" for poses that no WeaponType has. DUAL_RAIN: a gun in each hand, while the
  // ability MakeItRain fires them. DUAL_CALM: the same hero while that ability doesn't run. STEERS: a drone's remote
  // control in the hand.
  static constexpr float DUAL_RAIN = 254, STEERS = 252, MORTAR = 253, HAMMER = 255, DUAL_CALM = 100;

  std::string right, left, back;  // meshes
  float weaponType = 0;
  bool isShooting = false;
  // Speeds of the clips that raise a gun and shoot with it. They are chosen so that the gun kicks just when a bullet
  // leaves it.
  float firstShooRate = 1, shootRate = 1, specialRate = 1;  // specialRate: for guns that an ability brings

  // The stance of a fighter with this weapon. While an ability runs, it may put other things into his hands. Each
  // pointer may be null.
  static Stance of(const GameResourceManager& resources, const ::Weapon* weapon, const ::Shooter* shooter,
                   const ::PlayerAbilityManager* ability);
  // A hero's stance. What lets him shoot faster also lets him raise his gun faster.
  static Stance ofHero(const GameResourceManager& resources, const Moment& moment, EntityRef hero);
};

class Armament {
 public:
  void take(engine::Figure& figure, engine::Animator& animator, const Stance& stance);
  void drop(engine::Figure& figure) { hold(figure, {}); }

 private:
  void hold(engine::Figure& figure, const std::array<std::string, 3>& meshes);
  std::array<std::string, 3> m_Held;  // right, left, back
};

}  // namespace QV::Game
