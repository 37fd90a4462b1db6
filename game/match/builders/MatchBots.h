#pragma once
// Who plays in a match without other people: slot 0 is the player, the others are bots.

#include "game/heroes/roster/HeroRoster.h"
#include "game/match/builders/GameModeSetting.h"

// What a match takes from the player besides his heroes.
struct PlayerCard {
  std::string playerId = "you";
  std::string playerName = "you";
  int32_t ico = 0;
  int32_t title = 0;
  int32_t flag = 0;
  int32_t winstreak = 0;
};

class MatchBots {
 public:
  // definitions: the folder of BotNames.txt
  MatchBots(ConfigurationsModule& tables, const HeroRoster& heroes, const HeroesDataRaw& player,
            const std::string& definitions);

  // The players by slot: first the player himself, after him the bots. In survival, the bots are the player's other
  // heroes, so there may be fewer entries than slots.
  std::vector<BotForGame> Prepare(const GameModeSetting& mode, const PlayerCard& player, bool isFirstBattle,
                                  bool passBotPickHeroLimit, RandomSession& random) const;

  std::string GetBotName(RandomSession& random) const;
  int GetRandomHeroLevel(int level, RandomSession& random) const;  // near `level`

 private:
  BotForGame you(const PlayerCard& player) const;
  std::vector<BotForGame> tutorial(const PlayerCard& player, int players) const;
  std::vector<BotForGame> survival(const PlayerCard& player, int players, RandomSession& random) const;

  const HeroRoster& m_Heroes;
  const HeroesDataRaw& m_Player;
  std::vector<std::string> m_PredefinedNames;
  std::array<int, 3> m_LevelDiffs{};
  int m_HighestLevel = 1;
};
