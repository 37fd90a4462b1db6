#pragma once
// Clans. A player's own record says in which clan he is; the clan's record has no list of members.

#include "servers/gameserver/Requests.h"

enum Rank { MEMBER, OFFICER, DEPUTY, LEADER };

json newClan(const std::string& id);
json clanRecord(Call& call, const std::string& id);  // as it is now; null: there is none
void tellWhoAsks(Call& call, const char* key);  // adds requests to join to the reply, if the caller may answer them
void tellLevel(Call& call, const json& clan);   // tells the members in their chat that the clan's level has risen
void tellDivision(Call& call, const json& clan, int64_t former);
