/*
 * Applies JSON_RECORD to the achievement tables, which AchievementsManager reads from JSON text.
 */
#include "game/assignments/Achievements.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

JSON_RECORD(Achievements)

}  // namespace QV::Meta
