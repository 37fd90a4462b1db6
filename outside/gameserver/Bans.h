#pragma once
// Whoever misbehaves is shut out until somebody lets him in again. A server that runs needn't be told.

#include "outside/gameserver/Requests.h"

enum class Ban { None, Chat, Game };  // Chat: of all players, not of his clan

// Answers his name; empty: there is no such player.
std::string ban(Database& database, const std::string& playerId, Ban from);
json banOf(Database& database, const std::string& playerId);  // what he reads, whatever he asks; null: he may play
