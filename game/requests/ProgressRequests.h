/*
 * Builds the messages about the player's progress, with all data put into postData by the
 * constructors. Actions whose reply brings rewards derive from ServerActionWithRewardResponse; the
 * other actions use DataChangeServerAction or ServerActionOf. Commands have no reply type, so what
 * the server must know of the outcome has to be in their data, as in ClaimAssignmentCommand.
 * RefreshHotwAction is the one that handles its reply here, since it brings texts.
 */
#pragma once
// Requests of trophies, levels, passes, events, mode slots and assignments.

#include "framework/texts/LocalizationModule.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

// ---- Trophies and levels

struct TrophyRoadResult : RewardResponseObject {
  JsonPart trophyRoad;
  REPLY(RewardResponseObject, trophyRoad)
};
struct ClaimTrophyRoadAction : ServerActionWithRewardResponse<TrophyRoadResult> {
  ClaimTrophyRoadAction(int level, bool isSubstitute) : ServerActionWithRewardResponse("claimTrophyRoad") {
    // `subs` is sent in both cases, while the flag `pass` of the event claims below is sent only
    // when it is set.
    postData.set("level", level).set("subs", isSubstitute);
  }
};
// No rank is sent, so the choice of the reward lies with the server.
struct ClaimRankRewardAction : ServerActionWithRewardResponse<RewardResponseObject> {
  ClaimRankRewardAction() : ServerActionWithRewardResponse("claimRank") {}
};
struct OpennTrophyCrateAction : ServerActionWithRewardResponse<RewardResponseObject> {
  OpennTrophyCrateAction() : ServerActionWithRewardResponse("openTrophyCrate") {}
};
struct GetRankLeaderboardAction : ServerActionOf<LeaderboardResponse> {
  GetRankLeaderboardAction(int rank, std::string id)
      : ServerActionOf("trophyLeaderboard"), leaderboardId(std::move(id)) {
    postData.set("rank", rank);
  }
  const std::string leaderboardId;  // the id by which LeaderboardCache keeps the board; it isn't sent
};
struct TrophyResult : DatabaseResultObject {
  JsonPart trophyData;
  REPLY(DatabaseResultObject, trophyData)
};
struct RestoreTrophyAction : DataChangeServerAction<TrophyResult> {
  RestoreTrophyAction() : DataChangeServerAction("restoreTrophy") {}
};
struct PlayerLevelUpAction : ServerActionWithRewardResponse<RewardResponseObject> {
  explicit PlayerLevelUpAction(int level) : ServerActionWithRewardResponse("doLevelUp") {
    postData.set("level", level);
  }
};

// ---- Passes and events

enum class PassType { simple, legendary, pluss };
struct ClaimSeasonPassAction : ServerActionWithRewardResponse<RewardResponseObject> {
  ClaimSeasonPassAction(int tier, PassType pass) : ServerActionWithRewardResponse("claimSeasonPass") {
    // The key says `legendary`, but the value is the number of the pass: 0 for simple, 1 for
    // legendary, 2 for pluss. Reordering PassType would therefore claim from another pass.
    postData.set("tier", tier).set("legendary", int(pass));
  }
};
struct ClaimTowServerAction : ServerActionWithRewardResponse<RewardResponseObject> {
  ClaimTowServerAction(int level, bool ofPass) : ServerActionWithRewardResponse("claimTow") {
    // For a reward outside the pass the key is missing; it isn't sent as 0.
    postData.set("level", level).setIf(ofPass, "pass", 1);
  }
};
struct ClaimHotwServerAction : ServerActionWithRewardResponse<RewardResponseObject> {
  ClaimHotwServerAction(int level, bool ofPass) : ServerActionWithRewardResponse("claimHotw") {
    postData.set("level", level).setIf(ofPass, "pass", 1);
  }
};
// Brings the event and its texts together, so that a new definition doesn't refer to texts the
// client lacks. `message` may be absent and has to be tested before use.
struct RefreshResult : DatabaseResultObject {
  JsonPart definition, playerData;
  std::optional<DatabaseMessage> message;
  std::map<std::string, std::string> localizations;
  REPLY(DatabaseResultObject, definition, playerData, message, localizations)
};
class RefreshHotwAction : public DataChangeServerAction<RefreshResult> {
 public:
  explicit RefreshHotwAction(LocalizationModule& texts) : DataChangeServerAction("refreshHotw"), m_Texts(texts) {}

 protected:
  void OnSuccess() override {
    // Merges, whereas the download of the player's data sets the texts: this reply has those of
    // one refresh, and the texts already loaded must stay.
    m_Texts->MergeServerLocalizations({serverResult->localizations.begin(), serverResult->localizations.end()});
  }

 private:
  engine::Ref<LocalizationModule> m_Texts;
};

// ---- Mode slots

