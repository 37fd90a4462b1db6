// Clans: the way into one, and what it brings.
#include "outside/journey/steps/Step.h"

static const Answer CLANS_OPEN{"ClanUnlockedDialog", "Window/Close"};
