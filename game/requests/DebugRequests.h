/*
 * Builds the test requests: a constructor gives the request's name to ServerActionOf and puts its
 * arguments into postData, so an action is complete once it is built. The template argument is the
 * type of the reply. A reply with parts of its own lists them in REPLY after its base; the others
 * use a result type that ordinary requests share. Optional arguments go through setIf or a test,
 * so that their key is left out when there is nothing to send.
 */
#pragma once
// Requests with which testers change their account on a development server. The game shows the change after the next
// download of the player's data.

#include "game/requests/PlayerDataRequest.h"
#include "game/requests/ShopRequests.h"

namespace QV::Server {

struct AddResult : DatabaseResultObject {
  JsonPart playerIcons, playerTitles;
  REPLY(DatabaseResultObject, playerIcons, playerTitles)
};
struct DebuAddPlayerCustomizations : ServerActionOf<AddResult> {
  DebuAddPlayerCustomizations() : ServerActionOf("debugaddallplayercust") {}
};

struct DebugAddBoostersResponse : DatabaseResultObject {
  JsonPart heroBoosters;
  REPLY(DatabaseResultObject, heroBoosters)
};
struct DebugAddAllBoostersServerAction : ServerActionOf<DebugAddBoostersResponse> {
  // Without a hero the key is missing from the request, rather than sent with an empty text.
  explicit DebugAddAllBoostersServerAction(const std::string& hero = "") : ServerActionOf("debugaddallboosters") {
    postData.setIf(!hero.empty(), "hero", hero);
  }
};

using DebugAddRewardResponse = RewardResponseObject;
struct DebugAddRewardServerAction : ServerActionOf<DebugAddRewardResponse> {
  // The type travels as the number of its enumerator, so a change to the numbering of RewardType
  // changes what this asks for. Note that `param` goes out under the key `params`.
  DebugAddRewardServerAction(RewardType type, int amount, const std::string& param = "")
      : ServerActionOf("debugAddReward") {
    postData.set("type", int(type)).set("amount", amount).setIf(!param.empty(), "params", param);
  }
};

struct DebugTrophyResult : DatabaseResultObject {
  int32_t addedTrophies = 0, rank = 0;
  std::string heroId;
  REPLY(DatabaseResultObject, addedTrophies, rank, heroId)
};
struct DebugAddTrophiesAction : ServerActionOf<DebugTrophyResult> {
  explicit DebugAddTrophiesAction(int trophies, const std::string& hero = "") : ServerActionOf("debugAddTrophy") {
    // Here isBlank decides whether a hero is named, while the request for boosters tests for an
    // empty text.
    postData.set("trophies", trophies).setIf(!isBlank(hero), "hero", hero);
  }
};

struct DebugMaxHeroPathServerAction : ServerActionOf<HeroesDataResult> {
  explicit DebugMaxHeroPathServerAction(const std::string& hero) : ServerActionOf("debugmaxpath") {
    postData.set("hero", hero);
  }
};
// Names one assignment by its group and id, whereas the next request sets the milestone progress
// of a whole group and so has no id.
struct DebugSetAssignmentProgressServerAction : ServerActionOf<DatabaseResultObject> {
  DebugSetAssignmentProgressServerAction(const std::string& group, const std::string& assignmentId, int value)
      : ServerActionOf("debugSetAssignmentProgress") {
    postData.set("group", group).set("assignmentId", assignmentId).set("value", value);
  }
};
struct DebugSetAssignmentsMilestoneServerAction : ServerActionOf<DatabaseResultObject> {
  DebugSetAssignmentsMilestoneServerAction(const std::string& group, int value)
      : ServerActionOf("debugSetAssignmentMilestoneProgress") {
    postData.set("group", group).set("value", value);
  }
};
// The reply has the same type as the download of the player's data, not a small result for level
// and xp.
struct DebugSetLevelExperienceServerAction : ServerActionOf<Meta::GetQuasarVolleyDataResult> {
  DebugSetLevelExperienceServerAction(int level, int64_t xp) : ServerActionOf("debugsetlevelexperience") {
    postData.set("level", level).set("xp", xp);
  }
};

struct MasteryPathData : DatabaseResultObject {
  JsonPart progress;
  REPLY(DatabaseResultObject, progress)
};
struct DebugSetMasteryPathProgressServerAction : ServerActionOf<MasteryPathData> {
  explicit DebugSetMasteryPathProgressServerAction(int level) : ServerActionOf("debugsetmasterylevel") {
    postData.set("level", level);
  }
};

struct SeasonPassResponse : DatabaseResultObject {
  JsonPart seasonPass;
  REPLY(DatabaseResultObject, seasonPass)
};
struct DebugSetSeasonPassTierAction : ServerActionOf<SeasonPassResponse> {
  explicit DebugSetSeasonPassTierAction(int tier) : ServerActionOf("debugsetseasonpasstier") {
    postData.set("tier", tier);
  }
};

struct DebugStartAllOffersAction : ServerActionOf<OfferResult> {
  DebugStartAllOffersAction() : ServerActionOf("debugstartalloffers") {}
};
struct DebugStartSpecialOfferAction : ServerActionOf<OfferResult> {
  DebugStartSpecialOfferAction(const std::string& offerId, const std::string& variantId,
                               const std::vector<RewardDataRaw>& rewards)
      : ServerActionOf("debugstartoffer") {
    // The offer's id is sent in any case, the variant's only if it isn't blank.
    postData.set("offerId", offerId).setIf(!isBlank(variantId), "variantId", variantId);
    // The list travels as one JSON text. An empty list leaves the key out, so the request can't
    // tell "no rewards" from "rewards not given".
    if (!rewards.empty()) postData.set("rewards", jsonText(rewards));
  }
};
struct DebugUnlockAllSkinsServerAction : ServerActionOf<DatabaseResultObject> {
  DebugUnlockAllSkinsServerAction() : ServerActionOf("debugunlockall") {}
};

}  // namespace QV::Server
