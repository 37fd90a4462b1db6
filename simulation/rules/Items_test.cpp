/*
 * Tests how items come into a match, get taken and leave it: by throwing, spawning, crafting, from
 * crates, and as the coins of plunder. Config and map are filled in before the systems start, and
 * characters are added afterwards, because they are written into the running frame. What was taken
 * is read from a shared list, while the counters in the global spawnerInfos show whether a thing
 * that has gone gave its place back. Time is counted in ticks, 60 to the second.
 */
#include <doctest/doctest.h>

#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/WeaponAttachments.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/TestMatch.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CrateSystem.h"
#include "simulation/rules/PlunderSystem.h"
#include "simulation/rules/TakeableItemSignalSystem.h"
#include "simulation/rules/TakeableItemSpawnSystem.h"
#include "simulation/rules/TakeableItemSystem.h"

namespace {
// Notes what is taken, in place of the character's own handler.
struct Taken : System, ISignalOnTakeItem {
  // The systems are named to start by type, so a test holds no instance it could ask; hence the
  // static list. It outlives the test, which is why Field empties it.
  static inline std::vector<EntityRef> items;
  void OnTakeItem(Frame&, EntityRef item, TakeableItem*, TakeableItemData*, Vec2, Fixed, EntityRef, Place,
                  LiveData*) override {
    items.push_back(item);
  }
};

struct Field : TestMatch {
  Field(int players = 3) : TestMatch(players) {
    auto map = std::make_unique<GameMapData>();
    // The same id goes into the config and the map, which ties the match to this map. A test that
    // wants another map adds one with another id and changes the config too.
    map->Id = config.Map = {7};
    map->mapAreaDefinition = {{-50, -50}, {-50, 50}, {50, -50}, {50, 50}, {}};
    assets.add(std::move(map));
    simulation.fallSpeedUp = 20;
    config.takeItemBaseTime = 0.5_fp;
    config.takeItemInstant = 2;
    config.takeItemGameMode = config.takeSameGadget = config.takeDisassemble = config.coinTakeRadiusMult = 1;
    config.commonItemLiveTime = config.gadgetBaseLiveTime = config.gadgetSpecialLiveTime = 10;
    config.maxGadgetQuality = 3;
    config.craftingScraps = 6;
    config.craftingCooldown = 1;
    Taken::items.clear();
  }
  Frame& startItems() {
    return start<TakeableItemsQuerySystem, TakeableItemSystem, TakeableItemFallSystem, TakeableItemSignalSystem,
                 CrateSystem, Taken>();
  }
  // Needs a started match, since it writes into the frame. It also enters the character in the
  // slot's player holder, which leads from the player to his entity.
  EntityRef character(int slot, Vec2 position) {
    Frame& f = *frame;
    EntityRef entity = f.create();
    f.add<Transform2D>(entity, {position, 0});
    f.add<TransformVertical>(entity, {0, 1});
    f.add<Collider2D>(entity, {.shape = Shape2D::circle(0.5_fp), .layer = Layers::CHARACTER});
    f.add<LiveData>(entity, {.hp = 100, .kevlar = 100, .maxHP = 100, .maxKevlar = 100, .myOwner = slot});
    f.add<PlayerCharacter>(entity);
    f.add<PlayerAbilityManager>(entity);
    // Seeded with the slot, so the random numbers are the same on each run.
    f.add<RandomGenerator>(entity, {RandomSession(slot)});
    f.Global().playerHolders[slot].character = entity;
    return entity;
  }
};
}  // namespace

