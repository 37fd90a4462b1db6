/*
 * Builds the table of gadgets and holds the part of using one that gadgets can share.
 */
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/gadgets/Grenades.h"
#include "simulation/combat/gadgets/Spiderlings.h"
#include "simulation/combat/gadgets/Stations.h"
#include "simulation/combat/gadgets/Supplies.h"
#include "simulation/combat/gadgets/Traps.h"
#include "simulation/model/FixedAsset.h"

// The place in the list is the GadgetType, so a new gadget must stand where its enum value says.
// NOABILITY has no class of its own and uses the base.
GadgetConfigs::GadgetConfigs() {
  allConfigs = {std::make_unique<GrenadeConfig>(),
                std::make_unique<SpiderlingConfig>(),
                std::make_unique<TurretConfig>(),
                std::make_unique<ElectricTrapConfig>(),
                std::make_unique<MineConfig>(),
                std::make_unique<HealingPoleConfig>(),
                std::make_unique<BulletShieldConfig>(),
                std::make_unique<InvisibilityPoleConfig>(),
                std::make_unique<MedkitConfig>(),
                std::make_unique<KevlarConfig>(),
                std::make_unique<GadgetConfigBase>(GadgetType::NOABILITY)};
  // The assert finds a null or misplaced entry at construction, but not in builds with NDEBUG.
  for (size_t type = 0; type < allConfigs.size(); type++)
    assert(allConfigs[type] && size_t(allConfigs[type]->gadgetType) == type &&
           "all gadgets, in the order of GadgetType");
}

// Lets the hero's config react and announces the use. An override such as GrenadeConfig's calls
// this itself before its own work.
InterestItem GadgetConfigBase::UseGadget(Frame& f, Hero& hero, int8_t) const {
  assetOf<HeroConfigs>(f).GetHeroConfig(hero.player).onGadgetUsed(f, hero);
  f.raise(EventUseGadgetEvent{gadgetType, hero.owner});
  return {};
}
