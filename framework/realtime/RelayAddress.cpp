/*
 * Hooks the RelayAddress component into the engine through the COMPONENT macro.
 */
#include "framework/realtime/RelayAddress.h"

#include "engine/core/ComponentClass.h"

namespace Corvane::Core {
COMPONENT(RelayAddress)
}
