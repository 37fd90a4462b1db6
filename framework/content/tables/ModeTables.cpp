/*
 * Holds one TABLE entry for each table struct of the header.
 */
#include "framework/content/tables/ModeTables.h"

TABLE(GameModes)
TABLE(BattleModifiers)
TABLE(Boosters)
TABLE(BoosterRarityConstants)
