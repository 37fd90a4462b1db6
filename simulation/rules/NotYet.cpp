// Stand-ins for operations that are being written. The real ones replace them when they are linked.
#include "lockstep/navigation/Agents.h"
#include "simulation/combat/AbilityController.h"
#include "simulation/model/RuntimeConfig.h"

#define NOT_YET __attribute__((weak))

NOT_YET uint16_t AbilityController::RecomputeMedkidByQuality(Frame& f, const Hero&, int8_t) { return f.Config().medkitAddHp; }
NOT_YET uint16_t AbilityController::RecomputeKevlarByQuality(Frame& f, const Hero&, int8_t) { return f.Config().kevlarAddKevlar; }
NOT_YET InterestItem AbilityController::ProcessAbilityCommand(Frame&, PlayerHolder&, const DoAbilityCommand&) { return {}; }
NOT_YET void PlayerAbilityManager::AddGadget(Frame&, EntityRef, GadgetType, int8_t) {}
NOT_YET void updateNavigation(FrameBase&, Fixed, uint64_t, NavigationListener&) {}
