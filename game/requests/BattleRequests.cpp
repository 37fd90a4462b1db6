/*
 * Translates between battle data and what goes over the wire. The fields templates give reply
 * structs their short JSON keys, while the constructors of the actions flatten their arguments
 * into form fields. A BattleEndServerAction takes its main values from one Battle; FillStats,
 * AddKillStats and AddEventModeName add further fields to the same postData, so they must be
 * called before the request is sent. The result's methods only sum up or describe what the server
 * answered.
 */
#include "game/requests/BattleRequests.h"

#include "game/requests/RewardRecord.h"

namespace QV::Server {

// The quoted keys must match the server's JSON; the members may be renamed freely. Here the key v
// fills value.
template <class Each> void fields(BattleEndXpData& r, Each each) {
  each("id", r.id);
  each("xp", r.xp);
  each("v", r.value);
}
template <class Each> void fields(BattleEndTrophyData& r, Each each) {
  each("tLast", r.lastTrophies);
  each("tAdded", r.addedTrophies);
  each("tComputed", r.computedTrophies);
  each("rNew", r.rankNew);
  each("rLast", r.rankLast);
  each("wst", r.winStreakTrophies);
}
template <class Each> void fields(BattleEndEventSlotReward& r, Each each) {
  each("i", r.slotIndex);
  each("r", r.rewardData);
}
template <class Each> void fields(TowBattleData& r, Each each) {
  each("gp", r.gainedPoints);
  each("tp", r.totalPoints);
}
// The key tp fills afterBattle here, but totalPoints in TowBattleData and HeroOfTheWeekBattleData.
template <class Each> void fields(ScavengeBattleData& r, Each each) {
  each("cl", r.collected);
  each("add", r.gained);
  each("tp", r.afterBattle);
}
template <class Each> void fields(HeroOfTheWeekBattleData& r, Each each) {
  each("gp", r.gainedPoints);
  each("tp", r.totalPoints);
  each("xp", r.bonusXp);
  each("mult", r.multXp);
  each("new", r.startedNew);
  each("play", r.participate);
  each("tc", r.collected);
  each("ta", r.gained);
  each("tt", r.afterBattle);
}
namespace {
// One killer as JSON text. The member names are the keys here, so renaming v would change the
// request.
struct KilledBy {
  std::string id;
  int v;
  FIELDS(id, v)
};
}  // namespace

JSON_RECORD(GameModeDataRaw)
JSON_RECORD(BeforeBattleDatabaseResult)
JSON_RECORD(BattleEndServerResult)
JSON_RECORD(GenerateTeamCodeResponse)
JSON_RECORD(JoinTeamResponse)

static void addPings(TextMap& form, const Pings& pings) {
  // Without pings the field is left out, rather than sent as an empty object.
  if (!pings.empty()) form.set("pings", jsonText(pings));
}

BattleStartServerAction::BattleStartServerAction(const std::string& battleId, const std::string& mode,
                                                 const std::string& heroId, int skin, const Pings& pings)
    : DataChangeServerAction("battlestart") {
  postData.set("battleId", battleId).set("gamemode", mode).set("heroId", heroId).set("skinVariant", skin);
  addPings(postData, pings);
}

JoinTeamAction::JoinTeamAction(std::string teamCode, const Pings& pings) : ServerActionOf("jointeam") {
  // Codes are sent in lower case, so a typed AB3X goes out as ab3x. The cast is needed because
  // std::tolower is undefined for negative values other than EOF, and char may be signed.
  for (char& c : teamCode) c = char(std::tolower(static_cast<unsigned char>(c)));
  postData.set("teamCode", teamCode);
  addPings(postData, pings);
}

BattleEndServerAction::BattleEndServerAction(const Battle& b) : ServerActionWithRewardResponse("battleresult") {
  postData.set("battleId", b.battleId)
      .set("analyticsName", b.analyticsName)
      .set("heroId", b.heroId)
      .set("rewardConfig", b.rewardSheet);
  // A position in the team counts from 1; the default 0 leaves the field inTeamPos out.
  postData.set("place", b.place)
      .setIf(b.inTeamPosition >= 1, "inTeamPos", b.inTeamPosition)
      .set("eliminations", b.eliminations);
  postData.set("assists", b.assists)
      .set("coins", b.coins)
      .set("shTokens", b.scavengeTokens)
      .set("hotwTokens", b.heroTokens);
  // Numbers the fields from 1, in the order of the list: two killers give killedBy1 and killedBy2,
  // each with its own JSON text.
  int number = 0;
  for (const auto& [hero, count] : b.killedBy)
    postData.set("killedBy" + std::to_string(++number), jsonText(KilledBy{hero, count}));
  // The assignment's own key becomes the field name, so it shares one namespace with the fixed
  // names around it.
  for (const auto& [assignment, gain] : b.assignments) postData.set(assignment, gain);
  postData.set("menu_time_add", b.menuSeconds).set("battle_time", b.battleSeconds);
}

// Keeps the numbers in the public members too, so that they can be read from the action after they
// were put into the form.
void BattleEndServerAction::FillStats(int abilityCount, int dashCount, int gadgetCount, int npcKills) {
  ability = abilityCount;
  dash = dashCount;
  gadget = gadgetCount;
  killedNpcs = npcKills;
  postData.set("stat_ability", ability).set("stat_dash", dash).set("stat_gadget", gadget).set("stat_kn", killedNpcs);
}

void BattleEndServerAction::AddKillStats(const std::map<std::string, int>& killStats) {
  postData.set("killStats", jsonText(killStats));
}

// Adds the hero of the week's bonus to the lines of xpRewards: a bonus of 20 and lines of 100 and
// 50 give 170. xpFromPool and doubledXp aren't added.
int BattleEndServerResult::GetTotalGainedXp() const {
  int sum = hotwBattleData ? hotwBattleData->bonusXp : 0;
  for (const BattleEndXpData& line : xpRewards) sum += line.xp;
  return sum;
}

static std::string text(const std::optional<BattleEndPassData::PassState>& state) {
  return state ? "Level " + std::to_string(state->level) + ", xp " + std::to_string(state->xp) + " limit " +
                     std::to_string(state->toNextLevel)
               : "null";
}
static std::string text(const char* name, const std::optional<BattleEndPassData>& pass) {
  // Only the first letter is lowered: a missing Mastery path reads "Null mastery path".
  if (!pass) return std::string("Null ") + char(std::tolower(*name)) + (name + 1);
  return std::string(name) + ": before " + text(pass->before) + ", after " + text(pass->after) + ", last level " +
         std::to_string(pass->lastLevel) + "\n";
}

std::string BattleEndServerResult::ToString() const {
  std::string line = "#battle-result# ";
  for (const BattleEndXpData& xp : xpRewards)
    line += "[" + xp.id + "] end value " + std::to_string(xp.value) + " gain xp " + std::to_string(xp.xp) + ",\n";
  // Without trophy data, the log shows zeros instead of leaving the part out.
  BattleEndTrophyData t = trophyAndRank.value_or(BattleEndTrophyData{});
  // The computed change stands before the one that was applied, so a prevented loss of 8 reads "-8
  // => 0".
  line += "added trophies " + std::to_string(t.computedTrophies) + " => " + std::to_string(t.addedTrophies) +
          " + winstrek " + std::to_string(t.winStreakTrophies) + ", was " + std::to_string(t.lastTrophies) +
          ", new rank " + std::to_string(t.rankNew) + ", last rank " + std::to_string(t.rankLast);
  return line + text("Mastery path", masteryPath) + text("Season pass", seasonPass);
}

}  // namespace QV::Server
