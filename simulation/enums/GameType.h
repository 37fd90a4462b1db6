/*
 * Numbers the game modes; Tutorial and Tutorial2 are separate modes.
 */
#pragma once
#include "tools/names/Enum.h"

ENUM(GameType, int32_t, Deathmatch, TeamDeathmatch, Tutorial, HeadHunter, Teambattle, TeamDominance, Tournament,
     Plunder, Tutorial2, Payload, Survival)
