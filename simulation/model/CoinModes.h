#pragma once
#include "simulation/enums/GameType.h"

// Plunder, and the lesson that teaches it: the player with the most coins wins, and nobody crafts.
constexpr bool isAboutCoins(GameType type) { return type == GameType::Plunder || type == GameType::Tutorial2; }
