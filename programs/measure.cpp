// Plays many matches of bots and tells how they played: ./run measure --mode NAME --repeat N --difficulty N --seed N
// rooms: game/match/headless simulation lockstep
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/MatchStatistics.h"

int main(int argc, char** argv) {
  MatchChoice choice{.difficulty = 5};
  int repeat = 20;
  bool each = false;
  for (int i = 1; i + 1 < argc; i += 2) {
    std::string option = argv[i], value = argv[i + 1];
    if (option == "--mode") choice.mode = value;
    else if (option == "--seed") choice.seed = std::stoi(value);
    else if (option == "--repeat") repeat = std::stoi(value);
    else if (option == "--difficulty") choice.difficulty = std::stoi(value);
    else if (option == "--each") each = value == "true";
    else return std::printf("unknown option %s\n", argv[i]), 2;
  }
  PlayerStatistics all;
  std::vector<int> fights;
  double seconds = 0;
  size_t slots = 0;
  for (int match = 0; match < repeat; match++, choice.seed++) {
    HeadlessMatch played(choice);
    MatchStatistics statistics;
    played.onEvent = [&](const RaisedEvent& event) { statistics.hear(played.frame(), event); };
    int tick = 0;
    for (; tick < 60 * 600 && !played.isOver(); tick++) {
      played.tick();
      statistics.look(played.frame());
    }
    slots = played.config().bots.size();
    seconds += tick / 60.0;
    fights.insert(fights.end(), statistics.fights.begin(), statistics.fights.end());
    if (each)
      std::printf("seed %d: %.0f s, %s\n", choice.seed, tick / 60.0,
                  played.isOver() ? played.result().c_str() : "no end");
    for (size_t slot = 0; slot < slots; slot++) {
      const PlayerStatistics& player = statistics.players[slot];
      all += player;
      if (each)
        std::printf(
            "  %2zu %-14s kills %2d deaths %2d (zone %d, npc %d) hits %4d/%4d abilities %2d gadgets %2d items %2d "
            "revives %d standing %2.0f %% stay %4.1f s\n",
            slot, std::string(nameOf(played.config().bots[slot].playerData.playerAbility)).c_str(), player.kills,
            player.deaths, player.deathsByZone, player.deathsByNpcs, player.hits, player.bullets, player.abilities,
            player.gadgets, player.items, player.revives, 100.0 * player.standingTicks / std::max(player.aliveTicks, 1),
            player.longestStay / 60.0);
    }
  }
  std::ranges::sort(fights);
  auto fight = [&](double share) {
    return fights.empty() ? 0 : fights[size_t(share * double(fights.size() - 1))] / 60.0;
  };
  double each_ = double(slots) * repeat;
  std::printf(
      "%-14s %4.0f s | a player: kills %4.2f deaths %4.2f (zone %4.2f, npc %4.2f) hits %2.0f %% of %3.0f abilities "
      "%4.1f gadgets %4.1f items %4.1f revives %4.2f dashes %4.1f | standing %2.0f %% longest stay %4.1f s | fights "
      "%3.1f %3.1f %3.1f s\n",
      choice.mode.c_str(), seconds / repeat, all.kills / each_, all.deaths / each_, all.deathsByZone / each_,
      all.deathsByNpcs / each_, 100.0 * all.hits / std::max(all.bullets, 1), all.bullets / each_, all.abilities / each_,
      all.gadgets / each_, all.items / each_, all.revives / each_, all.dashes / each_,
      100.0 * all.standingTicks / std::max(all.aliveTicks, 1), all.longestStay / 60.0, fight(0.25), fight(0.5),
      fight(0.75));
}
