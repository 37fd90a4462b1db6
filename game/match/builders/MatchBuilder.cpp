/*
 * Turns an order into what a match needs to start. The constructor sets up the catalogues, the
 * list of modes and the rules for shooting and dashing. Build lets the mode prepare a
 * RuntimeConfig, applies battle effects to it, gathers kinds of bots in initBots, gives each slot
 * one of them in addBots, and puts the assets made from tables into `assets`. It leaves two things
 * behind in the builder: the highest booster tier and the cast of the match built last.
 * localPlayer works from the player's record and the order, without random numbers.
 */
#include "game/match/builders/MatchBuilder.h"

#include <numeric>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "game/match/builders/FieldObjects.h"
#include "game/match/builders/HeroConfigsIngame.h"
#include "game/match/builders/MatchAssets.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"

// A missing row gives an empty text. The constructor compares the result with fixed words, so a
// missing row ends in manual shooting and no dash on a button.
static std::string textOf(const GameplayConstants& rules, GameplayConstants::Ids id) {
  const auto* row = rules.GetRow(id);
  return row ? row->Value : std::string();
}

// The members depend on one another in the order of their declaration: the roster takes the
// weapons, and m_Bots keeps references to this object's roster and hero records. The builder has
// to stay where it was constructed, because the m_Bots of a copy would still refer to the old one.
MatchBuilder::MatchBuilder(ConfigurationsModule& tables, const std::string& definitions, PlayerRecord player)
    : m_Tables(tables),
      m_Definitions(definitions),
      m_Player(std::move(player)),
      m_Weapons(tables, m_Definitions),
      m_Heroes(tables, m_Weapons),
      m_Boosters(tables),
      m_Gear(tables),
      m_Bots(tables, m_Heroes, m_Player.heroes, m_Definitions),
      m_Winstreaks(tables.need<BotWinstreakSettings>("WinStreak")) {
  // m_Bots exists already, but it refers to these same records and so sees them completed.
  m_Heroes.complete(m_Player.heroes);
  const auto& modes = tables.need<GameModes>();
  m_Modes.push_back(GameModeSetting::Tutorial(modes));
  for (const GameModesRow& row : modes.rows) m_Modes.emplace_back(row);
  m_Modes.push_back(GameModeSetting::Survival());

  const auto& rules = tables.need<GameplayConstants>();
  std::string shooting = textOf(rules, GameplayConstants::Ids::ShootingMethod);
  m_Shooting = shooting == "stay"   ? ShootingVariant::StayToShoot
               : shooting == "auto" ? ShootingVariant::Autoshoot
                                    : ShootingVariant::Manual;
  m_DashOnButton = textOf(rules, GameplayConstants::Ids::DashMethod) == "button";
}

// Two passes let a mode's own name win over the name of a game type, even if a mode of that type
// stands earlier in the list. If several modes share a type, the first is taken: the tutorial,
// then the rows in the order of their table, then survival. The pointer is valid as long as the
// builder, because m_Modes does not change after construction.
const GameModeSetting* MatchBuilder::mode(std::string_view name) const {
  for (const GameModeSetting& mode : m_Modes)
    if (mode.modeName() == name) return &mode;
  for (const GameModeSetting& mode : m_Modes)
    if (nameOf(mode.simulationModeType) == name) return &mode;
  return nullptr;
}

// A game type may have its own sheet of bots.
static const Bots& botsFor(ConfigurationsModule& tables, GameType type) {
  // The listed types add their name to the sheet's name. Other types, such as survival, use the
  // shared sheet without a report; a listed type whose sheet is missing is reported and gets the
  // shared one too.
  std::string sheet = "Bots";
  for (GameType own : {GameType::Deathmatch, GameType::HeadHunter, GameType::Teambattle, GameType::Tournament,
                       GameType::Plunder, GameType::Payload})
    if (type == own) sheet += nameOf(type);
  if (auto* table = tables.GetConfig<Bots>(sheet)) return *table;
  contentlog::error("There are no bots for " + std::string(nameOf(type)));
  return tables.need<Bots>();
}

// The bot that is used if the table of bots is empty: as strong as a player.
static BotsRow plainBot() {
  // The other fields keep the row's defaults, so this bot has no reaction frames before it shoots.
  BotsRow bot;
  bot.BoosterType = {1, 1};
  bot.DamageMod = bot.HpMod = 100;
  return bot;
}

