// What matters more to a bot than its usual targets, one thing at a time (`interestEntity`): a friendly device, a
// friend to revive, a drone that it steers, an enemy to shoot with its minigun, the machine of a payload match.

#include "simulation/ai/AggresiveFollow.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PayloadMech.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

namespace {
// --- What the bot cares about

template <EntityTypes TYPE, bool ANY_FRAME = false> struct PointOfInterest {
  // Between decision frames the answer is no even if the type matches, unless ANY_FRAME is set, as
  // it is for reviving a friend.
  bool Decide(Bot& bot) const { return (ANY_FRAME || bot.isDecisionFrame()) && bot.mind.interestEntity.type == TYPE; }
};
// Goes by the drone itself, whatever `interestEntity` holds. If the two disagree,
// WraithDroneInterestItemAction drops the interest but still sees to the drone's path.
struct WraithDronePointOfInterest {
  bool Decide(BotOnField& bot) const { return bot.f.exists(bot.manager.controlledEntity); }
};
// For a fallen friend `entity.index` is a position in `playerHolders`, not an entity on the field,
// so exists() would be the wrong question. He counts only while he is dead and can still be
// revived.
struct HavePointOfInterest {
  bool Decide(Bot& bot) const {
    const InterestItem& interest = bot.mind.interestEntity;
    if (interest.type == EntityTypes::None) return false;
    if (interest.type != EntityTypes::PlayerHolder) return bot.f.exists(interest.entity);
    const PlayerHolder& fallen = bot.f.Global().playerHolders[interest.entity.index];
    return fallen.state == PlayerState::Dead && fallen.modeData.CanRevive(bot.f);
  }
};

// --- What all actions share

bool giveUp(BotOnField& bot) {
  // Clears just the type; `entity` keeps its old value, so the type has to be checked before it is
  // used. The result is false so that a step can return it directly as "no new place".
  bot.mind.interestEntity.type = EntityTypes::None;
  return false;
}
void releaseTrigger(BotOnField& bot) {
  if (bot.staysToShoot()) bot.mind.set(PlayerBot::SHOOTING, false);
}
// A bot without a path gets one even if its goal is the old one, so a step that returns false
// doesn't leave it standing.
void walkOn(BotOnField& bot, bool moved) {
  if (moved || !bot.hasPath()) ComputePath(bot);
}
// A bot with a valid goal gets a random pause, which keeps bots from all thinking in the same
// frame.
void lookAgain(BotOnField& bot) {
  if (bot.mind.validMainTarget) bot.actAgainIn(0.1_fp, 0.5_fp);
  else bot.actAgain();
}

// Whether the bot needs a new place: it is outside the area, or it has arrived and finds nothing to take.
bool needsPlace(BotOnField& bot, Vec2 center, Fixed sqrRadius) {
  // Outside the area nothing else matters, not even an item that the bot is heading for. Inside,
  // it first finishes its walk to within 1 of its goal.
  if (sqrDistance(center, bot.position()) > sqrRadius) return true;
  return sqrDistance(bot.mind.mainTargetPosition, bot.position()) <= 1 && !HaveValidItemToTake(bot);
}
// The ring keeps the bot off the very center and away from the rim: for a radius of 4 the place
// lies 0.4 to 3 from the center. If no point is found, the interest ends.
bool pickPlace(BotOnField& bot, Vec2 center, Fixed radius) {
  return PickRandomPointInRing(bot, center, radius * 0.1_fp, radius * 0.75_fp) || giveUp(bot);
}

// Stays in an area and collects what lies there.
bool stayInside(BotOnField& bot, Vec2 center, Fixed radius) {
  // False covers two cases: the bot is fine where it is, or it has an item as its target. The item
  // must lie inside the area too, or the bot would be lured out of it.
  if (!needsPlace(bot, center, radius * radius)) return false;
  EntityRef item = PickBestItemToTakeInNear(bot, 0, center, radius * radius);
  if (!item) return pickPlace(bot, center, radius);
  bot.mind.targetEntity = item;
  ValidateItemPosition(bot);
  return false;
}

// Step::update returns whether the bot has a new place to go to.
template <class Step, EntityTypes TYPE> struct InterestAction {
  // The trigger and the ignore timer are handled at every update, before the test whether the bot
  // is due; behind that test they would lag by up to a whole pause. At a taunt station the trigger
  // is left alone.
  void Update(BotOnField& bot) const {
    if (TYPE != EntityTypes::TauntStationPole) releaseTrigger(bot);
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    // The minigun step runs whatever the type says, as it looks for prey on its own. The other
    // steps read `entity` as their own kind of thing, so a different type ends the interest
    // instead.
    bool isMine = TYPE == EntityTypes::PlayerCharacter || bot.mind.interestEntity.type == TYPE;
    walkOn(bot, isMine ? Step::update(bot) : giveUp(bot));
    lookAgain(bot);
  }
};

// --- What friends have set up: poles, domes and shields

bool isHealthy(const BotOnField& bot) {
  // Exactly at the limit the bot still counts as hurt: with a limit of 0.5 and 1000 maxHP, 500 is
  // hurt and 501 is healthy.
  return Fixed(bot.live.hp) > bot.difficulty.FriendlyGadgetHpUsageLimit * bot.live.maxHP;
}

// The bot leaves once it is healed above the limit, or when the pole is gone.
struct UpdateHealingPole {
  static bool update(BotOnField& bot) {
    EntityRef pole = bot.mind.interestEntity.entity;
    const HealingPole* healing = bot.f.get<HealingPole>(pole);
    const Vec2* place = bot.positionOf(pole);
    return healing && place && !isHealthy(bot) ? stayInside(bot, *place, healing->radius) : giveUp(bot);
  }
};
// Being hurt isn't enough here: several enemies must be near as well. The radius comes from the
// config, not from the pole.
struct UpdateInvisibilityPole {
  static bool update(BotOnField& bot) {
    EntityRef pole = bot.mind.interestEntity.entity;
    const Vec2* place = bot.positionOf(pole);
    bool isWorthIt = bot.f.has<InvisibilityPole>(pole) && place && !isHealthy(bot) && bot.mind.multipleEnemiesNearby();
    return isWorthIt ? stayInside(bot, *place, bot.f.Config().invisibilityPoleRadius) : giveUp(bot);
  }
};
// Health counts the other way round than at the poles above: the bot needs at least half of its
// hp, and something at which it aims.
struct UpdateTauntStationPole {
  static bool update(BotOnField& bot) {
    EntityRef pole = bot.mind.interestEntity.entity;
    const TauntStationPole* station = bot.f.get<TauntStationPole>(pole);
    const Vec2* place = bot.positionOf(pole);
    bool isWorthIt = station && place && bot.live.hp >= bot.live.maxHP / 2 && bot.f.exists(bot.aim.aimed);
    return isWorthIt ? stayInside(bot, *place, station->radius) : giveUp(bot);
  }
};

// The bot stays in a friend's dome, and fights an enemy who is in the dome as well.
struct FriendlySphereShieldInterestAction {
  void Update(BotOnField& bot) const {
    releaseTrigger(bot);
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    const ShieldSphere* sphere = bot.f.get<ShieldSphere>(bot.mind.interestEntity.entity);
    // There is no return after this. While the dome stands, the bot may still choose a place in it
    // during this update, and it gets a path and its next time to act in any case.
    if (!sphere || !bot.isShooting()) giveUp(bot);
    Fixed radius = bot.f.Config().abilityShieldSphereRadius;
    const Vec2* enemy = bot.isAimingAtCharacter() ? bot.positionOf(bot.aim.aimed) : nullptr;
    // Only an enemy inside the dome is fought this way. If no good place to shoot from is found,
    // the bot goes on moving about the dome as in stayInside, but without collecting items.
    if (sphere && enemy && sqrDistance(*enemy, sphere->position) < radius * radius &&
        AggresiveFollow::ShootInSafeArea(bot, *enemy, bot.attack().shootRange, Fixed::ratio(1, 3))) {
      bot.mind.validMainTarget = true;
      ComputePath(bot);
    } else {
      walkOn(bot,
             sphere && needsPlace(bot, sphere->position, radius * radius) && pickPlace(bot, sphere->position, radius));
    }
    lookAgain(bot);
  }
};

// The bot fights from behind a friend's bullet shield.
struct FriendlyBulletShieldInterestAction {
  void Update(BotOnField& bot) const {
    releaseTrigger(bot);
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    // The component is checked first, as the position alone wouldn't show that the entity is still
    // a shield.
    const Vec2* shield = bot.f.has<BulletShield>(bot.mind.interestEntity.entity)
                             ? bot.positionOf(bot.mind.interestEntity.entity)
                             : nullptr;
    // Returns without planning a path or a pause, so the bot is free for another action right
    // away.
    if (!shield || !bot.isShooting()) {
      giveUp(bot);
      return;
    }
    Fixed range = bot.attack().shootRange;
    const Vec2* enemy = bot.isAimingAtCharacter() ? bot.positionOf(bot.aim.aimed) : nullptr;
    // With the shield already in between, the bot looks for a spot to shoot from. A failed search
    // leaves `validMainTarget` as it was.
    if (enemy && isBetween(bot.position(), *shield, *enemy)) {
      if (AggresiveFollow::ShootInSafeArea(bot, *enemy, range, Fixed::ratio(1, 3))) bot.mind.validMainTarget = true;
    } else {
      // The goal lies beyond the shield as seen from the bot: for a range of 8 it is 2 to 4 past
      // it, turned a little to the bot's side so that the way doesn't lead straight through the
      // shield.
      Fixed arm = bot.rng.nextFixed(range / 4, range / 2), angle = bot.rng.nextFixed(0.1_fp, 0.25_fp) * bot.side();
      bot.goTo(*shield + rotate((*shield - bot.position()).normalized(), angle) * arm);
    }
    ComputePath(bot);
    // The pauses are longer than those of lookAgain, so the bot holds its spot behind the shield
    // for a while.
    if (bot.mind.validMainTarget) bot.actAgainIn(Fixed::ratio(1, 3), 1);
    else bot.actAgain();
  }

