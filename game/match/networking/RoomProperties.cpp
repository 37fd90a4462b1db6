/*
 * Turns bots, a boss and search wishes into room properties or filter text, and reads the
 * properties back. Writers and readers come in pairs that must change together: setBot stores what
 * botOf reads through ParseBotId, and setHeroBoss stores what heroBossOf accepts. Readers expect
 * missing or malformed values and answer with defaults or nothing. The functions keep no state;
 * what they share is the property map passed in.
 */
#include "game/match/networking/RoomProperties.h"

#include <charconv>

namespace QV::Networking {
using Corvane::Core::CustomValue, Corvane::Core::valueOf;

std::string RoomKey::numbered(const std::string& word, int number) {
  return word + (number < 10 ? "0" : "") + std::to_string(number);
}

// ---- Bots

static constexpr std::string_view BOT_SUFIX = "-bot";

// The separators must keep this order, because ParseBotId consumes them from left to right. The
// level is cut to 8 bits, so 256 would be written as 0.
std::string GenerateBotId(const BotForGame& bot, bool useSuffix) {
  auto text = [](int number) { return std::to_string(number); };
  return text(bot.botInTeamIndex) + ":" + text(int(bot.ability)) + "-" + text(bot.skinVariant) + "+" +
         text(uint8_t(bot.heroLevel)) + "#" + text(bot.ico) + "t" + text(bot.title) + "p" + text(bot.dropPod) + "_" +
         bot.playerId + std::string(useSuffix ? BOT_SUFIX : "");
}

BotForGame ParseBotId(const std::string& botId, const std::string& botName, uint8_t team) {
  BotForGame bot;
  bot.botName = botName;
  bot.botTeam = team;
  // The last '_' splits numbers from id, so the id itself must not contain one. Without any '_'
  // the whole text becomes the id and every number gets its default.
  const size_t end = botId.rfind('_');
  std::string_view rest = std::string_view(botId).substr(0, end == botId.npos ? 0 : end);
  bot.playerId = botId.substr(end == botId.npos ? 0 : end + 1);
  if (bot.playerId.ends_with(BOT_SUFIX)) bot.playerId.resize(bot.playerId.size() - BOT_SUFIX.size());
  // Reads the number before `separator`; returns `missing` if there is none.
  auto take = [&rest](char separator, int missing) {
    // If the separator is absent, this reads to the end and leaves nothing, so later fields fall
    // back to their defaults. from_chars leaves `number` untouched when it finds no digits or the
    // value overflows.
    const size_t at = std::min(rest.find(separator), rest.size());
    int number = missing;
    std::from_chars(rest.data(), rest.data() + at, number);
    rest.remove_prefix(std::min(at + 1, rest.size()));
    return number;
  };
  bot.botInTeamIndex = uint8_t(take(':', 1));
  bot.ability = PlayerAbility(take('-', 0));
  bot.skinVariant = uint8_t(take('+', 0));
  bot.heroLevel = take('#', 1);
  bot.ico = take('t', 0);
  bot.title = take('p', 0);
  // The '_' was already cut off with the id, so this takes all that remains.
  bot.dropPod = take('_', 0);
  return bot;
}

// Needs the id as the room stores it, since ParseBotId strips the suffix from playerId.
bool IsIdForBot(std::string_view playerId) { return playerId.ends_with(BOT_SUFIX); }

// Leaves BOT_COUNT alone; botCountOf ignores the bot until the caller has raised that too.
void setBot(Properties& room, int seat, const BotForGame& bot, bool useSuffix) {
  room[RoomKey::botName(seat)] = bot.botName;
  room[RoomKey::botId(seat)] = GenerateBotId(bot, useSuffix);
  room[RoomKey::botTeam(seat)] = bot.botTeam;
}

BotForGame botOf(const Properties& room, int seat) {
  static constexpr size_t LONGEST_NAME = 64;  // bytes: another player's program wrote it
  const std::string name = valueOf<std::string>(room, RoomKey::botName(seat)).value_or("");
  return ParseBotId(valueOf<std::string>(room, RoomKey::botId(seat)).value_or(""),
                    name.size() <= LONGEST_NAME ? name : "Legend",
                    valueOf<uint8_t>(room, RoomKey::botTeam(seat)).value_or(255));
}

// Counts from seat 0 up to the first gap: with 5 claimed, 4 seats and ids on seats 0, 1 and 3, the
// result is 2. A negative claim gives 0.
int botCountOf(const Properties& room, int seats) {
  const int told = std::min(valueOf<int32_t>(room, RoomKey::BOT_COUNT).value_or(0), seats);
  int bots = 0;
  while (bots < told && room.contains(RoomKey::botId(bots))) bots++;
  return bots;
}

static constexpr uint8_t HERO_BOSS_TYPE = 255;

std::optional<HeroBossDef> heroBossOf(const Properties& room) {
  const auto told = valueOf<CustomValue>(room, RoomKey::HERO_BOSS);
  if (!told || told->code != HERO_BOSS_TYPE || told->bytes.size() != 2) return std::nullopt;
  // The first byte is checked against the number of abilities before a boss is built from it.
  if (told->bytes[0] >= memberCount<PlayerAbility>()) return std::nullopt;
  return HeroBossDef::fromBytes({told->bytes[0], told->bytes[1]});
}
void setHeroBoss(Properties& room, HeroBossDef boss) {
  const auto bytes = boss.toBytes();
  room[RoomKey::HERO_BOSS] = CustomValue{HERO_BOSS_TYPE, {bytes.begin(), bytes.end()}};
}

// ---- The filter

static std::string quoted(const std::string& text) {
  std::string quoted = "'";
  // Doubles each apostrophe so that it can't end the literal: a'b becomes 'a''b'.
  for (char c : text) quoted += c == '\'' ? "''" : std::string(1, c);
  return quoted + "'";
}

std::string GetRoomFilter(const Properties& game, const RoomWish& wish) {
  auto part = [&](RoomWish::Spread spread) {
    std::string text;
    // A key that the game's properties lack is left out, so it doesn't restrict the search.
    for (const char* key : {RoomKey::GAME_DEFINITION, RoomKey::SIM_VERSION, RoomKey::CONFIG_VERSION})
      if (auto value = valueOf<std::string>(game, key)) text += key + std::string(" = ") + quoted(*value) + " AND ";
    // Level 10 with distance 3 gives "C4 BETWEEN 7 AND 13"; distance 0 asks for the exact value.
    auto near = [](const char* key, int value, int distance) {
      if (distance <= 0) return key + std::string(" = ") + std::to_string(value);
      return key + std::string(" BETWEEN ") + std::to_string(value - distance) + " AND " +
             std::to_string(value + distance);
    };
    return text + near(RoomKey::FIND_FRIEND_ROOM, wish.isGathering, 0) + " AND " +
           near(RoomKey::HERO_LEVEL, wish.level, spread.level) + " AND " +
           near(RoomKey::MM_DIFFICULTY, wish.difficulty, spread.difficulty) + " AND " +
           near(RoomKey::SPECIAL_LIMIT, valueOf<int32_t>(game, RoomKey::SPECIAL_LIMIT).value_or(0), 0);
  };
  RoomWish::Spread spread{std::max(wish.spreads[0].level, 0), std::max(wish.spreads[0].difficulty, 0)};
  std::string filter = part(spread);
  for (size_t i = 1; i < wish.spreads.size(); i++) {
    // Each step is at least as wide as the one before, and a step that adds nothing is skipped.
    // Spreads (2,1), (0,3), (2,3) become (2,1) and (2,3), so two filters joined by ';'.
    const RoomWish::Spread wider{std::max(spread.level, wish.spreads[i].level),
                                 std::max(spread.difficulty, wish.spreads[i].difficulty)};
    if (wider.level > spread.level || wider.difficulty > spread.difficulty) filter += ";" + part(wider);
    spread = wider;
  }
  return filter;
}

// A room without the property counts as a match's room, because an empty optional never equals 1.
bool IsFindFriendRoom(const Properties& room) { return valueOf<int32_t>(room, RoomKey::FIND_FRIEND_ROOM) == 1; }

}  // namespace QV::Networking