// The result has at least one kind, which addBots relies on when it indexes the list. With a
// friendly boost, two groups are mixed: for difficulty 500, a malus of 100 and a boost of 50, the
// primary kinds come from difficulty 400 and the others from 550.
BotKinds MatchBuilder::initBots(const MatchOrder& order) {
  BotKinds kinds;
  const Bots& table = botsFor(m_Tables, order.mode.simulationModeType);
  const auto& groups = m_Tables.need<BotGroups>();
  const auto& limits = m_Tables.need<MatchmakingConstants>();
  // Without a friendly boost, or without a row for the constant, the difficulty is not shifted.
  auto shift = [&](MatchmakingConstants::Ids id) {
    return order.friendlyBoost && limits.GetRow(id) ? limits.GetRow(id)->Value : 0;
  };
  // A difficulty without a group adds nothing and is not reported here; the check for an empty
  // list below catches the case that no kinds came together. If a group names an unknown row, that
  // row is skipped and the rest still count.
  auto add = [&](int difficulty, bool isPrimary) {
    const BotGroupsRow* group = groups.GetRow(difficulty);
    if (!group) return;
    for (const BotChance& possible : group->possibleBots) {
      if (const BotsRow* row = table.GetRow(possible.botId)) kinds.Add(*row, possible.chance, isPrimary);
      else
        contentlog::error("BotGroups, difficulty " + std::to_string(group->Difficulty) + ": " + table.sheetId +
                          " has no row " + possible.botId);
    }
  };
  // Kinds named by the order come in with chance 0: addBots can find them by name, but they gain
  // no odds in the draw for other slots.
  for (const std::string& id : order.botKinds) {
    if (const BotsRow* row = table.GetRow(id)) kinds.Add(*row, 0, true);
    else contentlog::error(table.sheetId + " has no row " + id);
  }
  // First battles and tutorials take their primary kinds from group -1, whatever difficulty is
  // ordered.
  bool easiest = order.strength.isFirstBattle || order.mode.isTutorial();
  add(easiest ? -1 : order.matchmakingDifficulty - shift(MatchmakingConstants::Ids::TeamOfflineMalus), true);
  if (order.friendlyBoost) add(order.matchmakingDifficulty + shift(MatchmakingConstants::Ids::TeamOfflineBoost), false);
  if (kinds.engineDatas.empty()) {
    contentlog::error("There are no bots of difficulty " + std::to_string(order.matchmakingDifficulty));
    kinds.Add(table.rows.empty() ? plainBot() : table.rows.front(), 1, true);
  }
  // Done for the finished list, so that a fallback kind is prepared as well.
  for (BotDifficultyDefinition& difficulty : kinds.difficultities) difficulty.InitForGame(UPDATE_RATE);
  return kinds;
}

// The product is negative if y falls from the top to the bottom, hence the absolute value. A
// square from (-26, 26) to (26, -26) has the sides 52 and -52, which gives 2704.
static int sizeOf(const GameMapData& map) {
  const Vec2 sides = map.mapAreaDefinition.rightBottom - map.mapAreaDefinition.leftTop;
  return std::abs((sides.x * sides.y).floor());
}

// Every match has tokens of the scavenger hunt, but they are hidden unless the hunt runs. Only if it runs does their
// number have to suit the map's size: otherwise, `map` is null.
static ScavengeHuntEvent makeHunt(ConfigurationsModule& tables, const GameMapData* map) {
  const auto& tokens = tables.need<ScavengeSpawnChances>();
  auto token = [&](const char* id) { return tokens.GetRow(id) ? tokens.GetRow(id)->Chance : 0; };
  ScavengeHuntEvent hunt;
  hunt.maxSpawned = uint8_t(token("MaxOnMap"));
  hunt.prespawn = uint8_t(token("Prespawn"));
  // The update rate turns seconds into updates: 10 becomes 600.
  hunt.spawnInterval = token("SpawnEvery") * MatchBuilder::UPDATE_RATE;
  if (map) hunt.RecomputeByMapSize(sizeOf(*map));
  return hunt;
}

