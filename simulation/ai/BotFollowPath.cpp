// Walks a bot along its path and around obstacles, and notices when it is stuck.

#include "lockstep/navigation/Agents.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr int STUCK_FRAMES = 40;
constexpr Fixed STANDS_STILL = Fixed::fromRaw(26);  // 0.02 a frame, squared: even a slowed bot that shoots is faster

struct BotFollowPath {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    const Transform2D* steered = bot.f.get<Transform2D>(bot.manager.controlledEntity);
    const Transform2D& body = steered ? *steered : bot.transform;
    if (mind.runAwayTimer > 0) mind.runAwayTimer -= bot.f.DeltaTime();
    if (mind.stuck()) {  // the bot runs away from a point just beyond its target
      mind.runAwayTimer = 1.25_fp;
      mind.dangerEntityPosition = mind.mainTargetPosition + body.Up();
      mind.set(PlayerBot::STUCK, false);
    }
    if (bot.f.IsVerified) countStuckFrames(bot, steered, body.Position);
    if (bot.staysToShoot() && mind.shooting()) {
      mind.set(PlayerBot::MOVING, false);
      mind.set(PlayerBot::USE_DASH, false);
      return;
    }
    bool mayDash = false;
    if (!bot.manager.HasAbility(PlayerAbility::Minigun) || bot.manager.playerAbilityRemainingDuration < 0) {
      mind.dashTimer -= bot.f.DeltaTime();
      mayDash = mind.dashTimer <= 0;
    }
    bool isOnWay = reachPoint(bot, body.Position);
    mind.set(PlayerBot::MOVING, isOnWay);
    if (isOnWay) {
      Vec2 way = mind.pathPoints[size_t(mind.pathIndex)] - body.Position;
      steer(bot, body, way);
      if (mayDash && wantsDash(bot, way.length())) {
        mind.dashAngle = mind.moveAngle + bot.rng.nextFixed(-0.1_fp, 0.1_fp);
        mind.set(PlayerBot::USE_DASH, true);
      }
    }
    if (mayDash) mind.dashTimer = nextDash(bot);
    mind.previousPosition = body.Position;
  }

 private:
  static void countStuckFrames(BotOnField& bot, bool isSteering, Vec2 position) {
    PlayerBot& mind = bot.mind;
    if (isSteering || isWaiting(bot, position) || sqrDistance(position, mind.previousPosition) > STANDS_STILL) {
      mind.botStuckFramesDelay = 0;
    } else if (++mind.botStuckFramesDelay > STUCK_FRAMES) {
      mind.set(PlayerBot::STUCK, true);
      mind.botStuckFrames = STUCK_FRAMES;
      mind.botStuckFramesDelay = 0;
    }
  }

  // Whether the bot stands still on purpose: beside an item or crate that it takes, or where it revives somebody. If it
  // still has a way to go to the item, it is stuck.
  static bool isWaiting(BotOnField& bot, Vec2 position) {
    Frame& f = bot.f;
    EntityRef target = bot.mind.targetEntity;
    const Vec2* place = bot.positionOf(target);
    if (!bot.hasPath() && place &&
        (f.has<TakeableItem>(target) || f.has<SmallCrate>(target) || f.has<BonusCrate>(target)) &&
        sqrDistance(*place, position) < 12)
      return true;
    const InterestItem& interest = bot.mind.interestEntity;
    return interest.type == EntityTypes::PlayerHolder &&
           f.Global().playerHolders[interest.entity.index].state == PlayerState::Dead &&
           sqrDistance(bot.mind.mainTargetPosition, position) < 0.5_fp;
  }

  // Drops the points of the path that the bot has reached. False when none is left.
  static bool reachPoint(BotOnField& bot, Vec2 position) {
    PlayerBot& mind = bot.mind;
    if (!bot.hasPath()) return false;
    Fixed near = bot.hero.mount ? 0.75_fp : Fixed::fromRaw(1965);
    while (sqrDistance(mind.pathPoints[size_t(mind.pathIndex)], position) <= near) {
      mind.pathIndex++;
      if (bot.hasPath()) continue;
      mind.botReactionTimer = fixed::min(mind.botReactionTimer, 0.1_fp);
      return false;
    }
    return true;
  }

  static void steer(BotOnField& bot, const Transform2D& body, Vec2 way) {
    PlayerBot& mind = bot.mind;
    Vec2 heading = way.normalized();
    if (std::optional<Fixed> obstacle = obstacleAhead(bot, body.Position, way)) {
      heading = rotate(heading, *obstacle / 9 * fixed::HALF_PI) * bot.side();
      mind.moveAngle = fixed::lerpAngle(mind.moveAngle, signedAngle(Vec2::up(), heading), 3 * bot.f.DeltaTime());
    } else {
      Fixed angle = signedAngle(Vec2::up(), heading);
      if (bot.isShooting() || dot(heading, body.Up()) <= 0.25_fp) mind.moveAngle = angle;
      else if (fixed::abs(mind.moveAngle - angle) >= 0.05_fp)
        mind.moveAngle = fixed::lerpAngle(mind.moveAngle, angle, 12 * bot.f.DeltaTime());
    }
    if (!bot.hero.mount || mind.botStuckFrames == 0) return;
    Fixed turn = Fixed::ratio(STUCK_FRAMES - mind.botStuckFrames--, STUCK_FRAMES) *
                 fixed::TWO_PI;  // a car that is stuck turns once round
    mind.moveAngle = signedAngle(Vec2::up(), rotate(heading, turn) * bot.side());
  }

  // The distance of the first thing that must be steered round.
  static std::optional<Fixed> obstacleAhead(BotOnField& bot, Vec2 from, Vec2 way) {
    Frame& f = bot.f;
    if (isClear(f, from, way)) return {};
    int seen = 0;
    for (const Hit2D& hit : f.Physics().raycast(from, way.normalized(), way.length(), EngineLayers::BulletCheckMask,
                                                HIT_SOLID, Band::of(bot.vertical))) {
      if (hit.entity == bot.character() || hit.entity == bot.hero.mount) continue;
      if (++seen > 4) break;
      if (bot.isCharacter(hit.entity) || !f.has<AvoidanceObstacle>(hit.entity)) continue;
      if (f.has<Vehicle>(hit.entity) && bot.mind.vehicleIgnoreTimer > 0 && f.Number % 30 == 0) {
        if (!bot.hero.mount) reactOnVehicle(bot, hit.entity, hit.distance);
        return {};
      }
      const LiveData* live = f.get<LiveData>(hit.entity);
      if (f.has<Payload>(hit.entity) || (live && !bot.isFriend(live->myOwner) && !f.Config().ignoreHeroFriendlyOther))
        return hit.distance;
    }
    return {};
  }

  // Whether no obstacle is anywhere near the way ahead. Usually none is, and the slower search isn't needed.
  static bool isClear(Frame& f, Vec2 from, Vec2 way) {
    const Vec2 middle = from + way / 2, half{fixed::abs(way.x) / 2 + 1, fixed::abs(way.y) / 2 + 1};
    for (auto [entity, obstacle, transform, collider] : f.each<AvoidanceObstacle, Transform2D, Collider2D>()) {
      const Fixed reach = collider.shape.extents.x + collider.shape.extents.y;  // enough for any rotation
      const Vec2 aside = transform.Position - middle;
      if (fixed::abs(aside.x) <= half.x + reach && fixed::abs(aside.y) <= half.y + reach) return false;
    }
    return true;
  }

  // The bot gives way to a car with a driver, and gets into an empty one for a short ride.
  static void reactOnVehicle(BotOnField& bot, EntityRef car, Fixed distance) {
    PlayerBot& mind = bot.mind;
    if (bot.f.exists(bot.f.need<Vehicle>(car).playerInside)) {
      if (distance >= 9) return;
      bot.goTo(bot.zone().GetRandomPointInNextPlayArea(0, bot.rng));
      PickTargetHelpers::ComputePath(bot);
      PickTargetHelpers::LimitTargetToDistance(bot);
      mind.botReactionTimer = 1.25_fp;
      return;
    }
    mind.botStuckFrames = 0;
    if (mind.vehicleIgnoreTimer > 2) mind.vehicleIgnoreTimer = 1;
    VehicleSystem::TryEnterVehicle(bot.f, bot.holder.player, bot.character(), car);
  }

  static bool wantsDash(BotOnField& bot, Fixed distance) {
    Fixed chance = bot.difficulty.ForceDashOnDangerProbability;
    if (chance > 10 && distance > 45 * bot.f.Config().dashMainDuration) return true;
    return bot.mind.runAwayTimer > 0 && bot.rng.nextFraction() < chance;
  }

  static Fixed nextDash(BotOnField& bot) {
    const RuntimeConfig& config = bot.f.Config();
    if (!bot.mind.useDash()) return bot.rng.nextFixed(2, 5);
    if (config.IsBattleEffectActive(BattleEffect::DoubleDash) &&
        bot.hero.dashNum < assetOf<BattleEffectsConfig>(bot.f).value(BattleEffect::DoubleDash))
      return config.dashMainDuration + bot.rng.nextFixed(Fixed::ratio(1, 3), 3);
    return bot.f.GetDashCooldown(bot.holder.team) + config.dashMainDuration + bot.rng.nextFixed(1, 3);
  }
};
}  // namespace

void addBotFollowPath(Leaves& leaves) { addBotLeaf<BotFollowPath>(leaves, "BotFollowPath"); }