 private:
  // True if the foot of `b` on the line from `a` to `c` lies between those two; how far `b` is off
  // to the side doesn't count. With a = (0, 0), c = (4, 0) and b = (1, 3), `along` is 4, which is
  // within 0 to 16, so the answer is yes.
  static bool isBetween(Vec2 a, Vec2 b, Vec2 c) {
    Fixed along = dot(b - a, c - a);
    return along >= 0 && sqrDistance(a, c) >= along;
  }
};

// --- Enemies and friends

struct UpdateMinigun {  // the bot walks towards the enemy at whom it fires the minigun
  // Tries three things in turn: walk towards living prey, choose other prey, or roam until some
  // turns up. The interest ends when the minigun stops, not when the prey dies.
  static bool update(BotOnField& bot) {
    PlayerBot& mind = bot.mind;
    if (!bot.isMinigunRunning()) return giveUp(bot);
    const LiveData* prey = bot.f.get<LiveData>(mind.interestEntity.entity);
    const Vec2* place = bot.positionOf(mind.interestEntity.entity);
    if (prey && prey->hp && place) {
      // The goal is three quarters of the way to the prey, turned by up to 0.2 radian: from 8 away
      // the bot heads for a point 6 ahead. A new goal at every due update makes it weave and
      // follow a moving enemy.
      bot.goTo(bot.position() + rotate(*place - bot.position(), bot.rng.nextFixed(-0.2_fp, 0.2_fp)) * 0.75_fp);
      return true;
    }
    // The new prey is just noted here; the bot starts towards it at its next due update.
    if (EntityRef next = findPrey(bot)) {
      mind.interestEntity.entity = next;
      return false;
    }
    // The bot keeps its roaming goal until it is about 1.4 from it, as the distance is squared.
    if (mind.validMainTarget && sqrDistance(mind.mainTargetPosition, bot.position()) >= 2) return false;
    // After three poisoned points `validMainTarget` stays false, and the bot tries again when it
    // is next due.
    for (int attempt = 0; attempt < 3; attempt++) {
      Vec2 point = bot.zone().GetRandomPointInNextPlayArea(0, bot.rng);
      mind.validMainTarget = !isPoisoned(bot, point);
      if (!mind.validMainTarget) continue;
      mind.mainTargetPosition = point;
      LimitTargetToDistance(bot);
      return true;
    }
    return false;
  }

