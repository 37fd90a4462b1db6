/*
 * Checks what bots decide in small staged scenes. Each test builds a Meadow, places bots and
 * others by slot, sets the few fields that matter, and then runs a leaf by name through act or
 * ask, or calls a helper directly. The outcome is read from the bot's PlayerBot, which leaves and
 * BotOnField share, so a view taken before a call shows what the call changed. The frame number
 * moves on only in act, so the number of act calls is the number of frames that passed. Tests with
 * several cases build a new Meadow for each, so nothing carries over.
 */
#include <doctest/doctest.h>

#include "lockstep/navigation/Carving.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/ai/ItemSearch.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/ai/PlayerBotSystem.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

namespace {
// A field of 80 by 80 with a wall of 2 by 20 in the middle. Tests run single actions and decisions of a bot.
struct Meadow : TestArena {
  Leaves leaves;
  // Refers to the stored definition itself, so a test can still change the bots' abilities after
  // the arena has started.
  BotDifficultyDefinition& level = own<BotDifficulties>().difficultities.emplace_back();
  GameMapData* map = nullptr;

  Meadow() : TestArena(6) {
    addBotLeaves(leaves);
    // boxShape takes half sizes: 40 by 40 gives the whole field, and 1 by 10 a wall from x -1 to 1
    // and y -10 to 10. Several tests place bots and items by these edges.
    Carving ground;
    ground.add(boxShape({0, 0}, {40, 40}));
    ground.remove(boxShape({0, 0}, {1, 10}, 0, 0.5_fp));
    auto mesh = std::make_unique<NavMesh>(ground.polygons());
    mesh->Id = {8};
    auto ownMap = std::make_unique<GameMapData>();
    // The plain pointer is taken before ownership moves to the assets, so that a test can still
    // add platforms to the map.
    map = ownMap.get();
    map->Id = {7};
    map->mapAreaDefinition = {{-40, -40}, {-40, 40}, {40, -40}, {40, 40}, {}};
    // The mesh is handed over first, because the map refers to it by the Id that assets.add
    // returns. The map in turn must be in the config before start.
    map->mainNavMesh = assets.add(std::move(mesh)).Id;
    config.Map = assets.add(std::move(ownMap)).Id;
    start<>();
  }

  // Returns the bot's entity, not the body that walks about. PlayerBot sits on the former, and the
  // body points to it through botData. The body is made first, as initialisers in one declaration
  // run in order.
  EntityRef bot(int slot, Vec2 position) {
    EntityRef body = character(slot, position), entity = frame->Global().playerHolders[slot].bot;
    frame->add<PlayerBot>(entity, {.holder = uint8_t(slot)});
    frame->need<PlayerCharacter>(body).botData = entity;
    return entity;
  }
  PlayerBot& mind(EntityRef bot) { return frame->need<PlayerBot>(bot); }
  // The frame number rises before the leaf runs, so the first call after a time stamp already sees
  // a difference of 1. Reaction times in the tests are counted on this basis.
  void act(const char* leaf, EntityRef bot, LeafConstants constants = {}) {
    frame->Number++;
    leaves.action(leaf, constants)(*frame, bot);
  }
  // A decision is asked within the current frame: the number doesn't move, so times set by the
  // test are seen exactly as set.
  bool ask(const char* leaf, EntityRef bot) {
    LeafConstants none;
    return leaves.decision(leaf, none)(*frame, bot);
  }
};
}  // namespace

TEST_CASE("a bot walks round a wall to where it wants to go") {
  Meadow meadow;
  EntityRef entity = meadow.bot(0, {-8, 0});
  BotOnField bot = *BotOnField::of(*meadow.frame, entity);
  bot.goTo({8, 1});
  PickTargetHelpers::ComputePath(bot);
  // The straight line to the goal crosses the wall, so the path has to bend round one of its ends
  // and can't be a single stretch.
  CHECK(bot.mind.usedPathPoints >= 3);
  int steps = 0;
  for (; bot.hasPath() && steps < 600; steps++) {
    meadow.act("BotFollowPath", entity);
    // The leaf only sets whether and where to move. The test plays the part of the movement system
    // and shifts the body by 0.1 units a frame.
    if (bot.mind.moving()) bot.transform.Position += rotate(Vec2::up(), bot.mind.moveAngle) * 0.1_fp;
    CHECK((fixed::abs(bot.position().x) > 1 || fixed::abs(bot.position().y) > 10));
  }
  // The shortest way over the wall's upper end is about 26 units, or 260 steps. 400 leaves room
  // for a wider bend, while the 600 in the loop merely keeps a lost bot from walking for ever.
  CHECK(steps < 400);
  CHECK(distance(bot.position(), {8, 1}) < 0.3_fp);
}

