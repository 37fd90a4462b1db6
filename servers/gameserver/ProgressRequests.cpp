// Requests about levels, trophies, mastery and the event's mode. Most of them claim a reward.
#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"

static void levelUp(Call& call) {
  json& player = call.player["player"];
  const auto& rows = designTables().need<PlayerLevels>().rows;
  int64_t level = numberAt(player, "level");
  if (call.number("level") != level || level < 1 || size_t(level) > rows.size())
    throw Refusal{NOT_VALID, "the player's level is " + std::to_string(level)};
  if (numberAt(player, "levelXp") < rows[size_t(level - 1)].Xp) throw Refusal{NOT_VALID, "not enough experience"};
  player["level"] = level + 1;
  grantUnlessOwned(call, json::parse(rows[size_t(level - 1)].Reward.text));
}

json trophyRoadOf(const json& player) {
  const json& claimed = player["trophyRoad"]["cl"];
  const auto& rows = designTables().need<TrophyRoad>().rows;
  json levels = json::array();
  for (size_t level = 0; level < rows.size(); level++)
    if (has(claimed, rows[level].Number)) levels.push_back(level);
  return {{"cl", levels}};
}

// Claims those steps of the trophy road before `level` that bring the player a new mode.
static void grantModesBefore(Call& call, int64_t level) {
  const auto& rows = designTables().need<TrophyRoad>().rows;
  for (int64_t i = 0; i < level; i++) {
    const json prize = json::parse(rows[size_t(i)].Reward.text);
    if (numberAt(prize, "type") != int64_t(RewardType::ModeSlot) ||
        has(call.player["modeSlots"]["own"], prize["param"]))
      continue;
    grant(call, prize);
    addOnce(call.player["trophyRoad"]["cl"], rows[size_t(i)].Number);
  }
}

static void claimTrophyRoad(Call& call) {
  int64_t level = call.number("level");
  const auto& rows = designTables().need<TrophyRoad>().rows;
  if (level < 0 || size_t(level) >= rows.size()) throw Refusal{NOT_VALID, "the road has no such step"};
  const TrophyRoadRow& step = rows[size_t(level)];
  if (trophiesOf(call.player) < step.Trophies) throw Refusal{TOO_LATE, "not enough trophies"};
  json& claimed = call.player["trophyRoad"]["cl"];
  const json prize = json::parse(step.Reward.text);
  // Clans open for everybody who reaches this step, also if he claimed it while its reward was another one.
  const bool isOwed = numberAt(prize, "type") == int64_t(RewardType::ClanFeature) && !owns(call.player, prize);
  if (!isOwed || !has(claimed, step.Number)) claimOnce(claimed, step.Number);
  grantUnlessOwned(call, prize);
  // Clans are in the social screen. It opens only for players with a mode for parties, which an earlier step brings.
  if (numberAt(prize, "type") == int64_t(RewardType::ClanFeature)) grantModesBefore(call, level);
  call.reply["trophyRoad"] = trophyRoadOf(call.player);
}

static void openTrophyCrate(Call& call) {
  json& trophies = call.player["trophies"];
  int64_t needed = generalNumber("TrophyCrateRequiredTrophies");
  if (numberAt(trophies, "crateTrophies") < needed || trophies["crateClaimed"] >= generalNumber("TrophyCrateMaxPerDay"))
    throw Refusal{NOT_VALID, "no trophy crate is due"};
  add(trophies["crateTrophies"], -needed);
  add(trophies["crateClaimed"], 1);
  grant(call, reward(RewardType::Lootbox, 1, textConstant("TrophyCrateId")));
}

static void restoreTrophies(Call& call) {
  json &trophies = call.player["trophies"], lost = std::exchange(call.player["server"]["lost"], nullptr);
  if (lost.is_null() || numberAt(trophies, "adProt") >= generalNumber("TrophyProtectionAdLimit"))
    throw Refusal{NOT_VALID, "no loss can be undone"};
  add(trophies["adProt"], 1);
  countAd(call);
  json& hero = trophies["trophies"][textAt(lost, "/hero")];
  for (const char* count : {"tr", "at"}) add(hero[count], numberAt(lost, "trophies"));
  const json former = trophies["showRankUp"];
  rankAnew(call.player);
  trophies["showRankUp"] = former;  // rankAnew() may have set it, but a rank that the player gets back isn't news
  call.reply["trophyData"] = trophies;
}

// Which rewards of a level are claimed.
static json& masteryMarks(json& player, const std::string& hero, int64_t level, const json& node) {
  json& claimed = player["masteryPathData"]["data"][hero]["cl"];
  while (claimed.size() < size_t(level - 1)) claimed.push_back(json::array());
  json& marks = claimed[size_t(level - 2)];
  while (marks.size() < node.size()) marks.push_back(false);
  return marks;
}

void oweMastery(json& player, int64_t time) {
  const json mastery = player["masteryPathData"]["data"], paths = seasonOf(time)["mastery"]["hp"];
  for (const auto& [hero, state] : mastery.items())
    for (int64_t level = 2; level <= numberAt(state, "level"); level++) {
      const json nodes = paths.value(hero, json::object()).value("nodes", json::array());
      if (size_t(level - 2) >= nodes.size()) break;  // the content has changed since
      const json& node = nodes[size_t(level - 2)];
      json& marks = masteryMarks(player, hero, level, node);
      for (size_t i = 0; i < node.size(); i++)
        if (std::exchange(marks[i], true) != true) owe(player, node[i]["r"]);
    }
}

static void claimMastery(Call& call) {
  requireHero(call);
  const std::string& hero = call.form("heroId");
  int64_t level = call.number("level");
  size_t index = size_t(call.number("nodeIndex"));
  if (level < 2 || level > masteryState(call.player, hero)["level"])
    throw Refusal{TOO_LATE, "this level isn't reached"};
  const json node = seasonOf(call.now)["mastery"]["hp"].at(hero)["nodes"].at(size_t(level - 2));
  json& marks = masteryMarks(call.player, hero, level, node);
  if (marks.at(index) == true) throw Refusal{NOT_VALID, "this reward was claimed before"};
  marks[index] = true;
  grantUnlessOwned(call, node[index]["r"]);
  call.reply["addedRewards"] = call.reply["rewards"];
  call.reply["progress"] = call.player["masteryPathData"];
}

// Claims the rewards of the event's slots, and empties them. For some hours after that, battles don't fill them.
static void claimEventMode(Call& call) {
  json& event = call.player["modeSlots"]["es"];
  const json rewards = eventModeRewards(call.player, call.now);
  if (rewards.empty()) throw Refusal{NOT_VALID, "some slots of the event's mode are still empty"};
  grantAll(call, rewards);
  event = eventModeFor(event["id"]);
  event["ct"] = call.now + EVENT_MODE_RESTS;
  call.reply["modeSlot"] = event;
}

static const Answers PROGRESS_ANSWERS{
    {"doLevelUp", levelUp},
    {"claimTrophyRoad", claimTrophyRoad},
    {"openTrophyCrate", openTrophyCrate},
    {"restoreTrophy", restoreTrophies},
    {"claimMasteryPath", claimMastery},
    {"masteryLevelSeen",
     [](Call& call) {
       requireHero(call);
       masteryState(call.player, call.form("heroId"));
       json& mastery = call.player["masteryPathData"]["data"][call.form("heroId")];
       mastery["lvlShown"] = mastery["level"];
     }},
    {"claimeventmoderewards", claimEventMode},
};
