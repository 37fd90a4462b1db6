#include "game/match/networking/RoomProperties.h"

#include <doctest/doctest.h>

using namespace QV::Networking;
using Corvane::Core::CustomValue;

TEST_CASE("a bot is told as a text, and what can't be read of it has its default") {
  BotForGame bot{.playerId = "bIDSingle00", .ability = PlayerAbility(5), .skinVariant = 2, .heroLevel = 7};
  bot.ico = 12;
  bot.title = 3;
  bot.dropPod = 4;
  bot.botInTeamIndex = 0;
  CHECK(GenerateBotId(bot, false) == "0:5-2+7#12t3p4_bIDSingle00");
  bot.heroLevel = 300;
  CHECK(GenerateBotId(bot, true) == "0:5-2+44#12t3p4_bIDSingle00-bot");

  BotForGame read = ParseBotId("1:5-2+7#12t3p4_bIDplayer03-bot", "Ada", 2);
  CHECK(std::tuple(read.playerId, int(read.ability), int(read.skinVariant), read.heroLevel, read.ico, read.title,
                   read.dropPod, int(read.botInTeamIndex)) == std::tuple("bIDplayer03", 5, 2, 7, 12, 3, 4, 1));
  BotForGame broken = ParseBotId("whatever", "Ada", 2);
  CHECK(std::tuple(broken.playerId, int(broken.ability), broken.heroLevel, int(broken.botInTeamIndex)) ==
        std::tuple("whatever", 0, 1, 1));
}

TEST_CASE("a room's hero boss is read as it was written, and one that there isn't is none") {
  Properties room;
  setHeroBoss(room, {PlayerAbility::Jump, 3});
  CHECK(heroBossOf(room).value().toBytes() == HeroBossDef{PlayerAbility::Jump, 3}.toBytes());
  for (const auto& wrong : std::vector<Corvane::Core::PropertyValue>{
           int32_t(8), CustomValue{1, {8, 3}}, CustomValue{255, {8}}, CustomValue{255, {200, 3}}}) {
    room[RoomKey::HERO_BOSS] = wrong;
    CHECK(!heroBossOf(room));
  }
}

TEST_CASE("rooms are looked for near the player's level first, and then farther away") {
  Properties game{{RoomKey::GAME_DEFINITION, std::string("M")},
                  {RoomKey::SIM_VERSION, std::string("B")},
                  {RoomKey::CONFIG_VERSION, std::string("F")},
                  {RoomKey::SPECIAL_LIMIT, int32_t(9)}};
  const std::string same = "C0 = 'M' AND C1 = 'B' AND C2 = 'F' AND C9 = 0 AND ", last = " AND C3 = 3 AND C5 = 9";
  CHECK(GetRoomFilter(game, {5, 3, false, {{{0, 0}, {1, 0}, {2, 0}}}}) ==
        same + "C4 = 5" + last + ";" + same + "C4 BETWEEN 4 AND 6" + last + ";" + same + "C4 BETWEEN 3 AND 7" + last);
  CHECK(GetRoomFilter(game, {5, 3, false, {{{-1, 0}, {0, 0}, {0, 0}}}}) == same + "C4 = 5" + last);
}