TEST_CASE("a thrown item lands, waits for whoever may take it, and expires when nobody comes") {
  Field field;
  Frame& f = field.startItems();
  EntityRef item = ItemSpawning::TryThrowIndexedItem(f, f.RNG(), ItemSpawning::indexOf(GadgetType::Mine),
                                                     {{10, 0}, 0, Vec2::up(), 0, {}});
  REQUIRE(f.get<TakeableItem>(item));
  // Ninety ticks give the throw a second and a half to come down. After landing, the item has no
  // body any more and rests at height 0.
  field.tick(90);
  CHECK(f.need<TakeableItem>(item).has(TakeableItem::LANDED));
  CHECK(f.need<TransformVertical>(item).Position == 0);
  CHECK_FALSE(f.has<Body2D>(item));

  EntityRef taker = field.character(0, {10.5_fp, 0});
  // The base time for taking is half a second, 30 ticks, so 45 are enough with some to spare.
  field.tick(45);
  CHECK(Taken::items == std::vector{item});
  CHECK_FALSE(f.exists(item));

  // All slots of the taker are full of other things, so he breaks the item up.
  for (GadgetCommonData& slot : f.need<PlayerAbilityManager>(taker).takenGadgets) slot = {GadgetType::Turret, 1};
  item = ItemSpawning::TrySpawnIndexedItem(f, {10, 0}, 0, ItemSpawning::indexOf(GadgetType::Mine));
  // Drops the events so far, so that the check below sees just what breaking up the second mine
  // raises.
  field.events.take();
  field.tick(110);
  CHECK_FALSE(f.exists(item));
  CHECK(field.raised<EventItemDisassembled>().size() == 1);
  CHECK(f.Global().spawnerInfos.spawnedGadgets[size_t(GadgetType::Mine)] == 1);  // the mine that was taken first
  // The mine that was broken up has left scraps, which are counted as common items of kind 0.
  CHECK(f.Global().spawnerInfos.spawnedCommonItems[0] > 0);

  item = ItemSpawning::TrySpawnIndexedItem(f, {-20, 0}, 0, ItemSpawning::indexOf(GadgetType::Medkit));
  // The item lives for 10 seconds, 600 ticks. These 690 also cover its landing, and the taker at x
  // = 10.5 is far from x = -20.
  field.tick(60 * 11 + 30);
  CHECK_FALSE(f.exists(item));
  CHECK(f.Global().spawnerInfos.spawnedGadgets[size_t(GadgetType::Medkit)] == 0);
  CHECK(field.errors.empty());
}

TEST_CASE("a trapped item that explodes makes room for another") {
  Field field;
  field.config.canShootOtherPlayers = true;
  Frame& f = field.startItems();
  EntityRef item = ItemSpawning::TrySpawnIndexedItem(f, {10, 0}, 0, ItemSpawning::indexOf(GadgetType::Mine));
  // The trap belongs to player 1, who gets a team of his own here, and the config lets players
  // hurt each other, so the blast can harm player 0.
  f.Global().playerHolders[1].team = 1;
  f.add<Trapped>(item, {.damage = 10, .owner = 1});
  EntityRef taker = field.character(0, {10.5_fp, 0});
  field.tick(150);
  CHECK_FALSE(f.exists(item));
  // The explosion takes the place of the taking: the item is gone, yet nobody was handed it.
  CHECK(Taken::items.empty());
  CHECK(f.need<LiveData>(taker).kevlar < 100);
  // The counter rose to 1 when the mine was spawned and must fall back, or the mine would use up
  // room for good.
  CHECK(f.Global().spawnerInfos.spawnedGadgets[size_t(GadgetType::Mine)] == 0);
}

TEST_CASE("an item at the edge of a platform lies on it, not inside") {
  Field field;
  auto map = std::make_unique<GameMapData>();
  map->Id = field.config.Map = {8};
  map->mapAreaDefinition = {{-50, -50}, {-50, 50}, {50, -50}, {50, 50}, {}};
  // The box is given by its half size, so the platform reaches from x = 8 to x = 12.
  map->setHeightAreas({{.box = Shape2D::box({2, 2}), .center = {10, 0}, .sideHeigh = 3, .middleHeigh = 3}});
  field.assets.add(std::move(map));
  Frame& f = field.startItems();
  struct {
    Fixed x, height;
  } cases[] = {{11.95_fp, 3}, {12.05_fp, 0}};
  for (auto [x, height] : cases) {
    EntityRef item = ItemSpawning::TryThrowIndexedItem(f, f.RNG(), ItemSpawning::indexOf(GadgetType::Mine),
                                                       {{x, 0}, 3, Vec2::up(), 0, {}});
    REQUIRE(item);
    field.tick(90);
    CHECK(f.need<TakeableItem>(item).has(TakeableItem::LANDED));
    CHECK(f.need<TransformVertical>(item).Position == height);
  }
}

