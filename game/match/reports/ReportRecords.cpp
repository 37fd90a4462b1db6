/*
 * Applies JSON_RECORD to SelectedHero here, once, outside the headers that declare records.
 */
#include "framework/core/JsonRecord.h"
#include "framework/server/ReplyRecord.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/requests/RewardRecord.h"

namespace QV::Game {
JSON_RECORD(SelectedHero)
}
