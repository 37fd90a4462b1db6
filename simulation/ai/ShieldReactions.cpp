// How bots fight somebody behind a shield.

#include "simulation/ai/AggresiveFollow.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/BulletComponents.h"

using namespace PickTargetHelpers;

namespace {
// If a hostile shield stands near the bot or between it and the enemy, the bot goes to the far side of the enemy.
// Without such a shield, the bot goes to the near side.
struct ReactOnBulletShieldAction {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    const Vec2* enemy = bot.isCharacter(bot.mind.targetEntity) ? bot.positionOf(bot.mind.targetEntity) : nullptr;
    if (!enemy) return;
    Fixed nearestShield = 1000;
    if (!passesShield(bot, *enemy, nearestShield)) bot.goTo(placeAgainst(bot, *enemy, nearestShield));
    ComputePath(bot);
    bot.actAgainIn(0.2_fp, Fixed::ratio(1, 3));
  }

 private:
  // If a shield stands between the bot and the enemy, the bot goes to a place behind the enemy. False without a shield.
  static bool passesShield(BotOnField& bot, Vec2 enemy, Fixed& nearestShield) {
    Fixed toEnemy = distance(enemy, bot.position());
    for (auto [entity, shield, transform] : bot.f.each<BulletShield, Transform2D>()) {
      Vec2 way = transform.Position - bot.position();
      Fixed away = way.length();
      if (bot.isFriend(shield.owner) || away >= 25) continue;
      nearestShield = fixed::min(nearestShield, away);
      if (dot(way.normalized(), bot.aim.aimDirection) <= 0.75_fp || away >= toEnemy) continue;
      Fixed angle = bot.rng.nextFixed(Fixed::ratio(1, 3), 0.5_fp) * bot.side(),
            arm = bot.rng.nextFixed(1, Fixed::ratio(4, 3));
      Vec2 flank = enemy + rotate((enemy - bot.position()).normalized(), -angle) * arm;
      if (isPoisoned(bot, flank)) continue;
      bot.goTo(flank);
      return true;
    }
    return false;
  }

  static Vec2 placeAgainst(BotOnField& bot, Vec2 enemy, Fixed nearestShield) {
    Fixed toEnemy = distance(enemy, bot.position());
    if (bot.mind.lamaTimer >= 1 && toEnemy < bot.attack().shootRange * 1.1_fp && bot.isShooting())
      return bot.position();
    bool isOpen = nearestShield > 4 || toEnemy < 3;
    Vec2 base = (isOpen ? bot.position() - enemy : enemy - bot.position()).normalized();
    Fixed arm = bot.rng.nextFixed(1.5_fp, 3),
          angle = bot.rng.nextFixed(0.2_fp, isOpen ? 0.5_fp : Fixed(2)) * bot.side();
    Vec2 place = enemy + rotate(base, angle) * arm;
    return isPoisoned(bot, place) ? enemy + rotate(base, -angle) * (3 * arm) : place;
  }
};

// If the enemy is inside a hostile dome, the bot goes into the dome. If the enemy is just outside, the bot goes to a
// place that is farther from the dome than the enemy.
struct ReactOnSphereShield {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    const Vec2* enemy = bot.isCharacter(bot.mind.targetEntity) ? bot.positionOf(bot.mind.targetEntity) : nullptr;
    if (!enemy) return;
    Fixed radius = bot.f.Config().abilityShieldSphereRadius, range = bot.attack().shootRange;
    for (auto [entity, sphere] : bot.f.each<ShieldSphere>()) {
      if (bot.isFriend(sphere.owner)) continue;
      Fixed away = sqrDistance(sphere.position, *enemy);
      if (away < radius * radius) {
        bot.mind.validMainTarget =
            AggresiveFollow::ShootInSafeArea(bot, sphere.position, radius - 0.75_fp, fixed::HALF_PI);
      } else if (away < (radius + 3) * (radius + 3)) {
        Fixed angle = bot.rng.nextFixed(0.01_fp, fixed::HALF_PI) * bot.side(),
              arm = bot.rng.nextFixed(range / 3, range * 3 / 4);
        Vec2 place = *enemy + rotate((*enemy - sphere.position).normalized(), angle) * arm;
        if (!isPoisoned(bot, place)) bot.goTo(place);
      }
    }
    ComputePath(bot);
    bot.actAgainIn(0.1_fp, 0.2_fp);
  }
};
}  // namespace

void addShieldReactions(Leaves& leaves) {
  addBotLeaf<ReactOnBulletShieldAction>(leaves, "ReactOnBulletShieldAction");
  addBotLeaf<ReactOnSphereShield>(leaves, "ReactOnSphereShield");
}
