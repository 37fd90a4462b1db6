#pragma once
// Maverick sets up a station that all enemies around must shoot at. It may take them with it.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Summons.h"

ENUM(MaverickPerks, uint8_t, DurableTaunt, TauntStabilizer, TauntAmplifier, RicochetProtocol, SlowingNexus,
     ElectroSprint, BoomTaunt)

class MaverickConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::TauntStation;

  Fixed tauntActiveRadius;
  uint16_t tauntBaseHp = 0;
  std::vector<Fixed> electroSprintDurationByPerkLevel;  // seconds
  std::vector<Fixed> ricochetReflectDamageByPerkLevel;  // percent
  std::vector<Fixed> boomTauntRangeByPerkLevel;
  FIELDS(tauntActiveRadius, tauntBaseHp, electroSprintDurationByPerkLevel, ricochetReflectDamageByPerkLevel,
         boomTauntRangeByPerkLevel)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return GetValueOrDefault(perks, MaverickPerks::TauntStabilizer, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    return AbilityController::SpawnTauntStationPole(f, hero, *this);
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    for (auto [station, pole, live] : f.each<TauntStationPole, LiveData>()) {
      if (live.myOwner != hero.owner || live.hp == 0) continue;
      live.hp = 0;
      live.DestroyTimer = f.Number + 5;
      Summons::tellEnd(f, station, EntityTypes::TauntStationPole, hero.transform.Position, hero.vertical.Position);
      return;
    }
  }

  // Called when a station disappears.
  void TauntStationDealExplodeDamage(Frame& f, EntityRef station, const HeroPerks& perks) const {
    int level = perks.HavePerk(MaverickPerks::BoomTaunt);
    int damage = GetPerkBoostForLevel(MaverickPerks::BoomTaunt, level).floor();
    Fixed radius = forLevel(boomTauntRangeByPerkLevel, level);
    auto* live = f.get<LiveData>(station);
    auto* transform = f.get<Transform2D>(station);
    auto* vertical = f.get<TransformVertical>(station);
    if (damage <= 0 || radius <= 0 || !live || !transform || !vertical) return;
    DamageDealer::Explode(f, {.position = transform->Position,
                              .h = vertical->Position,
                              .radius = radius,
                              .damage = uint16_t(damage),
                              .source = live->myOwner,
                              .sourceEntity = station,
                              .ownerEntity = station});
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override {
    bool isHurt = 2 * bot.live.hp <= bot.live.maxHP;
    return (isHurt && bot.isTargetableNear) || bot.isReallyNear || bot.hasManyEnemies();
  }
};
