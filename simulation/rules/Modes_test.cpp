/*
 * Tests the rules of single game modes, each with just the system it is about instead of a whole
 * match. Field supplies a map with dominance areas and payload paths, and characters are put down
 * by hand. Tests then tick the frame or send signals themselves, and read the result from the
 * global state and the raised events.
 */
#include <doctest/doctest.h>

#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/TestMatch.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/DominanceSpecificSystem.h"
#include "simulation/rules/PayloadSystem.h"
#include "simulation/rules/SurvivalSystem.h"

namespace {
// The mode and the map go into the configuration before start, because systems read both in
// OnInit.
struct Field : TestMatch {
  Field(GameType type, int players) : TestMatch(players) {
    config.gameType = type;
    auto map = std::make_unique<GameMapData>();
    map->Id = config.Map = {7};
    map->mapAreaDefinition = {{-50, -50}, {-50, 50}, {50, -50}, {50, 50}, {}};
    map->dominancePlaces = {{{0, 0}, 5, 0, 3}, {{20, 0}, 5, 0, 3}};
    // Two mirrored paths lead away from the middle: one by (10, 0) to (10, 10), the other by (-10,
    // 0) to (-10, -10).
    map->payloadPath = {{0, 0}, {{{20, {{{10, 0}, 10}, {{10, 10}, 10}}}, {20, {{{-10, 0}, 10}, {{-10, -10}, 10}}}}}};
    assets.add(std::move(map));
  }
  // Makes just enough of a character for the mode systems. It is also entered in its slot, since a
  // character's team is looked up through its owner.
  EntityRef character(int slot, uint8_t team, Vec2 position) {
    Frame& f = *frame;
    EntityRef entity = f.create();
    f.add<Transform2D>(entity, {position, 0});
    f.add<TransformVertical>(entity, {0, 1});
    f.add<Collider2D>(entity, {.shape = Shape2D::circle(0.5_fp), .layer = Layers::CHARACTER});
    f.add<LiveData>(entity, {.hp = 100, .maxHP = 100, .myOwner = slot});
    f.add<PlayerCharacter>(entity);
    f.Global().playerHolders[slot].character = entity;
    f.Global().playerHolders[slot].team = team;
    return entity;
  }
};
}  // namespace

TEST_CASE("an area scores for the team that holds it alone, until it has won") {
  Field field(GameType::TeamDominance, 6);
  Frame& f = field.start<DominanceSpecificSystem>();
  for (int slot = 0; slot < 4; slot++) field.character(slot, 0, {slot, 0});
  // One living enemy in the area is enough to keep it from being held by anybody.
  EntityRef enemy = field.character(4, 1, {0, 2});
  field.tick();
  CHECK(f.Global().modeSpecific.dominanceData().controllingTeams[0] == NO_TEAM);
  f.need<LiveData>(enemy).hp = 0;
  field.tick();
  CHECK(f.Global().modeSpecific.dominanceData().controllingTeams[0] == 0);
  // The four holders stand 0, 1, 2 and 3 away from the middle, and after one frame of holding
  // their points fall in the same order.
  int expected[] = {4, 2, 1, 0};
  for (int slot = 0; slot < 4; slot++)
    CHECK(f.Global().playerHolders[slot].modeData.dominance().scoredPoinst == expected[slot]);
  f.Global().playerHolders[5].team = 1;
  // The holders earn 4 + 2 + 1 = 7 points a frame, so 240 * 60 = 14400 points take about 2057
  // frames; two more are added as a margin.
  field.tick(240 * 60 / 7 + 2);
  auto ends = field.raised<EventTeamGameEnd>();
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winnerTeam == 0);
  CHECK(f.Global().gameEnded);
}

TEST_CASE("of two teams that have held long enough in the same frame, the one with more points wins") {
  Field field(GameType::TeamDominance, 2);
  Frame& f = field.start<DominanceSpecificSystem>();
  field.character(0, 0, {0, 0});
  field.character(1, 1, {20, 0});
  const uint16_t almost = DominanceSpecificSystem::SECONDS_TO_WIN * 60 - 1;
  for (int slot : {0, 1}) f.Global().playerHolders[slot].modeData.dominance().scoredPoinst = almost;
  field.tick();
  CHECK_FALSE(f.Global().gameEnded);
  // One extra point for slot 1 breaks the tie, so the order of the slots or areas can't decide the
  // winner.
  f.Global().playerHolders[1].modeData.dominance().scoredPoinst++;
  field.tick();
  CHECK(field.raised<EventTeamGameEnd>().at(0).winnerTeam == 1);
}

TEST_CASE("the machine follows the majority, changes paths in the middle and wins at the end of one") {
  Field field(GameType::Payload, 4);
  field.config.modeData.mode =
      PayloadGameModeData{.duration = 120, .moveSpeed = 4, .rotateSpeed = 6, .controlRadius = 5};
  Frame& f = field.start<PayloadSystem>();
  EntityRef mech = f.Global().modeSpecific.payloadGame().mechRef;
  const Payload& payload = f.need<Payload>(mech);
  EntityRef first = field.character(0, 1, {0, 2}), second = field.character(1, 0, {0, -2});
  // Keeps both characters beside the moving machine, so only their health decides who controls it.
  // It stops with the game, which leaves the machine where it won.
  auto follow = [&](int seconds) {
    for (int i = 0; i < seconds * 60 && !f.Global().gameEnded; i++) {
      for (EntityRef walker : {first, second})
        f.need<Transform2D>(walker).Position = f.need<Transform2D>(mech).Position + Vec2{0, 2};
      field.tick();
    }
  };
  follow(1);
  CHECK(payload.side == Payload::NEUTRAL);
  // A tie is NEUTRAL minus the number of players counted, here two.
  CHECK(payload.controlingTeam == 253);
  f.need<LiveData>(second).hp = 0;
  // At a speed of 4 the machine covers at most 8 in two seconds, so it is still short of the first
  // checkpoint at -10.
  follow(2);
  CHECK(payload.side == 1);
  CHECK(f.need<Transform2D>(mech).Position.x < -2);
  f.need<LiveData>(second).hp = 100;
  f.need<LiveData>(first).hp = 0;
  // Now team 0 is alone: the machine goes back through the middle, changes sides and follows the
  // other path to its end, well before the 120 seconds are over.
  follow(60);
  auto ends = field.raised<EventTeamGameEnd>();
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winnerTeam == 0);
  CHECK(distance(f.need<Transform2D>(mech).Position, {10, 10}) < 0.1_fp);
}

TEST_CASE("survival is won with the fiftieth enemy and lost with the survivor") {
  for (bool dies : {false, true}) {
    Field field(GameType::Survival, 3);
    Frame& f = field.start<SurvivalSystem>();
    EntityRef survivor = field.character(0, 0, {0, 0});
    Place place{f.get<Transform2D>(survivor), f.get<TransformVertical>(survivor)};
    // The first 49 kills go to slot 0 and must not end the game yet.
    for (int i = 0; i < 49; i++) f.signal(&ISignalOnNPCDie::OnNPCDie, EntityRef{}, Vec2{}, place, 0, PlayerRef(0));
    CHECK(field.raised<EventGameEnd>().empty());
    if (dies)
      f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, survivor, f.get<LiveData>(survivor), Vec2{}, place,
               0, PlayerRef());
    else f.signal(&ISignalOnZombieDie::OnZombieDie, EntityRef{}, nullptr, Vec2{}, place, 0, PlayerRef(0));
    CHECK(field.raised<EventGameEnd>().size() == 1);
  }
}
