#pragma once
// For the .cpp files of records with colours, which are written as "#RRGGBBAA" (JsonRecord.h). A text that isn't a
// colour is read as magenta, so that people notice the mistake.

#include <nlohmann/json_fwd.hpp>
#include <vector>

#include "engine/core/Vector.h"

namespace engine {

void readJson(const nlohmann::json& from, Color& color);
void readJson(const nlohmann::json& from, std::vector<Color>& colors);  // skips elements that aren't texts
void writeJson(nlohmann::json& to, const Color& color);

}  // namespace engine
