#pragma once
// Where a bot stands while it fights.

#include "simulation/ai/Bot.h"

namespace AggresiveFollow {
// Chooses a place within range of what it aims at, a little to the side. False when poison lies there.
bool ShootInSafeArea(BotOnField& bot, Vec2 aimPosition, Fixed shootRange, Fixed maxRotateRadians);
void UpdateBotRotationAngleSign(BotOnField& bot);  // it changes the side after a few such places
}  // namespace AggresiveFollow
