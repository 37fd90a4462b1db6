/*
 * Treats rage as progress of the ability's cooldown: hits that he lands, and with a perk hits that
 * he takes, shorten it through chargeBy, while loseRage works against that. During the charge a
 * speed factor grows with the time passed, and the same factor decides how hard the kick is.
 * Running into somebody starts the kick, which looks for enemies ahead, throws up the players
 * among them and damages them all. The healing perk reads the same cooldown, and the team's speed
 * perk is checked at intervals from the ability's update.
 */
#pragma once
// Leon fights himself into a rage, then charges and kicks whoever stands in his way.

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/RuntimeConfig.h"

ENUM(LeonPerks, uint8_t, CrushingImpact, AdrenalineRush, AerialLockdown, BattleHardened, BlitzFormation, SelfDefence)

class LeonConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Charge;

  Fixed ragePerHit;                                          // seconds that each hit takes off his ability's cooldown
  Fixed rageDecreaseSpeed;                                   // seconds added to the cooldown per second without a fight
  Fixed maxSpeed;                                            // factor of his usual speed
  Fixed accleration;                                         // how much the factor grows in a second
  uint16_t hitDamage = 0;                                    // at full speed
  Fixed minHitDamageFrac;                                    // part of hitDamage that a kick has when the charge begins
  std::vector<uint8_t> adrenalineRushEfficiencyByPerkLevel;  // percent of the usual healing
  std::vector<Fixed> blitzFormationMetersByPerkLevel;
  std::vector<uint8_t> blitzFormationMaxBonusMovementSpeedByPerkLevel;  // percent
  // Perk SelfDefence: seconds that a hit on Leon takes off his ability's cooldown. Only some hits do so, at random.
  std::vector<uint16_t> selfDefenceRageByPerkLevel;
  FIELDS(ragePerHit, rageDecreaseSpeed, maxSpeed, accleration, hitDamage, minHitDamageFrac,
         adrenalineRushEfficiencyByPerkLevel, blitzFormationMetersByPerkLevel,
         blitzFormationMaxBonusMovementSpeedByPerkLevel, selfDefenceRageByPerkLevel)

  Fixed GetCurrentSpeed(const PlayerAbilityManager& manager) const {  // a factor of his usual speed
    // The time since the charge began. With an acceleration of 0.5 and a maxSpeed of 2, the factor
    // is 1.5 after one second and stays at 2 from the second one on.
    Fixed charged = manager.playerAbilityDuration - manager.playerAbilityRemainingDuration;
    return fixed::clamp(1 + accleration * charged, 1, maxSpeed);
  }
  Fixed abilitySpeedFactor(const Hero& hero) const override { return GetCurrentSpeed(hero.manager); }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    // The protection belongs to the charge: StopAbility removes the component again. Without the
    // perk none is added.
    if (Fixed passes = GetPerkBoost(hero.perks(), LeonPerks::BattleHardened); passes > 0)
      f.add<DamageReduction>(hero.character, {.percent = uint8_t(passes.floor()),
                                              .type = SourceTypeFlag::playerWeapon | SourceTypeFlag::nonPlayerWeapon});
    return HeroConfigBase::DoAbility(f, hero);
  }

  void UpdatePlayerAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::UpdatePlayerAbility(f, hero);
    // Runs in each update of the ability code, so the loss is given as a speed per second and not
    // as an amount per call.
    loseRage(f, hero, rageDecreaseSpeed);
    if (f.Number % 60 == 0 && f.has<PlayerCharacter>(hero.character)) CheckBlitzFormationPerk(f, hero);
  }

  void StopAbility(Frame& f, Hero& hero) const override { f.remove<DamageReduction>(hero.character); }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }
  bool CanHeroBossAbility(Frame& f, EntityRef boss) const override { return isBossTargetWithin(f, boss, 9); }

  // Leon's charge ends when he runs into somebody. He kicks all enemies who stand there.
  void onRunInto(Frame& f, Hero& hero) const override { LeonKick(f, hero); }
  // Searches a circle whose centre lies ahead of him, within the band of heights that his body
  // takes up, so that people on another floor aren't kicked.
  void LeonKick(Frame& f, Hero& hero) const {
    Vec2 ahead = hero.transform.Position + hero.transform.Up();
    // Ends up as the middle height of the last kicked enemy that has a TransformVertical. Both
    // particle events below share it.
    Fixed h;
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(1.5_fp), ahead, 0, EngineLayers::PlayerAndEnemyMask,
                                                HIT_MOVING, Band::of(hero.vertical))) {
      // The circle can also touch Leon himself, his team mates and things that aren't fighters.
      if (hit.entity == hero.character || !isEnemyFighter(f, hero.owner, hit.entity)) continue;
      if (auto* vertical = f.get<TransformVertical>(hit.entity)) h = vertical->Middle();
      // Players are thrown up before they take the damage. Zombies and NPCs have no
      // PlayerCharacter, so they are just damaged.
      if (auto* victim = f.get<PlayerCharacter>(hit.entity)) throwUp(f, hero, hit.entity, *victim);
      kick(f, hero, hit.entity);
    }
    f.raise(sparks(hero, ParticleType::electricTrap, ahead, h));
    f.raise(sparks(hero, ParticleType::electricExplosion, hero.transform.Position, h));
  }

  // Perk SelfDefence: when Leon is hurt, his ability may be ready sooner.
  void onWounded(Strike& s, PlayerAbilityManager& manager) const override {
    // The draw comes from the victim's own generator and not from the frame's.
    auto* random = s.f.get<RandomGenerator>(s.hit.target);
    const HeroPerks& perks = s.victim->perks;
    // The order of the tests matters: a number is drawn, and the generator moves on, only if Leon
    // has this ability and a generator. A boost of 0 never passes, since no draw lies below it.
    if (!manager.HasAbility(ABILITY) || !random ||
        random->RNG.nextInt(0, 101) >= GetPerkBoost(perks, LeonPerks::SelfDefence).floor())
      return;
    manager.chargeBy(forLevel(selfDefenceRageByPerkLevel, perks.HavePerk(LeonPerks::SelfDefence)));
  }

  // Perk BlitzFormation: Leon and team mates near him run faster, the more there are. Checked once a second.
  void CheckBlitzFormationPerk(Frame& f, const Hero& hero) const {
    int level = hero.perks().HavePerk(LeonPerks::BlitzFormation);
    if (level == 0) return;
    Fixed reach = forLevel(blitzFormationMetersByPerkLevel, level);
    // Leon is the first entry and is skipped in the loop, so he gets the speed too but isn't
    // counted as his own friend.
    std::vector<EntityRef> runners{hero.character};
    for (auto [entity, character, transform, live] : f.each<PlayerCharacter, Transform2D, LiveData>())
      if (entity != hero.character && live.hp > 0 && CompareHelpers::IsInSameTeam(f, hero.owner, live.myOwner) &&
          distance(transform.Position, hero.transform.Position) < reach)
        runners.push_back(entity);
    int friends = int(runners.size()) - 1, each = GetPerkBoostForLevel(LeonPerks::BlitzFormation, level).floor();
    // Three friends at 10 percent each would give 30, but a limit of 25 for the level cuts that to
    // 25. The clamp also comes before the narrowing to uint8_t, which would wrap a large product.
    auto percent =
        uint8_t(std::clamp<int>(friends * each, 0, forLevel(blitzFormationMaxBonusMovementSpeedByPerkLevel, level)));
    // Without a friend in reach the product is 0, and Leon himself gets nothing either.
    if (percent == 0) return;
    // The speedup lasts one frame longer than a second. At 60 updates per second the next check
    // therefore renews it before it runs out.
    for (EntityRef runner : runners)
      SpeedUp::AddSpeedup(f, runner, percent, f.updateRate() + 1, SpeedUpSource::LeonPerk);
  }

  // With enough rage he heals in the midst of a fight.
  int healsInFight(const RuntimePlayer& player, const PlayerAbilityManager& manager) const override {
    return CheckAdrenalineRushPerk(player, manager);
  }
  int CheckAdrenalineRushPerk(const RuntimePlayer& player, const PlayerAbilityManager& manager) const {
    int level = player.perks.HavePerk(LeonPerks::AdrenalineRush);
    // The perk's boost is a threshold in percent of the full cooldown, and the healing itself
    // comes from the list by level.
    int threshold = GetPerkBoostForLevel(LeonPerks::AdrenalineRush, level).floor();
    // The part of the cooldown already done. With a cooldown of 20 seconds and a threshold of 60,
    // he heals once more than 12 seconds are done, so while the timer is below 8.
    Fixed rage = abilityCooldown - manager.playerAbilityTimer;
    return level > 0 && abilityCooldown * threshold / 100 < rage ? forLevel(adrenalineRushEfficiencyByPerkLevel, level)
                                                                 : 0;
  }

  void onHit(Strike& s, const Bullet&) const override {
    // The rage goes to the entity that acted in the hit. If that has no ability manager, the hit
    // charges nothing.
    if (auto* manager = s.f.get<PlayerAbilityManager>(s.source.acting)) manager->chargeBy(ragePerHit);
  }

 private:
  static bool isEnemyFighter(const Frame& f, PlayerRef leon, EntityRef entity) {
    // The owner in LiveData decides the team, so an entity without it can't be judged and doesn't
    // count as an enemy.
    auto* live = f.get<LiveData>(entity);
    bool fights = f.has<PlayerCharacter>(entity) || f.has<SimpleNPC>(entity) || f.has<Zombie>(entity);
    return live && fights && !CompareHelpers::IsInSameTeam(f, leon, live->myOwner) &&
           CompareHelpers::CanAimTarget(f, leon, live->myOwner);
  }

  void throwUp(Frame& f, const Hero& hero, EntityRef entity, PlayerCharacter& victim) const {
    auto* transform = f.get<Transform2D>(entity);
    // The jump follows the victim's own rotation, not the direction of Leon's charge.
    victim.jumpAngle = transform ? transform->Rotation : Fixed();
    victim.jumpTimer = 0.25_fp;
    // Negative means upwards: a jumpFallSpeed of 8 gives -6, three quarters of the speed of a full
    // jump.
    if (auto* fall = f.get<FallData>(entity)) fall->fallSpeed = f.Config().jumpFallSpeed * -0.75_fp;
    // The number is drawn for each thrown player even without the perk, so Leon's generator moves
    // on in either case.
    if (hero.rng.nextInt(0, 101) < GetPerkBoost(hero.perks(), LeonPerks::AerialLockdown).floor())
      FallingHelper::AddLandEffect(f, entity, FallEndEffects::ReloadOnLand);
  }

  void kick(Frame& f, const Hero& hero, EntityRef target) const {
    // The kick grows with the charge. With a minHitDamageFrac of 0.4 and a maxSpeed of 2, a factor
    // of 1.5 gives 0.4 + 0.6 * 0.75 = 0.85 of the damage, and a factor of 2 gives all of it.
    Fixed speedPart = fixed::lerp(minHitDamageFrac, 1, GetCurrentSpeed(hero.manager) / maxSpeed);
    // A target without a transform is hit at Leon's own position.
    auto* transform = f.get<Transform2D>(target);
    DamageDealer::DealDamage(
        f,
        {.damage = hero.boostDamage(speedPart * GetValueOrDefault(hero.perks(), LeonPerks::CrushingImpact, hitDamage)),
         .position = transform ? transform->Position : hero.transform.Position,
         .h = 1,
         .target = target,
         .source = hero.owner,
         .sourceEntity = hero.character,
         .type = DamageType::Meelee,
         .forceSource = sourceCode::of(ABILITY),
         .sound = DamageSound::Bash});
  }

  static EventImpactParticle sparks(const Hero& hero, ParticleType particle, Vec2 position, Fixed h) {
    return {.originPlayer = hero.owner,
            .originEntity = hero.character,
            .particle = particle,
            .pos = position,
            .h = h,
            .rot = hero.transform.Rotation,
            .area = {},
            .particleVariant = 0};
  }
};
