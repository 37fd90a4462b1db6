/*
 * Hands each table type for mercenaries, zombies and ambushes to TABLE once.
 */
#include "framework/content/tables/NpcTables.h"

TABLE(GrenadeMercenary)
TABLE(MortarMercenary)
TABLE(ShootingMercenary)
TABLE(Zombies)
TABLE(AmbushZombies)
