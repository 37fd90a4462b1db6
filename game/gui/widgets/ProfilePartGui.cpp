#include "game/gui/widgets/ProfilePartGui.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {

COMPONENT(ProfilePartGui)

}  // namespace QV::Gui
