#pragma once

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/System.h"

struct BotDifficultyDefinition;
struct LiveData;
struct PlayerBot;
struct EntityRef;

// Lets bots decide what they do with their characters: their graphs set the control bits, which the characters obey in
// the same frame.
class PlayerBotSystem : public System {
 public:
  void Update(Frame& f) override;

  // Abilities and gadgets are no state of the graph. Called for each character that a bot plays.
  static void AiAbilitiesRuntime(Frame& f, EntityRef bot);

  // Makes a bot run, unless it feels strong or runs already.
  static void SetBotAwareOfDanger(Frame& f, PlayerBot& bot, const BotDifficultyDefinition& difficulty,
                                  const LiveData& botLive, Vec2 dangerPosition, bool isScared, bool ignoreHp);
};
