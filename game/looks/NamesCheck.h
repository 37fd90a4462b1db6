#pragma once
// The code and the content ask for texts, colours, sprites and sounds by name. This reads their files, and tells which
// of these names don't exist:
//
//   game/gui/home/MainScreen.cpp:34: there is no text ID_ExitGmae
//
// The other way round, it names each key of a JSON document that stands neither in the code nor in a table's cells.

#include <string>
#include <vector>

std::vector<std::string> checkNames(const std::vector<std::string>& folders);
