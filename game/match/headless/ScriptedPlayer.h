#pragma once

#include "simulation/model/Frame.h"

// A simple mind for a player's slot: it goes for the nearest enemy, keeps some distance, dashes now and then and shoots
// whom it can see. With an enemy near it uses its ability and its gadgets. It speaks through the input word and
// commands, as fingers do.
struct Script {
  Input input;
  std::optional<Command> command;
};
Script playScript(Frame& f, PlayerRef player);
