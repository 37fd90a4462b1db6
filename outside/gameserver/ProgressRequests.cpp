// Levels, trophies, passes, events and assignments: what has been reached is claimed once.
#include "framework/content/tables/ProgressTables.h"
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

static void claim(json& claimed, int64_t what) {
  if (has(claimed, what)) throw Refusal{NOT_VALID, "this reward was claimed before"};
  claimed.push_back(what);
}

// ---- Levels and trophies

static void levelUp(Call& call) {
  json& player = call.player["player"];
  const auto& rows = designTables().Need<PlayerLevels>().rows;
  int64_t level = numberAt(player, "level");
  if (call.number("level") != level || level < 1 || size_t(level) > rows.size())
    throw Refusal{NOT_VALID, "the player's level is " + std::to_string(level)};
  if (numberAt(player, "levelXp") < rows[size_t(level - 1)].Xp) throw Refusal{NOT_VALID, "not enough experience"};
  player["level"] = level + 1;
  grantUnlessOwned(call, json::parse(rows[size_t(level - 1)].Reward.text));
}

static int64_t trophiesOf(const json& player) {
  int64_t sum = 0;
  for (const json& hero : player.at("trophies").at("trophies")) sum += numberAt(hero, "tr");
  return sum;
}

static void claimTrophyRoad(Call& call) {
  int64_t level = call.number("level");
  const auto& rows = designTables().Need<TrophyRoad>().rows;
  if (level < 0 || size_t(level) >= rows.size() || trophiesOf(call.player) < rows[size_t(level)].Trophies)
    throw Refusal{NOT_VALID, "not enough trophies"};
  claim(call.player["trophyRoad"]["cl"], level);
  grantUnlessOwned(call, json::parse(rows[size_t(level)].Reward.text));
  call.reply["trophyRoad"] = call.player["trophyRoad"];
}

static void claimRank(Call& call) {
  json& rewards = call.player["trophies"]["rankReward"];
  if (rewards.empty()) throw Refusal{NOT_VALID, "no reward of the last season is left"};
  grantAll(call, std::exchange(rewards, json::array()));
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
  add(trophies["trophies"][textAt(lost, "/hero")]["tr"], numberAt(lost, "trophies"));
  call.reply["trophyData"] = trophies;
}

// ---- Passes

static void claimMastery(Call& call) {
  requireHero(call);
  const std::string& hero = call.form("heroId");
  int64_t level = call.number("level");
  size_t index = size_t(call.number("nodeIndex"));
  if (level < 2 || level > masteryState(call.player, hero)["level"])
    throw Refusal{NOT_VALID, "this level isn't reached"};
  const json node = seasonOf(call.now)["mastery"]["hp"].at(hero)["nodes"].at(size_t(level - 2));
  json& claimed = call.player["masteryPathData"]["data"][hero]["cl"];
  while (claimed.size() < size_t(level - 1)) claimed.push_back(json::array());
  json& marks = claimed[size_t(level - 2)];
  while (marks.size() < node.size()) marks.push_back(false);
  if (marks.at(index) == true) throw Refusal{NOT_VALID, "this reward was claimed before"};
  marks[index] = true;
  grantUnlessOwned(call, node[index]["r"]);
  call.reply["addedRewards"] = call.reply["rewards"];
  call.reply["progress"] = call.player["masteryPathData"];
}

// The last tier is reached again and again.
static void claimSeasonPass(Call& call) {
  static const struct { const char *claimed, *reward; } TRACKS[] = {{"cr", "r"}, {"cl", "l"}, {"cp", "p"}};
  json& pass = call.player["seasonPass"];
  int64_t tier = call.number("tier"), track = call.number("legendary");
  const json& tiers = liveContent("Season")["pass"];
  if (track < 0 || track > 2 || track > numberAt(pass, "lp"))
    throw Refusal{NOT_VALID, "the player doesn't have this pass"};
  if (tier < 1 || tier > numberAt(pass, "tier")) throw Refusal{NOT_VALID, "this tier isn't reached"};
  const json& node = tiers[std::min(size_t(tier), tiers.size()) - 1];
  if (!node.contains(TRACKS[track].reward)) throw Refusal{NOT_VALID, "this tier has no such reward"};
  claim(pass[TRACKS[track].claimed], tier);
  grantUnlessOwned(call, node[TRACKS[track].reward]);
}

static void buyTier(Call& call) {
  json& pass = call.player["seasonPass"];
  if (call.number("gold") != generalNumber("SeasonPassUnlockGold") ||
      size_t(numberAt(pass, "tier")) + 1 >= liveContent("Season")["pass"].size())
    throw Refusal{NOT_VALID, "this tier isn't for sale"};
  pay(call, "Gold", call.number("gold"));
  add(pass["tier"], 1);
  pass["xp"] = 0;
}