TEST_CASE("whose hero is gone isn't on the field, however often he himself has changed since") {
  Meadow meadow;
  Frame& f = *meadow.frame;
  const EntityRef entity = meadow.bot(0, {}), hero = f.Global().playerHolders[0].character;
  REQUIRE(BotOnField::of(f, entity));
  // Read before the hero is destroyed, since the loop needs the count he had while alive.
  const uint64_t changes = f.entities.changesOf(hero);
  f.destroy(hero);
  // The bot's entity now changes as often as the hero had, so the two counts together could come
  // out as before. Such a coincidence must not make the hero seem present.
  for (uint64_t i = 0; i < changes; i++)
    if (i % 2) f.remove<AimData>(entity);
    else f.add<AimData>(entity);
  CHECK(!BotOnField::of(f, entity));
}

TEST_CASE("a far target is approached in stretches of 20 units") {
  Meadow meadow;
  BotOnField bot = *BotOnField::of(*meadow.frame, meadow.bot(0, {0, 12}));
  bot.goTo({0, 37});
  // The goal is 25 units away, so the bot gets a point 20 units along the line, from y 12 to 32.
  // The full goal is kept in nonLimitedTarget, from which later stretches can be taken.
  PickTargetHelpers::LimitTargetToDistance(bot);
  CHECK(bot.mind.mainTargetPosition == Vec2{0, 32});
  CHECK(bot.mind.nonLimitedTarget == Vec2{0, 37});
}

TEST_CASE("whoever wanders crosses the map, and turns back only where it ends") {
  Meadow meadow;
  EntityRef entity = meadow.bot(0, {0, 20});
  BotOnField bot = *BotOnField::of(*meadow.frame, entity);
  bot.goTo({30, 20});
  PickTargetHelpers::LimitTargetToDistance(bot);
  CHECK(bot.mind.mainTargetPosition == Vec2{20, 20});
  bot.transform.Position = {12, 20};  // 8 units from (20, 20): near enough for Wander to begin the next stretch
  meadow.act("Wander", entity);
  // From (12, 20) the old goal is only 18 units away, less than a full stretch, so it is now taken
  // whole.
  CHECK(bot.mind.mainTargetPosition == Vec2{30, 20});
  int ahead = 0;
  bot.transform.Position = {0, 20};
  bot.mind.moveAngle = -fixed::HALF_PI;  // to the right
  for (int i = 0; i < 20; i++) {
    // Without a valid target Wander has to choose afresh in each round. Otherwise the 20 rounds
    // would count one choice 20 times.
    bot.mind.validMainTarget = false;
    meadow.act("Wander", entity);
    ahead += bot.mind.mainTargetPosition.x > 0;
  }
  // The choice has some chance in it, so the test asks for 14 of 20 targets ahead, not for all of
  // them.
  CHECK(ahead >= 14);
}

