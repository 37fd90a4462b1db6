#pragma once
// Texts, colours, sprites and sounds are asked for by name. This reads the program's own files, and tells which names
// nothing has:
//
//   game/gui/home/MainScreen.cpp:34: there is no text ID_ExitGmae

#include <string>
#include <vector>

std::vector<std::string> checkNames(const std::vector<std::string>& folders);
