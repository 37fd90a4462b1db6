// Clans compete for points, in divisions.
#include "outside/gameserver/Social.h"

static const Answers ANSWERS{
    {"clanwarldb",
     [](Call& call) {
       call.reply.update(
           {{"clans", json::array()}, {"endTime", 0}, {"isMaintenance", false}, {"definition", json::object()}});
     }},
};