// Changes the definitions in place. Build makes a new NpcsAssetCreator each time, so the next
// match starts from unchanged ones.
static void makeHungry(NpcDefinitions& npcs, Fixed factor) {
  for (ZombieDefinition& zombie : npcs.zombies)
    for (DetectValues* detect : {&zombie.detectValues, &zombie.servingDetectValues}) {
      DetectValues::Radii& radii = detect->working;
      radii.detectRadiusBase *= factor;
      radii.detectRadiusLoud *= factor;
      // This radius is squared. It must not be less than the loud detection radius, or a zombie
      // would lose interest at a distance at which it still notices its target. With a loud radius
      // of 10 and a factor of 2, a value of 225 rises to 20 * 20 = 400, while 900 stays.
      radii.lostInterestRadiusSqr =
          std::max(radii.lostInterestRadiusSqr, radii.detectRadiusLoud * radii.detectRadiusLoud);
    }
}

// What battle effects change in the settings of a match. Its rules do the rest.
static void applyEffects(const BattleEffectsConfig& effects, int mapSize, RuntimeConfig& config, NpcDefinitions& npcs) {
  // The limit of 0 is applied before the cast: 6 scraps less 8 would otherwise wrap round to 254.
  if (config.IsBattleEffectActive(BattleEffect::CheapCrafting))
    config.craftingScraps =
        uint8_t(std::max(config.craftingScraps - effects.value(BattleEffect::CheapCrafting).floor(), 0));
  if (config.IsBattleEffectActive(BattleEffect::HungryZombies))
    makeHungry(npcs, effects.value(BattleEffect::HungryZombies));
  // The size of a piece of ground, in square units. The battle effect brings `cars` cars for every `ofSize` pieces.
  constexpr int GROUND_FOR_CAR = 2750;
  // Unlike the two changes above, this one does not ask whether its effect is active. With one car
  // for each piece, 2704 square units give 0.98, rounded up to 1, and 8100 give 2.95, rounded up
  // to 3. The check of `ofSize` prevents a division by zero.
  Fixed cars = effects.value(BattleEffect::Car, 0), ofSize = effects.value(BattleEffect::Car, 1);
  if (ofSize > 0)
    config.maxCars = uint8_t(std::clamp((Fixed::ratio(mapSize, GROUND_FOR_CAR) * cars / ofSize).ceil(), 0, 255));
}

// The order of the steps also fixes the order in which `random` is used: by the mode, by the
// config, then by the bots. Moving one of these steps changes the match that a given seed
// produces.
RuntimeConfig MatchBuilder::Build(const MatchOrder& order, Assets& assets, RandomSession& random) {
  const GameModeSetting& mode = order.mode;
  // The catalogue outlives the match, so the limit is set anew for each build, before the bots and
  // the boss get their boosters.
  m_Boosters.maxBoosterTierInSeasonPart = order.maxBoosterTier;
  SimGameConfig match(m_Definitions);
  RuntimeConfig& config = match.runtimeConfig;
  auto cast = std::make_shared<NpcsAssetCreator>(m_Tables, m_Weapons, m_Definitions, mode);
  NpcsAssetCreator& npcs = *cast;
  std::unique_ptr<BattleEffectsConfig> effects = makeBattleEffects(m_Tables);

  // The ambush is kept aside until the list of events has been assigned below, since that
  // assignment would drop it. The hunt takes index 0.
  std::optional<AmbushEvent> ambush =
      mode.PrepareRuntimeConfig(config, m_Tables, npcs, order.modifiersDifficulty, random);
  if (order.strength.isFirstBattle || mode.simulationModeType == GameType::Tutorial2) mode.PrepareFirstBattle(config);
  // A map that is not among the assets does not stop the build: there are then no cars, and the
  // hunt keeps the numbers of its table.
  const auto* map = assets.find<GameMapData>(order.map);
  config.ingameEvents = {{makeHunt(m_Tables, order.activeSh ? map : nullptr)}};
  if (ambush) config.ingameEvents.push_back({*ambush});
  match.SetFromConfigs(mode, npcs, m_Tables, order.strength, random);

  config.Map = order.map;
  // A reference by path is enough here. The config itself joins the assets at the end, once its
  // cached values are ready.
  config.SimulationConfig = Assets::refOf(match.simulationConfig->path);
  config.botHFSM = Assets::refOf(mode.botHFSM());

  mode.PrepareBattleModifiers(config);
  // 255 means that the mode chose no effects. The order's effects then replace both fields. This
  // must happen before applyEffects, which asks the config what is active.
  if (config.effect1 == BattleEffect(255)) {
    config.effect1 = order.effect1;
    config.effect2 = order.effect2;
  }
  applyEffects(*effects, map ? sizeOf(*map) : 0, config, *npcs.npcDefinitions);

  BotKinds kinds = initBots(order);
  // The cast takes over the pointer, but the object stays in place, so `npcs` can still be used
  // below. The names of the kinds are listed by the same index that addBots stores for each bot.
  m_Cast = {std::move(cast), {}};
  for (const BotDifficultyEngine& kind : kinds.engineDatas) m_Cast.bots.push_back(kind.name);
  addBots(order, config, kinds, random);
  config.heroBossData = makeHeroBoss(order);

  auto difficulties = std::make_unique<BotDifficulties>();
  difficulties->Id = BotDifficulties::ID;
  difficulties->path = "bot-dificultities";
  difficulties->difficultities = std::move(kinds.difficultities);
  match.simulationConfig->InitCachedValues(UPDATE_RATE);
  assets.add(makeWeaponDefinition(m_Tables, m_Weapons));
  // Hands over the definitions after applyEffects has changed them; the creator itself stays with
  // the cast.
  assets.add(std::move(npcs.npcDefinitions));
  assets.add(makeWeaponUpgrades(m_Tables));
  assets.add(makeBoosterConfigs(m_Tables));
  assets.add(std::move(effects));
  assets.add(makeHeroConfigs(m_Tables));
  assets.add(std::move(difficulties));
  assets.add(m_Gear.CreateGameConfig());
  assets.add(std::move(match.simulationConfig));
  addFieldObjects(assets, m_Definitions);
  return config;
}

