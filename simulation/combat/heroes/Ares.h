/*
 * Rage is kept as progress on the cooldown of the ability: onHit and onHurt charge the
 * PlayerAbilityManager, and UpdatePlayerAbility takes some of that charge away again. DoAbility
 * only starts the swing; the blow itself lands in StopAbility, half a second later. StopAbility
 * works out one rotated box and hands it to smash, which deals damage and slows, and to burn,
 * which leaves fire on the ground. It then raises an event for the impact effect with the same
 * box.
 */
#pragma once
// Ares fights himself into a rage and smashes the ground with his hammer.

#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"

ENUM(AresPerks, uint8_t, DamageIncrease, AreaExpand, SlowingHammer, RageRemain, RageByHurt, BurningGround)

class AresConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::HammerTime;

  Fixed ragePerHit;  // each unit of rage takes a second off the cooldown of his ability
  uint16_t damage = 0;
  Fixed areaWidth;                      // half the width of the area that the hammer hits
  Fixed areaHeight;                     // half the length of that area
  Fixed rageDecrease;                   // per second without a fight
  Fixed slowDuration;                   // perk SlowingHammer: seconds
  // Read only at perk level 1 or higher, because burn returns first at level 0.
  std::vector<uint16_t> burningDamage;  // perk BurningGround, by its level
  FIELDS(ragePerHit, damage, areaWidth, areaHeight, rageDecrease, slowDuration, burningDamage)

  uint16_t GetDamage(const Hero& hero) const {
    // The perk's value takes the place of the base damage and isn't added to it: with 500 in the
    // config and 650 from the perk, 650 goes into boostDamage.
    return hero.boostDamage(GetValueOrDefault(hero.perks(), AresPerks::DamageIncrease, damage));
  }
  // The perk stretches only the length, never the width. With areaHeight 2 and a boost of 1.5,
  // half the length is 3, so the hammer reaches 6 units ahead of Ares.
  Vec2 GetSmashRect(const HeroPerks& perks) const {  // half extents
    return {areaWidth, areaHeight * GetPerkBoostOr1(perks, AresPerks::AreaExpand)};
  }
  Fixed GetAbilityDuration(const HeroPerks&) const override { return 0.5_fp; }  // until the hammer comes down

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    // The boost comes off the timer before the base class starts the ability, so the base class
    // already works with the lowered timer.
    hero.manager.playerAbilityTimer -= GetPerkBoost(hero.perks(), AresPerks::RageRemain);
    hero.PlaySound(f, CommonSounds::HammerTime);
    return HeroConfigBase::DoAbility(f, hero);
  }

  void UpdatePlayerAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::UpdatePlayerAbility(f, hero);
    loseRage(f, hero, rageDecrease);
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    // If Ares dies during the swing, there is no damage, no fire and no impact effect.
    if (!hero.alive()) return;
    Vec2 area = GetSmashRect(hero.perks());
    // The center lies half a length ahead of Ares, so the near edge of the box runs through his
    // position. With area.y = 3 the box covers 0 to 6 units in front of him and nothing behind.
    Vec2 center = hero.transform.Position + hero.transform.Up() * area.y;
    smash(f, hero, area, center);
    burn(f, hero, area, center);
    // The event takes full sizes, while the physics shapes take half extents, hence area * 2.
    f.raise(EventImpactParticle{.originPlayer = hero.owner,
                                .originEntity = hero.character,
                                .particle = ParticleType::hammerImpact,
                                .pos = hero.transform.Position,
                                .h = hero.vertical.Position,
                                .rot = hero.transform.Rotation,
                                .area = area * 2,
                                .particleVariant = 0});
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear; }

  // Charges by the share of health lost. The perk's boost says how many percent of maximum health
  // are worth one second: 300 damage out of 3000 with a boost of 5 gives 30000 / 15000 = 2
  // seconds. The perk check must stay ahead of the division, since the boost is part of the
  // divisor.
  void onHurt(Strike& s) const override {
    auto* manager = s.f.get<PlayerAbilityManager>(s.hit.target);
    if (!manager || !s.victim->perks.HavePerk(AresPerks::RageByHurt)) return;
    Fixed percentPerSecond = GetPerkBoost(s.victim->perks, AresPerks::RageByHurt);
    manager->chargeBy(Fixed(s.damage * 100) / (percentPerSecond * s.live.maxHP));
  }

  void onHit(Strike& s, const Bullet&) const override {
    if (auto* manager = s.f.get<PlayerAbilityManager>(s.source.acting)) manager->chargeBy(ragePerHit);
  }

 private:
  void smash(Frame& f, Hero& hero, Vec2 area, Vec2 center) const {
    // Rounded down, so a boost below 1 means no slowing. The value must fit into uint8_t, as it is
    // narrowed further down.
    int slow = GetPerkBoost(hero.perks(), AresPerks::SlowingHammer).floor();
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::box(area), center, hero.transform.Rotation,
                                                EngineLayers::DestroyableMask, HIT_MOVING, Band::of(hero.vertical))) {
      auto* live = f.get<LiveData>(hit.entity);
      auto* place = f.get<Transform2D>(hit.entity);
      // The overlap also returns things that can't be hurt or that belong to his own side, so each
      // hit is filtered here before any damage.
      if (!live || live->hp == 0 || !place || !CompareHelpers::CanAimTarget(f, hero.owner, live->myOwner)) continue;
      // The force points where Ares faces, the same for all targets, and not outwards from the
      // center of the blow.
      DamageDealer::DealDamage(f, {.damage = GetDamage(hero),
                                   .position = place->Position,
                                   .h = hero.vertical.Middle(),
                                   .force = hero.transform.Up(),
                                   .target = hit.entity,
                                   .source = hero.owner,
                                   .sourceEntity = hero.character,
                                   .type = DamageType::Meelee,
                                   .forceSource = sourceCode::of(ABILITY)});
      // Asked after the damage and for each target anew, because the damage dealt in this loop may
      // change whether Ares is alive.
      if (slow > 0 && hero.alive() && canWalk(f, hit.entity))
        SlowDown::AddSlowDown(f, hit.entity, uint8_t(slow), f.frames(slowDuration), hero.character);
    }
  }

  // Other destroyable things inside the box take the damage but aren't slowed.
  static bool canWalk(const Frame& f, EntityRef entity) {
    return f.has<PlayerCharacter>(entity) || f.has<PlayerClone>(entity) || f.has<SimpleNPC>(entity) ||
           f.has<Zombie>(entity);
  }

  void burn(Frame& f, const Hero& hero, Vec2 area, Vec2 center) const {
    int level = hero.perks().HavePerk(AresPerks::BurningGround);
    if (level == 0) return;
    constexpr Fixed POINT = 0.01_fp, FLAT = 0.1_fp;
    // The ground height is looked up at the center of the box, not under Ares, so the fire lies on
    // the ground that was hit. It is only 0.1 high.
    AreaCreator::SpawnElementArea(f, Shape2D::box(area),
                                  {.position = center,
                                   .rotation = hero.transform.Rotation,
                                   .minH = mapData(f).GetHeightForPosition(center, hero.vertical.Position, POINT),
                                   .height = FLAT,
                                   .owner = hero.owner,
                                   .damage = hero.boostDamageTick(forLevel(burningDamage, level)),
                                   .damageType = DamageType::Burning,
                                   .damageOriginCode = sourceCode::BURNING_HAMMER_GROUND,
                                   .framesDuration = f.frames(GetPerkBoostForLevel(AresPerks::BurningGround, level))});
  }
};
