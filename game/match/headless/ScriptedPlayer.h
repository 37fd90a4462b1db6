#pragma once

#include "simulation/model/Frame.h"

// A simple mind for a player's slot: it goes for the nearest enemy, keeps some distance, dashes now and then and shoots
// whom it can see. It speaks through the input word, as a finger does.
Input playScript(Frame& f, PlayerRef player);
