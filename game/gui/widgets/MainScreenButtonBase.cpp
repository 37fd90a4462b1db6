/*
 * Registers the base class of the side buttons as a component.
 */
#include "game/gui/widgets/MainScreenButtonBase.h"

namespace QV::Gui {

COMPONENT(MainScreenButtonBase)

}  // namespace QV::Gui
