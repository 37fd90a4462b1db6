#pragma once
// What bots know about the machine of a payload match.

#include "simulation/ai/Bot.h"

struct Payload;

namespace PayloadMech {
struct View {
  EntityRef mech;
  const Payload& payload;
  const PayloadGameModeData& settings;
  Vec2 position;
};
std::optional<View> look(const Frame& f);  // none in other game types

// How many friends stand beside the machine. Bots count only if they mean to stay there.
int NumberOfFriendlyMechControllers(const BotOnField& bot, const View& mech);
}  // namespace PayloadMech
