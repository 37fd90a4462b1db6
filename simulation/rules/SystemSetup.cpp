#include "simulation/rules/SystemSetup.h"

#include "simulation/ai/AiUpdateSystem.h"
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
#include "simulation/combat/VehicleSystem.h"
#include "simulation/combat/WeaponUpgradingSystem.h"
#include "simulation/field/NavigationSystem.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/CrateSystem.h"
#include "simulation/rules/DominanceSpecificSystem.h"
#include "simulation/rules/HeroBossSystem.h"
#include "simulation/rules/IngameEventSystem.h"
#include "simulation/rules/LiveObjectsSystem.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/PayloadSystem.h"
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

Systems SystemSetup::CreateSystems(const RuntimeConfig& gameConfig) {
  constexpr auto WORLD = Systems::UNTIL_CLEAN_UP, PLAY = Systems::UNTIL_NEXT_ROUND;
  Systems all;                            // in the order of a tick
  all.add<ResetOldDataSystem>();          // forgets whom damage areas hurt in the last frame
  all.add<TakeableItemsQuerySystem>();    // ends items whose time is up
  all.add<PhysicsSystem>(WORLD);          // bodies move and push each other
  all.add<NavigationSystem>(WORLD);       // NPCs follow their paths and steer round each other
  all.add<PrepareFrameSystem>();          // hides characters near invisibility poles and drones
  all.add<PayloadSystem>();               // the mech walks for the team around it
  all.add<Tutorial1System>();             // the script of the first lesson
  all.add<TakeableItemSystem>(PLAY);      // loot goes to whoever stays beside it
  all.add<TakeableItemFallSystem>();      // loot falls to the ground
  all.add<SurvivalSystem>();              // one player and his heroes against the horde
  all.add<MainGameSystem>();              // players: they spawn, die and come back; rounds; the zone
  all.add<TakeableItemSpawnSystem>();     // loot appears on the map
  all.add<TakeableItemSignalSystem>();    // loot drops from what dies
  all.add<DamageEffectsSystem>();         // burning, bleeding, gas; areas and traps
  all.add<CrateSystem>();                 // crates fall and are opened
  all.add<AutoaimSystem>();               // whom guns point at
  all.add<AbilityEntitySystem>(WORLD);    // what abilities and gadgets left on the field
  all.add<SimpleNPCSystem>();             // mercenaries
  all.add<HeroBossSystem>();              // heroes who come as bosses
  all.add<PlayerBotSystem>(PLAY);         // bots decide what their characters do
  all.add<PlayerCharacterSystem>(PLAY);   // heroes walk, dash, jump, fall and take
  all.add<ShootingSystem>();              // guns fire, bullets fly and hit, axes circle
  all.add<VehicleSystem>();               // cars drive and ram
  all.add<ControllableEntitiesSystem>();  // what is steered from afar
  all.add<DominanceSpecificSystem>();     // points for holding a place
  all.add<GrenadeLivetimeSystem>(WORLD);  // grenades fly, bounce off shields and explode
  all.add<SpiderlingGameSystem>(WORLD);   // spiders run to their prey
  all.add<AiUpdateSystem>(WORLD);         // drones and clones
  all.add<ZombieNpcSystem>(PLAY);         // zombies
  all.add<ReviveSystem>();                // the dead come back when a friend stays beside them
  all.add<PlunderSystem>();               // coins: whoever has most wins
  all.add<TreasureSpawner>();             // crates from the sky and running spiders, both full of coins
  all.add<WeaponUpgradingSystem>();       // kills upgrade weapons
  all.add<ZombieOverhelmSpawner>();       // a horde at once, for testers
  all.add<IngameEventSystem>();           // ambushes
  if (gameConfig.scavengeEvent()) all.add<ScavangeHuntSystem>();  // tokens of the scavenger hunt
  all.add<Tutorial2System>();                                     // the script of the second lesson
  all.add<LiveObjectsSystem>();                                   // what is dead or over leaves play; wounds heal
  return all;
}
