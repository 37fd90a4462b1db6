#pragma once
// What a player's profile shows to others: who he is, how he plays, his heroes and his clan.

#include <nlohmann/ordered_map.hpp>

#include "framework/server/JsonPart.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/roster/HeroRecords.h"

namespace QV::Meta {

struct PlayerProfileHeroData {
  struct Booster {
    std::string id;  // empty: the slot has none
    int32_t tier = 0;
    FIELDS(id, tier)
  };
  int32_t heroLevel = 0;
  int32_t trophiesAllTime = 0, trophiesSeason = 0;
  int32_t skin = 0;
  std::string selectedTrail, selectedDropPod;
  std::vector<Booster> selectedBoosters;  // by slot
  std::string selectedWeapon;
  std::map<std::string, BattlePlayed> weaponBattles;
  std::vector<AttachmentRaw> equippedAttachments;  // by slot
  FIELDS(heroLevel, trophiesAllTime, trophiesSeason, skin, selectedTrail, selectedDropPod, selectedBoosters,
         selectedWeapon, weaponBattles, equippedAttachments)

  int GetBattlesPlayed(bool season) const;
  std::string GetFavouriteWeapon() const;  // the one with most battles; empty: he has played none
  const AttachmentRaw* GetWeaponAttachmentForSlot(size_t slotId) const;  // null: the profile has no such slot
};

// The player's battles in all modes but the tutorial.
struct PlayerProfileBattles {
  int played = 0, won = 0;
  std::string favouriteMode;  // analytics name of the mode played most; empty: the profile lists no mode
};

struct PlayerProfileData {
  double loadedTime = 0;  // in the server's seconds
  std::string playerId, playerName;
  int64_t vipExpire = 0;
  std::string selectedHero;
  int32_t playerLevel = 0, rankAllTime = 0, rankSeason = 0;
  InBattleUsage battleDataAllTime, battleDataSeason;
  GameTimeRaw gameTime;
  Analytics::GameModeMap gameModesData;
  nlohmann::ordered_map<std::string, PlayerProfileHeroData> heroes;  // in the server's order
  int32_t ico = 0, title = 0, flag = 0;
  WinStreakData winStreak;
  std::vector<int32_t> attachmentSlotLevels;
  int32_t clanRole = 0;
  int64_t clanPoints = 0, lastActiveTime = 0;
  Corvane::Core::JsonPart clan;  // none: the player is in no clan
  FIELDS(playerId, playerName, vipExpire, selectedHero, playerLevel, rankAllTime, rankSeason, battleDataAllTime,
         battleDataSeason, gameTime, gameModesData, heroes, ico, title, flag, winStreak, attachmentSlotLevels, clanRole,
         clanPoints, lastActiveTime)

  std::string GetFavouriteHero(bool season) const;  // the one with most battles; of equals, the first
  PlayerProfileBattles GetBattles(bool season) const;
  int GetTrophies(bool season) const;
  int GetWinstrek(bool seasonal) const { return seasonal ? winStreak.season : winStreak.best; }
  int GetWeaponAttachmentSlotLevel(size_t slotId) const;
};

}  // namespace QV::Meta
