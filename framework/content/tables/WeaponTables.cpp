/*
 * Hands the table types for weapons, their levels and their upgrades to TABLE.
 */
#include "framework/content/tables/WeaponTables.h"

TABLE(WeaponsDefinition)
TABLE(WeaponLevels)
TABLE(WeaponUpgrades)
