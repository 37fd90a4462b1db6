// The beginner's opponents: they keep him busy and don't finish him off.

#include "simulation/ai/AggresiveFollow.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/WeaponDefinition.h"

namespace {
struct TutorialBotShootAction {
  // Shoots only while something is aimed at and the target has hit points to lose. A character at
  // 399 is spared, one at 400 is not; targets that aren't characters are shot at whatever their
  // health.
  void Update(BotOnField& bot) const {
    constexpr int SPARED_BELOW = 400;  // hit points
    const LiveData* live = bot.f.get<LiveData>(bot.mind.targetEntity);
    bool isSpared = live && bot.isCharacter(bot.mind.targetEntity) && live->hp < SPARED_BELOW;
    bot.mind.set(PlayerBot::SHOOTING, live && !isSpared && bot.f.exists(bot.aim.aimed));
  }
};

// Circles the player at the range of its gun.
struct TutorialFollow {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    if (!bot.isDue()) return;
    const Vec2* player = bot.isCharacter(mind.targetEntity) ? bot.positionOf(mind.targetEntity) : nullptr;
    // Without a target, this turn just picks the first human player whose character exists. The
    // walking starts at a later turn.
    if (!player) {
      for (const PlayerHolder& holder : bot.f.players())
        if (!holder.bot && bot.f.exists(holder.character)) {
          mind.targetEntity = holder.character;
          break;
        }
    } else {
      Fixed range = bot.attack().shootRange;
      // A goal within about 0.7 of the range from the player is still good, 7 units for a range of
      // 10, so the bot sometimes keeps it and rests for longer.
      if (sqrDistance(mind.mainTargetPosition, *player) <= range * range / 2 && bot.rng.nextInt(0, 3) == 0)
        return bot.actAgainIn(1, 2);
      // The direction from the player to the bot is turned by a small angle, so repeated steps
      // lead around the player. For a range of 10 the new place is 5 to 10 units from him.
      Fixed arm = bot.rng.nextFixed(range / 2, range),
            angle = bot.rng.nextFixed(0.1_fp, Fixed::ratio(1, 3)) * bot.side();
      bot.goTo(*player + rotate((bot.position() - *player).normalized(), angle) * arm);
      AggresiveFollow::UpdateBotRotationAngleSign(bot);
      PickTargetHelpers::ComputePath(bot);
    }
    bot.actAgainIn(0.1_fp, 0.25_fp);
  }
};
}  // namespace

void addTutorialBots(Leaves& leaves) {
  addBotLeaf<TutorialBotShootAction>(leaves, "TutorialBotShootAction");
  addBotLeaf<TutorialFollow>(leaves, "TutorialFollow");
}
