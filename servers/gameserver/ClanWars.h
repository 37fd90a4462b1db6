#pragma once
// Clans compete for points, in divisions. A war lasts a day, from midnight to midnight in UTC. Its number is that
// day's, counted from 1970.

#include "servers/gameserver/Requests.h"

bool warRests();                         // while true, battles don't count for wars, and no clan changes its division
void renewWar(json& clan, int64_t now);  // enters the clan into the present war, unless it is in it already
void endWars(Call& call);                // ends wars whose day is over: clans change divisions, members are rewarded
int64_t warCounted(int64_t now);         // when the present war is over, and its points are counted
int64_t nextWarCheck(const Call& call);  // when his client asks how his clan's war ended; 0: he is in no clan
int64_t warPointsOf(const json& player, int64_t now);
