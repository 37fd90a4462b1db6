/*
 * Ties the clan records to JSON by the names of their fields, and looks up the points that a
 * player won for one clan in one war.
 */
#include "game/social/clans/ClanRecords.h"

#include <algorithm>

#include "framework/server/ReplyRecord.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

// The quoted keys are what JSON uses. Members inherited from AllianceDataRaw, such as id and
// memberCount, must be listed here too.
template <class Each> void fields(ClanDataRaw& r, Each each) {
  each("id", r.id);
  each("name", r.name);
  each("nameChanges", r.nameChanges);
  each("recruitMessage", r.recruitMessage);
  each("recruitMessageChanges", r.recruitMessageChanges);
  each("memberCount", r.memberCount);
  each("ico", r.ico);
  each("flag", r.flag);
  each("topic", r.topic);
  each("lastTopicChange", r.lastTopicChange);
  each("xp", r.xp);
  each("level", r.level);
  each("maxMembers", r.maxMembers);
  each("autoJoin", r.autoJoin);
  each("autoJoinThreshold", r.autoJoinThreshold);
  each("division", r.division);
  each("clanPoints", r.clanPoints);
  each("clanWarId", r.clanWarId);
  each("refresh", r.refresh);
}
JSON_RECORD(ClanDataRaw)
JSON_RECORD(ClanPlayerRaw)
JSON_RECORD(ClanShopRaw)
JSON_RECORD(ClanWarPlayerData)

int64_t ClanWarPlayerData::GetClanPoints(const std::string& clan, int warId) const {
  // Clan and war must both match, as a player may have points for one clan from several wars. No
  // entry counts as 0 points.
  const auto war =
      std::ranges::find_if(data, [&](const ClanWarData& each) { return each.clan == clan && each.clanWarId == warId; });
  return war == data.end() ? 0 : war->clanPoints;
}

}  // namespace QV::Meta
