/*
 * Holds just the COMPONENT line; the header picks the sign.
 */
#include "game/gui/widgets/WatchAdIconGui.h"

namespace QV::Gui {

COMPONENT(WatchAdIconGui)

}  // namespace QV::Gui
