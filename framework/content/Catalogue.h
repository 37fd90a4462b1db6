#pragma once
#include "framework/content/config/ConfigurationBase.h"

// An empty table of the class of that name; none when there is no such class.
std::unique_ptr<ConfigurationBase> makeTable(std::string_view className);
