/*
 * Turns perk levels into components of the simulation. DoAbility creates one dome entity and fills
 * it from the hero as he stands at that moment; perks for the dome become further components on
 * the same entity, and its life is bounded by a frame number. The other hooks leave the dome alone
 * and act on the character: at spawn, when he takes a gadget and when he hits. Their state lives
 * in components, since the config's methods are const and it holds just tuning values.
 */
#pragma once
// Murphy puts up a dome that stops what enemies shoot.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"

ENUM(MurphyPerks, uint8_t, KevlarShield, ExtendedShield, MovingShield, DangerousShield, KnockBackBullets, AimedDamage,
     CollectSpeedUp)

class MurphyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::ShieldSphere;

  std::vector<uint8_t> knockBackChance;  // perk KnockBackBullets: percent, by its level
  std::vector<Fixed> aimedDamageBoost;   // perk AimedDamage: percent for each hit, by its level
  std::vector<uint16_t> aimedDamageMax;  // perk AimedDamage: percent
  std::vector<uint8_t> speedUpPercent;   // perk CollectSpeedUp, by its level
  FIELDS(knockBackChance, aimedDamageBoost, aimedDamageMax, speedUpPercent)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return GetValueOrDefault(perks, MurphyPerks::ExtendedShield, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    const HeroPerks& perks = hero.perks();
    EntityRef dome = f.create();
    f.add<PooledAsset>(dome, {PooledItem::AbilityShield});
    // The percentages are floored to fit uint8_t, so 12.5 becomes 12. hPos is the middle of the
    // hero's body, so half his height leads from there to his feet: a height of 2 gives toGround
    // 1.
    f.add<ShieldSphere>(dome, {.enemyBoostPercent = uint8_t(GetPerkBoost(perks, MurphyPerks::DangerousShield).floor()),
                               .friendlyBoostPercent = uint8_t(hero.entry().passiveAbilityBoost.floor()),
                               .owner = hero.owner,
                               .hPos = hero.vertical.Middle(),
                               .toGround = hero.vertical.Height / 2,
                               .position = hero.transform.Position});
    // The perk's value is a factor on the run speed, not a speed: 0.5 with a runSpeedFactor of 6
    // lets the dome follow at 3. Without the perk the dome gets no FollowTarget and isn't told to
    // follow him.
    if (Fixed speed = GetPerkBoost(perks, MurphyPerks::MovingShield); speed > 0)
      f.add<FollowTarget>(dome, {.toFollow = hero.character, .speed = speed * RunSpeed(f, hero)});
    // The first tick of armour comes a tenth of a second after the cast: at 30 frames per second,
    // 3 frames later.
    if (Fixed kevlar = GetPerkBoost(perks, MurphyPerks::KevlarShield); kevlar > 0)
      f.add<AddKevlarArea>(dome, {.power = hero.boostHealTick(kevlar), .healOnFrame = f.Number + f.updateRate() / 10});
    f.add<LimitedLiveObject>(dome, {.dieFrame = f.In(hero.manager.playerAbilityRemainingDuration)});
    return {EntityTypes::ShieldSphere, dome};
  }

  bool BotCanAbility(Frame& f, const BotView& bot) const override {
    auto* shooter = f.get<Shooter>(bot.character);
    // A bot without a Shooter component passes as if it were shooting, so the pointer is tested
    // before it is used.
    return bot.isAliveNear && (!shooter || shooter->shooting());
  }

  void onSpawn(Frame& f, EntityRef character, const RuntimePlayer& player, int, int) const override {
    if (int level = player.perks.HavePerk(MurphyPerks::KnockBackBullets))
      f.add<KnocBackEnemies>(character, {.chance = forLevel(knockBackChance, level),
                                         .distance = GetPerkBoostForLevel(MurphyPerks::KnockBackBullets, level)});
  }
  int8_t onGadgetTaken(Frame& f, const Hero& hero, int8_t quality) const override {
    if (int level = hero.perks().HavePerk(MurphyPerks::CollectSpeedUp))
      SpeedUp::AddSpeedup(f, hero.character, forLevel(speedUpPercent, level),
                          f.frames(GetPerkBoostForLevel(MurphyPerks::CollectSpeedUp, level)),
                          SpeedUpSource::CollectedGadget);
    return quality;
  }

  void onHit(Strike& s, const Bullet&) const override {
    int level = s.attacker->perks.HavePerk(MurphyPerks::AimedDamage);
    if (level < 1) return;
    auto& boost = s.f.add<ShootingDamageBoost>(s.source.acting);
    // Both values are per mille, ten times the percent in the tables. The step is floored to a
    // whole percent first: 5.5 percent gives 50, not 55.
    int step = forLevel(aimedDamageBoost, level).floor() * 10, cap = forLevel(aimedDamageMax, level) * 10;
    bool isOver = s.f.Number >= boost.resetFrame;
    // With a step of 50 and a cap of 200, hits in a row give 50, 100, 150, 200 and then stay at
    // 200. A hit in resetFrame or later starts again at 50. The minimum is taken in int, before
    // the value is narrowed to uint16_t.
    boost.promileBoost = uint16_t(std::min(isOver ? step : boost.promileBoost + step, cap));
    // Each hit moves the deadline on, so the boost lasts as long as the pause between hits is
    // short enough. This must follow the isOver test, which needs the old deadline.
    boost.resetFrame = s.f.In(GetPerkBoostForLevel(MurphyPerks::AimedDamage, level));
  }

 private:
  static Fixed RunSpeed(const Frame& f, const Hero& hero) {
    // A character without a Weapon gets the speed of weapon 0 instead of a null access.
    auto* weapon = f.get<Weapon>(hero.character);
    return assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon ? weapon->weaponIndex : 0).runSpeedFactor;
  }
};
