/*
 * Keeps JSON_RECORD out of the header, whose users then don't need JsonRecord.h.
 */
#include "game/analytics/SessionAnalyticsData.h"

#include "framework/content/config/JsonRecord.h"

using QV::Analytics::SessionAnalyticsData;
JSON_RECORD(SessionAnalyticsData)
