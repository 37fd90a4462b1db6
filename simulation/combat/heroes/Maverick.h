/*
 * Spawns a taunt station with health, duration and radius taken from the config and the perks, and
 * ends it together with the ability. Stopping doesn't remove the station at once but marks it dead
 * and sets a time for its removal. The explosion hangs on the station being gone and not on the
 * ability's stop. While it stands, bullets that hit it may be answered with damage to the shooter.
 */
#pragma once
// Maverick sets up a station that all enemies around must shoot at. With a perk, it explodes at its end.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Summons.h"
#include "simulation/model/BulletComponents.h"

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
    const HeroPerks& perks = hero.perks();
    // The station gets the same duration as the ability. Its radius grows by percent: 10 with a
    // boost of 25 becomes 10 * 125 / 100 = 12.5.
    return AbilityController::SpawnTauntStationPole(
        f, hero, GetValueOrDefault(perks, MaverickPerks::DurableTaunt, tauntBaseHp), GetAbilityDuration(perks),
        tauntActiveRadius * (100 + GetPerkBoost(perks, MaverickPerks::TauntAmplifier)) / 100);
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    for (auto [station, pole, live] : f.each<TauntStationPole, LiveData>()) {
      // Stations of other players must stay, and one that is already dead keeps the DestroyTimer
      // it has.
      if (live.myOwner != hero.owner || live.hp == 0) continue;
      live.hp = 0;
      // The timer is a frame number, not a span: stopped in frame 200, the station is due for
      // removal at frame 205.
      live.DestroyTimer = f.Number + 5;
      Summons::tellEnd(f, station, EntityTypes::TauntStationPole, hero.transform.Position, hero.vertical.Position);
      // One call ends one living station at most.
      return;
    }
  }

  uint8_t tauntSlowsBy(const HeroPerks& perks) const override {
    return uint8_t(GetPerkBoost(perks, MaverickPerks::SlowingNexus).floor());
  }

  // Perk RicochetProtocol: the station may send damage back to whoever shot at it.
  void onShotAt(Frame& f, const Bullet& bullet, const Hit& hit, PlayerRef owner,
                const HeroPerks& perks) const override {
    // The hook can be called for other targets than a station. The shooter must still exist, as
    // the damage goes to him.
    if (!f.has<TauntStationPole>(hit.target) || !f.exists(bullet.source)) return;
    int chance = uint8_t(GetPerkBoost(perks, MaverickPerks::RicochetProtocol).floor());
    // With a chance of 30, draws from 1 to 30 pass. Without the perk nothing is drawn, so the
    // frame's shared generator stays as it was.
    if (chance == 0 || f.RNG().nextInt(1, 101) > chance) return;
    Fixed percent = forLevel(ricochetReflectDamageByPerkLevel, perks.HavePerk(MaverickPerks::RicochetProtocol));
    auto* shooter = f.get<Transform2D>(bullet.source);
    // The share is rounded down: 30 percent of a bullet with 25 damage is 7.5, so 7 is sent back.
    // The force is turned round to push the shooter away, and the damage counts for the station's
    // owner with the station as the acting entity.
    DamageDealer::DealDamage(f, {.damage = uint16_t((percent * bullet.damage / 100).floor()),
                                 .position = shooter ? shooter->Position : Vec2(),
                                 .h = bullet.h,
                                 .force = -hit.force,
                                 .target = bullet.source,
                                 .source = owner,
                                 .sourceEntity = hit.target,
                                 .type = DamageType::Bullet,
                                 .sound = hit.sound});
  }

  void onGone(Frame& f, EntityRef entity, const HeroPerks& perks) const override {
    // Other entities can come through this hook as well, and the pole component tells the station
    // from them.
    if (f.has<TauntStationPole>(entity)) TauntStationDealExplodeDamage(f, entity, perks);
  }
  void TauntStationDealExplodeDamage(Frame& f, EntityRef station, const HeroPerks& perks) const {
    int level = perks.HavePerk(MaverickPerks::BoomTaunt);
    // The boost is the damage, while the radius comes from a list by level.
    int damage = GetPerkBoostForLevel(MaverickPerks::BoomTaunt, level).floor();
    Fixed radius = forLevel(boomTauntRangeByPerkLevel, level);
    auto* live = f.get<LiveData>(station);
    auto* transform = f.get<Transform2D>(station);
    auto* vertical = f.get<TransformVertical>(station);
    // Everything is checked before the explosion, which reads the owner, place and height from the
    // three components. A damage or radius of 0 means no explosion.
    if (damage <= 0 || radius <= 0 || !live || !transform || !vertical) return;
    DamageDealer::Explode(f, {.position = transform->Position,
                              .h = vertical->Position,
                              .radius = radius,
                              .damage = uint16_t(damage),
                              .source = live->myOwner,
                              .sourceEntity = station,
                              .ownerEntity = station});
  }

  void onSafeTrap(Frame& f, EntityRef maverick, const HeroPerks& perks) const override {
    int percent = GetPerkBoost(perks, MaverickPerks::ElectroSprint).floor();
    // Percent and time come from different places: the boost says how much faster he gets, the
    // level for how long. The time is turned into frames below, so 1.5 seconds at 60 updates per
    // second are 90.
    Fixed seconds = forLevel(electroSprintDurationByPerkLevel, perks.HavePerk(MaverickPerks::ElectroSprint));
    if (percent > 0)
      SpeedUp::AddSpeedup(f, maverick, uint8_t(percent), (seconds * f.updateRate()).round(),
                          SpeedUpSource::MaverickPerk);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override {
    // Exactly half of the health counts as hurt already.
    bool isHurt = 2 * bot.live.hp <= bot.live.maxHP;
    // A healthy bot waits until an enemy is really near or there are many. A hurt one is content
    // with a target near.
    return (isHurt && bot.isTargetableNear) || bot.isReallyNear || bot.hasManyEnemies();
  }
};
