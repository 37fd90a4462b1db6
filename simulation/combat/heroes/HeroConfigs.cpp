#include "simulation/combat/HeroConfigs.h"

#include "simulation/combat/heroes/Akira.h"
#include "simulation/combat/heroes/Apex.h"
#include "simulation/combat/heroes/Ares.h"
#include "simulation/combat/heroes/BigBob.h"
#include "simulation/combat/heroes/Breach.h"
#include "simulation/combat/heroes/Dolph.h"
#include "simulation/combat/heroes/Dutch.h"
#include "simulation/combat/heroes/Fitz.h"
#include "simulation/combat/heroes/Goro.h"
#include "simulation/combat/heroes/JackO.h"
#include "simulation/combat/heroes/Jenn.h"
#include "simulation/combat/heroes/Leon.h"
#include "simulation/combat/heroes/Lily.h"
#include "simulation/combat/heroes/Lockheart.h"
#include "simulation/combat/heroes/Maverick.h"
#include "simulation/combat/heroes/Murphy.h"
#include "simulation/combat/heroes/Riko.h"
#include "simulation/combat/heroes/Sarah.h"
#include "simulation/combat/heroes/Smoke.h"
#include "simulation/combat/heroes/Tommy.h"
#include "simulation/combat/heroes/Zoe.h"

template <class... Configs>
static HeroConfigs::All create() {
  HeroConfigs::All all;
  ((all[size_t(Configs::ABILITY)] = std::make_unique<Configs>()), ...);
  return all;
}

HeroConfigs::HeroConfigs() {
  for (All* all : {&allConfigs, &bossConfigs})
    *all = create<BigBobConfig, AkiraConfig, DolphConfig, LilyConfig, FitzConfig, SarahConfig, MurphyConfig, GoroConfig,
                  JackOConfig, TommyConfig, DutchConfig, SmokeConfig, LockheartConfig, AresConfig, JennConfig,
                  MaverickConfig, RikoConfig, ZoeConfig, LeonConfig, BreachConfig, ApexConfig>();
}

const HeroConfigBase& HeroConfigs::GetHeroConfig(const RuntimePlayer& player) const {
  return *(player.isHeroBoss ? bossConfigs : allConfigs)[size_t(player.playerAbility) % HEROES];
}
