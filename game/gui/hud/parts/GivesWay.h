#pragma once

namespace engine {
class Object;
}

namespace QV::Gui {

// Keeps a part that has a `GivesWay` from turning see-through for so many seconds, as the player is to read it.
void keepWhole(engine::Object& part, float seconds);

}  // namespace QV::Gui
