#pragma once
// Assignments: what a player may do for a reward, within a day, a week or a month.

#include "servers/gameserver/Requests.h"

bool hasHeroFor(const json& player, const json& assignment);  // he has activated a hero of the class that it asks for
// Replaces `one` of the group by another of the list that isn't open and for which he has a hero.
void replaceAssignment(json& one, json& group, const json& all, const json& player);
void oweAssignments(json& player, json& group);  // owes him the rewards of assignments that are done, but not claimed
void claimAssignmentsOfPass(json& player);       // claims the pass's assignments that are done, if he has the pass
json& assignmentGroup(Call& call);               // the group that the form names
// Counts a deed for the assignments that ask for it; `what` is the hero or the rarity that some of them name.
void countDeed(Call& call, const std::string& kind, int64_t count = 1, const std::string& what = "");
void countBattleForAssignments(Call& call);
