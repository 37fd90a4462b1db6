// What bots do while they aren't fighting: collect, stay out of trouble, follow the play zone, wander.

#include "simulation/ai/ItemSearch.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

namespace {
constexpr Fixed ON_SCREEN = 64;  // squared: a character this near is on the screen, even of an upright phone

// In modes with respawns, and in short rounds, bots look for fights: they go for the nearest enemy, and fetch only
// items close by. If they fetched items from afar, players would see nobody half of the time. Where players can't be
// shot, bots have nothing better to do than to fetch items.
bool isOutForFights(const BotOnField& bot) {
  const RuntimeConfig& config = bot.f.Config();
  return config.canShootOtherPlayers && (config.gameType == GameType::Teambattle || config.AllowRespawn());
}

// A bot without an item to fetch goes where a friend fights, else to the nearest enemy, else to a random far point
// (`nonLimitedTarget`), preferably ahead. In a behaviour graph, Wander must run before ActiveSearch, which sends a bot
// without a target to any random point.
struct Wander {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    bool thinksNow = mind.botReactionTimer <= bot.f.DeltaTime();
    if (!thinksNow || bot.f.exists(mind.targetEntity)) return;
    std::optional<Vec2> next = fightOfFriend(bot);
    if (!next) next = nearestEnemy(bot);
    if (!next && ItemSearch::isOnItsWay(bot)) return;
    if (!next && mind.validMainTarget && isFarEnough(bot, mind.nonLimitedTarget)) next = mind.nonLimitedTarget;
    if (!next) next = pointAhead(bot);
    if (!next) return;
    bot.goTo(*next);
    LimitTargetToDistance(bot);
    ComputePath(bot);
    // If no path leads to nonLimitedTarget, the bot's own position replaces it. Wander chooses a new point next time.
    if (!ItemSearch::isOnItsWay(bot)) mind.nonLimitedTarget = bot.position();
  }

 private:
  static std::optional<Vec2> fightOfFriend(BotOnField& bot) {
    constexpr Fixed IN_EARSHOT = 25;
    std::optional<Vec2> nearest;
    if (!bot.f.Config().IsTeamGame() || bot.rng.nextFraction() >= bot.difficulty.TeamPlayProbability) return nearest;
    for (auto [entity, character, live, aim] : bot.f.each<PlayerCharacter, LiveData, AimData>()) {
      const Vec2* enemy = entity != bot.character() && bot.isFriend(live.myOwner) && bot.isCharacter(aim.aimed)
                              ? bot.positionOf(aim.aimed)
                              : nullptr;
      if (!enemy || sqrDistance(*enemy, bot.position()) > IN_EARSHOT * IN_EARSHOT || !isFarEnough(bot, *enemy))
        continue;
      if (!nearest || sqrDistance(*enemy, bot.position()) < sqrDistance(*nearest, bot.position())) nearest = *enemy;
    }
    return nearest;
  }

  // The position of the nearest enemy. None in modes where the last one alive wins: there the shrinking zone brings
  // players together.
  static std::optional<Vec2> nearestEnemy(BotOnField& bot) {
    std::optional<Vec2> nearest;
    if (!isOutForFights(bot)) return nearest;
    for (auto [entity, character, live, transform] : bot.f.each<PlayerCharacter, LiveData, Transform2D>()) {
      const Vec2 at = transform.Position;
      if (live.hp <= 0 || !CompareHelpers::IsShootableEnemy(bot.f, bot.live.myOwner, live.myOwner) ||
          sqrDistance(at, bot.position()) < ON_SCREEN || isPoisoned(bot, at))
        continue;
      if (!nearest || sqrDistance(at, bot.position()) < sqrDistance(*nearest, bot.position())) nearest = at;
    }
    return nearest;
  }

  static std::optional<Vec2> pointAhead(BotOnField& bot) {
    std::optional<Vec2> best;
    Vec2 ahead = rotate(Vec2::up(), bot.mind.moveAngle);
    Fixed straightest = -2;
    for (int attempt = 0; attempt < 3; attempt++) {
      Vec2 point = bot.zone().GetRandomPointInNextPlayArea(0, bot.rng);
      Fixed straight = dot((point - bot.position()).normalized(), ahead);
      if (straight > straightest && isFarEnough(bot, point)) {
        straightest = straight;
        best = point;
      }
    }
    return best;
  }

  static bool isFarEnough(BotOnField& bot, Vec2 point) {
    return sqrDistance(point, bot.position()) > 100 && bot.zone().IsInNextSafeArea(point) && !isPoisoned(bot, point);
  }
};

struct ActiveSearch {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    bool isBusy = true, moved = false;
    if (!HaveValidTargetEntity(bot)) {
      ItemSearch::Range range;
      if (isOutForFights(bot)) range.sqrRadius = ON_SCREEN;
      isBusy = mind.itemPickTimer <= 0 && ItemSearch::findTarget(bot, range);
      moved = isBusy || ItemSearch::craftTarget(bot);
      if (isBusy && bot.f.has<Treasure>(mind.targetEntity))
        bot.f.logVerified("#BOT# {0} (player {1}) pick treasure gift {2} as target", bot.character(), bot.mind.holder,
                          mind.targetEntity);
      if (!moved) {
        mind.targetEntity = {};
        moved = ItemSearch::findRoamingPoint(bot, false);
      }
    }
    if (mind.targetEntity) moved |= ValidateItemPosition(bot);
    if (bot.staysToShoot()) {
      bool isPrey = bot.isAimingAtCharacter() || bot.f.has<Treasure>(bot.aim.aimed);
      mind.set(PlayerBot::SHOOTING, isPrey || (!isBusy && bot.f.exists(bot.aim.aimed)));
    }
    if (moved || !bot.hasPath()) ComputePath(bot);
    bot.actAgain();
  }
};

