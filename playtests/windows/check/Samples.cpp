#include "playtests/windows/check/Samples.h"

#include <ctime>

#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "playtests/windows/check/RunningGame.h"

std::vector<QV::Server::RewardDataRaw> everyReward() {
  using QV::Server::RewardDataRaw;
  using enum QV::Server::RewardType;
  auto instead = [](const char* currency, int amount) {
    return std::vector{RewardDataRaw{Currency, amount, 0, 0, currency}};
  };
  return {{Currency, 140, 0, 0, "Bucks"},
          {HeroSkin, 0, 0, 0, "Tommy"},
          {HeroCard, 36, 0, 0, "Zoe"},
          {HeroCard, 4, 0, 0, "Epic"},
          {HeroCard, 20, 0, 0, "Sarah", instead("Bucks", 400)},
          {HeroSkin, 1, 0, 0, "Sarah", instead("Shards", 40)},
          {HeroSkin, 1, 0, 0, "Leon"},
          {BoosterCard, 1, 0, 0, R"({"h": "Sarah", "id": "MedkitBoost"})"},
          {BoosterCard, 1, 0, 0, "Zoe-Epic"},
          {Trail, 1, 0, 0, "Pure_Gold"},
          {DropPod, 1, 0, 0, "Pineapple"},
          {HeroWeapon, 1, 0, 0, "Sarah-Vanguard"},
          {XpDoubler, 3},
          {PlayerTitle, 5},
          {PlayerIco, 12},
          {Blueprint, 9, 0, 0, "Scope"},
          {Blueprint, 3},
          {WeaponAttachment, 1, 0, 0, "Boots#6"},
          {WeaponAttachment, 2, 0, 0, "#2"},
          {ModeSlot, 1},
          {SkipRewardedAd, 1}};
}

QV::Meta::PlayerProfileData veteran() {
  using namespace QV::Meta;
  PlayerProfileData veteran;
  veteran.playerId = "veteran";
  veteran.playerName = "Donaudampfer";
  veteran.vipExpire = INT64_MAX;
  veteran.playerLevel = 134;
  veteran.rankSeason = 10;
  veteran.rankAllTime = 13;
  veteran.ico = 7;
  veteran.title = 3;
  veteran.flag = 4;
  veteran.battleDataSeason = {.ability = 3177, .gadget = 2864, .dash = 9420, .heroKill = 5031, .npcKill = 18244};
  veteran.battleDataAllTime = {.ability = 13177, .gadget = 12864, .dash = 94200, .heroKill = 50310, .npcKill = 182440};
  veteran.gameTime = {.battleTimeAll = 3024000, .battleTimeSeason = 302400};
  veteran.gameModesData["TeamDeathmatch"] = {.wins = 12040, .played = 23100, .seasonWins = 1204, .seasonPlayed = 2310};
  veteran.winStreak = {.current = 2, .best = 31, .season = 7};
  veteran.clan = JsonPart(R"({"id": "1", "name": "Nachtschicht der Eulen", "ico": "0-3"})");
  int nth = 0;
  for (const PlayerLegend* hero : service<LegendsManager>().availableLegends) {
    PlayerProfileHeroData& data = veteran.heroes[hero->definitionName()];
    data.heroLevel = 10 - nth / 3;
    data.trophiesSeason = 1240 - 55 * nth;
    data.trophiesAllTime = 900 + 80 * nth++;
    data.selectedBoosters = {{"MedkitBoost", 3}, {"", 0}, {"KevlarBoost", 5}, {"StartWithWeaponUpgrade-damage", 1}};
    data.weaponBattles[hero->startWeapon().configRow.WeaponName] = {data.trophiesAllTime, data.trophiesSeason};
  }
  return veteran;
}

std::vector<QV::Networking::LobbyPlayerData> pairs(int players) {
  std::vector<QV::Networking::LobbyPlayerData> seats;
  for (int i = 0; i < players; i++)
    seats.push_back({.playerName = i % 3 ? "MrMoonWalker" : "Donaudampfer",
                     .playerSkinIco = "Zoe",
                     .heroLevel = 12,
                     .isMyTeam = i < 2,
                     .teamId = uint8_t(i / 2),
                     .inTeamIndex = uint8_t(i % 2)});
  return seats;
}

std::string invitationBy(const std::string& name) {
  const std::string until = std::to_string(std::time(nullptr) + 3600);
  return R"({"id": ")" + name + R"(", "name": ")" + name +
         R"(", "lvl": 12, "trophies": 1234, "rank": 17, "title": 3, "ex": )" + until + "}";
}
