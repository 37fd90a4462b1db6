/*
 * Holds just the COMPONENT line; ShopSectionGui's methods stand in its header.
 */
#include "game/gui/widgets/ShopSectionGui.h"

namespace QV::Gui {

COMPONENT(ShopSectionGui)

}  // namespace QV::Gui