// Draws a kind by its weight; returns its index.
static size_t drawKind(const std::vector<BotDifficultyEngine>& kinds, int32_t BotDifficultyEngine::*weight,
                       RandomSession& random) {
  int32_t sum = 0;
  for (const BotDifficultyEngine& kind : kinds) sum += kind.*weight;
  // Weights are added up until they pass the drawn number. With weights 3, 0 and 2, a draw of 2
  // gives index 0 and a draw of 3 gives index 2, so the kind without weight is passed over. If the
  // weights add up to 0, the range still holds a number, and the last kind is returned.
  int32_t drawn = random.nextInt(0, std::max(sum, 1)), bound = 0;
  size_t found = 0;
  for (size_t i = 0; i < kinds.size() && bound <= drawn; bound += kinds[i++].*weight) found = i;
  return found;
}

void MatchBuilder::addBots(const MatchOrder& order, RuntimeConfig& config, const BotKinds& kinds,
                           RandomSession& random) const {
  config.botStartIndex = uint8_t(order.botStartIndex);
  std::vector<BotForGame> bots = order.bots;
  if (bots.empty())
    bots = m_Bots.Prepare(order.mode, m_Player.card, order.strength.isFirstBattle, order.passBotPickHeroLimit, random);
  for (size_t slot = 0; slot < bots.size(); slot++) {
    // Friends are drawn by weights of their own, so that the boost can make them stronger while it
    // weakens the enemies.
    bool isFriend = order.friendlyBoost && bots[slot].botTeam == order.localTeam;
    size_t kind = drawKind(
        kinds.engineDatas,
        isFriend ? &BotDifficultyEngine::friendlyProbabilityFract : &BotDifficultyEngine::probabilityFract, random);
    // A kind named by the order replaces the drawn one. Slots past the end of that list, and names
    // that the table lacks, keep their draw.
    for (size_t i = 0; i < kinds.engineDatas.size() && slot < order.botKinds.size(); i++)
      if (kinds.engineDatas[i].name == order.botKinds[slot]) kind = i;
    RuntimePlayer player = makeBot(order, bots[slot], kinds.engineDatas[kind], random);
    // Ids have two digits: slot 7 is Bot07, slot 12 is Bot12.
    player.playerId = (slot < 10 ? "Bot0" : "Bot") + std::to_string(slot);
    config.bots.push_back({order.activeHotw, order.activeSh, uint8_t(kind), std::move(player)});
  }
}

