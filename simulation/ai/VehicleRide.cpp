// Walks to a car, drives it to collect items, to run over zombies or into a crowd, and gets out in time.

#include "simulation/ai/ItemSearch.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

namespace {
struct VehicleRide {
  void Update(BotOnField& bot) const {
    Frame& f = bot.f;
    PlayerBot& mind = bot.mind;
    UpdateItemIgnoreTimer(bot);
    // Checked before isDue, in every frame, because this last quarter of a second could pass
    // between two decisions. In about three of four cases the bot gets out, otherwise it sets the
    // car to explode.
    if (bot.hero.mount && mind.vehicleIgnoreTimer > 0 && mind.vehicleIgnoreTimer < 0.25_fp) {
      if (bot.rng.nextFraction() > 0.25_fp) VehicleSystem::LeaveVehicle(f, bot.character());
      else VehicleSystem::AutodestructVehicle(f, bot.hero.mount);
    }
    bool isDue = bot.isDue();
    // Counts frames, not decisions, so it must stay ahead of the return below. The cap keeps the
    // 16-bit counter from wrapping to zero, which would make a long ride look new.
    if (bot.hero.mount) mind.ridingFrames = uint16_t(std::min(mind.ridingFrames + 1, 0xffff));
    if (!isDue) return;
    if (!bot.hero.mount) return moveTowardsTheVehicle(bot);

    bool isOvertime = mind.ridingFrames > f.frames(bot.difficulty.MaxVehicleRidingTime);
    if (f.Config().canShootOtherPlayers) {
      if (bot.hasFreeGadgetSlot() && !isOvertime && !mind.multipleEnemiesNearby()) return rideAndCollect(bot);
      // Puts the counter a second past the limit. The ride then counts as overtime, so the bot
      // doesn't go back to collecting when a gadget slot frees up or the enemies scatter.
      mind.ridingFrames = uint16_t(std::min(f.frames(bot.difficulty.MaxVehicleRidingTime + 1), 0xffff));
      return moveTowardsEnemyGroupAndExplode(bot);
    }
    if (mind.runAwayTimer > 0) runOverZombiesAndNpc(bot);
    else rideAndCollect(bot);
    // Looked up only after the ride, which may have ended with the bot leaving the car. A car that
    // is already counting down is left to it.
    const Vehicle* car = f.get<Vehicle>(bot.hero.mount);
    if (!isOvertime || !car || car->framesToDetonate) return;
    if (bot.rng.nextFraction() >= 0.5_fp) VehicleSystem::LeaveVehicle(f, bot.character());
    else VehicleSystem::AutodestructVehicle(f, bot.hero.mount);
  }

 private:
  // Takes the first suitable car in the iteration, not the nearest. A car with a driver is
  // skipped, and so is one at half health or less, unless it is within about 32 units: 50 of 100
  // hit points is already too few for a longer walk.
  static void moveTowardsTheVehicle(BotOnField& bot) {
    for (auto [entity, car, live, transform] : bot.f.each<Vehicle, LiveData, Transform2D>()) {
      Fixed away = sqrDistance(transform.Position, bot.position());
      if (bot.f.exists(car.playerInside) || (2 * live.hp <= live.maxHP && away >= 1000)) continue;
      bot.goTo(transform.Position);
      // Within 3 units the bot tries to get in.
      if (away < 9) VehicleSystem::TryEnterVehicle(bot.f, bot.holder.player, bot.character(), entity);
      ComputePathIfEnded(bot);
      return bot.actAgainIn(0.25_fp, 0.5_fp);
    }
  }

  static void rideAndCollect(BotOnField& bot) {
    PlayerBot& mind = bot.mind;
    bool moved = false, hasTarget = HaveValidTargetEntity(bot);
    const Vec2* item =
        hasTarget && bot.f.has<TakeableItem>(mind.targetEntity) ? bot.positionOf(mind.targetEntity) : nullptr;
    // Within about 1.7 units of the item, the bot keeps its target and path and just waits a third
    // of a second.
    if (item && sqrDistance(*item, bot.position()) < 3) {
      mind.botReactionTimer = Fixed::ratio(1, 3);
      return;
    }
    if (!hasTarget) moved = hasTarget = ItemSearch::findTarget(bot, {.sqrRadius = 400, .isChoosy = false});
    if (hasTarget) moved |= ValidateItemPosition(bot);
    // A target entity that the car can't get near is dropped for a roaming point, since the bot
    // would otherwise keep driving at something out of reach. A target that is only a place has no
    // entity and skips this test.
    if (!hasTarget || (bot.f.exists(mind.targetEntity) && !ValidateItemPositionForGiantMesh(bot))) {
      if (hasTarget) mind.validMainTarget = false;
      mind.targetEntity = {};
      moved = ItemSearch::findRoamingPoint(bot, false);
    }
    if (moved || !bot.hasPath()) ComputePath(bot, true);
    if (mind.validMainTarget) bot.actAgainIn(1, 3);
    else bot.actAgain();
  }

