#pragma once
// What the server grants, and the replies that many requests share.

#include "framework/server/JsonPart.h"
#include "framework/server/ServerAction.h"
#include "tools/names/Enum.h"

namespace QV::Server {
using namespace Corvane::Core;

enum class RewardType : int32_t {
  PlayerExperience,
  HeroSkin,  // amount: the skin, param: the hero; skin 0 is the hero himself
  USE_TO_BE_AssignmentPoints,
  BoosterCard,            // param: the card, in JSON
  Currency,               // param: its name
  MasteryPathExperience,  // param: the hero
  HeroCard,               // param: the hero
  Lootbox,                // param: the crate, subRewards: what was in it
  CrateToken,
  SeasonPassExperience,
  Trail,
  DropPod,
  HeroWeapon,  // param: the hero and the weapon, joined by a hyphen
  USE_TO_BE_GameMode,
  XpDoubler,
  PiggyPoints,
  ModeSlot,
  PlayerTitle,
  PlayerIco,
  Blueprint,
  WeaponAttachment,  // param: the piece of gear, in JSON
  SkipRewardedAd,
  ClanFeature,
  VisualLegendaryPassRewards = 200,  // this and the next one are only shown
  VisualBatteryRefill,
};
std::string nameOf(RewardType type);

struct RewardDataRaw {
  static constexpr char ADD_DETAILS_GUI_BIG_RECORD[] = "showbig", ADD_DETAILS_GUI_REWARD_BIG[] = "bigreward",
                        ADD_DETAILS_GUI_HIGHLIGHT_RECORD[] = "highlight";
  RewardType type = RewardType::PlayerExperience;
  int32_t amount = 0, minAmount = 0, maxAmount = 0;
  std::string param;
  std::vector<RewardDataRaw> subRewards;
  std::string addDetails;

  bool operator==(const RewardDataRaw&) const = default;
  bool isRange() const { return amount == 0 && minAmount >= 1 && maxAmount >= minAmount; }
  bool IsExtraParameter(std::string_view key) const { return addDetails.find(key) != addDetails.npos; }
  // How much of this currency the player got in place of a reward that he already had; -1: none.
  int GetScrappetCurrency(std::string_view currencyName) const;
  std::string ToAnalyticsData() const;  // JSON, without subRewards
  std::string ToString() const;
  static RewardType RewardTypeFromString(std::string_view name);
};

struct RewardResponseObject : DatabaseResultObject {
  std::vector<RewardDataRaw> rewards;
  REPLY(DatabaseResultObject, rewards)
  const RewardDataRaw* GetRewardOfTyppe(RewardType type) const;  // the first one; null: there is none
};
template <class TResult> class ServerActionWithRewardResponse : public DataChangeServerAction<TResult> {
 public:
  const RewardDataRaw* GetRewardOfType(RewardType type) const {
    return this->serverResult ? this->serverResult->GetRewardOfTyppe(type) : nullptr;
  }

 protected:
  using DataChangeServerAction<TResult>::DataChangeServerAction;
};

// ---- The inbox

ENUM(DatabaseMessageType, int32_t, Common, JoinTeam, System, InviteTeam, ClanKicked, ClanAccepted)

struct DatabaseMessage {
  int64_t created = 0, expiration = 0, claimed = 0;
  bool read = false, important = false;
  std::string preview, text, title, sender, playerId, messageId, data;
  std::vector<RewardDataRaw> rewards;
  DatabaseMessageType messageType = DatabaseMessageType::Common;

  bool isClaimed() const { return claimed > 0; }
  bool haveRewards() const { return !rewards.empty(); }
  bool isForInbox() const {
    return messageType == DatabaseMessageType::Common || messageType == DatabaseMessageType::System;
  }
};
struct InboxDataRaw {
  std::vector<DatabaseMessage> messages;
  FIELDS(messages)
};
struct NotificationToPlan {
  std::string title, text;
  int64_t when = 0;
  FIELDS(title, text, when)
};

// ---- Replies of several requests

struct FriendsServerResponce : DatabaseResultObject {
  JsonPart friends, friendRequest;  // either may be missing
  REPLY(DatabaseResultObject, friends, friendRequest)
};
struct LeaderboardResponse : DatabaseResultObject {
  JsonPart leaderboard;
  REPLY(DatabaseResultObject, leaderboard)
};
struct HeroesDataResult : DatabaseResultObject {
  JsonPart heroes;
  REPLY(DatabaseResultObject, heroes)
};

}  // namespace QV::Server

namespace QV::Meta {
using namespace Corvane::Core;

struct AssignmentServerResult : DatabaseResultObject {
  JsonPart assignmentsData;
  REPLY(DatabaseResultObject, assignmentsData)
};

}  // namespace QV::Meta
