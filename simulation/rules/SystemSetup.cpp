#include "simulation/rules/SystemSetup.h"

#include "simulation/rules/LiveObjectsSystem.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/NavigationSystem.h"
#include "simulation/rules/PhysicsSystem.h"
#include "simulation/rules/PlayerCharacterSystem.h"

Systems SystemSetup::CreateSystems(const RuntimeConfig&) {
  constexpr auto WORLD = Systems::UNTIL_CLEAN_UP, PLAY = Systems::UNTIL_NEXT_ROUND;
  Systems all;
  all.add<PhysicsSystem>(WORLD);
  all.add<NavigationSystem>(WORLD);
  all.add<PrepareFrameSystem>();
  all.add<MainGameSystem>();
  all.add<PlayerCharacterSystem>(PLAY);
  all.add<LiveObjectsSystem>();
  return all;
}
