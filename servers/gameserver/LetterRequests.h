#pragma once
// Letters: what the server, the studio and other players have to tell.

#include "servers/gameserver/Requests.h"

void sendMessage(Call& call, const std::string& to, const json& content);
void sendMessage(Call& call, const std::string& to, int type, const std::string& data);
void owe(json& player, const json& reward);  // keeps what he had reached, but not claimed, when its time was over
void sendOwed(Call& call);                   // sends all that is owed in one letter, with the next reply
void tellFromOthers(Call& call);             // adds his messages, friends and clan to the reply
