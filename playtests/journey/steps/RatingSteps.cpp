// The game asks whether the player likes it. The journey answers no: a yes would lead to the store, for which it has no
// time.
#include "playtests/journey/steps/Step.h"

static const Answer RATING{"RateUsDialog", "Window/Bad"};