 private:
  // Looks at no more than three hits within 9 of the bot. A shootable enemy character ends the
  // search at once; an NPC or zombie is merely remembered, so it is taken only if no such
  // character is among the three. The old prey is skipped, as update has just found it dead or
  // gone.
  static EntityRef findPrey(BotOnField& bot) {
    Frame& f = bot.f;
    EntityRef found;
    auto hits = f.Physics().overlap(Shape2D::circle(9), bot.position(), 0, EngineLayers::PlayerAndEnemyMask,
                                    HIT_DYNAMICS, Band::of(bot.vertical));
    for (int i = 0; i < std::min(hits.size(), 3); i++) {
      EntityRef entity = hits[i].entity;
      if (entity == bot.character() || entity == bot.mind.interestEntity.entity) continue;
      if (f.has<SimpleNPC>(entity) || f.has<Zombie>(entity)) found = entity;
      if (!bot.isCharacter(entity) || !f.Config().canShootOtherPlayers) continue;
      const AimHelper* helper = f.get<AimHelper>(entity);
      const LiveData* live = f.get<LiveData>(entity);
      if (helper && helper->CanAim(f) && live && bot.isEnemy(live->myOwner)) return entity;
    }
    return found;
  }
};

// Brings the bot close to the place where its friend fell and keeps it there; the revival itself
// isn't started here. The interest ends if he is no longer dead, or if his place is off the map or
// can't be reached.
struct RevivePlayerUpdate {
  static bool update(BotOnField& bot) {
    PlayerBot& mind = bot.mind;
    const PlayerHolder& fallen = bot.f.Global().playerHolders[mind.interestEntity.entity.index];
    if (fallen.state != PlayerState::Dead) return giveUp(bot);
    Vec2 place = fallen.diePosition;
    if (!bot.zone().IsInMapCircle(place, 0, bot.live.hp > bot.live.maxHP / 3) || bot.map().IsInsideOffmapPart(place)) {
      bot.f.logVerified("#BOT# can not resurect friend -> target is out of map {0}", place);
      return giveUp(bot);
    }
    // The friend lies higher than the bot stands, so the bot heads for a way up first. Only
    // `place` changes: the distances below are still measured from `diePosition`.
    if (bot.vertical.Position < fallen.dieH) {
      std::optional<Entry> entry = CheckForEntryPoint(bot, place, fallen.dieH);
      if (!entry) {
        bot.f.logVerified("#BOT# can not resurect friend -> not accesible position {0} h {1} from {2} h {3}", place,
                          fallen.dieH, bot.position(), bot.vertical.Position);
        mind.validMainTarget = false;
        return giveUp(bot);
      }
      place = entry->point;
    }
    // `reach` is the height at which the bot's feet would be a full body height above the fallen
    // friend. `away` is squared.
    Fixed reach = fallen.dieH + bot.vertical.Height, away = sqrDistance(fallen.diePosition, bot.position());
    if (away < 1 && bot.vertical.Position >= reach)
      // From above, the bot can't revive the fallen friend, so it goes to a point beside him.
      return PickRandomPointInRing(bot, fallen.diePosition, 1, 1.3_fp);
    // 1.8 squared is about 1.34 in distance, so a bot that arrives on the ring of 1 to 1.3 chosen
    // above counts as beside him and stays. Without this it would keep walking into him.
    bool isBeside = away < 1.8_fp && bot.vertical.Position < reach && !bot.hasPath();
    // A bot that is already heading for the same point needs no new path.
    if (isBeside || (mind.validMainTarget && mind.mainTargetPosition == place)) return false;
    bot.goTo(place);
    LimitTargetToDistance(bot);
    return true;
  }
};

// Steers the drone into the nearest enemy.
struct WraithDroneInterestItemAction {
  // The bot thinks, but the drone moves: distances are measured from the drone, and its place is
  // handed to ComputePath as the start. Without a drone nothing happens at all, not even the
  // release of the trigger.
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    EntityRef drone = bot.manager.controlledEntity;
    const Transform2D* place = bot.f.get<Transform2D>(drone);
    if (!place) return;
    releaseTrigger(bot);
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    bool moved = false;
    if (mind.interestEntity.type != EntityTypes::WraithDrone) {
      giveUp(bot);
    } else {
      if (const Vec2* prey = nearestPrey(bot, place->Position)) {
        bot.goTo(*prey);
        moved = true;
      }
      // Within 2 of the goal the drone blows up. The goal is dropped together with the interest,
      // so that the bot doesn't go on steering to the place of the blast.
      if (sqrDistance(mind.mainTargetPosition, place->Position) < 4) {
        mind.validMainTarget = moved = false;
        giveUp(bot);
        detonate(bot.f, drone);
      }
    }
    if (moved || !bot.hasPath()) ComputePath(bot, false, place);
    if (mind.validMainTarget) bot.actAgainIn(0.25_fp, 0.75_fp);
    else bot.actAgain();
  }

