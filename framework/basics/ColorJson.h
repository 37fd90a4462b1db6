#pragma once
// For the .cpp files of records with colours, which are written as "#RRGGBBAA" (JsonRecord.h). What can't be read as a
// colour is magenta, so that it is seen.

#include <nlohmann/json_fwd.hpp>
#include <vector>

#include "engine/core/Vector.h"

namespace engine {

void readJson(const nlohmann::json& from, Color& color);
void readJson(const nlohmann::json& from, std::vector<Color>& colors);  // skips elements that aren't texts
void writeJson(nlohmann::json& to, const Color& color);

}  // namespace engine