TEST_CASE("gear that brings better gadgets does, and rests afterwards") {
  Field field;
  // Chance 0 for the first entry and 1 for the second leave no luck in it: a better gadget always
  // gains 2.
  field.config.betterItemChances = {0, 1};  // the quality of a better gadget is higher by 2
  field.config.betterItemEvery = 1;
  WeaponAttachments gear;
  gear.skills = {{SkillType::SkillQualityGrenade, {100}}};
  // Attachment id 1 leads to the second definition, that to skill 0, and that to the value 100 for
  // grenades. The definition at 0 is left empty.
  gear.attachmentDefinitions = {{}, {.skillIndex = {0}}};
  RuntimePlayer& player = field.config.bots[1].playerData;
  player.attachments.attachments[0].id = 1;
  gear.Apply(player);
  Frame& f = field.startItems();
  // The gear was put into the data of bot 1, so slot 1 needs a bot.
  f.Global().playerHolders[1].bot = f.create();
  for (const auto& [gadget, quality] :
       {std::pair(GadgetType::Mine, 1), {GadgetType::Grenade, 3}, {GadgetType::Grenade, 1}}) {
    const EntityRef item = ItemSpawning::TrySpawnIndexedItem(f, {}, 0, ItemSpawning::indexOf(gadget), 1);
    CHECK(f.need<TakeableItemData>(item).quality == quality);
  }
}

TEST_CASE("crafting costs scraps and rests afterwards") {
  Field field;
  Frame& f = field.startItems();
  EntityRef hero = field.character(1, {0, 0});
  PlayerHolder& holder = f.Global().playerHolders[1];
  // At 6 scraps apiece, 13 pay for two items: 13, 7, 1.
  holder.scraps = 13;
  auto craft = [&] {
    return ItemSpawning::CraftItem(f, holder, f.need<Transform2D>(hero), f.need<TransformVertical>(hero), f.RNG(),
                                   f.need<LiveData>(hero));
  };
  CHECK(craft());
  CHECK(holder.scraps == 7);
  // Seven scraps would be enough, so it is the cooldown that refuses here.
  CHECK_FALSE(craft());
  // Moves the clock by hand past the cooldown of one second, 60 frames, without running the
  // systems.
  f.Number += 61;
  CHECK(craft());
  f.Number += 61;
  // The cooldown is over, but one scrap is less than the price of 6. A refusal costs nothing.
  CHECK_FALSE(craft());
  CHECK(holder.scraps == 1);
}

TEST_CASE("whoever stays at a small crate opens it and finds its items") {
  Field field;
  field.config.smallCrateItems = 3;
  field.config.smallCrateOpenDuration = 1;
  field.config.smallCrateProbabilities.chances = {0, 7};
  Frame& f = field.startItems();
  EntityRef crate = f.create();
  f.add<SmallCrate>(crate);
  f.add<Transform2D>(crate, {{0, 5}, 0});
  f.add<TransformVertical>(crate, {0, 1});
  f.add<LiveData>(crate, {.hp = 50, .maxHP = 50});
  field.character(2, {0, 4});
  // Half of the opening time of 60 ticks. The crate loses no life bit by bit: it keeps all 50
  // until it opens, then drops to 0 at once.
  field.tick(30);
  CHECK(f.need<LiveData>(crate).hp == 50);
  field.tick(35);
  CHECK(f.need<LiveData>(crate).hp == 0);
  int items = 0;
  for ([[maybe_unused]] auto item : f.each<TakeableItem>()) items++;
  CHECK(items == 3);
  auto killed = field.raised<EventKilled>();
  REQUIRE(killed.size() == 1);
  // Opening counts as a kill, credited to the player who stayed there.
  CHECK(killed[0].damageData.origin == PlayerRef(2));
}

TEST_CASE("a big crate comes down after a while, is opened, and makes room for the next") {
  Field field;
  field.config.bigCrateItems = 2;
  field.config.bigCrateProbabilities.chances = {0};
  // With equal bounds the interval is exactly 3 seconds, so the crate is announced at about tick
  // 180: not by 170, but by 190.
  field.config.crateSpawnIntervalMin = field.config.crateSpawnIntervalMax = 3;
  field.config.cratePrepareTimer = field.config.crateOpenDuration = 1;
  field.config.crateHp = 50;
  Frame& f = field.startItems();
  field.tick(170);
  CHECK(field.raised<EventCrateSpawnedEvent>().empty());
  field.tick(20);
  auto announced = field.raised<EventCrateSpawnedEvent>();
  REQUIRE(announced.size() == 1);
  EntityRef crate = announced[0].crate;
  CHECK_FALSE(f.has<Collider2D>(crate));  // the crate is announced, but hasn't come yet
  // Covers the second of preparation and the fall. The collider shows that the crate has arrived.
  field.tick(120);
  REQUIRE(f.has<Collider2D>(crate));
  // Two units from the crate is near enough to open it, and 70 ticks outlast the opening time of
  // 60.
  field.character(0, announced[0].position + Vec2{2, 0});
  field.tick(70);
  CHECK(f.need<LiveData>(crate).hp == 0);
  CHECK(f.Global().spawnerInfos.spawnedCommonItems[0] == 2);
  f.destroy(crate);  // as LiveObjectsSystem would
  // Longer than the interval of 180 ticks, so the next crate has time to be announced.
  field.tick(200);
  CHECK(field.raised<EventCrateSpawnedEvent>().size() == 1);
}

