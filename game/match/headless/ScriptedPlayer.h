#pragma once

#include "simulation/model/Frame.h"

// A simple mind for a player's slot: it takes what lies near, else goes for the nearest enemy, keeps some distance,
// dashes now and then, shoots whom it can see, retreats when it is hurt and helps up whoever has fallen. With an enemy
// near it uses its ability and its gadgets. It acts through the input word and commands, as a player's fingers do.
struct Script {
  Input input;
  std::optional<Command> command;

  void move(Vec2 direction);  // zero: he stands
  void dash(Vec2 direction);
  void shoot(Vec2 direction);

  void walk(Frame& f, Vec2 from, Vec2 goal, bool drives = false);  // around what is in the way
  void flee(Frame& f, PlayerRef player, Vec2 from);     // from all enemies; walks a circle while none is near
  void fight(Frame& f, EntityRef me, EntityRef enemy);  // comes near enough, and shoots
};
Script playScript(Frame& f, PlayerRef player);
// Does what the first tutorial asks for. `isCalm`: gives at most one command in 10 ticks.
Script playLesson(Frame& f, bool isCalm = true);
