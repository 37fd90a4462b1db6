// Tasks of the day, the week and the month, and their milestones.
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

// The name serves as a key both in the player's record and in the live content. Refusing other
// codes here keeps operator[] from adding a new group to the record.
static const char* groupName(const std::string& code) {
  if (code == "D") return "daily";
  if (code == "W") return "weekly";
  if (code == "M") return "monthly";
  throw Refusal{NOT_VALID, "no group of assignments is called " + code};
}
// Answers a reference into the player's record, so what callers change in it is changed there.
json& assignmentGroup(Call& call) { return call.player["assignments"][groupName(call.form("group"))]; }

// What happens in menus is counted here; battles tell what happened in them.
void countDeed(Call& call, const char* kind, int64_t count) {
  // A deed counts in all three groups at once. Claimed assignments are null and are passed over.
  // Progress stops at the target: 4 of 5 and a count of 3 give 5.
  for (const char* group : {"daily", "weekly", "monthly"})
    for (json& one : call.player["assignments"][group]["a"])
      if (one.is_object() && one["id"] == kind) one["p"] = std::min(numberAt(one, "p") + count, numberAt(one, "t"));
}

static json& openAssignment(json& group, int64_t index) {
  // at() throws for an index outside the list, also for a negative one, which becomes huge as a
  // size_t.
  json& one = group["a"].at(size_t(index));
  if (one.is_null()) throw Refusal{NOT_VALID, "this assignment was claimed before"};
  return one;
}

static void claimAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("aIndex"));
  // Assignments from lIndex on belong to the pass: with lIndex 3, the indexes 0 to 2 are open to
  // everybody.
  bool needsPass = call.number("aIndex") >= numberAt(group, "lIndex");
  if (needsPass && numberAt(call.player["seasonPass"], "lp") == 0)
    throw Refusal{NOT_VALID, "this assignment needs the pass"};
  if (numberAt(one, "p") < numberAt(one, "t")) throw Refusal{NOT_VALID, "this assignment isn't done"};
  // The slot becomes null and isn't erased, so the others keep their indexes and a second claim is
  // refused. The object taken out lives until the end of this statement, long enough to grant its
  // reward.
  grantAll(call, std::exchange(one, nullptr)["r"]);
  add(group["goal"]["p"], 1);
}

static void claimMilestone(Call& call) {
  json& goal = assignmentGroup(call)["goal"];
  json& milestone = goal["m"].at(size_t(call.number("index")));
  // Points aren't spent: reaching a milestone needs p to be at least its t, and c keeps it from
  // being claimed twice.
  if (numberAt(goal, "p") < numberAt(milestone, "t") || milestone["c"] == true)
    throw Refusal{NOT_VALID, "no reward of this milestone is due"};
  milestone["c"] = true;
  grantAll(call, milestone["r"]);
  call.reply["assignmentsMilestones"] = goal;
}

// Another one comes in its place. The first of each period is free.
static void skipAssignment(Call& call) {
  json &group = assignmentGroup(call), &one = openAssignment(group, call.number("index"));
  // The price depends on skipCnt, which skips by ad leave alone, so an ad doesn't use up the free
  // skip.
  int64_t price = group["skipCnt"] == 0 ? 0 : generalNumber("SkipAssignmentCost");
  if (call.has("adSkip")) {
    if (group["skipAd"] >= generalNumber("SkipAssignmentByAdDay"))
      throw Refusal{NOT_VALID, "no more ads for this today"};
    add(group["skipAd"], 1);
    countAd(call);
  } else {
    // The request has to name the price worked out here. A missing field counts as 0, which fits a
    // free skip.
    if ((call.has("gold") ? call.number("gold") : 0) != price)
      throw Refusal{NOT_VALID, "to skip an assignment costs " + std::to_string(price)};
    pay(call, "Gold", price);
    add(group["skipCnt"], 1);
  }
  for (const json& other : liveContent("Assignments")[groupName(call.form("group"))]["all"]) {
    // The skipped assignment is still in its slot during the search, so it can't be chosen to
    // replace itself.
    auto isOpen = [&](const json& open) { return open.is_object() && open["id"] == other["id"]; };
    if (std::any_of(group["a"].begin(), group["a"].end(), isOpen)) continue;
    one = other;
    // The copy from the content starts without progress.
    one["p"] = one["b"] = 0;
    break;
  }
  call.reply["assignmentsData"] = call.player["assignments"];
}

static void refreshAssignments(Call& call) {
  // Only groups whose time has come are renewed, but the answer holds all of them.
  for (const char* group : {"daily", "weekly", "monthly"})
    if (numberAt(call.player["assignments"][group], "refresh") <= call.now)
      renewAssignments(call.player, group, call.now);
  call.reply["assignmentsData"] = call.player["assignments"];
}

static const Answers ANSWERS{
    {"claimassignments", claimAssignment},
    {"claimassignmentmilestone", claimMilestone},
    {"skipassignment", skipAssignment},
    {"refreshAssignments", refreshAssignments},
    {"assignmentsshown", [](Call& call) { assignmentGroup(call)["shown"] = true; }},
};
