/*
 * Holds one TABLE entry for each table struct of the header.
 */
#include "framework/content/tables/ConstantTables.h"

TABLE(GameplayConstants)
TABLE(VehicleConstants)
TABLE(MatchmakingConstants)
TABLE(MessagesConfig)
TABLE(GeneralNumbers)
TABLE(DecimalNumbers)
TABLE(StringConstants)
