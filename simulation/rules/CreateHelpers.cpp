/*
 * Builds the entities of characters and bots, readies them for each round and deals out the spawn
 * areas. CreateCharacter() adds the components in an order where later steps read earlier ones,
 * and links the new entity to its PlayerHolder. AddBodyAndColliderToCharacter() comes afterwards,
 * since it looks at the boosters and ability added there. A bot has to be linked to its holder
 * before its character is created, because its difficulty changes the maximum hp.
 * ResetOnStartSpawn() reuses an existing character instead of creating one. Random draws share the
 * frame's generator, so their order is part of the result.
 */
#include "simulation/rules/CreateHelpers.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponAttachments.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"

namespace CreateHelpers {
namespace {
constexpr Fixed FROM_ABOVE = fixed::LARGEST;  // looking for ground from this height finds the topmost surface

// The effect's value is a percentage of the maximum, rounded down: 25 with a maximum of 150 gives
// 37. Without the effect it is 0.
uint16_t freeKevlar(const Frame& f, int maxKevlar) {
  if (!f.Config().IsBattleEffectActive(BattleEffect::FreeKevlar)) return 0;
  return uint16_t((assetOf<BattleEffectsConfig>(f).value(BattleEffect::FreeKevlar) * maxKevlar / 100).floor());
}

uint16_t healLimit(const Frame& f) {
  int limit = f.Config().playerAutohealLimit;
  // The effect replaces the configured limit rather than adding to it. Either way the result is
  // capped at 100.
  if (f.Config().IsBattleEffectActive(BattleEffect::BigHealing))
    limit = assetOf<BattleEffectsConfig>(f).value(BattleEffect::BigHealing, 1).floor();
  return uint16_t(std::min(limit, 100));
}

// Works out the maximums in steps. Bonuses are in thousandths, so 1100 with a baseHp of 2000 gives
// 2200; then boostedMaximum() adds the player's booster. A bot's hpMod comes last, as a percentage
// of that result: -20 turns 2200 into 1760. Bots get no such change to kevlar.
LiveData newLife(Frame& f, const PlayerHolder& holder, const RuntimePlayer& player, const StatBonuses& bonuses,
                 const HeroConfigBase& hero) {
  int maxHp = boostedMaximum(f, player, false, bonuses.hp * hero.baseHp / 1000);
  int maxKevlar = boostedMaximum(f, player, true, bonuses.kevlar * hero.baseKevlar / 1000);
  if (const PlayerBot* bot = f.get<PlayerBot>(holder.bot))
    maxHp += maxHp * assetOf<BotDifficulties>(f)[bot->difficulty].hpMod / 100;
  return {.kevlar = freeKevlar(f, maxKevlar),
          .maxHP = uint16_t(maxHp),
          .maxKevlar = uint16_t(maxKevlar),
          .DestroyTimer = -1,
          .myOwner = holder.player};
}

PlayerAbilityManager newAbility(const Frame& f, const RuntimePlayer& player, const StatBonuses& bonuses) {
  const HeroConfigs& heroes = assetOf<HeroConfigs>(f);
  PlayerAbilityManager manager{
      .damageBoost = bonuses.abilityDamage, .hpBoost = bonuses.abilityhp, .playerAbility = player.playerAbility};
  manager.playerAbilityCooldown = heroes.GetAbilityCooldown(player.playerAbility);
  manager.playerAbilityDuration = heroes.GetPlayerAbilityDuration(player.playerAbility, player.perks);
  // A new character starts with its timer at half the cooldown: 10 for a cooldown of 20.
  manager.playerAbilityTimer = manager.playerAbilityCooldown / 2;
  return manager;
}

void stopAbility(Frame& f, EntityRef character) {
  std::optional<Hero> hero = Hero::of(f, character);
  if (!hero) return;
  // The hero's hook runs while the remaining duration is still set, and only if an ability is
  // really running. The duration is cleared afterwards in both cases.
  if (hero->manager.playerAbilityRemainingDuration > 0 && hero->player)
    assetOf<HeroConfigs>(f).GetHeroConfig(*hero->player).StopAbility(f, *hero);
  hero->manager.playerAbilityRemainingDuration = 0;
}
}  // namespace

// Adds the booster's percentage to base: 2000 with 15 percent gives 2300. The cap matters because
// newLife() stores the result in 16 bits.
int boostedMaximum(const Frame& f, const RuntimePlayer& player, bool kevlar, int base) {
  Fixed percent = assetOf<BoosterConfigs>(f).GetSingleValureForBooster(
      kevlar ? BoosterType::MaxKevlarBoost : BoosterType::MaxHPBoost, 0, &player);
  return std::min((base * (percent + 100) / 100).floor(), 0xffff);
}

// Needs the Weapon component to be there already. The chance is a percentage against a draw from 0
// to 99, so 30 succeeds for 30 of the 100 values, 0 never and 100 always.
void AddStartUpgrades(Frame& f, EntityRef entity, const RuntimePlayer& player) {
  Weapon& weapon = f.need<Weapon>(entity);
  for (uint8_t slot = 0; slot < weapon.upgrades.size(); slot++) {
    Fixed chance =
        assetOf<BoosterConfigs>(f).GetSingleValureForBooster(BoosterType::StartWithWeaponUpgrade, slot, &player);
    // nextInt is called even if the chance is 0. Without the call, all later random numbers would change, and recorded
    // matches would play differently.
    if (chance > f.RNG().nextInt(0, 100)) weapon.upgrades[slot] = 1;
  }
  // Comes after the upgrades, so the reload works on the weapon as the player will have it.
  weapon.FastForwardReloading(assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon.weaponIndex));
}