 private:
  // The result points into a component on the field, so it is for use at once and not to be kept.
  static const Vec2* nearestPrey(const BotOnField& bot, Vec2 from) {
    Frame& f = bot.f;
    const Vec2* nearest = nullptr;
    auto consider = [&](const Vec2* place) {
      if (place && (!nearest || sqrDistance(*place, from) < sqrDistance(*nearest, from))) nearest = place;
    };
    // Where players can shoot each other, the whole field is searched and zombies don't count,
    // even if no player is found. Otherwise the drone looks for zombies among the first three hits
    // within 12.
    if (f.Config().canShootOtherPlayers) {
      for (auto [entity, character, transform, live] : f.each<PlayerCharacter, Transform2D, LiveData>())
        if (live.hp && !bot.isFriend(live.myOwner)) consider(&transform.Position);
      return nearest;
    }
    auto hits = f.Physics().overlap(Shape2D::circle(12), from, 0, EngineLayers::EnemyMask, HIT_DYNAMICS,
                                    Band::of(bot.vertical));
    for (int i = 0; i < std::min(hits.size(), 3); i++)
      if (f.has<Zombie>(hits[i].entity)) consider(bot.positionOf(hits[i].entity));
    return nearest;
  }

  static void detonate(Frame& f, EntityRef entity) {
    WraithDrone* drone = f.get<WraithDrone>(entity);
    // A countdown that has begun must not be started again, or the explosion would be put off.
    if (!drone || drone->framesToExplode) return;
    drone->framesToExplode = assetOf<HeroConfigs>(f).of<ZoeConfig>().GetDroneFramesToExplode(f);
    if (LiveData* live = f.get<LiveData>(entity)) live->hp = 0;
  }
};

