#pragma once
// Requests that concern one player alone.

#include "servers/gameserver/Requests.h"

int64_t flagIn(const Call& call, const char* field);      // number of a flag picture; refuses unknown ones
json heroPath(const std::string& hero);                   // the levels of the hero's path, with what each node costs
void unlockWholePath(json& hero, const std::string& id);  // all nodes that the hero's level allows