// Adds a component only for each booster that the player has. HurtsByRunning() later looks for the
// DashRamData from here, so this must run before the collider is made.
void AddBoosterAndPerkComponents(Frame& f, EntityRef entity, const RuntimePlayer& player, const HeroConfigBase& hero,
                                 int maxHp, int damageBoost) {
  const BoosterConfigs& boosters = assetOf<BoosterConfigs>(f);
  if (BoosterValues ram = boosters.GetForPlayer(BoosterType::DashRam, &player))
    f.add<DashRamData>(entity, {.power = uint16_t(ram[0].floor())});
  if (BoosterValues undying = boosters.GetForPlayer(BoosterType::Undying, &player)) {
    // endFrame lies a whole recharge before frame 0: with 600 frames it is -600, so by frame 0 the
    // full recharge has already passed.
    int32_t recharge = f.frames(undying[1]);
    f.add<Undying>(entity, {.durationFrames = uint16_t(f.frames(undying[0])),
                            .rechargeFrames = uint16_t(recharge),
                            .endFrame = -recharge});
  }
  // The second value is a percentage of maxHp: 25 with 3000 gives a limit of 750.
  if (BoosterValues rage = boosters.GetForPlayer(BoosterType::DamageBoostAbilityCooldown, &player))
    f.add<DamageBoosAbility>(entity, {.limit = uint16_t((rage[1] * maxHp / 100).floor()), .reduce = rage[0]});
  hero.onSpawn(f, entity, player, maxHp, damageBoost);
}

