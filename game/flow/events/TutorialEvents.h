#pragma once
// Events of the lessons in the menu.

#include <cstdint>

namespace QV::Meta {
enum class TutorialId : int32_t;
}

namespace QV::Events {

struct MenuTutorialStartedEvent {};
struct TutorialCompletedEvent {  // the lesson is done, or isn't needed any more; the server is told, too
  Meta::TutorialId tutorialId;
};

}  // namespace QV::Events
