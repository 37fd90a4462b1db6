/*
 * Decides where a bot goes when it fights, hunts, helps a friend or flees. Each action is a leaf
 * without fields of its own: what lasts between updates stands in bot.mind, which the leaves
 * share. An update mostly waits until the bot is due, picks a target or a place, computes the path
 * there and sets when to act again. Places are tested for poison, often with a second try on the
 * other side.
 */
#include "simulation/ai/AggresiveFollow.h"

#include "simulation/ai/ItemSearch.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

// Writes straight into mainTargetPosition, so after false the last poisoned place still stands
// there and the caller must choose another.
bool AggresiveFollow::ShootInSafeArea(BotOnField& bot, Vec2 aimPosition, Fixed shootRange, Fixed maxRotateRadians) {
  Vec2& place = bot.mind.mainTargetPosition;
  Vec2 away = bot.position() - aimPosition;
  Fixed reach = shootRange * 1.1_fp;
  // With a range of 10, a bot that is shooting within 11 keeps its place once the timer has
  // reached 1.
  if (bot.mind.lamaTimer >= 1 && away.sqrLength() < reach * reach && bot.isShooting()) {
    place = bot.position();
    if (isPoisoned(bot, place)) return false;
  } else {
    // A point between half and full range from the enemy, on the bot's side of him, turned a
    // little so that the bot circles. If poison lies there, the same turn is tried the other way.
    Vec2 arm = away.normalized() * bot.rng.nextFixed(shootRange / 2, shootRange);
    Fixed angle = bot.rng.nextFixed(0.1_fp, maxRotateRadians) * bot.side();
    place = aimPosition + rotate(arm, angle);
    if (isPoisoned(bot, place)) {
      place = aimPosition + rotate(arm, -angle);
      if (isPoisoned(bot, place)) return false;
    }
  }
  UpdateBotRotationAngleSign(bot);
  return true;
}

// The number counts down to zero by one a call and keeps its sign meanwhile: 3, 2, 1, then a new
// count with a random sign. So the bot circles one way for several decisions before it may turn.
void AggresiveFollow::UpdateBotRotationAngleSign(BotOnField& bot) {
  int8_t& sign = bot.mind.rotateAngleSign;
  sign = int8_t(sign > 0 ? sign - 1 : sign + 1);
  if (sign) return;
  int turns = bot.rng.nextInt(4, 8);
  sign = int8_t(bot.rng.nextInt(0, 2) ? -turns : turns);
}

namespace {
// The bot fights the enemy at whom it aims. Without one, it collects items.
struct AggresiveFollowAction {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    // Runs even when the bot isn't due. An enemy in aim replaces an item as the target, but not
    // another character, and the timer can only become shorter.
    if (bot.isAimingAtCharacter() && !bot.isCharacter(mind.targetEntity)) {
      mind.botReactionTimer = fixed::min(mind.botReactionTimer, bot.rng.nextFixed(0.1_fp, 0.2_fp));
      mind.targetEntity = bot.aim.aimed;
    }
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    if (bot.staysToShoot()) {
      mind.set(PlayerBot::SHOOTING, wantsToShoot(bot));
      // Returns without a new path or a next time to act, so the decision to shoot is looked at
      // again.
      if (mind.shooting()) return;
    }
    if (standAgainstTarget(bot)) return;
    // An enemy that can't be fought from here is dropped, or he would keep the bot from looking
    // for items.
    if (bot.isCharacter(mind.targetEntity)) mind.targetEntity = {};

    bool isNew = false, isFound = HaveValidTargetEntity(bot);
    // Crafting is tried when the item timer still runs or the search finds nothing. isNew is set
    // only for a target found just now, which needs a new path.
    if (!isFound)
      isFound = isNew = (mind.itemPickTimer <= 0 && ItemSearch::findTarget(bot, {})) || ItemSearch::craftTarget(bot);
    bool moved = isFound && mind.targetEntity && ValidateItemPosition(bot);
    if (isNew || moved || !bot.hasPath()) ComputePath(bot);
    bot.actAgain();
  }

