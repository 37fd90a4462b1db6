#pragma once

#include "simulation/model/System.h"

struct EntityRef;

// Lets bots decide what they do with their characters: their graphs set the control bits, which the characters obey in
// the same frame.
class PlayerBotSystem : public System {
 public:
  void Update(Frame& f) override;

  // Uses the bot's ability and gadgets, which its graph doesn't do. Called for each character that a bot plays.
  static void AiAbilitiesRuntime(Frame& f, EntityRef bot);
};
