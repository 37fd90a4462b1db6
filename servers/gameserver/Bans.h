#pragma once
// A player who misbehaves is banned until somebody lets him in again. A ban works at once, also while the server runs.

#include "servers/gameserver/Requests.h"

enum class Ban { None, Chat, Game };  // Chat: banned from the global channel, but not from his clan's

// Returns the player's name; empty: there is no such player.
std::string ban(Database& database, const std::string& playerId, Ban from);
json banOf(Database& database, const std::string& playerId);  // reply to a banned player's requests; null: he may play
