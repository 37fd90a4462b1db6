#pragma once
// What the server tells of clans.

#include <climits>

#include "framework/server/AllianceActions.h"
#include "game/shop/ShopRecords.h"

namespace QV::Gui::Clan {
enum class ClanEmblemIconPart { Frame, Icon };  // what an emblem is made of
}

namespace QV::Meta {

struct ClanDataRaw : Corvane::Core::AllianceDataRaw {
  std::string ico;  // the emblem: the numbers of its frame and its icon; "0-3" is frame 0 with icon 3
  int32_t flag = 0;
  std::string topic;            // what its members read; recruitMessage is for others
  int64_t lastTopicChange = 0;  // the server's time in seconds, as all times here
  int64_t xp = 0;
  int32_t level = 1;
  int32_t maxMembers = 0;
  bool autoJoin = false;          // players who have reached autoJoinThreshold can join without asking
  int32_t autoJoinThreshold = 0;  // a player's level
  int32_t division = 0;           // 1 is the best; this and the next two are of the present war
  int32_t clanPoints = 0;
  int32_t clanWarId = 0;
  int64_t refresh = 0;  // when the client asks again; 0: it needn't

  bool isFull() const { return memberCount >= maxMembers; }
};

// What the player can buy today in his clan's shop.
struct ClanShopRaw {
  bool wasShown = false;
  std::vector<DailyDealRaw> slots;
  FIELDS(wasShown, slots)
};

// What the server keeps about the player and clans.
struct ClanPlayerRaw {
  struct JoinData {
    int64_t lockedUntil = 0;  // until then the player can't ask this clan again
    FIELDS(lockedUntil)
  };
  bool isUnlockded = false;                           // whether the player may be in a clan; the server spells it so
  int32_t rank = 0;                                   // ClanManager::RANK_MEMBER and so on
  int32_t requestCount = 0;                           // how many clans the player has asked today
  std::map<std::string, JoinData> requestPlayerData;  // by clan
  ClanShopRaw shop;                                   // used by ClanShopManager
  FIELDS(isUnlockded, rank, requestCount, requestPlayerData, shop)
};

struct ClanDetail {
  ClanDataRaw clanData;
  std::vector<std::string> memberIds;  // their profiles are in PlayerProfileCache
};

enum class ClanLevelRewardType { Error, Members, EmblemFrame, EmblemIcon };
struct ClanLevelReward {
  int level;
  int64_t xp;
  ClanLevelRewardType type;
  // For Members: how many members the clan may have from then on. For other types: the number of the emblem's part.
  int value;
};

// The points that the player has won for a clan in one war.
struct ClanWarData {
  std::string clan;
  int64_t clanPoints = 0;
  int32_t clanWarId = 0;
  FIELDS(clan, clanPoints, clanWarId)
};
struct ClanWarPlayerData {
  std::vector<ClanWarData> data;
  FIELDS(data)
  int64_t GetClanPoints(const std::string& clan, int warId) const;
};

}  // namespace QV::Meta
