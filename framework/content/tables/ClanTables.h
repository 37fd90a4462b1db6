#pragma once
#include "framework/content/config/ConfigurationBase.h"

struct ClanConstantsRow {
  COLUMN(std::string, Id);
  COLUMN(int32_t, Value);
};
ENUM(ClanConstantsIds, uint8_t, CreateCost, ChangeNameCost, ChangeRecruitMessage, ChangeTopicMessage,
     JoinRequestsPerDay, JoinRequestTTL, JoinRequestAgainDuration, OfficerCount, DeputyCount)
struct ClanConstants : IdTable<ClanConstantsRow, ClanConstantsIds> {};

struct ClanLevelsRow {
  COLUMN(int32_t, Level);
  COLUMN(int64_t, Xp);
  COLUMN(std::string, RewardType);  // members, emblem-bg or emblem-ico
  COLUMN(int32_t, RewardValue);
};
struct ClanLevels : ConfigurationTable<ClanLevelsRow> {};

struct ClanWarSettingsRow {
  COLUMN(int32_t, Level);
  COLUMN(int32_t, Size);  // how many clans the division takes; below 0: all that are left
  COLUMN(std::string, Rewards);
};
struct ClanWarSettings : ConfigurationTable<ClanWarSettingsRow> {
  static constexpr int DIVISIONS = 6;  // the table has a row for each
};

struct EmblemPartRow {
  COLUMN(int32_t, ID);
  COLUMN(bool, Owned);  // true: every clan has it from the start
};
struct EmblemBG : ConfigurationTable<EmblemPartRow> {};
struct EmblemIco : ConfigurationTable<EmblemPartRow> {};

struct ClanShopRow {
  COLUMN(std::string, SlotName);
  COLUMN(int32_t, LockLevel);  // clan level that opens the slot
};
struct ClanShop : ConfigurationTable<ClanShopRow> {};