// Creates the character without body or collider; AddBodyAndColliderToCharacter() adds those. The
// holder's player, bot and team data must be filled in before.
EntityRef CreateCharacter(Frame& f, PlayerHolder& holder, Vec2 position, const RuntimePlayer& player) {
  const DynamicGameobjectDefinition& definition = characterDefinition(f);
  const HeroConfigBase& hero = assetOf<HeroConfigs>(f).GetHeroConfig(player);
  StatBonuses bonuses = assetOf<WeaponAttachments>(f).GetBonuses(player);

  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {.Position = position});
  f.add<TransformVertical>(
      entity, {mapData(f).GetHeightForPosition(position, FROM_ABOVE, definition.shape.radius()), definition.height});
  f.add<PooledAsset>(entity, {PooledItem::PlayerCharacter});
  LiveData& live = f.add<LiveData>(entity, newLife(f, holder, player, bonuses, hero));
  f.add<AutoHeal>(entity, {.maxFract = healLimit(f), .lastDamageFrame = -1, .lastHealFrame = -1});
  f.add<OffAreaDamager>(entity);
  f.add<FallData>(entity);
  f.add<AimData>(entity, {.shootingMethod = player.shootingType, .autoAim = true});
  f.add<Shooter>(entity);
  f.add<AimHelper>(entity);
  // Each character gets its own generator, seeded by one draw from the shared one. The draw comes
  // before those in AddStartUpgrades(), and swapping them would change both results.
  f.add<RandomGenerator>(entity, {RandomSession(f.RNG().nextInt(0, 99999999))});

  f.add<Weapon>(entity, {.accuracy = bonuses.accuracy,
                         .fireRate = bonuses.fireRate,
                         .magazine = bonuses.magazine,
                         .range = bonuses.range,
                         .reload = bonuses.reload,
                         .speedUp = bonuses.speedUp,
                         .damagePromile = bonuses.weapon,
                         .weaponIndex = player.weaponIndex});
  AddStartUpgrades(f, entity, player);

  PlayerAbilityManager& manager = f.add<PlayerAbilityManager>(entity, newAbility(f, player, bonuses));
  if (f.Config().gameType == GameType::Tutorial2 && !holder.bot) {
    // The medkit goes straight into the slot, so the count of spawned gadgets is raised by hand.
    manager.takenGadgets[0] = {GadgetType::Medkit, 1};
    f.Global().spawnerInfos.spawnedGadgets[size_t(GadgetType::Medkit)]++;
  }
  // dashStartFrame lies one cooldown before frame 0, so a dash needn't wait at the very start of a
  // match.
  PlayerCharacter& character = f.add<PlayerCharacter>(
      entity, {.dashStartFrame = -f.frames(f.Config().dashCooldown), .spawnFrame = f.Number, .botData = holder.bot});
  character.set(PlayerCharacter::BUTTON_DASH, player.buttonDash);
  holder.state = PlayerState::Live;
  holder.character = entity;
  f.add<WeaponLeveling>(entity);
  // Takes the finished maxHP and damageBoost, so it must follow LiveData and PlayerAbilityManager.
  AddBoosterAndPerkComponents(f, entity, player, hero, live.maxHP, manager.damageBoost);
  if (f.Config().CanAssists()) f.add<AssitingToKill>(entity);
  f.raise(EventPlayerCharacterSpawned{.player = holder.player, .character = entity});
  return entity;
}

// Covers the two effects of OnCollisionEnter2D(), the dash ram and the end of a charge. It asks
// whether the hero has the Charge ability, not whether it is active, since the collider is set up
// beforehand.
bool HurtsByRunning(const Frame& f, EntityRef entity) {
  const PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(entity);
  return f.has<DashRamData>(entity) || (manager && manager->HasAbility(PlayerAbility::Charge));
}

// The callbacks are chosen once, here. A DashRamData added later wouldn't bring COLLISION_ENTER
// with it.
void AddBodyAndColliderToCharacter(Frame& f, EntityRef entity) {
  uint16_t callbacks =
      Collider2D::COLLISION | Collider2D::STATIC_COLLISION | Collider2D::TRIGGER | Collider2D::STATIC_TRIGGER;
  if (HurtsByRunning(f, entity)) callbacks |= Collider2D::COLLISION_ENTER;
  f.add<Collider2D>(entity,
                    {.shape = characterDefinition(f).shape, .layer = Layers::CHARACTER, .callbacks = callbacks});
  f.add<Body2D>(entity);
}

// Brings a character from before back to a fresh start at the new position. Each component is
// looked up separately, so one that is absent is just skipped.
void ResetOnStartSpawn(Frame& f, PlayerHolder& holder, Vec2 position) {
  EntityRef entity = holder.character;
  if (Weapon* weapon = f.get<Weapon>(entity))
    weapon->FastForwardReloading(assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex));
  stopAbility(f, entity);
  // Keeps whichever is more: with 25 free kevlar, a hero who has 40 keeps 40 and one who has 10
  // gets 25.
  if (LiveData* live = f.get<LiveData>(entity)) live->kevlar = std::max(live->kevlar, freeKevlar(f, live->maxKevlar));
  f.remove<Bleeding>(entity);
  f.remove<ContinuousDamage>(entity);
  f.remove<LandEffects>(entity);
  if (FallData* fall = f.get<FallData>(entity)) fall->fallSpeed = 0;
  if (PlayerCharacter* character = f.get<PlayerCharacter>(entity)) {
    // Replaces the INT32_MAX that ClearCharacterAfterRound() left here.
    character->spawnFrame = f.Number;
    character->dashEndFrame = character->denyDashFrame = 0;
    character->dashStartFrame = -f.frames(f.Config().dashCooldown);
    character->jumpTimer = 0;
  }
  if (Transform2D* transform = f.get<Transform2D>(entity)) *transform = {.Position = position};
  if (TransformVertical* vertical = f.get<TransformVertical>(entity))
    vertical->Position = mapData(f).GetHeightForPosition(position, FROM_ABOVE, characterDefinition(f).shape.radius());
  if (AssitingToKill* assists = f.get<AssitingToKill>(entity)) assists->Clear(f);
  holder.state = PlayerState::Live;
  f.raise(EventPlayerCharacterSpawned{.player = holder.player, .character = entity});
}

