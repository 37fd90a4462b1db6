// Where the last one wins, nobody gets far by standing about: whoever is idle (Idle.h) is hunted, also by the hurt, as
// he is no danger.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/Idle.h"
#include "simulation/combat/WeaponDefinition.h"

namespace {
// A bush where somebody hides for long is searched, and he is pushed out of it.
bool isSeen(const Frame& f, EntityRef character) {
  const LiveData* live = f.get<LiveData>(character);
  return live && AimHelper::IsTargetable(f, f.get<AimHelper>(character), *live);
}

EntityRef nearestPrey(BotOnField& bot) {
  EntityRef prey;
  Fixed nearest = fixed::LARGEST;
  for (const PlayerHolder& other : bot.f.players()) {
    if (other.state != PlayerState::Live || !bot.isEnemy(other.player) || !isIdle(bot.f, other.character)) continue;
    Vec2 place = *bot.positionOf(other.character);
    Fixed away = sqrDistance(place, bot.position());
    if (away >= nearest || !bot.zone().IsInMapCircle(place, 1) || PickTargetHelpers::isPoisoned(bot, place)) continue;
    nearest = away;
    prey = other.character;
  }
  return prey;
}

struct SeesEasyPrey {
  bool Decide(BotOnField& bot) const {
    const RuntimeConfig& config = bot.f.Config();
    return config.canShootOtherPlayers && !config.AllowRespawn() && !bot.isMinigunRunning() && nearestPrey(bot);
  }
};

// Where one gets onto the bridge that he stands on, if he is above all shots from here.
std::optional<Vec2> wayUp(const BotOnField& bot, EntityRef prey) {
  constexpr Fixed SHOTS = 0.95_fp;  // so high fly the lowest
  const Fixed feet = bot.f.need<TransformVertical>(prey).Position;
  if (feet <= bot.vertical.Position + SHOTS) return std::nullopt;
  const auto entry = PickTargetHelpers::CheckForEntryPoint(bot, *bot.positionOf(prey), feet);
  return entry ? std::optional(entry->point) : std::nullopt;
}

// Goes up to him and round him, so that nothing stays between them.
struct HuntEasyPrey {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    bot.actAgainIn(0.25_fp, 0.5_fp);
    EntityRef prey = nearestPrey(bot);
    if (!prey) return;
    bot.mind.targetEntity = prey;
    Vec2 place = *bot.positionOf(prey), back = (bot.position() - place).normalized();
    Fixed away = isSeen(bot.f, prey) ? bot.attack().shootRange / 2 : Fixed(0);
    bot.goTo(wayUp(bot, prey).value_or(place + rotate(back, 0.5_fp * bot.side()) * away));
    PickTargetHelpers::LimitTargetToDistance(bot);
    PickTargetHelpers::ComputePath(bot);
  }
};
}  // namespace

void addEasyPrey(Leaves& leaves) {
  addBotLeaf<SeesEasyPrey>(leaves, "SeesEasyPrey");
  addBotLeaf<HuntEasyPrey>(leaves, "HuntEasyPrey");
}
