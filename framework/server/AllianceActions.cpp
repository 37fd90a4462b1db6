/*
 * Registers the alliance records for JSON and builds two of the requests.
 * CreateAllianceServerAction copies a wish into postData. UpdateAllianceParametersServerAction
 * walks through the new record beside the old one, turns both values into form text with formValue
 * and takes the request id from the field that differs.
 */
#include "framework/server/AllianceActions.h"

#include "engine/core/Log.h"
#include "framework/server/ReplyRecord.h"
#include "tools/json/json.h"

namespace Corvane::Core {
using Json = nlohmann::ordered_json;

// Spelled out instead of FIELDS, because the key "created" isn't the name of its member.
template <std::same_as<JoinAllianceRequestDataRaw> T, class Each> void fields(T& r, Each each) {
  each("allianceId", r.allianceId);
  each("playerId", r.playerId);
  each("created", r.createdTimestamp);
}

JSON_RECORD(AllianceDataRaw)
JSON_RECORD(AlliancePlayerDataRaw)
JSON_RECORD(JoinAllianceRequestDataRaw)
JSON_RECORD(UpdateAllianceResult)
JSON_RECORD(RequestJoinAllianceResult)
JSON_RECORD(SearchAllianceResult)
JSON_RECORD(CreateAllianceResult)
JSON_RECORD(GetAllianceDataResult)
JSON_RECORD(GetAllianceJoinRequestsDataResult)
JSON_RECORD(ClaimAllianceLevelRewardsResult)
JSON_RECORD(GetAllianceMembersResult)

CreateAllianceServerAction::CreateAllianceServerAction(const Wish& wish)
    : AllianceAction("createalliance"), softPrice(wish.softPrice), hardPrice(wish.hardPrice) {
  // A price of 0 isn't sent: softPrice 500 with hardPrice 0 posts softPrice alone.
  postData.setIf(softPrice > 0, "softPrice", softPrice).setIf(hardPrice > 0, "hardPrice", hardPrice);
  postData.set("icon", wish.icon).set("autoJoin", wish.autoJoin).set("autoJoinThreshold", wish.autoJoinThreshold);
  postData.set("language", wish.language)
      .set("name", wish.name)
      .set("tag", wish.tag)
      .setIf("recruitMessage", wish.recruitMessage);
}

static std::string formValue(const Json& value) {
  if (value.is_boolean()) return formText(value.get<bool>());
  // dump() would put quotes round a string, so a string is taken as it is; the number 7 becomes
  // "7".
  return value.is_null() ? "" : value.is_string() ? value.get<std::string>() : value.dump();
}

UpdateAllianceParametersServerAction::UpdateAllianceParametersServerAction(const JsonPart& oldData,
                                                                           const JsonPart& newData)
    : AllianceAction("") {
  static const std::map<std::string, const char*> IDS{
      {"autoJoin", "changeallianceautojoin"}, {"country", "changealliancecountry"}, {"icon", "changeallianceemblem"}};
  Json before = Json::parse(oldData.text), after = Json::parse(newData.text);
  // ordered_json keeps the keys as written, so the new record's order decides: if icon stands
  // before country and both differ, the emblem's change is sent and country isn't reached.
  for (const auto& [field, value] : after.items()) {
    // contains() comes first, since before[field] would add a null for a missing key.
    if (!before.contains(field) || before[field] == value) continue;
    postData.set("newValue", formValue(value)).set("oldValue", formValue(before[field]));
    auto id = IDS.find(field);
    if (id == IDS.end()) continue;
    m_Id = id->second;
    return;
  }
  engine::logInfo("No data changed in alliance");
}

}  // namespace Corvane::Core
