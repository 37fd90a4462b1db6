// Whether he likes the game: the journey has no time for the store.
#include "outside/journey/steps/Step.h"

static const Answer RATING{"RateUsDialog", "Window/Bad"};
