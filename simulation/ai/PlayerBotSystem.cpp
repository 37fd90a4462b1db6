#include "simulation/ai/PlayerBotSystem.h"

void PlayerBotSystem::SetBotAwareOfDanger(Frame&, PlayerBot&, const BotDifficultyDefinition&, const LiveData&, Vec2, bool, bool) {}
