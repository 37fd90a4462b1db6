/*
 * Plays the two tutorial matches and survival from start to end and checks how they went by the
 * events that were raised. Most tests run through errorsOf(), which ticks the match, makes it roll
 * back now and then and returns the logged errors, so comparing its result with an empty string
 * covers the log as well. The callbacks write to locals of the test, which therefore have to
 * outlive the ticking.
 */
#include <doctest/doctest.h>

#include "framework/content/tables/HeroTables.h"
#include "game/match/headless/HeadlessMatch.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"

// Plays to the end, through rollbacks, and gathers what was logged as an error.
static std::string errorsOf(HeadlessMatch& match, int seconds) {
  std::string errors;
  for (int tick = 0; tick < 60 * seconds && !match.isOver(); tick++) {
    match.tick();
    for (const std::string& line : match.log)
      if (line.starts_with("ERROR")) errors += line + "\n";
    // Every five seconds, beginning with the first tick, the match has to survive a rollback;
    // trying it each tick would cost far more time.
    if (tick % 300 == 0) CHECK(match.rollsBack(8));
  }
  return errors;
}

TEST_CASE("A new player gets through all steps of his first match") {
  HeadlessMatch match({.mode = "Tutorial", .map = "FTUE_Map"});
  std::vector<int> steps;
  match.onEvent = [&steps](const RaisedEvent& event) {
    if (event.id == EventTutorialProgress::KIND.id) steps.push_back(int(event.as<EventTutorialProgress>().newStep));
  };
  CHECK(errorsOf(match, 600) == "");
  CHECK(match.result() == "won by [Player:0]");
  // The steps are compared by number and in order, so one that is told twice, left out or told too
  // early fails. The numbers 3 and 4 don't occur in this match.
  CHECK(steps == std::vector{1, 2, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26});
}

TEST_CASE("Any hero gets through the first match") {
  for (int hero = 0; hero < memberCount<HeroName>(); hero++) {
    CAPTURE(hero);
    // The cast takes a hero's number in HeroName for his number in PlayerAbility, so both enums
    // have to list the heroes in the same order.
    HeadlessMatch match(
        {.mode = "Tutorial",
         .heroes = {PlayerAbility(hero), PlayerAbility::Drone, PlayerAbility::Grenades, PlayerAbility::Jump}});
    for (int tick = 0; tick < 60 * 240 && !match.isOver(); tick++) match.tick();
    CHECK(match.result() == "won by [Player:0]");
  }
}

TEST_CASE("In the second match rivals come for the last minute") {
  HeadlessMatch match({.mode = "Tutorial2", .map = "Plunder_Map_1"});
  std::string story;
  match.onEvent = [&](const RaisedEvent& event) {
    if (event.id == EventTutorial2Progress::KIND.id)
      story += std::string(nameOf(event.as<EventTutorial2Progress>().toStep)) + " ";
    bool isBot = event.id == EventPlayerCharacterSpawned::KIND.id &&
                 event.as<EventPlayerCharacterSpawned>().player != PlayerRef(0);
    // Several rivals in a row add one word. A rival who came too early would put "Rivals" before
    // "PlayWithEnemies" and so fail the comparison below.
    if (isBot && !story.ends_with("Rivals ")) story += "Rivals ";
  };
  CHECK(errorsOf(match, 300) == "");
  CHECK(match.isOver());
  CHECK(story == "PlayAlone PlayWithEnemies Rivals ");
}

TEST_CASE("In survival a player summons his heroes against the horde, until it or he is beaten") {
  using enum PlayerAbility;
  HeadlessMatch match(
      {.mode = "survival", .map = "2v2_Map_2", .heroes = {Grenades, Drone, Minigun, HammerTime, Spiderlings}});
  int summoned = 0, beaten = 0;
  match.onEvent = [&](const RaisedEvent& event) {
    // Adds 1 for each spawn of a character, the player's first one included.
    summoned += event.id == EventPlayerCharacterSpawned::KIND.id;
    beaten += event.id == EventKilled::KIND.id && event.as<EventKilled>().killedType == EntityTypes::Zombie;
  };
  CHECK(errorsOf(match, 600) == "");
  CHECK(match.isOver());
  CHECK(summoned >= 5);
  CHECK(beaten > 0);
}

TEST_CASE("In survival a player lands in the yard, however few heroes he has") {
  using enum PlayerAbility;
  for (const std::vector<PlayerAbility>& heroes :
       {std::vector{Grenades}, {Grenades, Drone, Minigun}, {Grenades, Drone, Minigun, HammerTime, Spiderlings}}) {
    CAPTURE(heroes.size());
    HeadlessMatch match({.mode = "survival", .heroes = heroes});
    // A reference, so that the loop below sees the state change from tick to tick.
    const PlayerHolder& player = match.frame().players()[0];
    while (player.state != PlayerState::Live) match.tick();
    CHECK(player.spawnAreaIndex == 0);
    CHECK(mapData(match.frame()).IsInsidePlayerSpawnarea(player.spawnPosition, player.spawnAreaIndex));
  }
}
