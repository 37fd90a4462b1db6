/*
 * Maps the player's records to the JSON that is exchanged for them, and works out two figures from
 * his battles per mode. Each `fields` template pairs a JSON key with a reference to a member, so a
 * single list serves reading as well as writing. Records nest: the list of DatabasePlayerData
 * names members that have their own lists or their own readJson and writeJson.
 * GetDefaultMMDifficulty and GetLostInRow then work on the map of modes that was read this way.
 */
#include "game/flow/player/DatabasePlayerData.h"

#include <cmath>

#include "framework/content/config/JsonRecord.h"
#include "framework/texts/FormatText.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"

namespace QV::Meta {

// The strings are the stored names and the members are free to differ, as "quesAns" does. Renaming
// a member changes no data, but renaming a key loses the link to records already written.
template <class Each> void fields(PlayerDetailDataRaw& r, Each each) {
  each("level", r.level);
  each("levelXp", r.levelXp);
  each("playerName", r.playerName);
  each("changeNameCount", r.changeNameCount);
  each("teamCode", r.teamCode);
  each("quesAns", r.questionaryAnswered);
  each("flg", r.flag);
}
template <class Each> void fields(TutorialDataRaw& r, Each each) {
  each("tuts", r.completedTutorials);
  each("trg", r.triggerData);
}
template <class Each> void fields(RateDataRaw& r, Each each) {
  each("done", r.rated);
  each("last", r.lastWins);
  each("cnt", r.showCount);
}
// The map itself is the JSON value, with no "modes" key around it.
void readJson(const nlohmann::json& from, GameModesRaw& r) { jsonfields::read(from, r.modes); }
void writeJson(nlohmann::json& to, GameModesRaw& r) { jsonfields::write(to, r.modes); }

namespace {
struct DeviceData {
  std::string deviceToken;
  FIELDS(deviceToken)
};
}  // namespace

}  // namespace QV::Meta

namespace QV::Analytics {
template <class Each> void fields(BattleAnalyticsData& r, Each each) {
  each("lastBattleId", r.lastBattleId);
  each("gameModeAnalyticsMap", r.gameModsData);
  each("killedBy", r.killedByHeroCount);
  each("bda", r.battleDataAllTime);
  each("bds", r.battleDataSeason);
  each("gt", r.gameTime);
  each("ws", r.winStreakData);
}
// A new object replaces the pointer's target, so copies of the record that share the former
// statistics keep them unchanged.
void readJson(const nlohmann::json& from, std::shared_ptr<BattleAnalyticsData>& r) {
  r = std::make_shared<BattleAnalyticsData>();
  jsonfields::read(from, *r);
}
void writeJson(nlohmann::json& to, std::shared_ptr<BattleAnalyticsData>& r) {
  if (r) jsonfields::write(to, *r);
}
}  // namespace QV::Analytics

namespace QV::Meta {

template <class Each> void fields(DatabasePlayerData& r, Each each) {
  each("playerId", r.playerId);
  each("allianceId", r.allianceId);
  each("acceptedTerms", r.acceptedTerms);
  each("player", r.player);
  each("battleAnalytics", r.battleAnalytics);
  each("time", r.time);
  each("tutorial", r.tutorial);
  each("gameModes", r.gameModes);
  each("rateData", r.rateData);
  each("chb", r.chatBan);
  // The token lies one level deeper in the JSON than in the record. The local object starts with
  // the present token for writing, and is copied back for reading.
  DeviceData device{r.deviceToken};
  each("deviceData", device);
  r.deviceToken = device.deviceToken;
}
// What the party's room tells, such as inTeamIndex and isReady, is left out of this list and so
// has no key here.
template <class Each> void fields(DatabasePlayerInfo& r, Each each) {
  each("playerId", r.playerId);
  each("name", r.name);
  each("level", r.level);
  each("selectedHero", r.selectedHero);
  each("selectedSkin", r.selectedSkin);
  each("selectedHeroLevel", r.selectedHeroLevel);
  each("heroLevelForMatchmaking", r.heroLevelForMatchmaking);
  each("matchMakingDifficulty", r.matchMakingDifficulty);
  each("ic", r.ico);
  each("tit", r.title);
  each("flg", r.flag);
}
JSON_RECORD(DatabasePlayerData)
JSON_RECORD(DatabasePlayerInfo)

int GameModesRaw::GetDefaultMMDifficulty() const {
  // Values below 1 don't count. With 7 and 10 the average is 8.5, times 0.8 is 6.8, which gives 7.
  // A player with values for survival alone gets -1, too.
  int sum = 0, count = 0;
  for (const auto& [name, mode] : modes)
    if (mode.matchmakingValue >= 1 && name != "survival") {  // in survival he has no rivals
      sum += mode.matchmakingValue;
      count++;
    }
  return count == 0 ? -1 : int(std::nearbyint(float(sum) / float(count) * 0.8f));
}

int GameModesRaw::GetLostInRow(const std::string& analyticsName) const {
  auto mode = modes.find(analyticsName);
  if (mode == modes.end()) return 0;
  const std::vector<int32_t>& results = mode->second.resultHistoty;
  // Counts negative results from the end of the list back to the first that is zero or more: {1,
  // -1, -1} gives 2. An empty list gives 0, a list of losses its whole length.
  auto notLost = std::find_if(results.rbegin(), results.rend(), [](int result) { return result >= 0; });
  return int(notLost - results.rbegin());
}

std::string DatabasePlayerInfo::ToString() const {
  // The order must match the placeholders {0} to {7} below.
  const Corvane::Core::TextArgument all[] = {playerId,
                                             name,
                                             level,
                                             selectedHero,
                                             selectedSkin,
                                             selectedHeroLevel,
                                             heroLevelForMatchmaking,
                                             matchMakingDifficulty};
  return Corvane::Core::formatText("{0}: {1}, level {2}, Hero {3}.{4}, level {5} (mm {6}), matchmaking difficulty {7}",
                                   all);
}

}  // namespace QV::Meta

// Defined in this file, as only here the type of the event's players is complete.
QV::Events::GameStatusChangedEvent::~GameStatusChangedEvent() = default;
