#pragma once
// What the requests between players share. Who hears at once of what another one did is told by a push.

#include "outside/gameserver/Granting.h"

enum PushCode { MESSAGES = 1, FRIENDS = 2, CLAN_REQUESTS = 3 };
enum Rank { MEMBER, OFFICER, DEPUTY, LEADER };

void sendMessage(Call& call, const std::string& to, int type, const std::string& data);
const std::string& otherPlayer(Call& call, const char* field);  // refuses whom nobody knows, and the player himself
json profileOf(Call& call, const std::string& id);
void getFriends(Call& call);  // as far as the form asks for them
void allFriends(Call& call);
void tellAsked(Call& call);  // whom the player has asked
