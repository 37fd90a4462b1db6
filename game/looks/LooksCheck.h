#pragma once
// Reports each thing, such as a hero or a weapon, that lacks a text, sprite, picture or mesh. It checks all things that
// the tables and the server name.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Gui {

std::vector<std::string> checkLooks(ConfigurationsModule& tables);

}  // namespace QV::Gui