 private:
  // Whether to stop and shoot, for guns that must be fired standing.
  static bool wantsToShoot(const BotOnField& bot) {
    const Vec2* aimed = bot.positionOf(bot.aim.aimed);
    if (!aimed || (bot.aim.aimed != bot.mind.targetEntity && bot.isCharacter(bot.mind.targetEntity))) return false;
    const WeaponAttack& attack = bot.attack();
    Fixed away = sqrDistance(*aimed, bot.position());
    // Going on has another limit than starting: the squared distance must stay below shootRange *
    // shootHeight. To start, a range of 8 asks for a distance of at most 6.
    if (bot.mind.shooting()) return away < attack.shootRange * attack.shootHeight;
    Fixed near = attack.shootRange * 3 / 4;
    return away <= near * near;
  }

  static bool standAgainstTarget(BotOnField& bot) {
    if (!isValidTarget(bot)) return false;
    // isValidTarget() has found the target's Transform2D, so its position can be read here without
    // a test.
    if (!AggresiveFollow::ShootInSafeArea(bot, *bot.positionOf(bot.mind.targetEntity), bot.attack().shootRange,
                                          Fixed::ratio(1, 3)))
      return false;
    bot.mind.validMainTarget = true;
    ComputePath(bot);
    bot.actAgainIn(0.1_fp, 0.25_fp);
    return true;
  }

  // Whether the target is near enough, and not above the bot.
  static bool isValidTarget(const BotOnField& bot) {
    Frame& f = bot.f;
    EntityRef target = bot.mind.targetEntity;
    if (!bot.isCharacter(target) && !f.has<Treasure>(target)) return false;
    const Transform2D* place = f.get<Transform2D>(target);
    const TransformVertical* vertical = f.get<TransformVertical>(target);
    const LiveData* live = f.get<LiveData>(target);
    const AimHelper* helper = bot.isCharacter(target) ? f.get<AimHelper>(target) : nullptr;
    if (!place || !vertical || !live || !live->hp || (helper && !helper->CanAim(f))) return false;
    // Nearer than 22, as the distance is squared.
    if (sqrDistance(place->Position, bot.position()) >= 484) return false;
    return bot.map().GetHeightForPosition(bot.position(), bot.vertical.Position, 0) >=
           bot.map().GetHeightForPosition(place->Position, vertical->Position, 0);
  }
};

// Hunts a weaker enemy.
struct PlayerChasingAction {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    if (!bot.isDue()) return;
    const Vec2* prey = bot.positionOf(mind.chasingTargetEntity);
    if (!prey) return;
    const LiveData* live = bot.f.get<LiveData>(mind.chasingTargetEntity);
    if (bot.f.Config().canShootOtherPlayers && live) {
      if (!isWorthIt(bot, *prey, *live)) {
        mind.chasingTargetEntity = {};
        return;
      }
      mind.targetEntity = mind.chasingTargetEntity;
    }
    Vec2 back = (bot.position() - *prey).normalized();
    // Gives up the prey, but this update still computes a path to the target that stands.
    if (isPoisoned(bot, *prey + back)) mind.chasingTargetEntity = {};
    else bot.goTo(*prey + back);
    Fixed range = bot.attack().shootRange;
    if (sqrDistance(*prey, bot.position()) < range * range) {
      Fixed arm = bot.rng.nextFixed(range / 2, range), angle = bot.rng.nextFixed(0.1_fp, Fixed::ratio(1, 3));
      mind.mainTargetPosition = *prey + rotate(back, angle * bot.side()) * arm;
    }
    AggresiveFollow::UpdateBotRotationAngleSign(bot);
    ComputePath(bot);
    bot.actAgainIn(0.25_fp, Fixed::ratio(1, 3));
  }

 private:
  static bool isWorthIt(const BotOnField& bot, Vec2 prey, const LiveData& live) {
    int strength = live.hp + live.kevlar;
    // The prey must be alive, within 12, and clearly weaker: against 100 of hp and kevlar
    // together, the bot needs more than 110.
    if (sqrDistance(prey, bot.position()) > 144 || !live.hp || Fixed(bot.strength()) <= Fixed(strength) * 1.1_fp)
      return false;
    const LiveData* other =
        bot.isCharacter(bot.mind.targetEntity) ? bot.f.get<LiveData>(bot.mind.targetEntity) : nullptr;
    // The current enemy is kept if he is weaker than the prey. If he is the prey, both are equal
    // and the hunt goes on.
    return !other || other->hp + other->kevlar >= strength;
  }
};

