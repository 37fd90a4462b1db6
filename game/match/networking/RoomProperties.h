#pragma once
// What clients tell each other about a match's room, and under which names. They all must agree on it.

#include "framework/realtime/Properties.h"
#include "game/heroes/roster/BotForGame.h"

namespace QV::Networking {
using Corvane::Core::Properties;

struct RoomKey {
  static constexpr const char *GAME_DEFINITION = "C0", *SIM_VERSION = "C1", *CONFIG_VERSION = "C2",
                              *MM_DIFFICULTY = "C3", *HERO_LEVEL = "C4", *SPECIAL_LIMIT = "C5",
                              *FIND_FRIEND_ROOM = "C9", *BATTLE_ID = "bID", *BATTLE_EFFECT_1 = "be1",
                              *BATTLE_EFFECT_2 = "be2", *MAP_VARIANT = "v1", *HERO_BOSS = "hbs", *BOT_COUNT = "bc",
                              *START = "START";
  // Of a seat: bots first, then for each player the bot that takes over when he leaves.
  static std::string botName(int seat) { return numbered("bn_", seat); }
  static std::string botId(int seat) { return numbered("bid_", seat); }
  static std::string botTeam(int seat) { return numbered("bt_", seat); }
  static std::string numbered(const std::string& word, int number);  // bn_07
};

struct PlayerKey {
  static constexpr const char *SCENE_PREPARED = "scenePrepared", *ABILITY = "abilityIndex", *SKIN = "skinvariant",
                              *HERO_LEVEL = "heroLevel", *ICO = "ico", *TITLE = "title", *DROP_POD = "dpod";
};

// A bot as a text: 0:5-2+7#12t3p4_bIDSingle00
std::string GenerateBotId(const BotForGame& bot, bool useSuffix);
BotForGame ParseBotId(const std::string& botId, const std::string& botName, uint8_t team);
void setBot(Properties& room, int seat, const BotForGame& bot, bool useSuffix);
BotForGame botOf(const Properties& room, int seat);

// Which rooms suit a player: near his level and difficulty first, then farther ones.
struct RoomWish {
  struct Spread {
    int level, difficulty;
  };
  int level = 1, difficulty = 0;
  std::array<Spread, 3> spreads{};
};
std::string GetRoomFilter(const Properties& game, const RoomWish& wish);

}  // namespace QV::Networking
