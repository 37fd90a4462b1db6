/*
 * Builds the requests about alliances and describes their replies. A request's constructor passes
 * the request id to its base and fills postData, so no further setup call is needed; the base's
 * template argument names the reply type. AllianceAction adds the logging of a successful result.
 * The replies extend DatabaseResultObject and hold the data of clans and players as JsonPart,
 * which leaves their content to the game. Several requests share an id or a reply type, so a
 * change to one of those reaches further than a single struct.
 */
#pragma once
// Requests of clans, which the framework calls alliances. What a clan's record holds beyond AllianceDataRaw is up to
// the game, which reads it from the replies' parts.

#include "framework/server/JsonPart.h"
#include "framework/server/ServerAction.h"

namespace Corvane::Core {

struct AllianceDataRaw {
  std::string id, name, recruitMessage;
  int nameChanges = 0, recruitMessageChanges = 0;  // how often each was changed
  int memberCount = 0;
  FIELDS(id, name, nameChanges, recruitMessage, recruitMessageChanges, memberCount)
};
struct AlliancePlayerDataRaw {
  int rank = 0;
  int64_t lastAction = 0, joinedTs = 0;
  std::string playerName;
  // The keys are text because a JSON object has no other kind of key.
  std::map<std::string, bool> claimedAllianceLevels;
  int requestCount = 0;
  FIELDS(rank, lastAction, playerName, joinedTs, claimedAllianceLevels, requestCount)
};
// Has no FIELDS: its keys are listed by fields() in AllianceActions.cpp, where "created" fills
// createdTimestamp. A new member must be added there too.
struct JoinAllianceRequestDataRaw {
  std::string allianceId, playerId;
  int64_t createdTimestamp = 0;
};
// T is the game's own record of a member. It is nested under its key, with playerId beside it and
// not inside it.
template <class T> struct AlliancePlayerDetailDataRaw {
  T alliancePlayerData;
  std::string playerId;
  FIELDS(alliancePlayerData, playerId)
};

// ---- Replies

struct UpdateAllianceResult : DatabaseResultObject {
  JsonPart alliance;  // after the change
  REPLY(DatabaseResultObject, alliance)
};
struct RequestJoinAllianceResult : DatabaseResultObject {
  JsonPart allianceData;
  REPLY(DatabaseResultObject, allianceData)
};
// One part for each clan in the reply, so the game can read them one by one with its own type.
struct SearchAllianceResult : DatabaseResultObject {
  std::vector<JsonPart> alliances;
  REPLY(DatabaseResultObject, alliances)
};
// Also the reply of GetAllianceDataServerActionOld, by the alias below. The member names are the
// JSON keys, so renaming one changes what both requests read.
struct CreateAllianceResult : DatabaseResultObject {
  JsonPart alliancePlayerData, alliance;
  REPLY(DatabaseResultObject, alliancePlayerData, alliance)
};
using GetAllianceDataResultOld = CreateAllianceResult;
// Differs from CreateAllianceResult in the player's key: playerData here, alliancePlayerData
// there. Joining a clan brings the same reply, so JoinAllianceResult is an alias.
struct GetAllianceDataResult : DatabaseResultObject {
  JsonPart alliance, playerData;
  REPLY(DatabaseResultObject, alliance, playerData)
};
using JoinAllianceResult = GetAllianceDataResult;
struct GetAllianceJoinRequestsDataResult : DatabaseResultObject {
  std::vector<JsonPart> allianceJoinRequests;
  REPLY(DatabaseResultObject, allianceJoinRequests)
};
struct ClaimAllianceLevelRewardsResult : DatabaseResultObject {
  JsonPart playerData;
  REPLY(DatabaseResultObject, playerData)
};
struct GetAllianceMembersResult : DatabaseResultObject {
  std::vector<JsonPart> allianceMembers;
  JsonPart alliance;
  REPLY(DatabaseResultObject, allianceMembers, alliance)
};

// ---- Requests

template <class TResult> class AllianceAction : public ServerActionOf<TResult> {
 protected:
  using ServerActionOf<TResult>::ServerActionOf;
  // this-> is required: the base depends on TResult, so the compiler wouldn't look for a bare
  // logResult() in it. A derived request that overrides OnSuccess loses this log unless it calls
  // this one.
  void OnSuccess() override { this->logResult(); }
};
using OptionalText = std::optional<std::string>;  // none: the field isn't sent

struct SearchAllianceServerAction : AllianceAction<SearchAllianceResult> {
  SearchAllianceServerAction(const std::string& name, std::optional<int> country, int joinType, int heroPower)
      : AllianceAction("searchalliance") {
    // The argument is evaluated even if the field isn't sent, so value_or(0) stands in for
    // value(), which would throw without a country. The 0 isn't posted in that case, while a
    // country that is given as 0 is.
    postData.set("allianceName", name).setIf(country.has_value(), "country", country.value_or(0));
    // A negative joinType means no filter field: -1 posts no joinType, but 0 is posted.
    postData.setIf(joinType >= 0, "joinType", joinType).set("heroPower", heroPower);
  }
};
struct CreateAllianceServerAction : AllianceAction<CreateAllianceResult> {
  // Bundles the choices under names, since the numbers and texts among them would be easy to swap
  // as plain arguments. What isn't filled in keeps its default: no price, free joining, threshold
  // 0.
  struct Wish {
    int softPrice = 0, hardPrice = 0;
    std::string icon;
    bool autoJoin = true;
    int autoJoinThreshold = 0;
    std::string language, name, tag;
    OptionalText recruitMessage;
  };
  explicit CreateAllianceServerAction(const Wish& wish);
  // The wish itself isn't kept. These copies let the owner of the request read the prices after it
  // was built, including a 0 that wasn't posted.
  const int softPrice, hardPrice;
};

// Changes of a clan

struct UpdateAllianceNameServerAction : AllianceAction<UpdateAllianceResult> {
  // Name and tag can be changed apart: with none for both names and "NEW" and "OLD" as tags, the
  // request posts hardPrice, newTag and oldTag. The new value stands before the old one, and the
  // compiler won't notice a swap.
  UpdateAllianceNameServerAction(int hardPrice, const OptionalText& newName, const OptionalText& oldName,
                                 const OptionalText& newTag = {}, const OptionalText& oldTag = {})
      : AllianceAction("changealliancename") {
    postData.set("hardPrice", hardPrice)
        .setIf("newName", newName)
        .setIf("oldName", oldName)
        .setIf("newTag", newTag)
        .setIf("oldTag", oldTag);
  }
};
using AllianceNameAndTagChangeServerAction = UpdateAllianceNameServerAction;

// Shares its id with UpdateAllianceRecruitmentMessageServerAction, but also posts the old text.
struct AllianceRecruitmentMessageChangeServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceRecruitmentMessageChangeServerAction(const std::string& newValue, const std::string& oldValue, int softPrice)
      : AllianceAction("changealliancerecruitmentmessage") {
    postData.set("newValue", newValue).set("oldValue", oldValue).set("softPrice", softPrice);
  }
};
// For callers that don't have the old text at hand; oldValue is then missing from the request.
struct UpdateAllianceRecruitmentMessageServerAction : AllianceAction<UpdateAllianceResult> {
  UpdateAllianceRecruitmentMessageServerAction(const std::string& newValue, int softPrice)
      : AllianceAction("changealliancerecruitmentmessage") {
    postData.set("newValue", newValue).set("softPrice", softPrice);
  }
};
// UpdateAllianceParametersServerAction can send the same id, but without thresholds. Here they are
// optional, and each of the two is left out on its own if it is none.
struct AllianceAutoJoinConfigurationServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceAutoJoinConfigurationServerAction(bool newValue, bool oldValue, std::optional<int> newThreshold = {},
                                            std::optional<int> oldThreshold = {})
      : AllianceAction("changeallianceautojoin") {
    postData.set("newValue", newValue)
        .set("oldValue", oldValue)
        .setIf("newThreshold", newThreshold)
        .setIf("oldThreshold", oldThreshold);
  }
};
// Mind the order of the arguments: the switch comes new before old, the days come old before new.
// So (true, false, 7, 14) turns kicking on and changes 7 days to 14.
struct AllianceAutoKickConfigurationServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceAutoKickConfigurationServerAction(bool newValue, bool oldValue, int oldDays, int newDays)
      : AllianceAction("changeallianceautokick") {
    postData.set("newValue", newValue).set("oldValue", oldValue).set("oldDays", oldDays).set("newDays", newDays);
  }
};
// Takes the country as text, while SearchAllianceServerAction takes a number. The id is the one
// that UpdateAllianceParametersServerAction picks for "country".
struct AllianceCountryChangeServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceCountryChangeServerAction(const std::string& newValue, const std::string& oldValue)
      : AllianceAction("changealliancecountry") {
    postData.set("newValue", newValue).set("oldValue", oldValue);
  }
};
struct AllianceEmblemChangeServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceEmblemChangeServerAction(const std::string& newValue, const std::string& oldValue)
      : AllianceAction("changeallianceemblem") {
    postData.set("newValue", newValue).set("oldValue", oldValue);
  }
};
// Compares two records of a clan, and sends the first difference in these: whether players may join without asking, the
// country, the emblem. Without a difference the request has no id and can't be sent.
struct UpdateAllianceParametersServerAction : AllianceAction<UpdateAllianceResult> {
  UpdateAllianceParametersServerAction(const JsonPart& oldData, const JsonPart& newData);
};

