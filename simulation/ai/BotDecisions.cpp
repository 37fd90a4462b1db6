// Conditions of the transitions in bots' behaviour graphs, such as NeedSpawn in "-> Pick if NeedSpawn".

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Answers yes-or-no questions about a bot, which its behaviour graph asks to decide whether to
// change state. Each struct is one question, its FIELDS are the parameters, and addBotDecisions
// registers it by name. Questions that must work before the character is on the field take a Bot,
// the others a BotOnField. Many answer false outside decision frames, which limits how often
// searches run and chances are drawn. Asking isn't always free of effects: some draw random
// numbers, and ShouldChasePlayer and CanUseVehicle write to the bot's mind.
struct IsGameType {
  GameType is{};
  FIELDS(is)
  bool Decide(Bot& bot) const { return bot.f.Config().gameType == is; }
};

// --- Whether the bot's player is alive

struct NeedSpawn {
  bool Decide(Bot& bot) const { return bot.holder.state == PlayerState::NotSpawned; }
};
struct IsFullySpawned {
  bool Decide(Bot& bot) const {
    const auto* character = bot.get<PlayerCharacter>();
    // A character spawned on frame 100 counts as fully spawned from frame 161.
    return bot.holder.state == PlayerState::Live && character && bot.f.Number - character->spawnFrame > 60;
  }
};
struct IsPlayerBotAlive {
  bool Decide(Bot& bot) const { return bot.holder.state == PlayerState::Live; }
};
struct IsDecisionFrame {  // every half second
  bool Decide(Bot& bot) const { return bot.isDecisionFrame(); }
};

// --- How bold the bot is

struct CanAgressive {
  // Scales the limit from the difficulty, so that different transitions can demand more or less
  // strength; 1 leaves it as it is.
  Fixed constantMult = 1;
  FIELDS(constantMult)
  bool Decide(BotOnField& bot) const {
    const RuntimeConfig& config = bot.f.Config();
    // In plunder rounds without respawn where players can be shot, the bot is never bold, not even
    // during a chase.
    if (bot.f.Global().modeSpecific.get<PlunderSpecificData>() && config.canShootOtherPlayers && !config.AllowRespawn())
      return false;
    if (bot.isMinigunRunning()) return false;
    // A chase skips the checks of transformation and strength below, but not the two above.
    if (bot.mind.chasingTargetEntity) return true;
    const AimHelper* helper = bot.get<AimHelper>();
    if (helper && helper->IsTransformed()) return false;
    Fixed limit = bot.difficulty.aggresiveLiveLimit * constantMult;
    // Where players can be shot, three quarters of the limit is enough: a limit of 0.8 becomes
    // 0.6.
    return bot.live.hp && bot.isStrongerThan(config.canShootOtherPlayers ? limit * 0.75_fp : limit);
  }
};
struct CanActiveSearch {
  Fixed constantMult = 1;
  FIELDS(constantMult)
  bool Decide(BotOnField& bot) const {
    return bot.live.hp && bot.isStrongerThan(bot.difficulty.activeSearchLiveLimit * constantMult);
  }
};
struct IsOutOfAmmo {
  bool Decide(BotOnField& bot) const { return bot.f.need<Weapon>(bot.holder.character).ammo < 1; }
};
// BotFollowPath counts runAwayTimer down, and also sets it to 1.25 seconds to free a stuck bot,
// which then counts as in danger too.
struct AwarnedOfDanger {
  bool Decide(BotOnField& bot) const { return !bot.isMinigunRunning() && bot.mind.runAwayTimer > 0; }
};
// Not the exact opposite of AwarnedOfDanger: while the minigun runs and the timer is above 0, both
// are false.
struct AwarnedDurationEnd {
  bool Decide(Bot& bot) const { return bot.mind.runAwayTimer <= 0; }
};

// --- The play zone

struct NeedMoveToSafePlace {
  bool Decide(BotOnField& bot) const {
    const auto* circle = std::as_const(bot.f).Global().mapData.data.get<ReducingData>();
    // A zone of radius 0.5 or less offers no place worth running to, so the bot no longer tries.
    if (bot.isMinigunRunning() || !circle || circle->radius <= 0.5_fp || !bot.live.hp) return false;
    return !bot.zone().IsInMapCircle(bot.position(), 1, bot.live.hp > bot.live.maxHP / 3);
  }
};
struct IsInNextSafeArea {
  bool Decide(BotOnField& bot) const { return bot.live.hp && bot.zone().IsInValidSafeArea(bot.position()); }
};

// --- Whom the bot fights

