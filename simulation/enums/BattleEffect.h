#pragma once
#include "tools/names/Enum.h"

// What changes a whole match. It has room for two; any number outside this list is none.
ENUM(BattleEffect, uint8_t, None, BigHealing, FreeKevlar, PlayersSpeedUp, ZombiesSpeedUp, CheapCrafting, DashAllDay,
     ArmoredZombies, HungryZombies, SuperDangerZone, DoubleDash, Sickness, NoAirdrop, AirdropOfften, ZombiesSlowDown,
     PlayerSlowDown, MoreZombies, RichZombies, CoinGift, CoinSpider, ReturningNPCs, CoinsSurge, CoinsInGrid,
     ReturningZombies, ReanimatedNPCs, Mortars, Car, ZombieBoss, ToxicZombies, FieryZombies, HeroBosses)