static void purchasePass(Call& call) {
  json& pass = call.player["seasonPass"];
  const json& products = liveContent("Season")["passIaps"];
  bool hadPass = numberAt(pass, "lp") > 0, withBundle = call.form("bundle") == "True";
  if (numberAt(pass, "lp") == 2 || (hadPass && !withBundle)) throw Refusal{NOT_VALID, "the player has this pass"};
  payPrice(call, {{"c", 126},
                  {"a", 0},
                  {"d", products[hadPass      ? "onlyBundleIapId"
                                 : withBundle ? "fullIapId"
                                              : "baseIapId"]}});
  pass["lp"] = withBundle ? 2 : 1;
  call.reply["rewards"] = json::array();
  int64_t tier = numberAt(pass, "tier"), end = tier + products["bundledTiers"].get<int64_t>(), xp = 0;
  while (tier < end) xp += passCost(tier++);
  if (withBundle) grant(call, reward(RewardType::SeasonPassExperience, xp));
}

// ---- Events

struct Event {
  const char *name, *state, *points, *claimed;
};
static const Event TUG_OF_WAR{"TugOfWar", "tow", "p", "cl"}, HERO_OF_THE_WEEK{"HeroOfTheWeek", "hotw", "pt", "ncl"},
    SCAVENGER_HUNT{"ScavengerHunt", "sch", "", ""};

// A tier is reached with its own points and those of all before it.
static Handler claimTier(const Event& event) {
  return [event](Call& call) {
    json& state = call.player["eventsData"][event.state];
    const json& tiers = liveContent("Events")[event.name]["t"];
    int64_t level = call.number("level"), needed = 0;
    bool ofPass = call.has("pass");
    for (int64_t i = 0; i <= level; i++) needed += numberAt(tiers.at(size_t(i)), "p");
    if (level < 0 || numberAt(state, event.points) < needed) throw Refusal{NOT_VALID, "this tier isn't reached"};
    if (ofPass && state["pass"] != true) throw Refusal{NOT_VALID, "the player doesn't have the pass"};
    claim(state[ofPass ? "pcl" : event.claimed], level);
    grantUnlessOwned(call, tiers[size_t(level)].at(ofPass ? "l" : "r"));
  };
}

static Handler purchaseEventPass(const Event& event) {
  return [event](Call& call) {
    json& isBought = call.player["eventsData"][event.state]["pass"];
    if (isBought == true) throw Refusal{NOT_VALID, "the player has this pass"};
    payPrice(call, {{"c", 126}, {"a", 0}, {"d", liveContent("Events")[event.name]["iap"]}});
    isBought = true;
    call.reply["rewards"] = json::array();
  };
}

static Handler purchaseFromEvent(const Event& event) {
  return [event](Call& call) {
    size_t group = size_t(call.number("group")), slot = size_t(call.number("slot"));
    const json item = eventRules(event.name, call.now)["shop"].at(group)["items"].at(slot);
    json& bought = call.player["eventsData"][event.state]["p"].at(group).at(slot);
    if (item.contains("lock") && hasHero(call.player, textAt(item, "/lock/data")) != item["lock"]["neg"])
      throw Refusal{NOT_VALID, "this is for others"};
    if (bought >= item["num"]) throw Refusal{NOT_VALID, "sold out"};
    payPrice(call, item["cost"]);
    add(bought, 1);
    grant(call, item["r"]);
  };
}

// The slots are empty again, and wait some hours.
static void claimEventMode(Call& call) {
  json& event = call.player["modeSlots"]["es"];
  call.reply["rewards"] = json::array();
  for (const json& slot : event["s"])
    if (slot["fs"] == SLOT_NOT_FILLED) throw Refusal{NOT_VALID, "some slots of the event's mode are still empty"};
  for (const json& slot : event["s"])
    if (slot["vip"] != true || hasVip(call)) grant(call, slot["r"]);
  event = eventModeFor(event["id"]);
  event["ct"] = call.now + 8 * 3600;
  call.reply["modeSlot"] = event;
}

static Handler seen(const char* state, const char* what) {
  return [=](Call& call) { call.player["eventsData"][state][what] = true; };
}

static void refreshHeroOfTheWeek(Call& call) {
  renew(call.player, call.now);
  call.reply.update({{"definition", eventOf("HeroOfTheWeek", call.now)},
                     {"playerData", call.player["eventsData"]["hotw"]},
                     {"localizations", json::object()}});
}

// ---- Assignments

static const char* groupName(const std::string& code) {
  if (code == "D") return "daily";
  if (code == "W") return "weekly";
  if (code == "M") return "monthly";
  throw Refusal{NOT_VALID, "no group of assignments is called " + code};
}
json& assignmentGroup(Call& call) { return call.player["assignments"][groupName(call.form("group"))]; }

// What happens in menus is counted here; battles tell what happened in them.
void countDeed(Call& call, const char* kind, int64_t count) {
  for (const char* group : {"daily", "weekly", "monthly"})
    for (json& one : call.player["assignments"][group]["a"])
      if (one.is_object() && one["id"] == kind) one["p"] = std::min(numberAt(one, "p") + count, numberAt(one, "t"));
}

