#include "servers/gameserver/Assignments.h"

#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/LetterRequests.h"

static constexpr std::pair<const char*, const char*> GROUPS[] = {{"D", "daily"}, {"W", "weekly"}, {"M", "monthly"}};

static const char* groupName(const std::string& code) {
  for (const auto& [known, group] : GROUPS)
    if (code == known) return group;
  throw Refusal{NOT_VALID, "no group of assignments is called " + code};
}
json& assignmentGroup(Call& call) { return call.player["assignments"][groupName(call.form("group"))]; }

// ---- What counts

template <class Each> static void eachOpen(json& player, Each each) {
  for (const auto& [code, group] : GROUPS) {
    json& all = player["assignments"][group]["a"];
    for (size_t i = 0; i < all.size(); i++)
      if (all[i].is_object()) each(all[i], code + ("assignment" + std::to_string(i)) + "gain");
  }
}
static void raise(json& one, int64_t count) {
  one["p"] = std::min(numberAt(one, "p") + std::max<int64_t>(count, 0), numberAt(one, "t"));
}

// Counts a deed that the reports of battles don't contain. Some assignments ask for a certain hero or rarity: `what`
// names it.
void countDeed(Call& call, const std::string& kind, int64_t count, const std::string& what) {
  if (playedBattles(call.player) < generalNumber("UnlockAssignmentsBattles")) return;
  eachOpen(call.player, [&](json& one, const std::string&) {
    if (one["id"] == kind && (what.empty() || one["option"] == what)) raise(one, count);
  });
}

// The client reports what a battle added to each assignment. An assignment that must be done within one battle starts
// from 0 in the next.
void countBattleForAssignments(Call& call) {
  eachOpen(call.player, [&](json& one, const std::string& gain) {
    if (numberAt(one, "p") >= numberAt(one, "t")) return;
    if (call.has(gain)) raise(one, call.number(gain));
    add(one["b"], 1);
    const bool isOneBattle = one["one"] == true || textAt(one, "/id").ends_with("_One");
    if (isOneBattle && numberAt(one, "p") < numberAt(one, "t")) one["p"] = 0;
  });
}

// ---- Claims

static bool needsPass(const json& player, const json& group, int64_t index) {
  return index >= numberAt(group, "lIndex") && numberAt(player.at("seasonPass"), "lp") == 0;
}

// Experience for the season pass counts at once; all other rewards come in a letter.
static void give(json& player, const json& rewards) {
  for (const json& reward : rewards)
    if (reward["type"] == RewardType::SeasonPassExperience) raisePass(player, reward["amount"]);
    else owe(player, reward);
}
static void claimDone(json& player, json& group, int64_t first) {
  for (int64_t i = first; i < int64_t(group["a"].size()); i++) {
    json& one = group["a"][size_t(i)];
    if (!one.is_object() || numberAt(one, "p") < numberAt(one, "t") || needsPass(player, group, i)) continue;
    give(player, std::exchange(one, nullptr)["r"]);
    add(group["goal"]["p"], 1);
  }
}
void oweAssignments(json& player, json& group) {
  claimDone(player, group, 0);
  json& goal = group["goal"];
  for (const json& milestone : goal["m"])
    if (numberAt(goal, "p") >= numberAt(milestone, "t") && milestone["c"] != true) give(player, milestone["r"]);
}
void claimAssignmentsOfPass(json& player) {
  for (const auto& [code, name] : GROUPS)
    if (json& group = player["assignments"][name]; group.is_object())
      claimDone(player, group, numberAt(group, "lIndex"));
}

static json& openAssignment(json& group, int64_t index) {
  json& one = group["a"].at(size_t(index));
  if (one.is_null()) throw Refusal{NOT_VALID, "this assignment was claimed before"};
  return one;
}

static void claimAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("aIndex"));
  if (needsPass(call.player, group, call.number("aIndex"))) throw Refusal{NOT_VALID, "this assignment needs the pass"};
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

// Whether the player has a hero of the class that the assignment asks for, if it asks for any.
bool hasHeroFor(const json& player, const json& assignment) {
  const json& heroes = player.at("heroes").at("heroes");
  bool isForClass = false;
  for (const HeroesRow& row : heroTable().rows) {
    if (row.Class != textAt(assignment, "/option")) continue;
    if (heroes.contains(row.Id) && numberAt(heroes[row.Id], "l") > 0) return true;
    isForClass = true;
  }
  return !isForClass;
}

// The next one is what the group has never had, in the list's order, or else what it has had longest ago. Groups that a
// former version of this server made don't note what they had.
void replaceAssignment(json& one, json& group, const json& all, const json& player) {
  // The place after the last one in the list that is the same, or 0.
  const auto placeIn = [](const json& list, const json& task) {
    for (size_t i = list.size(); i > 0; i--)
      if (const json& other = list[i - 1];
          other.is_object() && other["id"] == task["id"] && other["option"] == task["option"])
        return i;
    return size_t(0);
  };
  const json open = group["a"];
  json& had = group["had"];
  had.push_back(one);
  size_t furthest = 0;
  for (size_t i = 0; i < all.size(); i++)
    if (placeIn(open, all[i])) furthest = i;
  const json* best = nullptr;
  for (size_t i = 1; i < all.size(); i++) {
    const json& next = all[(furthest + i) % all.size()];
    if (placeIn(open, next) || !hasHeroFor(player, next)) continue;
    if (!best || placeIn(had, next) < placeIn(had, *best)) best = &next;
  }
  if (!best) return;
  one = *best;
  one["p"] = one["b"] = 0;
  had.push_back(one);
}

// The first skip of each period is free.
static void skipAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("index"));
  int64_t price = group["skipCnt"] == 0 ? 0 : generalNumber("SkipAssignmentCost");
  if (call.has("adSkip")) {
    if (group["skipAd"] >= generalNumber("SkipAssignmentByAdDay"))
      throw Refusal{NOT_VALID, "no more ads for this today"};
    add(group["skipAd"], 1);
    countAd(call);
  } else {
    if (call.numberOr0("gold") != price)
      throw Refusal{NOT_VALID, "to skip an assignment costs " + std::to_string(price)};
    pay(call, "Gold", price);
    add(group["skipCnt"], 1);
  }
  const json& all = liveContent("Assignments")[groupName(call.form("group"))]["all"];
  replaceAssignment(one, group, all, call.player);
  call.reply["assignmentsData"] = call.player["assignments"];
}

static void refreshAssignments(Call& call) {
  renewAssignments(call.player, call.now);
  call.reply["assignmentsData"] = call.player["assignments"];
}

static const Answers ASSIGNMENT_ANSWERS{
    {"claimassignments", claimAssignment},
    {"claimassignmentmilestone", claimMilestone},
    {"skipassignment", skipAssignment},
    {"refreshAssignments", refreshAssignments},
    {"assignmentsshown", [](Call& call) { assignmentGroup(call)["shown"] = true; }},
};