TEST_CASE("where the dead come back, whoever is fit goes for the nearest enemy, and fetches only what lies at hand") {
  struct {
    GameType type;
    bool canShootOthers, isOutForFights;
  } cases[] = {{GameType::Deathmatch, true, false}, {GameType::Payload, true, true}, {GameType::Payload, false, false}};
  // The enemy stands 15 units from the bot and the crate 12 units on the other side, too far to
  // count as at hand. Only Payload with shooting allowed sends the bot to the enemy; in the other
  // two cases it fetches the crate.
  for (auto [type, canShootOthers, isOutForFights] : cases) {
    Meadow meadow;
    meadow.config.craftingScraps = 6;  // the price of crafting; the bot has no scraps, so it can't craft
    meadow.config.gameType = type;
    meadow.config.canShootOtherPlayers = canShootOthers;
    EntityRef entity = meadow.bot(0, {-20, 0}), crate = meadow.target(owner::MERCENARIES, {-20, -12});
    meadow.character(1, {-20, 15});
    meadow.frame->add<SmallCrate>(crate);
    PlayerBot& mind = meadow.mind(entity);
    if (isOutForFights) {
      meadow.act("Wander", entity);
      CHECK(mind.mainTargetPosition == Vec2{-20, 15});
    }
    // ActiveSearch runs on the same bot after Wander. A bot out for fights must leave targetEntity
    // empty here, though the crate is the only thing to fetch.
    meadow.act("ActiveSearch", entity);
    CHECK(mind.targetEntity == (isOutForFights ? EntityRef() : crate));
  }
}

TEST_CASE(
    "where the last one wins, whoever goes no further than some steps or hits nobody is hunted, whoever hides only "
    "after a longer while") {
  enum Meanwhile { Nothing, Steps, Shoots, Misses, Drives };
  struct {
    GameType type;
    int stay;  // seconds
    Meanwhile deed;
    // The rows come in pairs around the limits: someone in plain sight is hunted after 10 seconds
    // but not after 5, someone hidden after 30 but not after 9. The last four rows show that other
    // game types have no such hunt, whatever the prey does.
    bool isHidden, isHunted;
  } cases[] = {{GameType::Deathmatch, 5, Nothing, false, false},   {GameType::Deathmatch, 10, Nothing, false, true},
               {GameType::Deathmatch, 10, Steps, false, true},     {GameType::Deathmatch, 30, Shoots, false, false},
               {GameType::Deathmatch, 9, Nothing, true, false},    {GameType::Deathmatch, 30, Nothing, true, true},
               {GameType::Deathmatch, 30, Steps, true, true},      {GameType::Deathmatch, 30, Shoots, true, true},
               {GameType::Deathmatch, 0, Misses, false, true},     {GameType::Deathmatch, 30, Drives, false, false},
               {GameType::Payload, 0, Misses, false, false},       {GameType::Payload, 30, Nothing, false, false},
               {GameType::TeamDominance, 30, Steps, false, false}, {GameType::Tutorial2, 30, Nothing, false, false}};
  for (auto [type, stay, deed, isHidden, isHunted] : cases) {
    Meadow meadow;
    meadow.config.gameType = type;
    EntityRef entity = meadow.bot(0, {-20, 0}), other = meadow.character(1, {-20, 15});
    // A minute into the match, so that a stamp of 30 seconds ago is still a positive frame: 3600 -
    // 1800 = 1800.
    const int now = meadow.frame->Number = 60 * 60;
    AimHelper& aim = meadow.frame->need<AimHelper>(other);
    // At first both stamps say that the other has stood still for the whole stay. The deeds below
    // then move single stamps, so the order matters: Steps renews lastMoveFrame but leaves
    // stayFrame old, which is how small steps differ from going away.
    aim.lastMoveFrame = aim.stayFrame = now - 60 * stay;
    if (deed == Steps) aim.lastMoveFrame = now - 60;
    if (deed == Shoots || deed == Misses) aim.lastShootFrame = now - 60;
    // Shooting alone says nothing about hitting. For Misses the last shot is 1 second old and the
    // last hit 30 seconds, while for Shoots the last hit is now.
    aim.lastHitFrame = deed == Misses ? now - 60 * 30 : now;
    if (deed == Drives) meadow.frame->need<PlayerCharacter>(other).mount = meadow.frame->create();
    if (isHidden) aim.denyAim = DenyAimIndicators::Hidden;
    CAPTURE(stay);
    CAPTURE(int(deed));
    CHECK(meadow.ask("SeesEasyPrey", entity) == isHunted);
    if (!isHunted) continue;
    meadow.act("HuntEasyPrey", entity);
    CHECK(meadow.mind(entity).targetEntity == other);
    // Someone hidden who stepped or shot has given himself away. Whoever is seen is fought from up
    // to 8 units away, but a silent hider has to be looked for within 1 unit of his place.
    const bool isSeen = !isHidden || deed != Nothing;
    CHECK(distance(meadow.mind(entity).mainTargetPosition, {-20, 15}) < (isSeen ? Fixed(8) : Fixed(1)));
  }
}

