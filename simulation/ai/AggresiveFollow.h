#pragma once
// Where a bot stands while it fights.

#include "simulation/ai/Bot.h"

namespace AggresiveFollow {
// Chooses where the bot stands to shoot at `aimPosition`: within range, a little to the side. False if poison lies
// there.
bool ShootInSafeArea(BotOnField& bot, Vec2 aimPosition, Fixed shootRange, Fixed maxRotateRadians);
void UpdateBotRotationAngleSign(BotOnField& bot);  // every few calls, draws anew on which side the bot passes obstacles
}  // namespace AggresiveFollow
