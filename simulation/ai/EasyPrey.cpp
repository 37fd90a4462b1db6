// In modes where the last one alive wins, bots hunt idle players (Idle.h). Even hurt bots do, as an idle player is no
// danger.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/Idle.h"
#include "simulation/combat/WeaponDefinition.h"

namespace {
// Whether the bot can aim at the character. It can't while a bush hides him: then HuntEasyPrey walks right into him, to
// push him out of the bush.
bool canBeAimedAt(const Frame& f, EntityRef character) {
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

// Where the bot can get up to its prey, if the prey stands on a bridge that is too high to shoot at it from here.
std::optional<Vec2> wayUp(const BotOnField& bot, EntityRef prey) {
  // LMG bullets fly this high above the shooter's feet. Only grenade launchers shoot from lower.
  constexpr Fixed SHOTS = 0.95_fp;
  const Fixed feet = bot.f.need<TransformVertical>(prey).Position;
  if (feet <= bot.vertical.Position + SHOTS) return std::nullopt;
  const auto entry = PickTargetHelpers::CheckForEntryPoint(bot, *bot.positionOf(prey), feet);
  return entry ? std::optional(entry->point) : std::nullopt;
}

// The bot goes up to its prey and round it, so that no wall stays between them.
struct HuntEasyPrey {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    bot.actAgainIn(0.25_fp, 0.5_fp);
    EntityRef prey = nearestPrey(bot);
    if (!prey) return;
    bot.mind.targetEntity = prey;
    Vec2 place = *bot.positionOf(prey), back = (bot.position() - place).normalized();
    Fixed away = canBeAimedAt(bot.f, prey) ? bot.attack().shootRange / 2 : Fixed(0);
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
