/*
 * Lets bots fight over the machine of a payload match: when to go there, when to break off and
 * where to stand. PayloadMech::look collects the machine's data afresh for each caller. The rest
 * is tied together by the bot's interestEntity: AggressivelyAttackPayloadMech sets it, and
 * RobotInterestItemAction sends the bot to the machine while it is set and clears it once the bot
 * is not needed or finds no place. AggressiveMechDefenseInFrontAction chooses a place only while
 * there is no such interest.
 */
#include "simulation/ai/PayloadMech.h"

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

std::optional<PayloadMech::View> PayloadMech::look(const Frame& f) {
  const auto* settings = f.Config().modeData.as<PayloadGameModeData>();
  const auto* game = f.Global().modeSpecific.get<PayloadGame>();
  const Payload* payload = game ? f.get<Payload>(game->mechRef) : nullptr;
  const Transform2D* transform = game ? f.get<Transform2D>(game->mechRef) : nullptr;
  if (!settings || !payload || !transform) return {};
  // The view refers to the payload and the settings instead of copying them, so use it at once and
  // don't keep it across frames.
  return View{game->mechRef, *payload, *settings, transform->Position};
}

int PayloadMech::NumberOfFriendlyMechControllers(const BotOnField& bot, const View& mech) {
  int count = 0;
  for (auto [entity, character, transform, live] : bot.f.each<PlayerCharacter, Transform2D, LiveData>()) {
    if (!bot.isFriend(live.myOwner) ||
        sqrDistance(transform.Position, mech.position) >= mech.settings.controlRadius * mech.settings.controlRadius)
      continue;
    const PlayerBot* other = bot.f.get<PlayerBot>(character.botData);
    // A character without a PlayerBot counts by its presence alone. The loop makes no exception
    // for the asking bot.
    count += !other || other->interestEntity.type == EntityTypes::PayloadMech;
  }
  return count;
}

namespace {
// Also false when there is no machine, so a negated isOurs doesn't prove that the enemies hold it.
bool isOurs(const BotOnField& bot) {
  auto mech = PayloadMech::look(bot.f);
  return mech && mech->payload.controlingTeam == bot.holder.team;
}

// Decides whether the bot goes to the machine now. If so, the machine becomes the bot's interestEntity.
struct AggressivelyAttackPayloadMech {
  bool Decide(BotOnField& bot) const {
    auto mech = PayloadMech::look(bot.f);
    if (!mech || bot.mind.interestEntity.type != EntityTypes::None) return false;
    // The random number is drawn even outside decision frames. Testing isDecisionFrame first would
    // shift the bot's later random numbers.
    bool isWilling = bot.rng.nextFraction() <= bot.difficulty.TeamPlayProbability;
    if (!isWilling || !bot.isDecisionFrame()) return false;
    // A machine that is already ours needs no more help if two friends are counted there, and a
    // bot that is fighting a character doesn't leave for it.
    if (isOurs(bot) &&
        (PayloadMech::NumberOfFriendlyMechControllers(bot, *mech) > 1 || bot.isCharacter(bot.mind.targetEntity)))
      return false;
    if (sqrDistance(mech->position, bot.position()) <= mech->settings.controlRadius * mech->settings.controlRadius)
      return false;
    bot.mind.interestEntity = {EntityTypes::PayloadMech, mech->mech};
    return true;
  }
};
// A bot that had to flee recovers before it goes back to the machine, or it would run to and fro until it dies.
struct IsTooHurtForMech {
  bool Decide(BotOnField& bot) const {
    EntityTypes interest = bot.mind.interestEntity.type;
    bool isAboutMech =
        interest == EntityTypes::PayloadMech || (interest == EntityTypes::None && PayloadMech::look(bot.f));
    // The bot must be fitter than its usual limit before it returns: a SelfAwarenessHpLimit of 0.4
    // demands 0.65. The cap of 0.8 keeps a cautious bot, with 0.7 for instance, from waiting for
    // 0.95.
    return isAboutMech && !bot.isStrongerThan(fixed::min(bot.difficulty.SelfAwarenessHpLimit + 0.25_fp, 0.8_fp));
  }
};
struct IsMechDrivenOff {  // the enemies' team controls the machine
  bool Decide(BotOnField& bot) const {
    auto mech = PayloadMech::look(bot.f);
    // A controlingTeam above 1 means that neither team has control, which doesn't count as driven
    // off.
    return mech && mech->payload.controlingTeam <= 1 && !isOurs(bot);
  }
};
struct AggressiveMechDefense {
  bool Decide(BotOnField& bot) const {
    return bot.isDecisionFrame() && PayloadMech::look(bot.f) && bot.mind.interestEntity.type == EntityTypes::None &&
           isOurs(bot) && !bot.isCharacter(bot.mind.targetEntity) &&
           bot.isStrongerThan(bot.difficulty.hpFractToForceHeal);
  }
};
struct StopAggressiveMechDefense {
  bool Decide(BotOnField& bot) const {
    // Without a machine the defence ends at once; the other reasons wait for a decision frame.
    if (!PayloadMech::look(bot.f)) return true;
    return bot.isDecisionFrame() &&
           (bot.isCharacter(bot.mind.targetEntity) || !isOurs(bot) || isPoisoned(bot, bot.mind.mainTargetPosition));
  }
};

// Waits ahead of the machine, on the path that it will take.
struct AggressiveMechDefenseInFrontAction {
  void Update(BotOnField& bot) const {
    // Has to run before the isDue test, since it subtracts one frame's time per call and would
    // otherwise run slow.
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    auto mech = PayloadMech::look(bot.f);
    // picksPlace stands last because it changes the bot's target; the tests before it must have
    // passed by then.
    if (!mech || !isOurs(bot) || bot.mind.interestEntity.type != EntityTypes::None || !picksPlace(bot, *mech))
      ComputePathIfEnded(bot);
    else ComputePath(bot);
    bot.actAgainIn(0.1_fp, Fixed::ratio(1, 3));
  }

