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
  std::string ico;  // the emblem: the numbers of its frame and its sign, "0-3"
  int32_t flag = 0;
  std::string topic;            // what its members read; recruitMessage is for others
  int64_t lastTopicChange = 0;  // the server's time in seconds, as all times here
  int64_t xp = 0;
  int32_t level = 1;
  int32_t maxMembers = 0;
  bool autoJoin = false;          // whoever has the level needn't ask
  int32_t autoJoinThreshold = 0;  // the level of a player
  int32_t division = 0;           // 1 is the best; of its war, as the next two
  int32_t clanPoints = 0;
  int32_t clanWarId = 0;
  int64_t refresh = 0;  // the client asks again then; 0: it needn't

  bool isFull() const { return memberCount >= maxMembers; }
};

// What the player can buy of his clan today.
struct ClanShopRaw {
  bool wasShown = false;
  std::vector<DailyDealRaw> slots;
  FIELDS(wasShown, slots)
};

// The player among clans.
struct ClanPlayerRaw {
  struct JoinData {
    int64_t lockedUntil = 0;  // until then he can't ask this clan again
    FIELDS(lockedUntil)
  };
  bool isUnlockded = false;                           // he may be in a clan; the server writes it so
  int32_t rank = 0;                                   // ClanManager::RANK_MEMBER and so on
  int32_t requestCount = 0;                           // so many clans he has asked today
  std::map<std::string, JoinData> requestPlayerData;  // by clan
  ClanShopRaw shop;                                   // ClanShopManager's
  FIELDS(isUnlockded, rank, requestCount, requestPlayerData, shop)
};

struct ClanDetail {
  ClanDataRaw clanData;
  std::vector<std::string> memberIds;  // PlayerProfileCache knows them
};

enum class ClanLevelRewardType { Error, Members, EmblemFrame, EmblemIcon };
struct ClanLevelReward {
  int level;
  int64_t xp;
  ClanLevelRewardType type;
  int value;  // for how many members there is room then, or the emblem's part
};

// What the player has won for his clans.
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