struct SafeMoveAround {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    UpdateItemIgnoreTimer(bot);
    if (bot.staysToShoot()) mind.set(PlayerBot::SHOOTING, false);
    if (!bot.isDue()) return;
    bool hadItem = bot.f.has<TakeableItem>(mind.targetEntity);
    if (!hadItem) mind.targetEntity = {};
    bool isHealthy = Fixed(bot.strength()) >= bot.difficulty.hpFractToForceHeal * bot.live.maxHP;
    int pickLimit = 3;
    if (isHealthy) pickLimit = bot.rng.nextInt(0, 100) > bot.mind.collectorProbability;
    if (keepsItem(bot, isHealthy)) {
      if (ValidateItemPosition(bot) || !bot.hasPath()) ComputePath(bot);
    } else if ((mind.itemPickTimer <= 0 && findItem(bot, isHealthy, pickLimit)) || ItemSearch::craftTarget(bot)) {
      ValidateItemPosition(bot);
      ComputePath(bot);
    } else {
      mind.targetEntity = {};
      bool keepsWay = !hadItem && ItemSearch::isOnItsWay(bot) && !isPoisoned(bot, mind.mainTargetPosition);
      if (!keepsWay && (backsAway(bot) || ItemSearch::findRoamingPoint(bot, true))) ComputePath(bot);
      else ComputePathIfEnded(bot);
    }
    bot.actAgain();
  }

 private:
  static bool keepsItem(BotOnField& bot, bool isHealthy) {
    if (!HaveValidItemToTake(bot)) return false;
    if (isHealthy) return true;
    const TakeableItemData* data = bot.f.get<TakeableItemData>(bot.mind.targetEntity);
    EntityRef taker = bot.f.need<TakeableItem>(bot.mind.targetEntity).takeingPlayer;
    return data && (!taker || taker == bot.character()) && RateTakeableItem(bot.f, bot.mind, *data, bot.holder) > 2;
  }

  static bool findItem(BotOnField& bot, bool isHealthy, int pickLimit) {
    Fixed radius = 576, toCrate = 484;
    EntityRef crate = isHealthy ? ItemSearch::nearestSmallCrate(bot, toCrate) : EntityRef{};
    if (crate) {
      radius = toCrate;
      pickLimit = 2;
    }
    EntityRef item = PickBestItemToTakeInNear(bot, pickLimit, bot.position(), radius);
    if (!item && !crate) return false;
    bot.mind.targetEntity = item ? item : crate;
    return true;
  }

  // Makes the bot back away from a crowd, of friends or enemies.
  static bool backsAway(BotOnField& bot) {
    Vec2 sum;
    int count = 0;
    for (const Hit2D& hit :
         bot.f.Physics().overlap(Shape2D::circle(13), bot.position(), 0, EngineLayers::PlayerMask, HIT_MOVING))
      if (const Vec2* other = bot.positionOf(hit.entity)) {
        sum += (bot.position() - *other).normalized();
        count++;
      }
    if (!count) return false;
    Vec2 average{sum.x / count, sum.y / count};
    if (fixed::abs(average.x) + fixed::abs(average.y) <= 0.5_fp) return false;
    Vec2 point = bot.position() + rotate(average, bot.rng.nextFixed(-0.2_fp, 0.2_fp)) * 15;
    if (!bot.zone().IsInMapCircle(point, 1)) return false;
    bot.goTo(point);
    return true;
  }
};

struct MoveToSafaArea {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    const auto* circle = std::as_const(bot.f).Global().mapData.data.get<ReducingData>();
    bool isShrinking = circle && circle->nextSafeRadius > 0;
    Vec2 target = bot.mind.mainTargetPosition;
    bool isSafe = bot.mind.validMainTarget &&
                  (isShrinking ? bot.zone().IsInNextSafeArea(target, 3) : bot.zone().IsInMapCircle(target, 0));
    if (!isSafe)
      bot.goTo(isShrinking ? bot.zone().GetRandomPointInNextPlayArea(9, bot.rng)
                           : bot.zone().GetRandomPointInPlayArea(1, bot.rng));
    LimitTargetToDistance(bot);
    if (!isSafe || !bot.hasPath()) ComputePath(bot);
    bot.actAgainIn(Fixed::ratio(1, 3), 0.75_fp);
  }
};

struct RandomPointToGo {
  void Update(BotOnField& bot) const {
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    bot.mind.targetEntity = {};
    if (ItemSearch::findRoamingPoint(bot, true) || !bot.hasPath()) ComputePath(bot);
    bot.actAgainIn(0.25_fp, 1);
  }
};
}  // namespace

void addBotRoaming(Leaves& leaves) {
  addBotLeaf<Wander>(leaves, "Wander");
  addBotLeaf<ActiveSearch>(leaves, "ActiveSearch");
  addBotLeaf<SafeMoveAround>(leaves, "SafeMoveAround");
  addBotLeaf<MoveToSafaArea>(leaves, "MoveToSafaArea");
  addBotLeaf<RandomPointToGo>(leaves, "RandomPointToGo");
}
