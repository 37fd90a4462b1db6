#pragma once
// Friends, and the parties to which they invite each other.

#include "servers/gameserver/Requests.h"

const std::string& otherPlayer(Call& call, const char* field);  // refuses unknown players, and the caller himself
void getFriends(Call& call);  // replies with what the client asks for: friends, friend requests
void allFriends(Call& call);
void tellAsked(Call& call);  // whom the player has asked to be his friend
