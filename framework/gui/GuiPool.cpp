/*
 * Registers the pool as a component; its lending is a template in the header.
 */
#include "framework/gui/GuiPool.h"

#include "engine/core/ComponentClass.h"

namespace Corvane::Core {

COMPONENT(GuiPool)

}  // namespace Corvane::Core
