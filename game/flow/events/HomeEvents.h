#pragma once
#include "framework/events/PolymorphicEvent.h"

namespace QV::Events {

// A button at the side of the main screen may have to appear or disappear. A hidden button hears no events, so the
// screen listens in its place: the events of features that have such a button derive from this.
struct MainScreenButtonsChanged : Corvane::Core::PolymorphicEvent {};

}  // namespace QV::Events
