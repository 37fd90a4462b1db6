/*
 * DoAbility loads the salvo, and UpdatePlayerAbility then lets at most one rocket go per update by
 * calling Launch. Launch picks a point with chooseAim, scatters it a little and numbers the
 * rocket. The public methods for hits and explosions apply the perks later, when a rocket has
 * landed. They look the player up again through the owner of the grenade and give up, or leave the
 * damage as it is, if there is none.
 */
#pragma once
// Breach fires a salvo of rockets at where most enemies stand.

#include "simulation/combat/AutoaimSystem.h"
#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/Healing.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"

ENUM(BreachPerks, uint8_t, HeavyPayload, FullSalvo, ScorchedEarth, BlastRadius, DoubleTap, MomentumArmor,
     KevlarKickstart)

class BreachConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::RocketBarrage;

  uint16_t rocketCount = 0;
  uint16_t rocketDamage = 0;
  Fixed explosionRadius;
  Fixed aimRadius;
  Fixed launchDelay;                // seconds from one rocket to the next
  Fixed rocketFlyTime;              // despite its name, the speed at which rockets rise
  Fixed passiveSpeedTime;           // seconds
  uint16_t passiveSpeedStacks = 0;  // only so many rockets make him faster
  std::vector<uint16_t> scorchedEarthDamageByPerkLevel;
  std::vector<Fixed> scorchedEarthRadiusByPerkLevel;
  std::vector<uint16_t> doubleTapDamageByPerkLevel;
  std::vector<Fixed> kevlarKickstartTimerByPerkLevel;  // seconds
  FIELDS(rocketCount, rocketDamage, explosionRadius, aimRadius, launchDelay, rocketFlyTime, passiveSpeedTime,
         passiveSpeedStacks, scorchedEarthDamageByPerkLevel, scorchedEarthRadiusByPerkLevel, doubleTapDamageByPerkLevel,
         kevlarKickstartTimerByPerkLevel)

  uint16_t GetRocketCount(const HeroPerks& perks) const {
    // DoAbility and Launch must both take the count from here, because Launch derives the rocket's
    // number from it.
    return GetValueOrDefault(perks, BreachPerks::FullSalvo, rocketCount);
  }

  // While the ability runs, its remaining duration counts rockets, not seconds. The first rocket leaves at once.
  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    hero.manager.playerAbilityDuration = hero.manager.playerAbilityRemainingDuration =
        int(GetRocketCount(hero.perks()));
    // One tick's worth of time, which the first update subtracts again. That leaves 0, and a
    // counter that isn't above 0 lets a rocket go.
    hero.manager.playerAbilityCustomCounter = f.DeltaTime();
    return HeroConfigBase::DoAbility(f, hero);
  }

  void UpdatePlayerAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::UpdatePlayerAbility(f, hero);
    PlayerAbilityManager& manager = hero.manager;
    if (manager.playerAbilityCustomCounter > 0) manager.playerAbilityCustomCounter -= f.DeltaTime();
    if (manager.playerAbilityRemainingDuration < 1 || manager.playerAbilityCustomCounter > 0) return;
    // Must come before Launch, which numbers rockets by what remains. With 6 rockets the first
    // gets 6 - 5 = 1 and the last 6 - 0 = 6.
    manager.playerAbilityRemainingDuration -= 1;
    // Added, not assigned, so that the time by which a rocket was late shortens the next wait: a
    // counter of -0.01 and a delay of 0.25 give 0.24. The salvo thus keeps its pace on average.
    manager.playerAbilityCustomCounter += launchDelay;
    Launch(f, hero);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.hasManyEnemies() || bot.isReallyNear; }

  // For some time after Breach has put on armour, only a part of the damage reaches him.
  void onKevlar(Frame& f, const Hero& hero) const override {
    int level = hero.perks().HavePerk(BreachPerks::KevlarKickstart);
    if (level == 0) return;
    auto& protection = f.add<DamageReduction>(hero.character);
    int passes = GetPerkBoostForLevel(BreachPerks::KevlarKickstart, level).floor();
    // The percentage is the part of the damage that gets through, so the smaller one protects
    // better. If 60 is there and the perk gives 40, 40 is kept; 30 would stay 30. The type and the
    // end frame are replaced in either case.
    protection = {.percent = uint8_t(std::min<int>(protection.percent, passes)),
                  .type = SourceTypeFlag::anyType,
                  .endFrame = f.In(forLevel(kevlarKickstartTimerByPerkLevel, level))};
  }

  // A second rocket that hits the same target within a moment hurts more.
  uint16_t DoubleTapPerkCheck(Frame& f, PlayerRef source, EntityRef target, uint16_t damage) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(source);
    int level = player ? player->perks.HavePerk(BreachPerks::DoubleTap) : 0;
    if (level == 0) return damage;
    // The mark sits on the target, and only its end frame is checked here, not whose rocket set
    // it.
    auto& mark = f.add<RocketBarrageMark>(target);
    // Must be read before the next line moves the end frame, or each hit would count as a second
    // one.
    bool isSecond = f.Number < mark.endFrame;
    // Every hit opens the window anew, so later rockets get the bonus too. With a window of 1
    // second and hits at 0, 0.8 and 1.6 seconds, the second and the third both hurt more.
    mark.endFrame = f.In(GetPerkBoostForLevel(BreachPerks::DoubleTap, level));
    // Capped because the sum is computed as int: 65000 + 1000 would wrap to 464 in uint16_t.
    return isSecond ? uint16_t(std::min(damage + forLevel(doubleTapDamageByPerkLevel, level), 0xffff)) : damage;
  }

  // Breach's hits make him faster and give him armour.
  void OnBreachRocketHitEnemy(Frame& f, const Grenade& grenade, const FlyingRocket* rocket) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(grenade.myOwner);
    if (!player) return;
    // Rocket numbers start at 1, so 3 stacks mean that rockets 1 to 3 speed him up. Without a
    // FlyingRocket there is no speedup, but the armour below is still given.
    if (rocket && rocket->rocketNumber <= passiveSpeedStacks && player->passiveAbilityBoost > 0)
      SpeedUp::AddSpeedup(f, grenade.sourceEntity, uint8_t(player->passiveAbilityBoost.floor()),
                          (passiveSpeedTime * f.updateRate()).round(), SpeedUpSource::BreachPerk);
    // Rounded down before the test, so a boost below 1 gives no armour.
    if (int kevlar = GetPerkBoost(player->perks, BreachPerks::MomentumArmor).floor(); kevlar > 0)
      AddKevlar(f, {.who = grenade.sourceEntity,
                    .amount = uint16_t(kevlar),
                    .source = HealType::None,
                    .origin = grenade.myOwner,
                    .spot = middleOf(f, grenade.sourceEntity)});
  }

  // Each rocket leaves a burning spot.
  void OnBreachRocketExplodedScorchedEarth(Frame& f, const Grenade& grenade, const Transform2D& transform,
                                           const TransformVertical& vertical,
                                           const PlayerAbilityManager& manager) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(grenade.myOwner);
    int level = player ? player->perks.HavePerk(BreachPerks::ScorchedEarth) : 0;
    if (level == 0) return;
    int32_t duration = f.frames(GetPerkBoostForLevel(BreachPerks::ScorchedEarth, level));
    // The entity and the path spawner added to it get the same duration, so the two end together.
    EntityRef spot =
        GrenadeCreator::DamageAreaEntitySpawner(f, transform.Position, vertical, grenade.myOwner, f.Number + duration);
    // The damage boost is in thousandths: a boost of 1200 and 50 damage for the level give 1200 *
    // 50 / 1000 = 60.
    auto& path = f.add<DamagePathSpawner>(
        spot, {.damageOriginCode = sourceCode::TRAIL,
               .damageType = DamageType::Burning,
               .damage = uint16_t(manager.damageBoost * forLevel(scorchedEarthDamageByPerkLevel, level) / 1000),
               .pathDuration = duration});
    // The first fire is due in the next frame, and the long interval holds back the following one,
    // so a short-lived spawner leaves a single spot and not a trail.
    path.modeData.time() = {
        .spawnEvery = 9999, .spawnFrame = f.Number + 1, .radius = forLevel(scorchedEarthRadiusByPerkLevel, level)};
  }

 private:
  struct Target {
    Vec2 position;
    bool isPlayer;
  };

  void Launch(Frame& f, Hero& hero) const {
    const HeroPerks& perks = hero.perks();
    // The perk's radius serves three ends: the size of the explosion, the distance at which
    // chooseAim counts enemies as a group, and the scatter. With 3 units and a boost of 1.5 the
    // radius is 4.5 and the scatter up to 1.5 on each axis.
    Fixed radius = explosionRadius * GetPerkBoostOr1(perks, BreachPerks::BlastRadius);
    Fixed spread = radius * Fixed::ratio(1, 3);
    Vec2 aim = chooseAim(f, hero, radius);
    aim += randomOffset(hero.rng, spread);  // a separate statement: chooseAim must draw its random numbers first
    int rocket = GetRocketCount(perks) - hero.manager.playerAbilityRemainingDuration.floor();
    GrenadeCreator::LaunchRocket(
        f,
        {.owner = hero.owner,
         .source = hero.character,
         .position = hero.transform.Position,
         .h = hero.vertical.Position,
         .radius = radius,
         .damage = hero.boostDamage(GetValueOrDefault(perks, BreachPerks::HeavyPayload, rocketDamage)),
         .type = GrenadeType::BreachRocket},
        uint8_t(rocket), aim);
    hero.manager.playerAbilitySpecialValue = signedAngle(aim - hero.transform.Position, Vec2::up());  // for the view
  }

  // Returns the point where most enemies stand together. If each stands alone, it is the place of the nearest one.
  // Players are preferred to all other enemies.
  Vec2 chooseAim(Frame& f, const Hero& hero, Fixed radius) const {
    // Weights for the score of a group. Three others make 1.2 and beat a lone player with 1, while
    // two others make only 0.8 and lose.
    constexpr Fixed PLAYER = 1, OTHER = 0.4_fp, ABOUT_ONE = Fixed::fromRaw(68811);
    std::vector<Target> targets = findTargets(f, hero);
    // With nobody in sight the rockets still fly, to random places around Breach. This return also
    // protects nearest, which needs at least one target.
    if (targets.empty()) return hero.transform.Position + randomOffset(hero.rng, aimRadius / 2);
    Vec2 closest = nearest(targets, hero.transform.Position), aim;
    Fixed best;
    for (const Target& center : targets) {
      Fixed score;
      Vec2 sum;
      int count = 0;
      for (const Target& target : targets) {
        // The center is at distance 0 from itself and passes this test, so count is at least 1
        // when the sum is divided by it.
        if (sqrDistance(target.position, center.position) > radius * radius) continue;
        score += target.isPlayer ? PLAYER : OTHER;
        sum += target.position;
        count++;
      }
      // On equal scores the group found first stays, so the order of the targets matters. The aim
      // is the average place of the group, which may be a spot where nobody stands.
      if (score > best) {
        best = score;
        aim = sum / count;
      }
      if (best <= ABOUT_ONE && count == 1) aim = closest;
    }
    return aim;
  }

  std::vector<Target> findTargets(Frame& f, const Hero& hero) const {
    std::vector<Target> targets;
    // The band ends at the top of Breach, so targets wholly above him aren't found.
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(aimRadius), hero.transform.Position, 0,
                                                EngineLayers::DestroyableMask, HIT_MOVING, {0, hero.vertical.Top()})) {
      auto* live = f.get<LiveData>(hit.entity);
      auto* transform = f.get<Transform2D>(hit.entity);
      if (hit.entity == hero.character || !live || !transform ||
          !CompareHelpers::CanAimTarget(f, hero.owner, live->myOwner) ||
          AutoaimSystem::IsBehindRoof(f, hero.transform.Position, transform->Position, hero.vertical.Middle()))
        continue;
      // Comes after the checks above because it dereferences live, which may be null until then.
      if (AimHelper::IsTargetable(f, f.get<AimHelper>(hit.entity), *live))
        targets.push_back({transform->Position, f.has<PlayerCharacter>(hit.entity)});
    }
    return targets;
  }

  // The list must not be empty, because the result of min_element is dereferenced. Any player
  // comes before any other target, whatever the distance: a player 9 units away wins over a zombie
  // 2 units away.
  static Vec2 nearest(const std::vector<Target>& targets, Vec2 from) {
    return std::min_element(targets.begin(), targets.end(),
                            [from](const Target& a, const Target& b) {
                              if (a.isPlayer != b.isPlayer) return a.isPlayer;
                              return sqrDistance(a.position, from) < sqrDistance(b.position, from);
                            })
        ->position;
  }

  static Vec2 randomOffset(RandomSession& rng, Fixed most) {
    // Drawn in its own statement to fix the order, x before y, so the same random state gives the
    // same offset. The offset comes from a square: with most = 1.5, a corner is about 2.1 units
    // away.
    Fixed x = rng.nextFixed(-most, most);
    return {x, rng.nextFixed(-most, most)};
  }
};
