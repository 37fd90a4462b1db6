/*
 * Plays whole matches without a display and compares their checksums: equal choices must give
 * equal ends, even when some ticks are played again after a rollback. A recording is then run
 * through a bare Session to show that it needs nothing from the match that made it. The last case
 * compares counters kept in the frame with a fresh count over the entities.
 */
#include "game/match/headless/HeadlessMatch.h"

#include <doctest/doctest.h>

#include <set>

#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Events.h"

TEST_CASE("a match plays to its end, the same way each time, and rolls back at any moment") {
  uint64_t ends[2];
  for (uint64_t& end : ends) {
    HeadlessMatch match({.seed = 5, .effects = {BattleEffect::Car}});
    // The limit of 18000 ticks, 300 seconds at 60 ticks per second, keeps a match that never ends
    // from hanging the test; the check of isOver() after the loop then fails.
    for (int tick = 0; tick < 60 * 300 && !match.isOver(); tick++) {
      match.tick();
      if (tick % 50 == 49) CHECK(match.rollsBack(8));
    }
    CHECK(match.isOver());
    end = match.checksum();
  }
  CHECK(ends[0] == ends[1]);
}

TEST_CASE("every hero plays the same way each time and through rollbacks") {
  for (int first : {0, 1}) {  // two matches, as there is one hero more than slots
    std::vector<PlayerAbility> heroes;
    // With first = 0 the heroes are 0 to MAX_PLAYERS - 1, with first = 1 they are 1 to
    // MAX_PLAYERS, so both matches together reach the last one.
    for (int slot = 0; slot < MAX_PLAYERS; slot++) heroes.push_back(PlayerAbility(first + slot));
    uint64_t ends[3];
    for (int run = 0; run < 3; run++) {
      HeadlessMatch match({.mode = "Payload", .map = "Payload_Map_1", .seed = 3, .heroes = heroes, .scripted = true});
      std::set<int> used;
      match.onEvent = [&used](const RaisedEvent& event) {
        if (event.id == EventUsedPlayerAbility::KIND.id) used.insert(event.as<EventUsedPlayerAbility>().player.slot());
      };
      for (int tick = 0; tick < 60 * 60; tick++) {
        match.tick();
        if (run == 2 && tick % 50 == 0) CHECK(match.rollsBack(8));
      }
      // Equal checksums would prove little if the heroes stood idle, so more than 10 different
      // slots must have used their ability.
      CHECK(used.size() > 10);
      ends[run] = match.checksum();
    }
    CHECK(ends[0] == ends[1]);
    // Only run 2 rolls back. If this check fails while the one above holds, the rollbacks changed
    // the match.
    CHECK(ends[0] == ends[2]);
  }
}

TEST_CASE("a match can be played again from its recording alone") {
  for (std::string mode : {"Deathmatch", "Teambattle", "Plunder"}) {
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode, .seed = 3, .recording = true});
    for (int tick = 0; tick < 60 * 30; tick++) match.tick();
    Replay replay = match.finishRecording();

    Assets assets;
    MatchSimulation simulation(assets);
    Session session(simulation, {.gameMode = GameMode::Replay, .replayProvider = &replay});
    while (session.isRunning()) session.step();
    CHECK(session.error() == "");
    CHECK_FALSE(session.desync());
    CHECK(session.verified().CalculateChecksum() == match.checksum());
    CHECK(simulation.saveAssets() == replay.assets);
  }
}

TEST_CASE("what lies around, is carried or set up is counted, and nothing else") {
  for (const char* mode : {"Deathmatch", "Payload", "Plunder"}) {
    INFO(mode);
    HeadlessMatch match({.mode = mode, .seed = 3});
    while (!match.isOver()) match.tick();
    Frame& f = match.frame();
    // Takes the types of the counters themselves, so that the arrays have the same size and can be
    // compared whole.
    decltype(f.Global().spawnerInfos.spawnedGadgets) gadgets{};
    decltype(f.Global().spawnerInfos.spawnedCommonItems) common{};
    for (auto [entity, item, data] : f.each<TakeableItem, TakeableItemData>())
      data.gadget() ? gadgets[size_t(*data.gadget())]++ : common[size_t(*data.common())]++;
    for (auto [entity, manager] : f.each<PlayerAbilityManager>())
      for (const GadgetCommonData& slot : manager.takenGadgets)
        if (slot.gadgetType != GadgetType::NOABILITY) gadgets[size_t(slot.gadgetType)]++;
    for (auto [entity, item] : f.each<GadgetIngameItem>()) gadgets[size_t(item.gadgetType)]++;
    CHECK(f.Global().spawnerInfos.spawnedGadgets == gadgets);
    CHECK(f.Global().spawnerInfos.spawnedCommonItems == common);
  }
}
