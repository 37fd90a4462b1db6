#pragma once
// The code and the content ask for texts, colours, sprites and sounds by name. This reads their files, and tells which
// of these names don't exist:
//
//   game/gui/home/MainScreen.cpp:34: there is no text ID_ExitGmae

#include <string>
#include <vector>

std::vector<std::string> checkNames(const std::vector<std::string>& folders);
