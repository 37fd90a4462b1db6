/*
 * Holds one TABLE entry for each table struct of the header.
 */
#include "framework/content/tables/HeroTables.h"

TABLE(Heroes)
TABLE(HeroLevels)
