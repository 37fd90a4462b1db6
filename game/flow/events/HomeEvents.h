#pragma once
#include "framework/events/PolymorphicEvent.h"

namespace QV::Events {

// A button at the side of the main screen may have appeared or gone. A hidden one hears nothing, so the screen looks
// after all of them; the events of the features that may have one derive from this.
struct MainScreenButtonsChanged : Corvane::Core::PolymorphicEvent {};

}  // namespace QV::Events