// The bot loses interest in things for which there is no action.
struct InterestItemFilter {
  // The types listed are those with an action registered below; PlayerCharacter stands for the
  // minigun's prey. A new kind of interest must be added here too, or it is dropped at once.
  void Update(BotOnField& bot) const {
    releaseTrigger(bot);
    switch (bot.mind.interestEntity.type) {
      case EntityTypes::PlayerHolder:
      case EntityTypes::PlayerCharacter:
      case EntityTypes::HealingPole:
      case EntityTypes::BulletShield:
      case EntityTypes::ShieldSphere:
      case EntityTypes::InvisibilityPole:
      case EntityTypes::PayloadMech:
      case EntityTypes::TauntStationPole:
      case EntityTypes::WraithDrone: return;
      default: giveUp(bot);
    }
  }
};
}  // namespace

// The leaf names differ from the struct names in places: InterestItemFilter, for one, is
// registered as "InterestItemAction". A type given to InterestAction must be the one that its step
// expects in `interestEntity`.
void addInterestItems(Leaves& leaves) {
  addBotLeaf<HavePointOfInterest>(leaves, "HavePointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::PlayerHolder, true>>(leaves, "RevivePlayerPointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::PlayerCharacter>>(leaves, "MinigunPointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::HealingPole>>(leaves, "HealingPolePointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::BulletShield>>(leaves, "BulletShieldPointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::ShieldSphere>>(leaves, "SphereShieldPointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::InvisibilityPole>>(leaves, "InvisibilityPolePointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::PayloadMech>>(leaves, "PayloadMechPointOfInterest");
  addBotLeaf<PointOfInterest<EntityTypes::TauntStationPole>>(leaves, "TauntStationPointOfInterest");
  addBotLeaf<WraithDronePointOfInterest>(leaves, "WraithDronePointOfInterest");

  addBotLeaf<InterestItemFilter>(leaves, "InterestItemAction");
  addBotLeaf<InterestAction<UpdateHealingPole, EntityTypes::HealingPole>>(leaves, "HealingPoleInterestItemAction");
  addBotLeaf<InterestAction<UpdateInvisibilityPole, EntityTypes::InvisibilityPole>>(
      leaves, "InvisibilityPoleInterestItemAction");
  addBotLeaf<InterestAction<UpdateTauntStationPole, EntityTypes::TauntStationPole>>(
      leaves, "TauntStationPoleInterestItemAction");
  addBotLeaf<InterestAction<UpdateMinigun, EntityTypes::PlayerCharacter>>(leaves, "MinigunInterestItemAction");
  addBotLeaf<InterestAction<RevivePlayerUpdate, EntityTypes::PlayerHolder>>(leaves, "RevivePlayerInterestItemAction");
  addBotLeaf<FriendlySphereShieldInterestAction>(leaves, "FriendlySphereShieldInterestAction");
  addBotLeaf<FriendlyBulletShieldInterestAction>(leaves, "FriendlyBulletShieldInterestAction");
  addBotLeaf<WraithDroneInterestItemAction>(leaves, "WraithDroneInterestItemAction");
}