// Requests about a clan's members: who joins, who leaves, and their ranks

struct JoinAllianceServerAction : AllianceAction<JoinAllianceResult> {
  explicit JoinAllianceServerAction(const std::string& allianceId) : AllianceAction("joinalliance") {
    postData.set("allianceId", allianceId);
  }
};
// Expects the plain DatabaseResultObject, so success tells that the request was accepted and
// brings no clan data. JoinAllianceServerAction is the one whose reply holds the clan.
struct RequestJoinAllianceServerAction : AllianceAction<DatabaseResultObject> {
  RequestJoinAllianceServerAction(const std::string& allianceId, std::string allianceName)
      : AllianceAction("requestjoinalliance"), allianceName(std::move(allianceName)) {
    postData.set("allianceId", allianceId);
  }
  // Isn't posted: the server gets the id alone. The name stays with the request, so that whoever
  // handles the outcome can show it without another look-up.
  const std::string allianceName;
};
struct GetAllianceJoinRequestsServerAction : AllianceAction<GetAllianceJoinRequestsDataResult> {
  explicit GetAllianceJoinRequestsServerAction(const std::string& allianceId)
      : AllianceAction("getalliancejoinrequests") {
    postData.set("allianceId", allianceId);
  }
};
// The player's id comes before the clan's, as in the requests to decline and to kick. Both are
// strings, so a swap would compile and post each under the other's key.
struct AddPlayerToAllianceServerAction : AllianceAction<DatabaseResultObject> {
  AddPlayerToAllianceServerAction(const std::string& playerId, const std::string& allianceId, bool isJoinRequest)
      : AllianceAction("addplayertoalliance") {
    postData.set("playerId", playerId).set("allianceId", allianceId).set("isJoinRequest", isJoinRequest);
  }
};
struct DeclineJoinAllianceRequestServerAction : AllianceAction<DatabaseResultObject> {
  DeclineJoinAllianceRequestServerAction(const std::string& playerId, const std::string& allianceId)
      : AllianceAction("declinejoinalliancerequest") {
    postData.set("playerId", playerId).set("allianceId", allianceId);
  }
};
// Without a reason the field is left out.
struct KickPlayerFromAllianceServerAction : AllianceAction<DatabaseResultObject> {
  KickPlayerFromAllianceServerAction(const std::string& playerId, const std::string& allianceId,
                                     const OptionalText& reason = {})
      : AllianceAction("kickplayerfromalliance") {
    postData.set("playerId", playerId).set("allianceId", allianceId).setIf("reason", reason);
  }
};
// Posts no clan id, unlike the other requests here that name a player.
struct UpdateAlliancePlayerRankServerAction : AllianceAction<DatabaseResultObject> {
  UpdateAlliancePlayerRankServerAction(const std::string& playerId, int rank)
      : AllianceAction("updateallianceplayerrank") {
    postData.set("playerId", playerId).set("rank", rank);
  }
};
// Posts neither a player nor a clan, so the server must know both from elsewhere.
struct LeaveAllianceServerAction : AllianceAction<DatabaseResultObject> {
  LeaveAllianceServerAction() : AllianceAction("leavealliance") {}
};
struct DissoluteAllianceServerAction : AllianceAction<DatabaseResultObject> {
  explicit DissoluteAllianceServerAction(const std::string& allianceId) : AllianceAction("dissolutealliance") {
    postData.set("allianceId", allianceId);
  }
};

