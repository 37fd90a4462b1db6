/*
 * Lays electric traps and mines at the hero's position. Each use works out its damage from config,
 * boosts and quality, lets atHisFeet fill in a NewTrap, and changes that before TrapHelper creates
 * the entity from the shape of a game object. An electric trap may bring further parts, which are
 * tied to the main one.
 */
#include "simulation/combat/gadgets/Traps.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/TrapHelper.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"

// Caps the damage before the cast: 70000 becomes 65535, where a bare cast to uint16_t would wrap
// to 4464. The general damage boost is applied after the cap.
static NewTrap atHisFeet(Frame& f, const Hero& hero, GadgetType kind, int8_t quality, int damage, DamageType type) {
  return {.owner = hero.owner,
          .position = hero.transform.Position,
          .rotation = hero.transform.Rotation,
          .h = hero.vertical.Position,
          .gadgetType = kind,
          .quality = quality,
          .damage = f.ApplyDamageBoost(uint16_t(std::min(damage, 0xffff)), type, EntityTypes::Trap, hero.player,
                                       hero.owner, DamageSourceType::Gadget)};
}

InterestItem ElectricTrapConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/electrytrap-physic");
  int damage = withQuality(f.Config().electryTrapDamage * (100 + hero.entry().trapsDamageBoost()) / 100, quality);
  // The team's boost is a factor, not a percentage, and applies after quality. Without team boosts
  // the damage stays as it is.
  if (const TeamBoosts* team = f.GetTeamBoosts(hero.owner)) damage = (team->electricTrapDamageBoost * damage).floor();
  const int more = assetOf<HeroConfigs>(f).GetHeroConfig(hero.player).tune(gadgetType, hero.perks()).more;

  const Vec2 center = hero.transform.Position;
  NewTrap trap = atHisFeet(f, hero, gadgetType, quality, damage, DamageType::Electryc);
  trap.startDelayms = f.Config().electryTrapStartTime;
  // With extra parts the main trap moves 2 units along Up(), which leaves the centre free: more =
  // 3 puts one trap on each of the four sides.
  if (more > 0) trap.position = center + hero.transform.Up() * 2;
  EntityRef main = TrapHelper::CreateTrap(f, definition.shape, definition.height, trap);
  // Holds the places of the extra parts, in the order they are filled. It has three entries, so
  // more must not exceed 3.
  Vec2 offsets[] = {-hero.transform.Right() * 2, hero.transform.Right() * 2, -hero.transform.Up() * 2};
  for (int i = 0; i < more; i++) {
    trap.position = center + offsets[i];
    // Turns each extra part away from the centre; the main trap keeps the hero's rotation.
    trap.rotation = signedAngle(Vec2::up(), offsets[i]);
    EntityRef part = TrapHelper::CreateAdditionalTrap(f, definition.shape, definition.height, trap, main);
    f.need<Trap>(main).childTraps[size_t(i)] = part;
  }
  GadgetHelpers::slowWhoIsHurt(f, hero, main);
  return {};
}

InterestItem MineConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/mine-physic");
  BoosterValues superior =
      assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::MineSuperior, hero.player);  // percent more damage and size
  int damage = f.Config().mineDamage * (100 + hero.entry().mineDamageBoost()) / 100;
  // superior[0] is added on top of the entry's boost: 200 with a boost of 10 is 220, and a
  // superior of 50 makes it 330 before quality.
  damage = withQuality((damage * (100 + superior[0]) / 100).floor(), quality);
  // A copy, so that a bigger mine doesn't change the definition that others use. Only the extents
  // grow; the height stays.
  Shape2D shape = definition.shape;
  shape.extents *= (100 + superior[1]) / 100;
  NewTrap trap = atHisFeet(f, hero, gadgetType, quality, damage, DamageType::Explosion);
  trap.startDelayms = f.Config().mineStartTime;
  EntityRef mine = TrapHelper::CreateTrap(f, shape, definition.height, trap);
  GadgetHelpers::slowWhoIsHurt(f, hero, mine);
  assetOf<HeroConfigs>(f).GetHeroConfig(hero.player).onGadget(f, hero, gadgetType, mine);
  return {};
}
