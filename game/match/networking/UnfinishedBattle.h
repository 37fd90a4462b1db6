#pragma once
#include <map>
#include <string>

#include "tools/names/Fields.h"

namespace QV::Networking {

// The battle that the player has begun, as it is kept on the device. A program that was killed returns with it to the
// battle and, if the player was in a party, to that party.
struct UnfinishedBattle {
  static constexpr double REJOIN_WITHIN = 600;  // seconds from its beginning; no battle lasts longer
  // Seconds from the beginning of a battle that is decided for the player's team: by then, the others have fought it
  // out. The longest of 200 such battles took 276.
  static constexpr double WATCHED_WITHIN = 300;

  std::string playerId;  // empty: there is no unfinished battle
  std::string modeName, mapName, region;
  std::string room;                      // empty: he isn't in the match, and can only return to his party
  double until = 0;                      // by the server's clock: by then, the battle is over for everybody
  std::string version;                   // of program and tables: no other version can go on with the battle
  std::map<int32_t, std::string> party;  // the other party members, each as JSON, by their seats
  int32_t inTeamIndex = 0;               // the player's own seat
  bool isAlone = false;                  // all others in the match are bots: it ended with the player's program
  FIELDS(playerId, modeName, mapName, region, room, until, version, party, inTeamIndex, isAlone)
};

}  // namespace QV::Networking
