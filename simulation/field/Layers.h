#pragma once
// The layers of the physics, and the sets of them that queries ask for.

#include <array>
#include <cstdint>

namespace Layers {
enum Layer : uint8_t {
  DEFAULT = 0,  // stops walkers, sight, bullets
  GRENADE = 9,
  CHARACTER = 10,  // and a car with a driver
  NPC = 11,
  FLYING_ITEM = 12,
  SMALL_NPC = 13,  // drones and spiderlings
  DEVICE = 14,     // turrets, poles, treasures
  OBSTACLE = 15,   // barrels, crates, empty cars
  LOW_WALL = 17,   // stops walkers and blasts, not bullets or sight
  WALL = 18,       // stops walkers, blasts, bullets and sight
  SHIELD = 19,
  ITEM = 20,
  TRAP = 21,  // and jump pads
  DAMAGE_AREA = 22,
  RIDER = 29,
};
}  // namespace Layers

namespace EngineLayers {
template <class... Ls> constexpr uint32_t of(Ls... layers) { return (0u | ... | (1u << layers)); }

inline constexpr uint32_t PlayerMask = of(Layers::CHARACTER);
inline constexpr uint32_t EnemyMask = of(Layers::NPC);
inline constexpr uint32_t BonusMask = of(Layers::FLYING_ITEM);
inline constexpr uint32_t MapMask = of(Layers::LOW_WALL, Layers::WALL);
inline constexpr uint32_t PlayerAndEnemyMask = PlayerMask | EnemyMask;
inline constexpr uint32_t ShootableMask = PlayerAndEnemyMask | of(Layers::SMALL_NPC, Layers::DEVICE);
inline constexpr uint32_t DestroyableMask = ShootableMask | of(Layers::OBSTACLE);
inline constexpr uint32_t CheckBonusMask = MapMask | BonusMask | of(Layers::DEFAULT, Layers::ITEM);
inline constexpr uint32_t ShieldMask = of(Layers::SHIELD);
inline constexpr uint32_t LineOfSightCheckMask = of(Layers::DEFAULT, Layers::WALL);
inline constexpr uint32_t BulletCheckMask = DestroyableMask | LineOfSightCheckMask;

// Who collides with whom. Traps and damage areas notice everything that lives.
constexpr std::array<uint32_t, 32> collisions() {
  constexpr uint32_t solid = DestroyableMask | of(Layers::DEFAULT) | MapMask;
  std::array<uint32_t, 32> matrix{};
  auto join = [&matrix](int layer, uint32_t others) {
    matrix[size_t(layer)] |= others;
    for (int other = 0; other < 32; other++)
      if (others >> other & 1) matrix[size_t(other)] |= 1u << layer;
  };
  for (int layer = 0; layer < 32; layer++)
    if (DestroyableMask >> layer & 1) join(layer, solid);
  join(Layers::GRENADE, solid);
  join(Layers::FLYING_ITEM, of(Layers::DEFAULT) | MapMask);
  join(Layers::TRAP, DestroyableMask);
  join(Layers::DAMAGE_AREA, DestroyableMask);
  return matrix;
}
}  // namespace EngineLayers