struct HasEnemy {
  bool Decide(BotOnField& bot) const {
    // Either the aimed entity or the chosen target will do, but it must be a living enemy
    // character. Items and crates don't count.
    for (EntityRef entity : {bot.aim.aimed, bot.mind.targetEntity}) {
      const LiveData* live = bot.isCharacter(entity) ? bot.f.get<LiveData>(entity) : nullptr;
      if (live && live->hp && bot.isEnemy(live->myOwner)) return true;
    }
    return false;
  }
};
struct DoesNotHaveTarget {
  bool Decide(BotOnField& bot) const { return !PickTargetHelpers::HaveValidTargetEntity(bot); }
};
struct ShouldChasePlayer {  // if so, the bot begins to chase its target
  bool Decide(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    // The cheap conditions come first and the random draw last, so a chance is drawn only when a
    // chase is really possible.
    if (!bot.isDecisionFrame() || !bot.f.Config().canShootOtherPlayers || mind.multipleEnemiesNearby()) return false;
    const LiveData* prey = bot.isCharacter(mind.targetEntity) ? bot.f.get<LiveData>(mind.targetEntity) : nullptr;
    if (!prey || mind.chasingTargetEntity) return false;
    // The bot needs a clear lead of a tenth: prey with 60 health and 30 armour counts as about 99,
    // so a strength of 100 is enough and 98 isn't.
    if (Fixed(prey->hp + prey->kevlar) * 1.1_fp >= bot.strength()) return false;
    if (bot.rng.nextFraction() >= bot.difficulty.AggressiveChasingProbability) return false;
    // This is what starts the chase: CanAgressive and StopChasingPlayer read the field.
    // StopChasingPlayer doesn't clear it; the InvalidateBotTarget leaf does.
    mind.chasingTargetEntity = mind.targetEntity;
    return true;
  }
};
struct StopChasingPlayer {
  bool Decide(BotOnField& bot) const {
    if (!bot.isDecisionFrame()) return false;
    const Vec2* prey = bot.positionOf(bot.mind.chasingTargetEntity);
    // Prey without a position ends the chase, as does a crowd of enemies where players can be
    // shot.
    if (!prey || (bot.f.Config().canShootOtherPlayers && bot.mind.multipleEnemiesNearby())) return true;
    Fixed range = bot.attack().shootRange;
    // Near enough to fight instead of chase. Half of the squared range is about 71% of the range:
    // with a range of 10 the chase ends within about 7 units.
    return sqrDistance(*prey, bot.position()) < range * range / 2;
  }
};

struct ShouldHelpFightTeammates {
  bool Decide(BotOnField& bot) const {
    Frame& f = bot.f;
    if (!bot.isDecisionFrame() || !bot.isHuntingInTeam() || bot.isAimingAtCharacter()) return false;
    if (f.CheckWinTDMByTeam(bot.holder.team)) return false;
    // Looks for a friend at least 11 units away who aims at a character. That distance also rules
    // out the bot itself. The first match decides with a single draw, so more fighting friends
    // don't raise the chance.
    for (auto [entity, character, transform, live, aim] : f.each<PlayerCharacter, Transform2D, LiveData, AimData>())
      if (!bot.isEnemy(live.myOwner) && sqrDistance(transform.Position, bot.position()) >= 121 &&
          bot.isCharacter(aim.aimed))
        return bot.rng.nextFraction() <= bot.difficulty.TeamPlayProbability &&
               !PickTargetHelpers::HaveValidTargetEntity(bot);
    return false;
  }
};
struct IsNearTeammatesToFight {
  bool Decide(BotOnField& bot) const {
    if (!bot.isDecisionFrame() || !bot.isHuntingInTeam()) return false;
    return sqrDistance(bot.mind.mainTargetPosition, bot.position()) < 10000 || bot.isAimingAtCharacter();
  }
};

// --- Shields of enemies

bool isAhead(const BotOnField& bot, Vec2 point) {
  // For a unit aimDirection this is a cone of about 41 degrees to either side, as the cosine of
  // that angle is 0.75.
  return dot((point - bot.position()).normalized(), bot.aim.aimDirection) > 0.75_fp;
}

struct CheckEnemyBulletShield {
  bool Decide(BotOnField& bot) const {
    if (!bot.isDecisionFrame()) return false;
    // Shields within 20 units count. The first one that fits settles the answer with one draw,
    // even if others follow.
    for (auto [entity, shield, transform] : bot.f.each<BulletShield, Transform2D>())
      if (!bot.isFriend(shield.owner) && sqrDistance(transform.Position, bot.position()) < 400 &&
          isAhead(bot, transform.Position))
        return bot.rng.nextFraction() < bot.difficulty.SmartShieldUseProbability;
    return false;
  }
};
bool hasLivingCharacterAsTarget(const BotOnField& bot) {
  const LiveData* live = bot.f.get<LiveData>(bot.mind.targetEntity);
  return bot.isCharacter(bot.mind.targetEntity) && live && live->hp;
}
struct StopReactOnBulletShield {
  bool Decide(BotOnField& bot) const {
    if (!bot.isDecisionFrame()) return false;
    // Without a living character to fight, the shield no longer matters.
    if (!hasLivingCharacterAsTarget(bot)) return true;
    for (auto [entity, shield, transform] : bot.f.each<BulletShield, Transform2D>()) {
      Fixed away = distance(transform.Position, bot.position());
      // This distance isn't squared: a shield holds the bot's attention within 16 units if it is
      // ahead, and within 3.3 units in any direction.
      if (!bot.isFriend(shield.owner) && away < 16 && (away < Fixed::ratio(10, 3) || isAhead(bot, transform.Position)))
        return false;
    }
    return true;
  }
};
bool isTargetAtEnemySphere(const BotOnField& bot) {
  const Vec2* target = bot.isCharacter(bot.mind.targetEntity) ? bot.positionOf(bot.mind.targetEntity) : nullptr;
  if (!target) return false;
  // Targets slightly outside the sphere count as well: a radius of 4 gives a reach of 7, compared
  // as 49.
  Fixed reach = bot.f.Config().abilityShieldSphereRadius + 3;
  for (auto [entity, sphere] : bot.f.each<ShieldSphere>())
    if (!bot.isFriend(sphere.owner) && sqrDistance(sphere.position, *target) < reach * reach) return true;
  return false;
}
struct CheckEnemySphereShield {
  bool Decide(BotOnField& bot) const {
    return bot.isDecisionFrame() && isTargetAtEnemySphere(bot) &&
           bot.rng.nextFraction() < bot.difficulty.SmartShieldUseProbability;
  }
};
// Off decision frames both this and CheckEnemySphereShield are false, so the bot stays in its
// present state.
struct StopCheckEnemySphereShield {
  bool Decide(BotOnField& bot) const { return bot.isDecisionFrame() && !isTargetAtEnemySphere(bot); }
};