TEST_CASE("whoever can't get on for 41 frames backs off, unless it is taking something") {
  struct {
    // The item lies 3 units away in both later cases. Without a path, standing still counts as
    // taking it; with a path left to walk, standing still is being stuck.
    bool isBesideItem, hasWay, isStuck;
  } cases[] = {{false, false, true}, {true, false, false}, {true, true, true}};
  for (auto [isBesideItem, hasWay, isStuck] : cases) {
    Meadow meadow;
    EntityRef entity = meadow.bot(0, {-8, 0});
    PlayerBot& mind = meadow.mind(entity);
    // Starts at the bot's own place, so that the very first frame already counts as one without
    // progress.
    mind.previousPosition = {-8, 0};
    if (isBesideItem) {
      mind.targetEntity = meadow.frame->create();
      meadow.frame->add<Transform2D>(mind.targetEntity, {.Position = {-8, 3}});
      meadow.frame->add<TakeableItem>(mind.targetEntity);
    }
    if (hasWay) {
      BotOnField bot = *BotOnField::of(*meadow.frame, entity);
      bot.goTo({-8, 3});
      PickTargetHelpers::ComputePath(bot);
    }
    for (int i = 0; i < 41; i++) meadow.act("BotFollowPath", entity);
    CHECK(mind.stuck() == isStuck);
    // Stuck is only a signal for the next call, which answers it with 1.25 seconds of running away
    // and clears it. A bot that wasn't stuck gets no such time.
    meadow.act("BotFollowPath", entity);
    CHECK(mind.runAwayTimer == (isStuck ? 1.25_fp : Fixed(0)));
    CHECK_FALSE(mind.stuck());
  }
}

TEST_CASE("whoever walks slowly isn't stuck") {
  Meadow meadow;
  EntityRef entity = meadow.bot(0, {-8, 0});
  // 60 frames are well beyond the 41 after which a standing bot is stuck. At 0.03 units a frame
  // this one covers just 1.8 units in all, which must still count as progress.
  for (int i = 0; i < 60; i++) {
    meadow.act("BotFollowPath", entity);
    BotOnField::of(*meadow.frame, entity)->transform.Position.y += 0.03_fp;
    CHECK_FALSE(meadow.mind(entity).stuck());
  }
}

TEST_CASE("a companion stays near whom he serves, and takes what lies there") {
  Meadow meadow;
  meadow.character(0, {20, 20});
  EntityRef entity = meadow.bot(1, {0, 20});
  BotOnField bot = *BotOnField::of(*meadow.frame, entity);
  bot.holder.team = 0;  // a summoned bot's team is the slot of the player who summoned it
  meadow.act("KeepCompany", entity);
  // The bot starts 20 units away, so it can't pass this check by choosing to stay where it is.
  CHECK(distance(bot.mind.mainTargetPosition, {20, 20}) <= 9);
  EntityRef item = meadow.frame->create();
  meadow.frame->add<Transform2D>(item, {.Position = {22, 24}});
  meadow.frame->add<TransformVertical>(item);
  meadow.frame->add<TakeableItem>(item).set(TakeableItem::LANDED);
  meadow.frame->add<TakeableItemData>(item, {.itemType = ItemType::Gadget}).data.gadgetType() = GadgetType::Mine;
  // From here the item is about 6.4 units from the bot and 4.5 from the player it serves.
  bot.transform.Position = {17, 20};
  // Cleared so that a wait left over from the first call can't put off the second decision.
  bot.mind.botReactionTimer = 0;
  meadow.act("KeepCompany", entity);
  CHECK(bot.mind.targetEntity == item);
}