// What players see of a clan

struct GetAllianceAndMembersServerAction : AllianceAction<GetAllianceMembersResult> {
  explicit GetAllianceAndMembersServerAction(const std::string& allianceId) : AllianceAction("getallianceandmembers") {
    // isLimited is fixed here, so callers can't ask for the unlimited form.
    postData.set("allianceId", allianceId).set("isLimited", true);
  }
};
// The id belongs to the reply type: this one reads the player from playerData, the one below from
// alliancePlayerData. Exchange the ids only together with the types.
struct GetAllianceDataServerAction : AllianceAction<GetAllianceDataResult> {
  GetAllianceDataServerAction() : AllianceAction("getallianceandplayerdata") {}
};
struct GetAllianceDataServerActionOld : AllianceAction<GetAllianceDataResultOld> {
  GetAllianceDataServerActionOld() : AllianceAction("getallianceandplayer") {}
};
// Derives from ServerActionOf directly, so the logging in AllianceAction::OnSuccess doesn't apply
// to it.
class ClaimAllianceLevelRewardsServerAction : public ServerActionOf<DatabaseResultObject> {
 public:
  ClaimAllianceLevelRewardsServerAction(const std::string& allianceId, int allianceLevel)
      : ServerActionOf("claimalliancelevelrewards") {
    postData.set("allianceId", allianceId).set("allianceLevel", allianceLevel);
  }
};

}  // namespace Corvane::Core
