#pragma once
// Events that last some days: tug of war, hero of the week, scavenger hunt.

#include "servers/gameserver/Requests.h"

bool hasEvents(const json& player);                             // he has come so far that events are open to him
void countBattleForEvents(Call& call);                          // call it when the battle's rewards are in the reply
void oweTiers(json& player, const char* event, int64_t start);  // owes him unclaimed rewards of an event's tiers
