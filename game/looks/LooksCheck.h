#pragma once
// Names each value that a player could see without its text, sprite, picture or mesh.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Gui {

std::vector<std::string> checkLooks(ConfigurationsModule& tables);

}  // namespace QV::Gui
