/*
 * DoAbility splits the grenades between a slow inner ring and a fast outer one. For each ring
 * throwRing spreads the directions evenly around the hero, gets every grenade from throwGrenade
 * and then sets its velocity. Damage, radius and smoke are settled in throwGrenade, so both rings
 * share them. The gadget perks work apart from this, through the factors that tune returns.
 */
#pragma once
// BigBob throws two rings of grenades that explode on whatever they touch.

#include "simulation/combat/GrenadeCreator.h"

ENUM(BigBobPerks, uint8_t, DamageImprove, SmokeGrenades, MoreGrenades, BiggerExplosions, GadgetGrenadeFaster,
     GadgetGrenadeBigger, GadgetMineBigger)

class BigBobConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::Grenades;

  int32_t grenadeCount = 0;
  uint16_t grenadeDamage = 0;
  Fixed explosionRadius;
  FIELDS(grenadeCount, grenadeDamage, explosionRadius)

  uint16_t GetGrenadeDamage(const Hero& hero) const {
    return hero.boostDamage(GetValueOrDefault(hero.perks(), BigBobPerks::DamageImprove, grenadeDamage));
  }
  int GetGrenadeCount(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, BigBobPerks::MoreGrenades, grenadeCount);
  }
  Fixed GetExplosionRadius(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, BigBobPerks::BiggerExplosions, explosionRadius);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    int count = GetGrenadeCount(hero.perks());
    throwRing(f, hero, INNER, count / 2);
    // The outer ring gets the odd grenade: 7 are split into 3 and 4. A count of 1 leaves the inner
    // ring empty.
    throwRing(f, hero, OUTER, count - count / 2);
    return {};
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear; }

  GadgetTuning tune(GadgetType type, const HeroPerks& perks) const override {
    // A mine gets only a larger reach; the delay factor is for grenades alone.
    if (type == GadgetType::Mine) return {.reach = GetPerkBoostOr1(perks, BigBobPerks::GadgetMineBigger)};
    if (type != GadgetType::Grenade) return {};
    return {.reach = GetPerkBoostOr1(perks, BigBobPerks::GadgetGrenadeBigger),
            .delay = GetPerkBoostOr1(perks, BigBobPerks::GadgetGrenadeFaster)};
  }

 private:
  // The values matter: throwRing adds them to the count to decide which ring is turned.
  enum Ring { INNER, OUTER };

  void throwRing(Frame& f, const Hero& hero, Ring ring, int count) const {
    // Also keeps the division below from dividing by zero.
    if (count <= 0) return;
    Fixed step = fixed::TWO_PI / count, angle = hero.transform.Rotation;
    // Turns an inner ring with an even count, or an outer one with an odd count, by half a step.
    // When both rings have the same count, just one of them turns, so the outer grenades fly
    // through the gaps of the inner ring: with 4 and 4, the inner ring starts at 45 degrees and
    // the outer at 0.
    if ((count + ring) % 2 == 0) angle += step / 2;
    for (int i = 0; i < count; i++, angle += step) {
      EntityRef grenade = throwGrenade(f, hero);
      // Replaces the velocity that the grenade was created with, while the upward speed below is
      // added to the existing one.
      f.need<Body2D>(grenade).velocity = rotate(Vec2::up() * (ring == INNER ? 6 : 11), angle);
      if (ring == OUTER) f.need<Grenade>(grenade).ySpeed += 2;
    }
  }

  EntityRef throwGrenade(Frame& f, const Hero& hero) const {
    EntityRef grenade = GrenadeCreator::CreateGrenade(
        f, {.owner = hero.owner,
            .source = hero.character,
            .position = hero.transform.Position,
            .h = hero.vertical.Position,
            .radius = hero.boostGrenadeArea(GetExplosionRadius(hero.perks())),
            .damage = hero.boostByTeam(f, GetGrenadeDamage(hero), DamageType::Explosion, EntityTypes::Grenade),
            .type = GrenadeType::MultiGrenadeAbility});
    if (Fixed smoke = GetPerkBoost(hero.perks(), BigBobPerks::SmokeGrenades); smoke > 0)
      f.add<PlaceHideCloud>(grenade, {.duration = smoke});
    return grenade;
  }
};
