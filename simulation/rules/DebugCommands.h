#pragma once

#include "simulation/model/Commands.h"

class Frame;
struct PlayerHolder;

// What developers ask for while they try a match out. The frame lets such commands through only where the session
// allows them.
void runDebugCommand(Frame& f, PlayerHolder& holder, const Command& command);
