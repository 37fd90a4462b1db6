#pragma once
// What lessons in the menu tell.

#include <cstdint>

namespace QV::Meta {
enum class TutorialId : int32_t;
}

namespace QV::Events {

struct MenuTutorialStartedEvent {};
struct TutorialCompletedEvent {  // the player knows it now, taught or not; the server hears of it, too
  Meta::TutorialId tutorialId;
};

}  // namespace QV::Events
