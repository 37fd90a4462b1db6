// Stands in until agents find their way. The real one replaces it when it is linked.
#include "lockstep/navigation/Agents.h"

__attribute__((weak)) void updateNavigation(FrameBase&, Fixed, uint64_t, NavigationListener&) {}