TEST_CASE("a bot gives up an item that it can't take from where its way ends") {
  struct {
    Vec2 item;
    // An item in the wall is given up unless this bot is already taking it. The one at (20, 3)
    // lies across the wall but can be reached by a way round, so distance alone is no reason to
    // give up.
    bool isTaking, keeps;
  } cases[] = {{{0, 3}, false, false}, {{0, 3}, true, true}, {{20, 3}, false, true}};
  for (auto [place, isTaking, keeps] : cases) {
    Meadow meadow;
    // The bot stands beside a wall, and an item at {0, 3} lies inside that wall.
    BotOnField bot = *BotOnField::of(*meadow.frame, meadow.bot(0, {1.5_fp, 3}));
    EntityRef item = bot.mind.targetEntity = meadow.frame->create();
    meadow.frame->add<Transform2D>(item, {.Position = place});
    meadow.frame->add<TransformVertical>(item);
    auto& takeable = meadow.frame->add<TakeableItem>(item);
    takeable.set(TakeableItem::LANDED);
    if (isTaking) takeable.takeingPlayer = bot.character();
    PickTargetHelpers::ValidateItemPosition(bot);
    PickTargetHelpers::ComputePath(bot);
    // Called again because there was no path the first time. Now it is known where the way ends,
    // and the item can be judged from there.
    PickTargetHelpers::ValidateItemPosition(bot);
    CHECK(bot.mind.validMainTarget == keeps);
    CHECK(bot.mind.targetEntity == (keeps ? item : EntityRef{}));
    // Giving up also puts the item on the ignored ones, or the next search could choose it again.
    CHECK(PickTargetHelpers::isIgnored(bot, takeable) == !keeps);
  }
}

TEST_CASE("what lies at a platform's edge is fetched from above, not from the ground beside it") {
  Meadow meadow;
  // The platform reaches from x 16 to 24, so the item at 16.1 is just 0.1 units inside its edge.
  meadow.map->setHeightAreas({{Shape2D::box({4, 4}), {20, 20}, 0, 0.5_fp, 1, 1}});
  meadow.map->navmeshAreas = {{.center = {20, 20}, .halfSize = {4, 4}, .h = 0.3_fp}};
  BotOnField bot = *BotOnField::of(*meadow.frame, meadow.bot(0, {20, 20}));
  EntityRef item = bot.mind.targetEntity = meadow.frame->create();
  meadow.frame->add<TakeableItem>(item).set(TakeableItem::LANDED);
  meadow.frame->add<Transform2D>(item, {.Position = {16.1_fp, 21}});
  TransformVertical& level = meadow.frame->add<TransformVertical>(item);
  PickTargetHelpers::ValidateItemPosition(bot);
  // With the item at ground height, the target is simply its own place.
  CHECK(distance(bot.mind.mainTargetPosition, {16.1_fp, 21}) < 0.01_fp);
  level.Position = bot.vertical.Position = 1;
  PickTargetHelpers::ValidateItemPosition(bot);
  // Once bot and item are both up at height 1, the target moves inward to 0.75 units from the
  // edge, though the item is nearer to it.
  CHECK(distance(bot.mind.mainTargetPosition, {16.75_fp, 21}) < 0.01_fp);
  // The bot stands there now and still doesn't take the item: so it gives up.
  PickTargetHelpers::ComputePath(bot);
  meadow.frame->need<Transform2D>(bot.character()).Position = bot.mind.mainTargetPosition;
  PickTargetHelpers::ValidateItemPosition(bot);
  CHECK_FALSE(bot.mind.validMainTarget);
}

TEST_CASE("how bold a bot is depends on its health, its prey and its shape") {
  struct Case {
    int hp, kevlar;
    bool isChasing, isTransformed, isBold;
  };
  // 300 hit points are below the limit of 375, but 100 of armour lift them to 400. A chase makes
  // even 100 enough, and a transformed bot with 900 is bold only while it chases.
  const Case cases[] = {
      {500, 0, false, false, true}, {300, 0, false, false, false}, {300, 100, false, false, true},
      {100, 0, true, false, true},  {900, 0, false, true, false},  {900, 0, true, true, true},
  };
  for (const Case& c : cases) {
    Meadow meadow;
    // Players may shoot each other here, so three quarters of this limit count: the bot is bold with more than 375 of
    // its 1000 hit points, armour included.
    meadow.level.aggresiveLiveLimit = 0.5_fp;
    EntityRef entity = meadow.bot(0, {-8, 0});
    BotOnField bot = *BotOnField::of(*meadow.frame, entity);
    bot.live.hp = uint16_t(c.hp);
    bot.live.kevlar = uint16_t(c.kevlar);
    if (c.isChasing) bot.mind.chasingTargetEntity = {5, 1};
    if (c.isTransformed) bot.get<AimHelper>()->denyAim = DenyAimIndicators::Transformed;
    CAPTURE(c.hp);
    CHECK(meadow.ask("CanAgressive", entity) == c.isBold);
  }
}