  // Heads for the nearest zombie or mercenary within a circle of radius 9; other hits are passed
  // over.
  static void runOverZombiesAndNpc(BotOnField& bot) {
    const Vec2* nearest = nullptr;
    for (const Hit2D& hit : bot.f.Physics().overlap(Shape2D::circle(9), bot.position(), 0, EngineLayers::EnemyMask,
                                                    HIT_MOVING, Band::of(bot.vertical))) {
      const Vec2* place = bot.positionOf(hit.entity);
      if (!place || (!bot.f.has<Zombie>(hit.entity) && !bot.f.has<SimpleNPC>(hit.entity))) continue;
      if (!nearest || sqrDistance(*place, bot.position()) < sqrDistance(*nearest, bot.position())) nearest = place;
    }
    if (!nearest) return;
    bot.goTo(*nearest);
    // The prey is less than about 3.5 units away but off the mesh for cars, so driving can't reach
    // it and the bot gets out.
    if (sqrDistance(*nearest, bot.position()) < 12 && !isOnRoad(bot, *nearest))
      VehicleSystem::LeaveVehicle(bot.f, bot.character());
    driveOn(bot);
  }

  // Drives at the nearest enemy on the mesh for cars and starts the countdown close to him. A bot
  // that hunts in a team heads for the enemies' group first.
  static void moveTowardsEnemyGroupAndExplode(BotOnField& bot) {
    Frame& f = bot.f;
    const Vec2* nearest = nullptr;
    PlayerRef lastEnemy;
    for (auto [entity, character, transform, live, aim] : f.each<PlayerCharacter, Transform2D, LiveData, AimData>()) {
      if (!bot.isEnemy(live.myOwner)) continue;
      // Noted before the road test, so that the group can be sought even if no enemy stands where
      // a car can go.
      lastEnemy = live.myOwner;
      if (isOnRoad(bot, transform.Position) &&
          (!nearest || sqrDistance(transform.Position, bot.position()) < sqrDistance(*nearest, bot.position())))
        nearest = &transform.Position;
    }
    const Vehicle* car = f.get<Vehicle>(bot.hero.mount);
    bool isCounting = car && car->framesToDetonate;
    if (bot.isHuntingInTeam() && lastEnemy.valid()) {
      Vec2 group = FlockingBehaviour::TeamCenterOfMass(f, bot.position(), lastEnemy, 50);
      bool isThere = group.length() < 0.01_fp, isNear = isThere || sqrDistance(group, bot.position()) < 81;
      // Goes on to the group while it is 9 units away or more, or while no enemy is reachable. A
      // running countdown overrides the distance, and the car then goes straight for the nearest
      // reachable enemy.
      if (!nearest || (!isNear && !isCounting)) {
        if (isThere) VehicleSystem::LeaveVehicle(f, bot.character());
        bot.goTo(group);
        return driveOn(bot);
      }
    } else if (!nearest) {
      return VehicleSystem::AutodestructVehicle(f, bot.hero.mount);
    }
    const LiveData* carLive = f.get<LiveData>(bot.hero.mount);
    bool isWeak = carLive && 3 * carLive->hp < carLive->maxHP;
    bot.goTo(*nearest);
    // A car below a third of its health, such as 33 of 100, is set off at any distance; a sounder
    // one within about 4.5 units of the enemy. The car keeps driving at him afterwards.
    if (!isCounting && (isWeak || sqrDistance(*nearest, bot.position()) < 20))
      VehicleSystem::AutodestructVehicle(f, bot.hero.mount);
    driveOn(bot);
  }

  static bool isOnRoad(const BotOnField& bot, Vec2 place) {
    // Tests against the mesh for cars with the regions that are set at present, so the answer for
    // a place can change during the battle.
    return bot.map().GetGiantNavmesh(bot.f).contains(place, bot.f.Global().NavMeshRegions);
  }
  static void driveOn(BotOnField& bot) {
    ComputePath(bot, true);
    bot.actAgainIn(0.2_fp, Fixed::ratio(1, 3));
  }
};
}  // namespace

void addVehicleRide(Leaves& leaves) { addBotLeaf<VehicleRide>(leaves, "VehicleRide"); }
