#include "outside/gameserver/Requests.h"

static const Handlers HANDLERS{
    {"healthcheck", [](Call&) {}},
    {"processbuffer", [](Call&) {}},
    {"statusrefresh", [](Call&) {}},
    {"changeplayername", [](Call& call) { call.player["player"]["playerName"] = call.form("newName"); }},
    {"getplayerdata", [](Call& call) { call.reply["playerData"] = call.player; }},
};
const Handlers& handlers() { return HANDLERS; }

json newPlayer(const std::string& id, int64_t now) {
  return {{"playerId", id}, {"player", {{"level", 1}, {"playerName", "Player"}}}, {"time", {{"install", now}}}};
}
