// The question whether he likes the game: a good answer would lead to the store, for which a journey has no time.
#include "outside/journey/steps/Step.h"

static const Answer RATING{"RateUsDialog", "Window/Bad"};