TEST_CASE("a bot feels surrounded by more enemies than its level bears, and runs from them") {
  // The level bears 2 enemies. Two are not yet too many, the third is.
  for (int enemies : {2, 3}) {
    Meadow meadow;
    meadow.level.AwarenessOfNearbyEnemies = 2;
    meadow.level.PlayerAwarenessFactor = 1;
    EntityRef entity = meadow.bot(0, {-20, 0});
    for (int i = 1; i <= enemies; i++) meadow.character(i, {-20 + i, 3});
    PlayerBotSystem::AiAbilitiesRuntime(*meadow.frame, entity);
    const PlayerBot& mind = meadow.mind(entity);
    CHECK(mind.multipleEnemiesNearby() == (enemies == 3));
    // Holds for two enemies as well: running away doesn't wait for the bot to feel surrounded.
    CHECK(mind.runAwayTimer >= 2);
    // The enemies all stand at y 3 and differ only in x, so the check holds whichever of them the
    // bot takes for the danger.
    CHECK(mind.dangerEntityPosition.y == 3);
  }
}

TEST_CASE("what an item is worth to a bot") {
  struct Case {
    GadgetType gadget;
    int hp, kevlar;
    GadgetCommonData first, second;
    int rating;
  };
  constexpr GadgetCommonData none, mine{GadgetType::Mine, 5}, turret{GadgetType::Turret, 1};
  // Healing is forced below 0.3 of 1000, so a medkit is urgent at 100 hit points and merely useful
  // at 450. At 900 only the gadget slots count, and both are taken. The mine is worth 0 because
  // the bot's own already has quality 5, the highest in this config.
  const Case cases[] = {
      {GadgetType::Medkit, 100, 0, mine, turret, 3},  // urgent
      {GadgetType::Medkit, 450, 0, mine, turret, 2},
      {GadgetType::Medkit, 900, 0, mine, turret, -2},   // no slot is free
      {GadgetType::Kevlar, 900, 100, mine, turret, 2},  // hardly any armour left
      {GadgetType::Kevlar, 900, 500, mine, none, 1},    // the armour is full
      {GadgetType::Mine, 900, 0, mine, none, 0},        // the bot has the best mine
      {GadgetType::Grenade, 900, 0, mine, none, 1},
      {GadgetType::Grenade, 900, 0, mine, turret, -2},
  };
  for (const Case& c : cases) {
    Meadow meadow;
    meadow.level.hpFractToForceHeal = 0.3_fp;
    meadow.config.maxGadgetQuality = 5;
    BotOnField bot = *BotOnField::of(*meadow.frame, meadow.bot(0, {}));
    bot.live = {.hp = uint16_t(c.hp), .kevlar = uint16_t(c.kevlar), .maxHP = 1000, .maxKevlar = 500, .myOwner = 0};
    bot.manager.takenGadgets = {c.first, c.second};
    TakeableItemData item{.itemType = ItemType::Gadget};
    item.data.gadgetType() = c.gadget;
    // The loop runs by reference, so the pointer difference is the row's index, which a failed
    // check then reports.
    CAPTURE(int(&c - cases));
    CHECK(PickTargetHelpers::RateTakeableItem(*meadow.frame, bot.mind, item, bot.holder) == c.rating);
  }
}

