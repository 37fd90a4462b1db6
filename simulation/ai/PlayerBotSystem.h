#pragma once

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/System.h"

struct BotDifficultyDefinition;
struct LiveData;
struct PlayerBot;

// Lets bots decide what they do with their characters.
class PlayerBotSystem : public System {
 public:
  static void SetBotAwareOfDanger(Frame& f, PlayerBot& bot, const BotDifficultyDefinition& difficulty, const LiveData& botLive, Vec2 dangerPosition,
                                  bool isScared, bool ignoreHp);
};
