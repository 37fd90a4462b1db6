#include "simulation/rules/SystemSetup.h"

#include "simulation/ai/AiUpdateSystem.h"
#include "simulation/ai/HeroBossSystem.h"
#include "simulation/ai/PlayerBotSystem.h"
#include "simulation/ai/SimpleNPCSystem.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/ai/ZombieOverhelmSpawner.h"
#include "simulation/combat/AbilityEntitySystem.h"
#include "simulation/combat/AutoaimSystem.h"
#include "simulation/combat/ControllableEntitiesSystem.h"
#include "simulation/combat/DamageEffectsSystem.h"
#include "simulation/combat/GrenadeLivetimeSystem.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/WeaponUpgradingSystem.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/CrateSystem.h"
#include "simulation/rules/DominanceSpecificSystem.h"
#include "simulation/rules/IngameEventSystem.h"
#include "simulation/rules/LiveObjectsSystem.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/NavigationSystem.h"
#include "simulation/rules/PayloadSystem.h"
#include "simulation/rules/PhysicsSystem.h"
#include "simulation/rules/PlayerCharacterSystem.h"
#include "simulation/rules/PlunderSystem.h"
#include "simulation/rules/ReviveSystem.h"
#include "simulation/rules/ScavengeHunt.h"
#include "simulation/rules/SurvivalSystem.h"
#include "simulation/rules/TakeableItemSignalSystem.h"
#include "simulation/rules/TakeableItemSpawnSystem.h"
#include "simulation/rules/TakeableItemSystem.h"
#include "simulation/rules/TreasureSpawner.h"
#include "simulation/rules/Tutorial1System.h"
#include "simulation/rules/Tutorial2System.h"
#include "simulation/rules/VehicleSystem.h"

Systems SystemSetup::CreateSystems(const RuntimeConfig& gameConfig) {
  constexpr auto WORLD = Systems::UNTIL_CLEAN_UP, PLAY = Systems::UNTIL_NEXT_ROUND;
  Systems all;
  all.add<ResetOldDataSystem>();
  all.add<TakeableItemsQuerySystem>();
  all.add<PhysicsSystem>(WORLD);
  all.add<NavigationSystem>(WORLD);
  all.add<PrepareFrameSystem>();
  all.add<PayloadSystem>();
  all.add<Tutorial1System>();
  all.add<TakeableItemSystem>(PLAY);
  all.add<TakeableItemFallSystem>();
  all.add<SurvivalSystem>();
  all.add<MainGameSystem>();
  all.add<TakeableItemSpawnSystem>();
  all.add<TakeableItemSignalSystem>();
  all.add<DamageEffectsSystem>();
  all.add<CrateSystem>();
  all.add<AutoaimSystem>();
  all.add<AbilityEntitySystem>(WORLD);
  all.add<SimpleNPCSystem>();
  all.add<HeroBossSystem>();
  all.add<PlayerBotSystem>(PLAY);
  all.add<PlayerCharacterSystem>(PLAY);
  all.add<ShootingSystem>();
  all.add<VehicleSystem>();
  all.add<ControllableEntitiesSystem>();
  all.add<DominanceSpecificSystem>();
  all.add<GrenadeLivetimeSystem>(WORLD);
  all.add<SpiderlingGameSystem>(WORLD);
  all.add<AiUpdateSystem>(WORLD);
  all.add<ZombieNpcSystem>(PLAY);
  all.add<ReviveSystem>();
  all.add<PlunderSystem>();
  all.add<TreasureSpawner>();
  all.add<WeaponUpgradingSystem>();
  all.add<ZombieOverhelmSpawner>();
  all.add<IngameEventSystem>();
  if (gameConfig.scavengeEvent()) all.add<ScavangeHuntSystem>();
  all.add<Tutorial2System>();
  all.add<LiveObjectsSystem>();
  return all;
}