TEST_CASE("no big crate falls through a roof") {
  Field field;
  auto town = std::make_unique<GameMapData>();
  town->Id = field.config.Map = {8};
  town->mapAreaDefinition = {{-50, -50}, {-50, 50}, {50, -50}, {50, 50}, {}};
  // The size is half of the extent: -5 + 45 = 40, so the hall covers x from -50 to 40 and the
  // whole depth of the map.
  town->buildings = {{.name = "hall", .box = {.center = {-5, 0}, .size = {45, 50}}}};  // only x > 40 stays free
  field.assets.add(std::move(town));
  field.config.bigCrateItems = 1;
  field.config.crateSpawnIntervalMin = field.config.crateSpawnIntervalMax = 1;
  field.config.crateHp = 50;
  field.startItems();
  // The free strip is 10 wide out of 100, so 200 seconds at an interval of one leave plenty of
  // time to hit it. Nobody opens the crate, so it stays the only one.
  field.tick(60 * 200);
  const auto announced = field.raised<EventCrateSpawnedEvent>();
  REQUIRE(announced.size() == 1);
  CHECK(announced[0].position.x > 40);
}

TEST_CASE("big crates come at shorter intervals as the zone shrinks") {
  struct {
    Fixed radius, wait;
  } cases[] = {{40, 30}, {25, 20}, {10, 10}, {-1, 10}};
  for (auto [radius, wait] : cases) {
    Field field;
    field.config.bigCrateItems = 1;
    field.config.crateSpawnIntervalMin = 10;
    field.config.crateSpawnIntervalMax = 30;
    field.config.mapSettings.kind = MapReducing{10, {}};
    Frame& f = field.startItems();
    f.Global().mapData.data.reducing() = {.maxRadius = 40, .radius = radius};
    // One tick creates the crate and sets its timer, and the checks below read the full wait
    // before anything is taken off it.
    field.tick(1);
    int crates = 0;
    for (auto [entity, crate] : f.each<BonusCrate>()) {
      CHECK(crate.toFallTimer == wait);
      crates++;
    }
    CHECK(crates == 1);
  }
}

TEST_CASE("the map is filled at the start, then item by item, up to the spawners' limits") {
  Field field;
  field.config.prespawnedFullArea = 5;
  field.config.fullAreaSpawnEverySecond = 1;
  field.config.itemSpawnEverySecond = 1;
  field.config.fullSpawnProbabilities.chances = {0};
  // Common items of kind 0 may number 8, the other kinds none.
  field.config.commonItemSpawnLimits = {8, 0, 0, 0};
  Frame& f = field.start<TakeableItemSpawnSystem>();
  f.Global().spawnerInfos.set(TakeableSpawnerInfos::CAN_FULL_SPAWN, true);
  // A reference, so each check reads the counter as it is by then.
  const auto& scraps = f.Global().spawnerInfos.spawnedCommonItems[0];
  field.tick(30);
  CHECK(scraps == 5);
  // That makes 160 ticks, in which two whole seconds have passed: 5 + 2 = 7. The 20 seconds after
  // that would bring far more, but the limit stops it at 8.
  field.tick(130);
  CHECK(scraps == 7);
  field.tick(60 * 20);
  CHECK(scraps == 8);
}