struct SetStartModeAction : ServerActionOf<DatabaseResultObject> {
  explicit SetStartModeAction(bool againstPlayers) : ServerActionOf("pickstartmode") {
    // The mode is sent as a bool: true means against players. In SelectGameModeCommand the same
    // key holds a slot.
    postData.set("mode", againstPlayers);
  }
};
struct RevealModeSlotAction : DataChangeServerAction<DatabaseResultObject> {
  // The slot is kept in the action as well, so that whoever handles the result needn't read it
  // back from postData.
  RevealModeSlotAction(int slot, int64_t expire) : DataChangeServerAction("revealModeSlot"), revealedSlot(slot) {
    postData.set("slot", slot).set("expire", expire);
  }
  const int revealedSlot;
};
struct ModeSlotsResult : DatabaseResultObject {
  JsonPart slots;
  REPLY(DatabaseResultObject, slots)
};
struct UpdateModeSlotsAction : ServerActionOf<ModeSlotsResult> {
  UpdateModeSlotsAction() : ServerActionOf("updateModeSlots") {}
};
struct ClaimResult : RewardResponseObject {
  JsonPart modeSlot;
  REPLY(RewardResponseObject, modeSlot)
};
struct ClaimEventModeSlotAction : ServerActionWithRewardResponse<ClaimResult> {
  ClaimEventModeSlotAction() : ServerActionWithRewardResponse("claimeventmoderewards") {}
};
struct FnishResult : DatabaseResultObject {
  std::optional<DatabaseMessage> message;
  REPLY(DatabaseResultObject, message)
};
// The reply can carry a message but no rewards; those come with ClaimEventModeSlotAction.
struct FinishEventModeAction : DataChangeServerAction<FnishResult> {
  FinishEventModeAction() : DataChangeServerAction("finisheventmode") {}
};

// ---- Assignments; their groups are D, W and M, for a day, a week and a month

struct ClaimAssignmentGoalResult : RewardResponseObject {
  JsonPart assignmentsMilestones;
  REPLY(RewardResponseObject, assignmentsMilestones)
};
// The milestone is named by its index within the group, and its rewards come with the reply, along
// with the new state of the milestones.
struct ClaimAssignmentMilestoneServerAction : ServerActionWithRewardResponse<ClaimAssignmentGoalResult> {
  ClaimAssignmentMilestoneServerAction(const std::string& group, int index)
      : ServerActionWithRewardResponse("claimassignmentmilestone") {
    postData.set("group", group).set("index", index);
  }
};
struct SkipAssignmentServerAction : DataChangeServerAction<Meta::AssignmentServerResult> {
  SkipAssignmentServerAction(const std::string& group, int index, int gold, bool byAd)
      : DataChangeServerAction("skipassignment") {
    // The two ways to pay are tested separately. With 50 gold and no ad, gold=50 is sent; with 0
    // gold and an ad, only adSkip, as the text "true" and not as 1. With neither, the request has
    // just group and index.
    postData.set("group", group).set("index", index).setIf(gold > 0, "gold", gold).setIf(byAd, "adSkip", "true");
  }
};
struct RefreshAssignmentsServerAction : DataChangeServerAction<Meta::AssignmentServerResult> {
  RefreshAssignmentsServerAction() : DataChangeServerAction("refreshAssignments") {}
};

// ---- Commands

struct RankUpShownCommand : ServerCommand {
  RankUpShownCommand() : ServerCommand("rankUpShown") {}
};
struct BuyNextSeasonPassTier : ServerCommand {
  // Sends the price and no tier; the name of the command says that it is the next one.
  explicit BuyNextSeasonPassTier(int gold) : ServerCommand("buyseasonpass") { postData.set("gold", gold); }
};
struct SetTowSeenCommand : ServerCommand {
  SetTowSeenCommand() : ServerCommand("setowseen") {}
};
struct SetHotwSeenCommand : ServerCommand {
  SetHotwSeenCommand() : ServerCommand("sethotwseen") {}
};
struct SetHotwShopSeenCommand : ServerCommand {
  SetHotwShopSeenCommand() : ServerCommand("sethotwshopseen") {}
};
struct SetScavengeSeenCommand : ServerCommand {
  SetScavengeSeenCommand() : ServerCommand("scavengeseen") {}
};
struct CalendarSeenCommand : ServerCommand {
  // The id and the time go out together, as one calendar can be seen more than once.
  CalendarSeenCommand(const std::string& id, int64_t time) : ServerCommand("calendarseen") {
    postData.set("id", id).set("time", time);
  }
};
struct EventShownCommand : ServerCommand {
  EventShownCommand(const std::string& eventId, int64_t expire) : ServerCommand("eventinfoshown") {
    postData.set("eid", eventId).set("expire", expire);
  }
};
struct XpPoolRefillCommand : ServerCommand {
  XpPoolRefillCommand() : ServerCommand("xppoolrefill") {}
};
struct SelectGameModeCommand : ServerCommand {
  // The value is the number of a slot, though the key is `mode`.
  explicit SelectGameModeCommand(int slot) : ServerCommand("selectgamemode") { postData.set("mode", slot); }
};
// Works the other way round from the claim of a milestone: the client tells the server, as JSON
// text, which rewards were granted, since a command has no reply to bring them.
struct ClaimAssignmentCommand : ServerCommand {
  ClaimAssignmentCommand(const std::string& group, int index, const std::vector<RewardDataRaw>& granted)
      : ServerCommand("claimassignments") {
    postData.set("group", group).set("aIndex", index).set("aReward", jsonText(granted));
  }
};
struct SetAssignmentsShownCommand : ServerCommand {
  explicit SetAssignmentsShownCommand(const std::string& group) : ServerCommand("assignmentsshown") {
    postData.set("group", group);
  }
};

}  // namespace QV::Server
