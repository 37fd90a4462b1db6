
/*
 * Keeps part of a reply as JSON text; an empty part writes nothing, as it can't be parsed.
 */
#include "framework/server/ReplyRecord.h"
#include "tools/json/json.h"

namespace Corvane::Core {

JSON_RECORD(JsonPart)

void readJson(const nlohmann::json& from, JsonPart& part) { part.text = from.dump(); }

void writeJson(nlohmann::json& to, const JsonPart& part) {
  if (part) to = nlohmann::json::parse(part.text);
}

}  // namespace Corvane::Core
