#pragma once
// What clients tell each other about a match's room, and under which names. They all must agree on it.

#include "framework/realtime/Properties.h"
#include "game/heroes/roster/BotForGame.h"
#include "game/match/builders/HeroBossDef.h"

namespace QV::Networking {
using Corvane::Core::Properties;

struct RoomKey {
  static constexpr const char *GAME_DEFINITION = "C0", *SIM_VERSION = "C1", *CONFIG_VERSION = "C2",
                              *MM_DIFFICULTY = "C3", *HERO_LEVEL = "C4", *SPECIAL_LIMIT = "C5",
                              *FIND_FRIEND_ROOM = "C9", *BATTLE_ID = "bID", *BATTLE_EFFECT_1 = "be1",
                              *BATTLE_EFFECT_2 = "be2", *BOOSTER_TIER = "btr", *MAP_VARIANT = "v1", *HERO_BOSS = "hbs",
                              *BOT_COUNT = "bc", *BOT_ADD_TIME = "bats", *BOT_ADD_TYPE = "batc",
                              *TEAM_LAST_USED_ID = "ti", *START = "START";
  static std::string team(const std::string& userId) { return "pt-" + userId; }
  // Properties of the bot on a seat. Bots that play from the start have the first seats. The seats after them hold one
  // bot for each player, which takes over if he leaves.
  static std::string botName(int seat) { return numbered("bn_", seat); }
  static std::string botId(int seat) { return numbered("bid_", seat); }
  static std::string botTeam(int seat) { return numbered("bt_", seat); }
  static std::string numbered(const std::string& word, int number);  // bn_07
};

struct PlayerKey {
  static constexpr const char *SCENE_PREPARED = "scenePrepared", *ABILITY = "abilityIndex", *SKIN = "skinvariant",
                              *HERO_LEVEL = "heroLevel", *HERO_MATCHMAKING = "heroMM",
                              *PLAYED_BATTLES = "battlesPlayed", *MM_DIFFICULTY = "mmd", *ICO = "ico", *TITLE = "title",
                              *DROP_POD = "dpod", *GEAR_LEVEL = "atlvl", *GEAR_QUALITY = "atqlf",
                              *GEAR_DIFFERENCE = "atmdf", *INTEAM_INDEX = "inteamIndex", *TEAM_LEADER_ID = "leaderId";
  // A property of a team's leader: who has that seat.
  static std::string teammate(int seat) { return "mate_" + std::to_string(seat); }
};

// A party's room, and what its members tell there.
struct PartyKey {
  static constexpr const char *SELECTED_GAMEMODE = "sgm", *SELECTED_MAP = "map",
                              *GAME_START =
                                  "gst",  // region of the party's battle; until it starts: missing, empty or "none"
                                  *READY = "ready", *HERO = "hero", *HERO_LEVEL = "hero-level", *SKIN = "skin",
                              *LEVEL = "level", *FLAG = "flg", *PINGS = "pings",
                              *ERROR = "error";  // 1: his program's version doesn't match the leader's
  // Name of the property with a user's seat in the party. The leader has seat 0.
  static std::string seat(const std::string& userId) { return "pti" + userId; }
};

// What members say to each other, by code.
struct RealtimeEventCodes {
  static constexpr uint8_t KickYouCode = 1,  // from a party's leader to a player whom he removes
      AskForState = 2,                       // from a player who comes back into a match to one who plays
      SendState = 3,                         // his answer: a part of the present frame; empty: he doesn't play
      ChatMessage = 4;
};

// Writes a bot as a text, such as 0:5-2+7#12t3p4_bIDSingle00: seat in its team, hero, skin, level, icon, title, drop
// pod and id.
std::string GenerateBotId(const BotForGame& bot, bool useSuffix);
BotForGame ParseBotId(const std::string& botId, const std::string& botName, uint8_t team);
bool IsIdForBot(std::string_view playerId);  // true: it ends with the suffix that `useSuffix` adds
void setBot(Properties& room, int seat, const BotForGame& bot, bool useSuffix);
BotForGame botOf(const Properties& room, int seat);
int botCountOf(const Properties& room, int seats);  // bots whose data the room has, even if it claims more

std::optional<HeroBossDef> heroBossOf(const Properties& room);  // none: the room names no boss that exists
void setHeroBoss(Properties& room, HeroBossDef boss);

// Which rooms suit a player: near his level and difficulty first, then farther ones.
struct RoomWish {
  struct Spread {
    int level, difficulty;
  };
  int level = 1, difficulty = 0;
  bool isGathering = false;  // true: rooms in which a team still looks for its members
  std::array<Spread, 3> spreads{};
};
std::string GetRoomFilter(const Properties& game, const RoomWish& wish);
bool IsFindFriendRoom(const Properties& room);  // where a team gathers

}  // namespace QV::Networking