TEST_CASE("items and coins appear on a platform, if nothing stands near on it") {
  // The round wall further down covers x from 4 to 6. The point at 0 is 4 away from it and may be
  // used; the one at 3 is just 1 away and stays empty.
  for (const Fixed x : {0, 3}) {
    CAPTURE(x.text());
    Field field;
    auto map = std::make_unique<GameMapData>();
    map->Id = field.config.Map = {8};
    map->setColliders(
        {{.shape = Shape2D::box({6, 6}), .layer = Layers::WALL, .heights = {0, 0.1_fp}},
         {.shape = Shape2D::circle(1), .position = {5, 0}, .layer = Layers::WALL, .heights = {0.5_fp, 3}}});
    // Items and coins share one place, so the scrap has to be cleared away before the coins get
    // their turn.
    map->weaponSpawnPoints = map->bonusSpawnPoints = {{.center = {x, 0}, .height = 0.5_fp}};
    field.assets.add(std::move(map));
    field.config.gameType = GameType::Plunder;
    field.config.modeData.mode = PlunderingGameModeConstants{.duration = 100};
    field.config.itemSpawnProbabilities.chances = {0};
    field.config.commonItemSpawnLimits = {1, 0, 0, 0};
    Frame& f = field.start<TakeableItemSpawnSystem>();
    field.tick(180);
    CHECK((f.Global().spawnerInfos.spawnedCommonItems[int(CommonItemType::Scrap)] > 0) == (x == 0));
    for (auto [entity, item] : f.each<TakeableItem>()) f.destroy(entity);
    // Each call is made on a new PlunderSystem, so what it must remember between updates has to be
    // in the frame. The loop moves the clock itself.
    PlunderSystem().OnInit(f);
    for (int i = 0; i < 10; i++, f.Number++) PlunderSystem().Update(f);
    CHECK((f.Global().spawnerInfos.spawnedCommonItems[int(CommonItemType::Coin)] > 0) == (x == 0));
  }
}

TEST_CASE("plunder ranks by coins, takes some from the dead and ends on time") {
  Field field;
  field.config.gameType = GameType::Plunder;
  field.config.modeData.mode = PlunderingGameModeConstants{
      .duration = 2, .reviveAllowed = true, .bigCoinValueMin = 5, .bigCoinValueMax = 10, .playerCoins = 20};
  Frame& f = field.start<PlunderSystem>();
  EntityRef leader = field.character(1, {0, 0});
  PlunderSystem::ProcessTakenCoin(f, 2, 3, {});
  PlunderSystem::ProcessTakenCoin(f, 1, 3, {});  // player 1 has as many now, but stays second
  auto& board = f.Global().modeSpecific.plunderData().leaderboard;
  CHECK(board[0] == PlayerRef(2));
  PlunderSystem::ProcessTakenCoin(f, 1, 1, {});
  CHECK(board[0] == PlayerRef(1));
  // The lead changed twice: to player 2 with the first coins, and to player 1 when he passed him
  // with 4 against 3. Drawing level raised nothing.
  CHECK(field.raised<EventLeaderChanged>().size() == 2);

  f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, leader, f.get<LiveData>(leader), Vec2{},
           Place{f.get<Transform2D>(leader), f.get<TransformVertical>(leader)}, 0, PlayerRef());
  // Of his 4 coins the dead player keeps 3. That is level with player 2, but this time it costs
  // him the lead: whoever falls back to a tie comes second.
  CHECK(f.Global().playerHolders[1].modeData.plundering().coins == 3);
  CHECK(board[0] == PlayerRef(2));
  field.events.take();
  // The match lasts 2 seconds, 120 ticks, and whoever leads at that point wins.
  field.tick(125);
  auto ends = field.raised<EventGameEnd>();
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winner == PlayerRef(2));
}

TEST_CASE("dropped coins are worth more where there are many") {
  Field field;
  Frame& f = field.startItems();
  struct {
    uint8_t most;
    int drop;
    std::vector<int> coins;
  } cases[] = {{10, 0, {}},      {10, 4, {1, 1, 1, 1}}, {10, 7, {7}},
               {10, 15, {7, 8}}, {10, 25, {10, 7, 8}},  {200, 260, {127, 66, 67}}};
  for (auto& c : cases) {
    PlunderingGameModeConstants settings{.bigCoinValueMin = 5, .bigCoinValueMax = c.most};
    for (auto [entity, item] : f.each<TakeableItem>()) f.destroy(entity);
    // The coins of the case before must be gone by now, or they would be counted again.
    f.commit();
    PlunderSystem::DropCoins(f, settings, f.RNG(), {}, 0, {}, c.drop);
    std::vector<int> coins;
    // For a coin, the quality holds its value.
    for (auto [entity, data] : f.each<TakeableItemData>()) coins.push_back(data.quality);
    CHECK(coins == c.coins);
  }
}