// Takes the character out of play but keeps the entity, so its weapon and gadgets remain. Body and
// collider are removed, so they have to be added again before it can touch anything.
void ClearCharacterAfterRound(Frame& f, EntityRef entity) {
  f.remove<Collider2D>(entity);
  f.remove<Body2D>(entity);
  if (LiveData* live = f.get<LiveData>(entity)) live->hp = 0;
  stopAbility(f, entity);
  // With the largest frame number, the spawn seems to lie in the future until ResetOnStartSpawn()
  // sets the real frame.
  if (PlayerCharacter* character = f.get<PlayerCharacter>(entity)) character->spawnFrame = INT32_MAX;
}

// --- Bots

// The first team with a free place, and the lowest place that nobody has there.
static bool findPlaceInTeam(const Frame& f, uint8_t& team, uint8_t& place) {
  int teamSize = f.Config().GetPlayersInTeam();
  for (int i = 0; i < f.Config().GetTeamCount(f); i++) {
    int members = 0;
    uint32_t taken = 0;
    for (const PlayerHolder& holder : f.players())
      if (holder.team == i) {
        members++;
        taken |= 1u << (holder.inTeamIndex % 32);
      }
    if (members >= teamSize) continue;
    team = uint8_t(i);
    // Each bit of taken is one place, and the count of ones from the lowest bit is the first gap:
    // places 0, 1 and 3 give binary 1011, so the result is 2. The remainder by 32 above keeps the
    // shift within the width of the mask.
    place = uint8_t(std::countr_one(taken));
    return true;
  }
  return false;
}

// Creates the bot's own entity, not its character, and ties it to the holder. A slot beyond the
// configured presets gets a default one. The draws for its habits must keep their order, or the
// same seed would give different bots.
EntityRef CreateAndInitBot(Frame& f, PlayerHolder& holder) {
  auto slot = size_t(holder.player.slot());
  static const BotPreset plain;
  const BotPreset& preset = slot < f.Config().bots.size() ? f.Config().bots[slot] : plain;
  const BotDifficultyDefinition& difficulty = assetOf<BotDifficulties>(f)[preset.botDifficulty];
  RandomSession& rng = f.RNG();

  EntityRef entity = f.create();
  PlayerBot bot{.difficulty = preset.botDifficulty, .holder = uint8_t(slot)};
  bot.collectorProbability =
      uint8_t(rng.nextInt(difficulty.collectNoNeededItemProbabilityMin, difficulty.collectNoNeededItemProbabilityMax));
  bot.shootReactionFrames = difficulty.drawShootReaction(rng);
  bot.lamaTimer = -32758;
  int turns = rng.nextInt(4, 8);
  // The size is 4 to 7, as the upper bound is excluded, and a second draw picks the sign.
  bot.rotateAngleSign = int8_t(rng.nextInt(0, 2) ? -turns : turns);
  bot.HFSMAgent.graph = f.Config().botHFSM;
  f.add<PlayerBot>(entity, bot);

  if (f.Config().IsTeamGame()) {
    uint8_t team = preset.playerData.teamId, place = preset.playerData.inteamIndex;
    // A preset team below MAX_PLAYERS is used as it is, along with its place; only a larger value
    // starts the search.
    if (team >= MAX_PLAYERS && !findPlaceInTeam(f, team, place)) {
      f.logInfo("#INIT# no team has a free place for bot {0}", holder.player);
      // The number just past the last team, so this bot doesn't count as a member of any real one.
      team = uint8_t(f.Config().GetTeamCount(f));
      place = 0;
    }
    holder.team = team;
    holder.inTeamIndex = place;
    FixSpawnAreaForTeam(f, holder);
  }
  // Must follow the choice of team, because the boost is written for holder.team.
  f.WriteTeamBoost(preset.playerData, holder.team);
  holder.bot = entity;
  return entity;
}