 private:
  static bool picksPlace(BotOnField& bot, const PayloadMech::View& mech) {
    const PayloadPath& path = bot.map().payloadPath;
    Vec2 point = path.GetTargetPoint(mech.payload), way = point - mech.position;
    Fixed near = 2 * mech.settings.controlRadius;
    // If the machine is within two control radii of its next point, the bot waits at the one
    // after. With a radius of 5, that happens below 10 units. The variable way keeps the direction
    // to the first point.
    if (way.sqrLength() < near * near) point = path.GetNextTargetPoint(mech.payload);
    // Shifts the centre by -7 to 6 units along the way, then picks a place 2 to 5 units from it,
    // so that bots don't gather on one spot.
    return PickRandomPointInRing(bot, point + way.normalized() * bot.rng.nextInt(-7, 7), 2, 5);
  }
};

// The bot goes to a place near the payload mech, within its controlRadius.
struct RobotInterestItemAction {
  void Update(BotOnField& bot) const {
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    auto mech = PayloadMech::look(bot.f);
    if (!mech) return bot.f.logError("#RobotItemAction# PayloadGameModeData is null!");
    // Here it takes three friends to make a bot turn away, but two are enough to stop one from
    // setting out. A bot already on its way therefore doesn't give up when a second friend
    // arrives.
    bool isBusy = isOurs(bot) && (PayloadMech::NumberOfFriendlyMechControllers(bot, *mech) > 2 ||
                                  bot.isCharacter(bot.mind.targetEntity));
    bool moved = !isBusy && bot.mind.interestEntity.type == EntityTypes::PayloadMech && picksPlace(bot, *mech);
    // Dropping the interest frees the bot for other aims. It still gets a path below if it has
    // none.
    if (!moved) bot.mind.interestEntity.type = EntityTypes::None;
    if (moved || !bot.hasPath()) ComputePath(bot);
    if (bot.mind.validMainTarget) bot.actAgainIn(Fixed::ratio(1, 3), 0.75_fp);
    else bot.actAgainIn(0.1_fp, 0.2_fp);
  }

 private:
  static bool picksPlace(BotOnField& bot, const PayloadMech::View& mech) {
    const Collider2D* collider = bot.f.get<Collider2D>(mech.mech);
    // Keeps the bot 1.5 units clear of the machine's body; without a collider, the body counts as
    // a point.
    Fixed avoid = (collider ? collider->shape.radius() : Fixed(0)) + 1.5_fp;
    // Takes the nearest of four random places: on its way to a farther one, a bot could run to and fro at a wall.
    std::optional<Vec2> nearest;
    for (int attempt = 0; attempt < 4; attempt++) {
      if (!PickRandomPointInRing(bot, mech.position, avoid, mech.settings.controlRadius)) continue;
      Vec2 place = bot.mind.mainTargetPosition;
      bool isNearer = !nearest || sqrDistance(place, bot.position()) < sqrDistance(*nearest, bot.position());
      if (isNearer && !isPoisoned(bot, place)) nearest = place;
    }
    // Each successful attempt has overwritten the bot's target, so the nearest place must be set
    // again at the end.
    if (nearest) bot.goTo(*nearest);
    return nearest.has_value();
  }
};
}  // namespace

void addPayloadMech(Leaves& leaves) {
  addBotLeaf<AggressivelyAttackPayloadMech>(leaves, "AggressivelyAttackPayloadMech");
  addBotLeaf<IsTooHurtForMech>(leaves, "IsTooHurtForMech");
  addBotLeaf<IsMechDrivenOff>(leaves, "IsMechDrivenOff");
  addBotLeaf<AggressiveMechDefense>(leaves, "AggressiveMechDefense");
  addBotLeaf<StopAggressiveMechDefense>(leaves, "StopAggressiveMechDefense");
  addBotLeaf<AggressiveMechDefenseInFrontAction>(leaves, "AggressiveMechDefenseInFrontAction");
  addBotLeaf<RobotInterestItemAction>(leaves, "RobotInterestItemAction");
}
