#pragma once

#include "simulation/model/System.h"

struct EntityRef;

// Lets bots decide what they do with their characters: their graphs set the control bits, which the characters obey in
// the same frame.
class PlayerBotSystem : public System {
 public:
  void Update(Frame& f) override;

  // Abilities and gadgets are no state of the graph. Called for each character that a bot plays.
  static void AiAbilitiesRuntime(Frame& f, EntityRef bot);
};
