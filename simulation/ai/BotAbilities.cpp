// How bots choose and use their ability and gadgets, and how they notice danger and the devices of friends near by.

#include "simulation/ai/Bot.h"
#include "simulation/ai/PlayerBotSystem.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"

namespace {
// Runs a bot's use of its ability and gadgets in two steps: one run looks around and chooses, a
// later one acts. Between them only abilityCode and abilityTimer in the bot's mind carry the
// decision, and the timer's random length serves as the bot's reaction time. A run that chooses
// first gathers this summary of the fighters around the bot, then lets it look for cover, then
// judges danger, and last asks the hero and gadget configs what is usable. The same pass also lets
// gadgets and drones near by change the mind.
struct Surroundings {
  int enemies = 0;
  Vec2 enemyPositions;  // their sum
  Fixed enemyWeight, allyWeight;
  bool isTargetableNear = false, isAliveNear = false, isReallyNear = false, isFriendlyNear = false;
};

// A maximum of 0 gives 0 instead of a division by zero, so a fighter who has no armour counts by
// health alone.
Fixed share(int value, int most) { return most ? Fixed::ratio(value, most) : Fixed(0); }

// How much a fighter counts when the bot compares friends with enemies. None for what doesn't fight.
std::optional<Fixed> weightOf(const BotOnField& bot, EntityRef entity, const LiveData& live) {
  const BotDifficultyDefinition& difficulty = bot.difficulty;
  // With a factor of 1, full armour and full health weigh 2, and half health without armour weighs
  // 0.5. Zombies and NPCs weigh the same however hurt they are.
  if (bot.isCharacter(entity))
    return difficulty.PlayerAwarenessFactor * share(live.kevlar, live.maxKevlar) +
           difficulty.PlayerAwarenessFactor * share(live.hp, live.maxHP);
  if (bot.f.has<Zombie>(entity)) return difficulty.ZombieAwarenessFactor;
  if (bot.f.has<SimpleNPC>(entity)) return difficulty.NpcAwarenessFactor;
  return {};
}

Surroundings lookAround(BotOnField& bot) {
  Frame& f = bot.f;
  Surroundings seen;
  // The circle has a radius of 9 units; the distances below are squared.
  auto hits = f.Physics().overlap(Shape2D::circle(9), bot.position(), 0, EngineLayers::ShootableMask,
                                  HIT_MOVING | HIT_TRIGGERS, Band::of(bot.vertical));
  // At most seven hits are examined, and gadgets, drones and the bot itself use up places too. In
  // a crowd some fighters therefore stay uncounted.
  for (int i = 0; i < std::min(hits.size(), 7); i++) {
    EntityRef entity = hits[i].entity;
    if (entity == bot.character()) continue;
    if (const auto* gadget = f.get<GadgetIngameItem>(entity))
      assetOf<GadgetConfigs>(f)[gadget->gadgetType].BotCheckGadgetAwareness(f, entity, bot.mind, bot.live);
    if (f.has<WraithDrone>(entity))
      ZoeConfig::CheckBotAwarenessOfWraithDrone(f, entity, bot.live, bot.mind, bot.difficulty);
    const LiveData* live = f.get<LiveData>(entity);
    const Vec2* place = bot.positionOf(entity);
    // Whatever has no health, no position or no weight as a fighter is left out of the summary,
    // but the awareness checks above have already run for it.
    std::optional<Fixed> weight = live && place ? weightOf(bot, entity, *live) : std::nullopt;
    if (!weight) continue;
    Fixed away = sqrDistance(*place, bot.position());
    seen.isAliveNear = true;
    if (bot.isEnemy(live->myOwner)) {
      seen.enemies++;
      seen.enemyPositions += *place;
      seen.enemyWeight += *weight;
      seen.isTargetableNear = true;
      // 16 is 4 units squared.
      seen.isReallyNear |= away < 16;
    } else {
      seen.allyWeight += *weight;
      if (seen.isFriendlyNear) seen.isReallyNear |= away < 16;
      else seen.isFriendlyNear = 4 * live->hp < 3 * live->maxHP && away < 20;
    }
  }
  return seen;
}

// A hurt bot that shoots becomes interested in a friend's dome or taunt station near by.
void noticeCover(BotOnField& bot) {
  if (!bot.isShooting() || 4 * bot.live.hp >= 3 * bot.live.maxHP) return;
  auto isNear = [&](PlayerRef owner, Vec2 place) {
    return owner.valid() && bot.isFriend(owner) && sqrDistance(place, bot.position()) < 81;
  };
  for (auto [entity, sphere] : bot.f.each<ShieldSphere>())
    if (isNear(sphere.owner, sphere.position)) {
      // The first match wins, not the nearest, and domes come before stations.
      bot.mind.interestEntity = {EntityTypes::ShieldSphere, entity};
      return;
    }
  for (auto [entity, station, live, transform] : bot.f.each<TauntStationPole, LiveData, Transform2D>())
    if (isNear(live.myOwner, transform.Position)) {
      bot.mind.interestEntity = {EntityTypes::TauntStationPole, entity};
      return;
    }
}

void feelDanger(BotOnField& bot, const Surroundings& seen) {
  int awareness = bot.difficulty.AwarenessOfNearbyEnemies;
  // Set before the early return, so that the flag is also cleared once no enemy is left.
  bot.mind.set(PlayerBot::MULTIPLE_ENEMIES_NEARBY, seen.enemies > awareness);
  // Without enemies there is nothing to flee from, and the average below would divide by zero.
  if (!seen.enemies) return;
  // Integer divisions round each part down. With an awareness of 3, half armour gives 1 and 80 of
  // 100 health gives 2, so courage is 3 and the bot is scared once enemies outweigh friends by 3.
  int courage = (bot.live.maxKevlar ? awareness * bot.live.kevlar / bot.live.maxKevlar : 0) +
                (bot.live.maxHP ? awareness * bot.live.hp / bot.live.maxHP : 0);
  bool isScared = seen.enemyWeight - seen.allyWeight >= courage;
  Vec2 middle{seen.enemyPositions.x / seen.enemies, seen.enemyPositions.y / seen.enemies};
  bot.mind.noticeDanger(bot.f, bot.difficulty, bot.live, middle, isScared, false);
}

void choose(BotOnField& bot, const Surroundings& seen) {
  Frame& f = bot.f;
  BotView view{bot.character(),       bot.mind,         bot.difficulty,    bot.live,
               seen.isTargetableNear, seen.isAliveNear, seen.isReallyNear, seen.isFriendlyNear};
  // Room for the hero ability and one entry for each gadget slot, so the list can't overflow.
  std::array<int8_t, 1 + PlayerAbilityManager::GADGET_SLOTS> candidates;
  int count = 0;
  const RuntimePlayer* player = f.GetPlayerOrBotData(bot.holder);
  if (player && bot.manager.playerAbilityTimer <= 0 &&
      assetOf<HeroConfigs>(f).GetHeroConfig(*player).BotCanAbility(f, view))
    candidates[size_t(count++)] = PlayerAbilityManager::HERO_ABILITY;
  for (int slot = 0; slot < PlayerAbilityManager::GADGET_SLOTS; slot++) {
    GadgetType gadget = bot.manager.takenGadgets[size_t(slot)].gadgetType;
    // Cooldowns are kept by gadget type, not by slot: the same gadget in two slots shares one
    // timer.
    if (gadget == GadgetType::NOABILITY || bot.manager.gadgetTimers[size_t(gadget)] > 0) continue;
    if (assetOf<GadgetConfigs>(f)[gadget].BotCanGadget(f, view)) candidates[size_t(count++)] = int8_t(slot);
  }
  if (count == 0) {
    // abilityCode stays unset, so the next run looks around again instead of acting.
    bot.mind.abilityTimer = bot.rng.nextFixed(Fixed::ratio(1, 3), 0.75_fp);
    return;
  }
  // Each usable candidate has the same chance; there is no ranking.
  bot.mind.abilityCode = candidates[size_t(bot.rng.nextInt(0, count))];
  bot.mind.abilityTimer =
      bot.rng.nextFixed(bot.difficulty.abilityReactionTimeMin, bot.difficulty.abilityReactionTimeMax);
}

void use(BotOnField& bot) {
  PlayerBot& mind = bot.mind;
  if (bot.aim.shootingMethod == ShootingVariant::Manual && mind.shooting()) {  // an ability interrupts the shooting
    mind.set(PlayerBot::SHOOTING, false);
    // Aiming restarts from this frame, with half of a normal reaction delay before the bot shoots
    // again.
    bot.aim.aimedOnFrame = bot.f.Number;
    mind.shootReactionFrames = bot.difficulty.drawShootReaction(bot.rng) / 2;
  }
  InterestItem placed = bot.manager.DoAbility(bot.f, bot.character(), mind.abilityCode);
  mind.abilityTimer = bot.rng.nextFixed(0.25_fp, 2);
  // Without this the next run would use the same ability again instead of choosing.
  mind.abilityCode = PlayerBot::NO_ABILITY;
  // What was just placed replaces the bot's present interest only if it has priority over it.
  if (placed.type != EntityTypes::None &&
      CompareHelpers::InterestItemHavePriority(bot.f, mind.interestEntity, placed, bot.isMinigunRunning()))
    mind.interestEntity = placed;
}
}  // namespace

void PlayerBotSystem::AiAbilitiesRuntime(Frame& f, EntityRef entity) {
  BotOnField* bot = BotOnField::of(f, entity);
  if (!bot) return;
  bot->mind.abilityTimer -= f.DeltaTime();
  if (bot->mind.abilityTimer > 0) return;
  // A code of 0 or more is a pending choice. It is carried out without looking around again, so
  // the surroundings may have changed since it was made.
  if (bot->mind.abilityCode >= 0) return use(*bot);
  Surroundings seen = lookAround(*bot);
  const InterestItem& interest = bot->mind.interestEntity;
  // Cover is sought only if the bot has no existing thing of interest. This comes after
  // lookAround, which hands the mind to the gadget checks.
  if (interest.type == EntityTypes::None || !f.exists(interest.entity)) noticeCover(*bot);
  feelDanger(*bot, seen);
  choose(*bot, seen);
}
