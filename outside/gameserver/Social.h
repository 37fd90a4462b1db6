#pragma once
// What the handlers of requests about friends, parties, clans and letters share. Where a player must hear at once what
// another one did, a push tells him.

#include "outside/gameserver/Granting.h"

enum PushCode { MESSAGES = 1, FRIENDS = 2, CLAN_REQUESTS = 3 };
enum Rank { MEMBER, OFFICER, DEPUTY, LEADER };

void sendMessage(Call& call, const std::string& to, int type, const std::string& data);
const std::string& otherPlayer(Call& call, const char* field);  // refuses unknown players, and the caller himself
int64_t flagIn(const Call& call, const char* field);            // number of a flag picture; refuses unknown ones
json profileOf(Call& call, const std::string& id);
json newClan(const std::string& id);
json clanRecord(Call& call, const std::string& id);  // as it is now; null: there is none
void tellWhoAsks(Call& call, const char* key);  // adds requests to join to the reply, if the caller may answer them
void tellLevel(Call& call, const json& clan);   // tells the members in their chat that the clan's level has risen
void tellDivision(Call& call, const json& clan, int64_t former);
bool warRests();                         // while true, battles don't count for wars, and no clan changes its division
void renewWar(json& clan, int64_t now);  // enters the clan into the present war, unless it is in it already
void endWars(Call& call);                // ends wars whose day is over: clans change divisions, members are rewarded
int64_t warCounted(int64_t now);         // when the present war is over, and its points are counted
int64_t nextWarCheck(const Call& call);  // when his client asks how his clan's war ended; 0: he is in no clan
int64_t warPointsOf(const json& player, int64_t now);
std::vector<int64_t> rivalsOf(const json& player);  // his rivals' strength in each mode; survival is left out
void noteInterrupted(Call& call);                   // call it when he begins something else while his battle runs
void getFriends(Call& call);                        // replies with what the client asks for: friends, friend requests
void allFriends(Call& call);
void tellAsked(Call& call);  // whom the player has asked to be his friend
