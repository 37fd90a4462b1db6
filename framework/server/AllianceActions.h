#pragma once
// Requests of clans, which the framework calls alliances. What a clan's record holds is up to the game.

#include "framework/server/JsonPart.h"
#include "framework/server/ServerAction.h"

namespace Corvane::Core {

struct UpdateAllianceResult : DatabaseResultObject {
  JsonPart alliance;  // after the change
  REPLY(DatabaseResultObject, alliance)
};
struct SearchAllianceResult : DatabaseResultObject {
  std::vector<JsonPart> alliances;
  REPLY(DatabaseResultObject, alliances)
};

template <class TResult> class AllianceAction : public ServerActionOf<TResult> {
 protected:
  using ServerActionOf<TResult>::ServerActionOf;
  void OnSuccess() override { this->logResult(); }
};

struct SearchAllianceServerAction : AllianceAction<SearchAllianceResult> {
  SearchAllianceServerAction(const std::string& name, std::optional<int> country, int joinType, int heroPower) : AllianceAction("searchalliance") {
    postData.set("allianceName", name).setIf(country.has_value(), "country", country.value_or(0));
    postData.setIf(joinType >= 0, "joinType", joinType).set("heroPower", heroPower);
  }
};
struct UpdateAllianceNameServerAction : AllianceAction<UpdateAllianceResult> {
  UpdateAllianceNameServerAction(int hardPrice, const std::string& newName, const std::string& oldName) : AllianceAction("changealliancename") {
    postData.set("hardPrice", hardPrice).setIf(!newName.empty(), "newName", newName).setIf(!oldName.empty(), "oldName", oldName);
  }
};
struct AllianceRecruitmentMessageChangeServerAction : AllianceAction<UpdateAllianceResult> {
  AllianceRecruitmentMessageChangeServerAction(const std::string& newValue, const std::string& oldValue, int softPrice)
      : AllianceAction("changealliancerecruitmentmessage") {
    postData.set("newValue", newValue).set("oldValue", oldValue).set("softPrice", softPrice);
  }
};
struct UpdateAlliancePlayerRankServerAction : AllianceAction<DatabaseResultObject> {
  UpdateAlliancePlayerRankServerAction(const std::string& playerId, int rank) : AllianceAction("updateallianceplayerrank") {
    postData.set("playerId", playerId).set("rank", rank);
  }
};
struct DeclineJoinAllianceRequestServerAction : AllianceAction<DatabaseResultObject> {
  DeclineJoinAllianceRequestServerAction(const std::string& playerId, const std::string& allianceId) : AllianceAction("declinejoinalliancerequest") {
    postData.set("playerId", playerId).set("allianceId", allianceId);
  }
};
struct LeaveAllianceServerAction : AllianceAction<DatabaseResultObject> {
  LeaveAllianceServerAction() : AllianceAction("leavealliance") {}
};
struct DissoluteAllianceServerAction : AllianceAction<DatabaseResultObject> {
  explicit DissoluteAllianceServerAction(const std::string& allianceId) : AllianceAction("dissolutealliance") { postData.set("allianceId", allianceId); }
};

}  // namespace Corvane::Core
