#pragma once

namespace engine {
class Object;
}

namespace QV::Gui {

// A part of the screen that has a `GivesWay` gives way to nobody for so long: the player is to read it.
void keepWhole(engine::Object& part, float seconds);

}  // namespace QV::Gui