// --- Cars

struct IsInsideVehicle {
  bool Decide(BotOnField& bot) const { return bool(bot.hero.mount); }
};
struct CanUseVehicle {  // now and then the bot draws anew whether it likes cars
  bool Decide(BotOnField& bot) const {
    Frame& f = bot.f;
    // Without a navigation mesh for vehicles on this map, the answer is no even for a bot inside
    // one.
    if (!f.assets.find<NavMesh>(bot.map().giantNavMesh)) return false;
    if (bot.hero.mount) return true;
    // The sign holds the attitude: above 0 the bot ignores cars, below 0 it may use them.
    Fixed& attitude = bot.mind.vehicleIgnoreTimer;
    // About 0.1. Once the value is this close to zero, the attitude is drawn anew as -10 or 10.
    if (fixed::abs(attitude) <= Fixed::fromRaw(6552))
      attitude = bot.rng.nextFraction() < bot.difficulty.UseVehicleProbability ? -10 : 10;
    if (attitude > 0) return false;
    // An empty car will do at any distance if it has more than half of its health, and within 12
    // units whatever its health.
    for (auto [entity, vehicle, live, transform] : f.each<Vehicle, LiveData, Transform2D>())
      if (!f.exists(vehicle.playerInside) &&
          (2 * live.hp > live.maxHP || sqrDistance(transform.Position, bot.position()) < 144))
        return true;
    return false;
  }
};
}  // namespace

// The strings are the names by which graphs refer to the conditions, so a rename here must be
// matched there.
void addBotDecisions(Leaves& leaves) {
  addBotLeaf<IsGameType>(leaves, "IsGameType");
  addBotLeaf<NeedSpawn>(leaves, "NeedSpawn");
  addBotLeaf<IsFullySpawned>(leaves, "IsFullySpawned");
  addBotLeaf<IsPlayerBotAlive>(leaves, "IsPlayerBotAlive");
  addBotLeaf<IsDecisionFrame>(leaves, "IsDecisionFrame");
  addBotLeaf<CanAgressive>(leaves, "CanAgressive");
  addBotLeaf<CanActiveSearch>(leaves, "CanActiveSearch");
  addBotLeaf<IsOutOfAmmo>(leaves, "IsOutOfAmmo");
  addBotLeaf<AwarnedOfDanger>(leaves, "AwarnedOfDanger");
  addBotLeaf<AwarnedDurationEnd>(leaves, "AwarnedDurationEnd");
  addBotLeaf<NeedMoveToSafePlace>(leaves, "NeedMoveToSafePlace");
  addBotLeaf<IsInNextSafeArea>(leaves, "IsInNextSafeArea");
  addBotLeaf<HasEnemy>(leaves, "HasEnemy");
  addBotLeaf<DoesNotHaveTarget>(leaves, "DoesNotHaveTarget");
  addBotLeaf<ShouldChasePlayer>(leaves, "ShouldChasePlayer");
  addBotLeaf<StopChasingPlayer>(leaves, "StopChasingPlayer");
  addBotLeaf<ShouldHelpFightTeammates>(leaves, "ShouldHelpFightTeammates");
  addBotLeaf<IsNearTeammatesToFight>(leaves, "IsNearTeammatesToFight");
  addBotLeaf<CheckEnemyBulletShield>(leaves, "CheckEnemyBulletShield");
  addBotLeaf<StopReactOnBulletShield>(leaves, "StopReactOnBulletShield");
  addBotLeaf<CheckEnemySphereShield>(leaves, "CheckEnemySphereShield");
  addBotLeaf<StopCheckEnemySphereShield>(leaves, "StopCheckEnemySphereShield");
  addBotLeaf<IsInsideVehicle>(leaves, "IsInsideVehicle");
  addBotLeaf<CanUseVehicle>(leaves, "CanUseVehicle");
}
