/*
 * Configures a hero whose ability is a state with a start and an end, plus a dash that perks
 * alter. DoAbility switches the state on and adds a component for each matching perk; StopAbility
 * switches it off and takes those components away. The dash methods stand apart from that state:
 * they read the perks anew at each call, and some of them roll dice for the outcome.
 */
#pragma once
// Akira turns invisible. His perks leave a clone behind and make his next shot stronger.

#include "simulation/combat/AbilityController.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/MotionComponents.h"

ENUM(AkiraPerks, uint8_t, IncreaseDuration, Illusion, InvisibleResistence, BoostedShot, LongerDash, SlowingEnemies,
     DashNoCooldown, DashPickItems)

class AkiraConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Invisible;

  std::vector<uint16_t> cloneHp;  // of the clone that perk Illusion leaves behind, by its level
  Fixed slowDuration;             // perk SlowingEnemies: seconds
  Fixed slowRadius;
  FIELDS(cloneHp, slowDuration, slowRadius)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    // The perk's value replaces abilityDuration; it isn't added to it.
    return GetValueOrDefault(perks, AkiraPerks::IncreaseDuration, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    StartStateSwitchAbility(f, hero, DenyAimIndicators::Invisible);
    const HeroPerks& perks = hero.perks();
    // Level 0 means that he lacks the perk, so forLevel is asked only for a level he has.
    if (int level = perks.HavePerk(AkiraPerks::Illusion))
      AbilityController::leaveClone(f, hero, hero.boostHp(forLevel(cloneHp, level)),
                                    GetPerkBoostForLevel(AkiraPerks::Illusion, level), false);
    if (Fixed passes = GetPerkBoost(perks, AkiraPerks::InvisibleResistence); passes > 0)
      f.add<DamageReduction>(hero.character, {.percent = uint8_t(passes.floor()),
                                              .type = SourceTypeFlag::playerAbility | SourceTypeFlag::gadget});
    // remainingCount = 1 limits the boost to a single shot.
    if (Fixed percent = GetPerkBoost(perks, AkiraPerks::BoostedShot); percent > 0)
      f.add<ShotBoostDamage>(hero.character, {.percent = uint8_t(percent.floor()), .remainingCount = 1});
    return {};
  }

  // Must undo what DoAbility adds to the character: a component added there needs its removal
  // here. Both removals run whatever perks he has. The clone is left alone.
  void StopAbility(Frame& f, Hero& hero) const override {
    StopStateSwitchAbility(f, hero, DenyAimIndicators::Invisible);
    f.remove<DamageReduction>(hero.character);
    f.remove<ShotBoostDamage>(hero.character);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override {
    return bot.strength() < bot.carefulBelow() && bot.isReallyNear;
  }

  Fixed dashDuration(const HeroPerks& perks, Fixed seconds) const override {
    // The perk is a percentage: 20 turns a dash of 0.5 seconds into 0.6.
    return seconds + GetPerkBoost(perks, AkiraPerks::LongerDash) * seconds / 100;
  }
  bool mayDashAgain(const Hero& hero) const override {
    // The perk is a chance in percent: 30 passes with a roll of 29 but not of 30. A boost of 0
    // can't pass, though the roll still advances hero.rng.
    return GetPerkBoost(hero.perks(), AkiraPerks::DashNoCooldown) > hero.rng.nextInt(0, 100);
  }
  void onDashing(Frame& f, const Hero& hero) const override {  // he slows whom he passes
    int percent = GetPerkBoost(hero.perks(), AkiraPerks::SlowingEnemies).floor();
    // Leaves before the physics query when the perk gives less than one whole percent.
    if (percent <= 0) return;
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(slowRadius), hero.transform.Position, 0,
                                                EngineLayers::PlayerAndEnemyMask, HIT_ALL, Band::of(hero.vertical))) {
      const LiveData* live = f.get<LiveData>(hit.entity);
      // Skips hits without LiveData, the dead and whoever isn't a shootable enemy.
      if (live && live->hp && CompareHelpers::IsShootableEnemy(f, hero.owner, live->myOwner))
        SlowDown::AddSlowDown(f, hit.entity, uint8_t(percent), f.frames(slowDuration), hero.character);
    }
  }
  // Perk DashPickItems: while Akira dashes, he may take items at once.
  bool takesInstantly(Frame& f, EntityRef character, const HeroPerks& perks) const override {
    const PlayerCharacter* akira = f.get<PlayerCharacter>(character);
    RandomGenerator* own = f.get<RandomGenerator>(character);
    // The order matters: the generator is drawn from only while the dash lasts, so calls at other
    // times leave its sequence unchanged.
    return akira && own && f.Number < akira->dashEndFrame &&
           own->RNG.nextFixed(Fixed(0), Fixed(100)) < GetPerkBoost(perks, AkiraPerks::DashPickItems);
  }
};