// Walks to the fight of a friend who is far away.
struct FindAimNearTeammates {
  void Update(BotOnField& bot) const {
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    for (auto [entity, character, transform, live, aim] :
         bot.f.each<PlayerCharacter, Transform2D, LiveData, AimData>()) {
      // Friends nearer than 11 are passed over, which leaves out the bot itself as well. The first
      // friend that fits is taken, not the nearest.
      if (bot.isEnemy(live.myOwner) || sqrDistance(transform.Position, bot.position()) < 121 ||
          !bot.isCharacter(aim.aimed))
        continue;
      const Vec2* enemy = bot.positionOf(aim.aimed);
      if (!enemy) continue;
      bot.goTo(*enemy);
      ComputePath(bot);
      bot.actAgainIn(1, 1.25_fp);
      bot.mind.targetEntity = {};
      return;
    }
  }
};

// Runs from danger.
struct SelfAwarenessAction {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    if (!bot.isDue()) return;
    if (mind.runAwayTimer > 0) {
      // A zero position stands for no known danger; a point off the bot along Up() takes its
      // place, so that there is something to run from.
      if (mind.dangerEntityPosition == Vec2{}) mind.dangerEntityPosition = bot.position() + bot.transform.Up();
      mind.mainTargetPosition = bot.zone().GetFarthestPointInPlayArea(bot.position(), mind.dangerEntityPosition);
    } else if (!mind.validMainTarget || !bot.zone().IsInMapCircle(mind.mainTargetPosition, 0)) {
      mind.mainTargetPosition = bot.zone().GetRandomPointInPlayArea(1, bot.rng);
    }
    LimitTargetToDistance(bot);
    // isSafeBeside() runs only when the target is poisoned, and then moves it. If both sides fail,
    // validMainTarget stays false, so the next turn draws a new random point unless the bot is
    // running away.
    mind.validMainTarget = !isPoisoned(bot, mind.mainTargetPosition) || isSafeBeside(bot);
    if (mind.validMainTarget) {
      ComputePath(bot);
      bot.actAgainIn(Fixed::ratio(1, 3), 0.75_fp);
    } else {
      ComputePathIfEnded(bot);
      bot.actAgainIn(0.1_fp, 0.25_fp);
    }
  }

 private:
  // Moves the target round the middle of the map, to one side or else to the other. True when no poison lies there.
  static bool isSafeBeside(BotOnField& bot) {
    Vec2& target = bot.mind.mainTargetPosition;
    // Both turns start from this copy. Turning the moved target back by the same angle would only
    // lead to the poisoned point again.
    Vec2 poisoned = target;
    Fixed angle = bot.rng.nextFixed(0.1_fp, 0.5_fp) * bot.side();
    target = rotate(poisoned, angle);
    if (!isPoisoned(bot, target)) return true;
    target = rotate(poisoned, -angle);
    return !isPoisoned(bot, target);
  }
};
}  // namespace

void addBotFighting(Leaves& leaves) {
  addBotLeaf<AggresiveFollowAction>(leaves, "AggresiveFollow");
  addBotLeaf<PlayerChasingAction>(leaves, "PlayerChasingAction");
  addBotLeaf<FindAimNearTeammates>(leaves, "FindAimNearTeammates");
  addBotLeaf<SelfAwarenessAction>(leaves, "SelfAwarenessAction");
}
