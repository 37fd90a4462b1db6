/*
 * Holds one TABLE entry for each table struct of the clan header.
 */
#include "framework/content/tables/ClanTables.h"

TABLE(ClanConstants)
TABLE(ClanLevels)
TABLE(ClanWarSettings)
TABLE(EmblemBG)
TABLE(EmblemIco)
TABLE(ClanShop)