// A survival bot copies the player's own hero, boosters and gear, and `at` throws if there is no
// record of that hero. Other bots get random ones that suit their kind. The hero must be created
// before his boosters, because boosterSlots passes through CreatPlayerForBot first.
RuntimePlayer MatchBuilder::makeBot(const MatchOrder& order, const BotForGame& bot, const BotDifficultyEngine& kind,
                                    RandomSession& random) const {
  bool isSurvival = order.mode.simulationModeType == GameType::Survival, isFirst = order.strength.isFirstBattle;
  const std::string& heroId = m_Heroes.kind(bot.ability).definitionName;
  std::array<int, 3> boosterSlots{};
  RuntimePlayer player =
      m_Heroes.CreatPlayerForBot(bot, kind, isFirst, order.mode.isTutorial() ? ShootingVariant::Manual : m_Shooting,
                                 isSurvival ? &m_Player.heroes.heroes.at(heroId) : nullptr, boosterSlots, random);
  const auto* winstreaks = m_Winstreaks.GetWinstreakRow(order.matchmakingDifficulty);
  // A first battle, or a difficulty without a row, gives 0 and uses no random number.
  player.winstreak = isFirst || !winstreaks ? 0 : winstreaks->GetRandomValue(random);
  if (isSurvival) {
    m_Boosters.FillBoostersForPlayer(player, m_Player.boosters, heroId);
    m_Gear.FillAttachments(player, m_Player.gear, heroId);
  } else {
    m_Boosters.GenerateRandomBoosters(kind, player, heroId, boosterSlots, random);
    m_Gear.FillBotAttachments(player, order.gear, kind.weaponAttachmentLvl, kind.weaponAttachmentQuality, random);
  }
  return player;
}

RuntimePlayer MatchBuilder::makeHeroBoss(const MatchOrder& order) const {
  // value_or evaluates its argument in either case, so the selected hero must be in the roster
  // even if the order names a boss.
  HeroBossDef def = order.heroBoss.value_or(HeroBossDef{selectedHero().ability, 0});
  const HeroKind& legend = m_Heroes.kind(def.ability);
  RuntimePlayer boss;
  boss.playerId = "hero_boss";
  boss.playerName = "ID_BOSS_" + legend.definitionName;
  boss.playerAbility = legend.ability;
  boss.skinVariant = def.skinIndex;
  boss.weaponIndex = m_Weapons.indexOf(legend.bossPreset.weaponId, "Boss of " + legend.definitionName);
  boss.heroLevel = order.strength.heroLevel;
  boss.teamId = 255;
  boss.shootingType = ShootingVariant::Autoshoot;
  boss.isHeroBoss = true;
  // The level is set before this, since a higher one gives the boss more boosters and perks. The
  // counts returned here decide the passive boost and the booster slots below.
  PathCounts path = legend.bossPathDefinition.FillHeroBossRuntime(boss);
  boss.passiveAbilityBoost = legend.passiveBoost(path.passives);
  m_Boosters.FillBoostersForHeroBoss(boss, legend.bossPreset.boosters, path.allBoosterSlots());
  boss.ico = m_Player.card.ico;
  boss.title = m_Player.card.title;
  boss.flag = m_Player.card.flag;
  boss.winstreak = m_Player.card.winstreak;
  return boss;
}

// Outside party modes the team is 255, the same value that the boss has. The selected hero needs a
// record, because `at` throws without one. Unlike bots, the player keeps the configured way of
// shooting in a tutorial.
RuntimePlayer MatchBuilder::localPlayer(const MatchOrder& order) const {
  const HeroKind& hero = selectedHero();
  const PlayerCard& card = m_Player.card;
  uint8_t team = order.mode.isPartyMode() ? order.localTeam : uint8_t(255);
  RuntimePlayer player = m_Heroes.GetRuntimeData(hero, m_Player.heroes.heroes.at(hero.definitionName), card.playerId,
                                                 card.playerName, team, 0, m_Shooting);
  player.ico = card.ico;
  player.title = card.title;
  player.flag = card.flag;
  player.winstreak = card.winstreak;
  player.buttonDash = m_DashOnButton;
  m_Boosters.FillBoostersForPlayer(player, m_Player.boosters, hero.definitionName);
  m_Gear.FillAttachments(player, m_Player.gear, hero.definitionName);
  return player;
}
