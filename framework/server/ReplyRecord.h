#pragma once
// For the .cpp files of replies: JSON_RECORD(HeroesDataResult) lets that reply be read from JSON.

#include <concepts>

#include "framework/content/config/JsonRecord.h"
#include "framework/server/DatabaseResult.h"
#include "framework/server/JsonPart.h"

namespace Corvane::Core {

template <std::same_as<DatabaseResultObject> T, class Each>
void fields(T& r, Each each) {  // only for this class; classes derived from it have their own
  each("id", r.id);
  each("error", r.error);
  each("d", r.data);
  each("bfs", r.processedBuffers);
}
void readJson(const nlohmann::json& from, JsonPart& part);
void writeJson(nlohmann::json& to, const JsonPart& part);

}  // namespace Corvane::Core