TEST_CASE("what a bot goes for depends on its need and on what is nearer") {
  struct Case {
    Fixed crate, treasure, medkit;  // how far away; 0: there is none
    int hp;
    char chosen;
  };
  // The first two crate rows differ only in the treasure: at 6 units it beats the crate at 8, at
  // 10 it loses.
  const Case cases[] = {
      {8, 0, 0, 900, 'c'},  {8, 6, 0, 900, 't'},
      {8, 10, 0, 900, 'c'}, {23, 23, 0, 900, '-'},  // a crate and a treasure 23 units away are too far
      {0, 0, 12, 900, 'm'},                         // a healthy bot fetches a medkit for its free gadget slot
      {8, 0, 6, 900, 'c'},                          // a merely useful medkit doesn't beat a crate
      {8, 0, 6, 100, 'm'},                          // an urgent medkit does
      {8, 0, 12, 100, 'c'},                         // unless it is farther away than the crate
  };
  for (const Case& c : cases) {
    Meadow meadow;
    meadow.level.hpFractToForceHeal = 0.3_fp;
    BotOnField bot = *BotOnField::of(*meadow.frame, meadow.bot(0, {-20, 0}));
    bot.live.hp = uint16_t(c.hp);
    Frame& f = *meadow.frame;
    EntityRef crate, treasure, medkit;
    // Each kind lies in its own direction from the bot: crates above, treasures below, medkits to
    // the right. So the number in the table is the exact distance, and nothing lies in the way of
    // anything else.
    if (c.crate > 0) f.add<SmallCrate>(crate = meadow.target(owner::MERCENARIES, {-20, c.crate}));
    if (c.treasure > 0) f.add<Treasure>(treasure = meadow.target(owner::MERCENARIES, {-20, -c.treasure}));
    if (c.medkit > 0) {
      medkit = f.create();
      f.add<Transform2D>(medkit, {.Position = {-20 + c.medkit, 0}});
      f.add<TransformVertical>(medkit);
      f.add<TakeableItem>(medkit).set(TakeableItem::LANDED);
      f.add<TakeableItemData>(medkit, {.itemType = ItemType::Gadget}).data.gadgetType() = GadgetType::Medkit;
    }
    CAPTURE(int(&c - cases));
    // When nothing is worth the way, the search has to report false and also leave targetEntity
    // empty.
    CHECK(ItemSearch::findTarget(bot, {}) == (c.chosen != '-'));
    EntityRef chosen = c.chosen == 'c' ? crate : c.chosen == 't' ? treasure : c.chosen == 'm' ? medkit : EntityRef();
    CHECK(bot.mind.targetEntity == chosen);
  }
}

TEST_CASE("a bot fights from within the range of its gun, and forgets whoever is far away") {
  for (Fixed away : {Fixed(15), Fixed(23)}) {
    Meadow meadow;
    meadow.config.craftingScraps = 6;
    EntityRef entity = meadow.bot(0, {-20, 0}), enemy = meadow.character(1, {-20, away});
    PlayerBot& mind = meadow.mind(entity);
    mind.targetEntity = enemy;
    meadow.act("AggresiveFollow", entity);
    CHECK(mind.targetEntity == (away == 15 ? enemy : EntityRef()));
    // At 23 units the enemy is forgotten, so there is no place to fight from that could be
    // measured.
    if (away != 15) continue;
    Fixed range = distance(mind.mainTargetPosition, {-20, away});
    // The chosen place is 5 to 10 units from the enemy, with 0.1 allowed for rounding. From 15
    // units away the bot therefore has to come nearer, but not right up to him.
    CHECK(range >= 4.9_fp);
    CHECK(range <= 10.1_fp);
  }
}

TEST_CASE("a bot needs its time to press the trigger, and half of it to let go") {
  Meadow meadow;
  // With equal limits the draw after the press gives 10 again, so the time for letting go is known
  // too: half of 10, then one frame more.
  meadow.level.shootReactionFramesMin = meadow.level.shootReactionFramesMax = 10;
  EntityRef entity = meadow.bot(0, {-20, 0}), enemy = meadow.character(1, {-20, 5});
  PlayerBot& mind = meadow.mind(entity);
  mind.shootReactionFrames = 10;
  AimData& aim = BotOnField::of(*meadow.frame, entity)->aim;
  auto framesUntil = [&](bool shooting) {
    // Stamped anew for each count, as if the aim had changed just now. Without this the release
    // would measure from the first stamp and come at once.
    aim.aimedOnFrame = meadow.frame->Number;
    int frames = 0;
    for (; mind.shooting() != shooting && frames < 60; frames++) meadow.act("BotShootAction", entity);
    return frames;
  };
  aim.aimed = enemy;
  CHECK(framesUntil(true) == 11);
  aim.aimed = {};
  CHECK(framesUntil(false) == 6);
}

