#pragma once
#include "tools/names/Enum.h"

ENUM(GameType, int32_t, Deathmatch, TeamDeathmatch, Tutorial, HeadHunter, Teambattle, TeamDominance, Tournament,
     Plunder, Tutorial2, Payload, Survival)

// What changes a whole match. It has room for two; any number outside this list is none.
ENUM(BattleEffect, uint8_t, None, BigHealing, FreeKevlar, PlayersSpeedUp, ZombiesSpeedUp, CheapCrafting, DashAllDay,
     ArmoredZombies, HungryZombies, SuperDangerZone, DoubleDash, Sickness, NoAirdrop, AirdropOfften, ZombiesSlowDown,
     PlayerSlowDown, MoreZombies, RichZombies, CoinGift, CoinSpider, ReturningNPCs, CoinsSurge, CoinsInGrid,
     ReturningZombies, ReanimatedNPCs, Mortars, Car, ZombieBoss, ToxicZombies, FieryZombies, HeroBosses)
