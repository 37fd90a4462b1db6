#pragma once
// What the requests by which players deal with each other share: friends, parties, clans and letters. Where a player
// must hear at once what another one did, a push tells him.

#include "outside/gameserver/Granting.h"

enum PushCode { MESSAGES = 1, FRIENDS = 2, CLAN_REQUESTS = 3 };
enum Rank { MEMBER, OFFICER, DEPUTY, LEADER };

void sendMessage(Call& call, const std::string& to, int type, const std::string& data);
const std::string& otherPlayer(Call& call, const char* field);  // refuses unknown players, and the caller himself
int64_t flagIn(const Call& call, const char* field);            // refuses a flag that doesn't exist
json profileOf(Call& call, const std::string& id);
json newClan(const std::string& id);
json clanRecord(Call& call, const std::string& id);  // as it is now; null: there is none
void tellWhoAsks(Call& call, const char* key);       // tells who asks to join the player's clan, if he may answer
void tellLevel(Call& call, const json& clan);        // tells the members in their chat that the clan's level has risen
void tellDivision(Call& call, const json& clan, int64_t former);
bool warRests();                         // while true, battles don't count for wars, and no clan changes its division
void renewWar(json& clan, int64_t now);  // enters the clan into the present war, unless it is in it already
void endWars(Call& call);                // ends wars whose day is over: clans change divisions, members are rewarded
int64_t warCounted(int64_t now);         // when the present war is over, and its points are counted
int64_t nextWarCheck(const Call& call);  // when his client asks how his clan's war ended; 0: he is in no clan
int64_t warPointsOf(const json& player, int64_t now);
std::vector<int64_t> rivalsOf(const json& player);  // how strong his rivals are in each mode; survival has none
void noteInterrupted(Call& call);                   // call it when he begins something else while his battle runs
void getFriends(Call& call);                        // as far as the form asks for them
void allFriends(Call& call);
void tellAsked(Call& call);  // whom the player has asked to be his friend
