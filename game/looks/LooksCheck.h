#pragma once
// Reports values of the tables, and of what the server sends, that lack a text, sprite, picture or mesh that players
// would see.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Gui {

std::vector<std::string> checkLooks(ConfigurationsModule& tables);

}  // namespace QV::Gui