static json& openAssignment(json& group, int64_t index) {
  json& one = group["a"].at(size_t(index));
  if (one.is_null()) throw Refusal{NOT_VALID, "this assignment was claimed before"};
  return one;
}

static void claimAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("aIndex"));
  bool needsPass = call.number("aIndex") >= numberAt(group, "lIndex");
  if (needsPass && numberAt(call.player["seasonPass"], "lp") == 0)
    throw Refusal{NOT_VALID, "this assignment needs the pass"};
  if (numberAt(one, "p") < numberAt(one, "t")) throw Refusal{NOT_VALID, "this assignment isn't done"};
  grantAll(call, std::exchange(one, nullptr)["r"]);
  add(group["goal"]["p"], 1);
}

static void claimMilestone(Call& call) {
  json& goal = assignmentGroup(call)["goal"];
  json& milestone = goal["m"].at(size_t(call.number("index")));
  if (numberAt(goal, "p") < numberAt(milestone, "t") || milestone["c"] == true)
    throw Refusal{NOT_VALID, "no reward of this milestone is due"};
  milestone["c"] = true;
  grantAll(call, milestone["r"]);
  call.reply["assignmentsMilestones"] = goal;
}

// Another one comes in its place. The first of each period is free.
static void skipAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("index"));
  int64_t price = group["skipCnt"] == 0 ? 0 : generalNumber("SkipAssignmentCost");
  if (call.has("adSkip")) {
    if (group["skipAd"] >= generalNumber("SkipAssignmentByAdDay"))
      throw Refusal{NOT_VALID, "no more ads for this today"};
    add(group["skipAd"], 1);
    countAd(call);
  } else {
    if ((call.has("gold") ? call.number("gold") : 0) != price)
      throw Refusal{NOT_VALID, "to skip an assignment costs " + std::to_string(price)};
    pay(call, "Gold", price);
    add(group["skipCnt"], 1);
  }
  for (const json& other : liveContent("Assignments")[groupName(call.form("group"))]["all"]) {
    auto isOpen = [&](const json& open) { return open.is_object() && open["id"] == other["id"]; };
    if (std::any_of(group["a"].begin(), group["a"].end(), isOpen)) continue;
    one = other;
    one["p"] = one["b"] = 0;
    break;
  }
  call.reply["assignmentsData"] = call.player["assignments"];
}

static void refreshAssignments(Call& call) {
  for (const char* group : {"daily", "weekly", "monthly"})
    if (numberAt(call.player["assignments"][group], "refresh") <= call.now)
      renewAssignments(call.player, group, call.now);
  call.reply["assignmentsData"] = call.player["assignments"];
}

static const Answers ANSWERS{
    {"doLevelUp", levelUp},
    {"claimTrophyRoad", claimTrophyRoad},
    {"claimRank", claimRank},
    {"openTrophyCrate", openTrophyCrate},
    {"restoreTrophy", restoreTrophies},
    {"trophyLeaderboard", [](Call& call) { call.reply["leaderboard"] = json::object(); }},
    {"rankUpShown", [](Call& call) { call.player["trophies"]["showRankUp"] = false; }},

    {"claimMasteryPath", claimMastery},
    {"masteryLevelSeen",
     [](Call& call) {
       requireHero(call);
       masteryState(call.player, call.form("heroId"));
       json& mastery = call.player["masteryPathData"]["data"][call.form("heroId")];
       mastery["lvlShown"] = mastery["level"];
     }},
    {"claimSeasonPass", claimSeasonPass},
    {"buyseasonpass", buyTier},
    {"purchasePass", purchasePass},
    {"legendaryPassShown", [](Call& call) { call.player["seasonPass"]["lps"] = true; }},

    {"claimTow", claimTier(TUG_OF_WAR)},
    {"claimHotw", claimTier(HERO_OF_THE_WEEK)},
    {"purchaseTowPass", purchaseEventPass(TUG_OF_WAR)},
    {"purchaseHotwPass", purchaseEventPass(HERO_OF_THE_WEEK)},
    {"purchaseHotwShop", purchaseFromEvent(HERO_OF_THE_WEEK)},
    {"purchaseScavenge", purchaseFromEvent(SCAVENGER_HUNT)},
    {"refreshHotw", refreshHeroOfTheWeek},
    {"claimeventmoderewards", claimEventMode},
    {"setowseen", seen("tow", "s")},
    {"sethotwseen", seen("hotw", "s")},
    {"sethotwshopseen", seen("hotw", "shops")},
    {"scavengeseen", seen("sch", "s")},
    {"calendarseen",
     [](Call& call) { call.player["calendars"]["data"].at(call.form("id"))["c"]["st"] = call.number("time"); }},
    {"eventinfoshown", [](Call& call) { call.player["eventsData"]["st"][call.form("eid")] = call.number("expire"); }},

    {"claimassignments", claimAssignment},
    {"claimassignmentmilestone", claimMilestone},
    {"skipassignment", skipAssignment},
    {"refreshAssignments", refreshAssignments},
    {"assignmentsshown", [](Call& call) { assignmentGroup(call)["shown"] = true; }},
};
