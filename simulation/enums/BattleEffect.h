#pragma once
#include "tools/names/Enum.h"

// An effect that changes a whole match. A match has at most two; any number outside this list means none.
ENUM(BattleEffect, uint8_t, None, BigHealing, FreeKevlar, PlayersSpeedUp, ZombiesSpeedUp, CheapCrafting, DashAllDay,
     ArmoredZombies, HungryZombies, SuperDangerZone, DoubleDash, Sickness, NoAirdrop, AirdropOfften, ZombiesSlowDown,
     PlayerSlowDown, MoreZombies, RichZombies, CoinGift, CoinSpider, ReturningNPCs, CoinsSurge, CoinsInGrid,
     ReturningZombies, ReanimatedNPCs, Mortars, Car, ZombieBoss, ToxicZombies, FieryZombies, HeroBosses)
