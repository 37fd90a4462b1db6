#pragma once
// One bot seat of a match: who the bot is and what it plays.

#include <string>
#include <vector>

#include "lockstep/numbers/RandomSession.h"
#include "simulation/enums/HeroTypes.h"

struct BotForGame {
  std::string playerId;
  std::string botName;
  PlayerAbility ability{};  // also says which hero the bot plays, as each hero has an ability of his own
  uint8_t skinVariant = 0;
  int32_t heroLevel = 1;
  int32_t ico = 0;
  int32_t title = 0;
  int32_t dropPod = 0;
  uint8_t botTeam = 255;
  uint8_t botInTeamIndex = 0;

  // Makes the bot play the hero with `botAbility`. If `validSkins` lacks the bot's skin, a random one replaces it.
  void ValidAbility(PlayerAbility botAbility, const std::vector<uint8_t>& validSkins, RandomSession& random);
  std::string ToString() const;
};

// How a kind of bot is equipped. How it plays is in the simulation's BotDifficultyDefinition with the same index.
struct BotDifficultyEngine {
  std::string name;
  // Weights by which a match draws the kind of each bot. The second one is for the player's team mates in a battle that
  // is made easier for him.
  int32_t probabilityFract = 0;
  int32_t friendlyProbabilityFract = 0;
  std::vector<int32_t> boosterChance;  // weight by rarity
  std::vector<int32_t> boosterCount;   // at most so many, by rarity
  std::vector<int32_t> boosterType;    // weights of defensive boosters, all boosters; for slots that take any style
  std::vector<int32_t> weaponChances;  // weights of start weapon, premium weapons, offer weapons
  // How much stronger its gear is than that of the match's players: an offset of the levels, and one of the qualities.
  // Each is drawn between the list's two numbers.
  std::vector<int32_t> weaponAttachmentLvl;
  std::vector<int32_t> weaponAttachmentQuality;
};