TEST_CASE("a tutorial bot spares a beginner who is nearly beaten") {
  // The limit itself doesn't spare: at 399 hit points the trigger stays up, at 400 it is pressed.
  for (int hp : {399, 400}) {
    Meadow meadow;
    EntityRef entity = meadow.bot(0, {-20, 0}), beginner = meadow.character(1, {-18, 0});
    meadow.frame->need<LiveData>(beginner).hp = uint16_t(hp);
    meadow.mind(entity).targetEntity = beginner;
    BotOnField::of(*meadow.frame, entity)->aim.aimed = beginner;
    meadow.act("TutorialBotShootAction", entity);
    CHECK(meadow.mind(entity).shooting() == (hp == 400));
  }
}

TEST_CASE("whoever goes to the mech chooses a place on his side of it, and doesn't turn round at a wall") {
  Meadow meadow;
  Frame& f = *meadow.frame;
  // A radius of 5 round the mech at x 3 reaches from -2 to 8, so the circle takes in a part of the
  // wall and the ground beyond it.
  meadow.config.modeData.mode = PayloadGameModeData{.controlRadius = 5};
  EntityRef entity = meadow.bot(0, {20, 0}), mech = f.create();
  f.add<Payload>(mech);
  f.add<Transform2D>(mech, {{3, 0}, 0});
  f.Global().modeSpecific.payloadGame().mechRef = mech;
  PlayerBot& mind = meadow.mind(entity);
  int near = 0;
  for (int i = 0; i < 40; i++) {
    mind.interestEntity = {EntityTypes::PayloadMech, mech};
    // Interest and timer are set again in each round, so that every call chooses a new place and
    // the 40 results are separate choices.
    mind.botReactionTimer = 0;
    meadow.act("RobotInterestItemAction", entity);
    near += mind.mainTargetPosition.x > 3;
  }
  // The bot comes from the right, so x above 3 is its own side. Places are partly a matter of
  // chance, hence 34 of 40.
  CHECK(near >= 34);
}

TEST_CASE("a dead bot comes back after 3 to 6 seconds, sooner while the mech is on the other side") {
  for (uint8_t mechSide : {0, 1}) {
    Meadow meadow;
    Frame& f = *meadow.frame;
    meadow.config.gameType = GameType::Payload;
    EntityRef entity = meadow.bot(0, {0, 0}), mech = f.create();
    f.add<Payload>(mech).side = mechSide;
    f.Global().modeSpecific.payloadGame().mechRef = mech;
    PaloadSpecific& mode = f.Global().playerHolders[0].modeData.payload();
    // A constant is a name followed by its value as a word. act takes the set by value, so the
    // same one serves all 500 calls.
    LeafConstants constants;
    constants.add("minTime");
    constants.addWord("3");
    constants.add("maxTime");
    constants.addWord("6");
    int least = INT32_MAX, most = 0;
    for (int i = 0; i < 500; i++) {
      meadow.act("PlunderSetRespawnAction", entity, constants);
      // The frame number rises with each call, so the stored frame is measured against the current
      // one to get the wait alone.
      least = std::min(least, mode.respanwFrame - f.Number);
      most = std::max(most, mode.respanwFrame - f.Number);
    }
    // A mech on side 1 shortens only the upper end, from 6 seconds to 4.5. The lower end stays at
    // 3 in both cases.
    Fixed longest = mechSide == 0 ? Fixed(6) : 4.5_fp;
    // Both ends must be reached within 0.1 seconds, not just kept. If the draws are even, about
    // one in 30 falls so close to an end, so 500 draws practically can't miss it.
    CHECK((least >= f.frames(3) && least < f.frames(3.1_fp)));
    CHECK((most > f.frames(longest - 0.1_fp) && most <= f.frames(longest)));
  }
}