// --- Spawn areas

void FixSpawnAreaForTeam(Frame& f, PlayerHolder& holder) {
  auto areas = int(mapData(f).playerSpawnAreasByTeam.size());
  // Changes nothing unless there is an area for each team, so the holder then keeps its earlier
  // area and position.
  if (!f.Config().IsTeamGame() || areas == 0 || areas < f.Config().GetTeamCount(f) || holder.team >= areas) return;
  // The offset shifts the teams equally, so they stay on different areas: with 4 areas and offset
  // 2, team 3 gets (3 + 2) % 4 = 1.
  holder.spawnAreaIndex = uint8_t((holder.team + f.Global().firstRoundTeamOffset) % areas);
  holder.spawnPosition = mapData(f).GetRandomPointForPlayer(f, holder.spawnAreaIndex, &f.Global().mapData);
}

// In team battles, each team moves on to the next area; the other team games distribute the areas at random.
static void changeSpawnAreas(Frame& f) {
  int teams = f.Config().GetTeamCount(f);
  auto areas = int(mapData(f).playerSpawnAreasByTeam.size());
  if (!f.Config().IsTeamGame() || areas == 0 || areas < teams) return;
  if (f.Config().gameType == GameType::Teambattle) {
    // The step wraps around, so with 4 areas a holder on area 3 goes to 0. Holders whose index is
    // out of range are left alone.
    for (PlayerHolder& holder : f.players())
      if (holder.spawnAreaIndex < areas) holder.spawnAreaIndex = uint8_t((holder.spawnAreaIndex + 1) % areas);
    return;
  }
  std::vector<uint8_t> deal(static_cast<size_t>(teams));
  for (int i = 0; i < teams; i++) deal[size_t(i)] = uint8_t(i);
  // A shuffle that swaps each entry with itself or a later one. Every area from 0 to teams - 1 is
  // dealt exactly once, so no two teams share one.
  for (int i = 0; i + 1 < teams; i++) std::swap(deal[size_t(i)], deal[size_t(f.RNG().nextInt(i, teams))]);
  for (PlayerHolder& holder : f.players())
    if (holder.team < teams) holder.spawnAreaIndex = deal[holder.team];
}

// If several leaders reach the goal in a tie, only they play the next round.
static bool playsThisRound(const Frame& f, const PlayerHolder& player) {
  if (f.Config().gameType == GameType::Tournament) return player.state == PlayerState::Live;
  auto* hunt = f.Config().modeData.as<HeadHunterModeData>();
  if (!hunt) return true;
  // Starting at the goal means that scores below it never count as leading. With a goal of 10,
  // scores of 12, 12 and 10 leave two leaders at 12, and only they play. With 12 and 10 there is a
  // single leader, so nobody is held back.
  int best = hunt->killsToWin, leaders = 0;
  for (const PlayerHolder& holder : f.players()) {
    if (holder.killed > best) {
      best = holder.killed;
      leaders = 1;
    } else leaders += holder.killed == best;
  }
  return leaders < 2 || player.killed >= best;
}

// The areas change first, because the spawn points below are drawn from them.
void InitPlayersForRound(Frame& f) {
  changeSpawnAreas(f);
  const GameMapData& map = mapData(f);
  for (PlayerHolder& holder : f.players()) {
    bool plays = playsThisRound(f, holder);
    // A player who is out of the tournament keeps his state, so he is still not Live when the next
    // round asks.
    if (!plays && f.Config().gameType == GameType::Tournament) continue;
    holder.deathSource = {};
    // Leaves a held-back player in MissSpawnTime, though he still gets a spawn point.
    holder.state = plays ? PlayerState::NotSpawned : PlayerState::MissSpawnTime;
    holder.spawnPosition = map.GetRandomPointForPlayer(f, holder.spawnAreaIndex, &f.Global().mapData);
    Transform2D* transform = f.get<Transform2D>(holder.character);
    // A character from an earlier round is moved along at once; a holder without one only gets the
    // position stored.
    if (transform) transform->Position = holder.spawnPosition;
    if (TransformVertical* vertical = f.get<TransformVertical>(holder.character))
      vertical->Position = map.GetHeightForPosition(holder.spawnPosition, 100, characterDefinition(f).shape.radius());
  }
}
}  // namespace CreateHelpers
