/*
 * Holds two parallel sets of hero configs, one for usual players and one for hero bosses, and
 * finds a player's config in them. Heroes runs over the list from EACH_HERO, and a config's
 * ABILITY is its index in both arrays. The constructor fills the arrays first, since serializing
 * and lookup dereference their pointers.
 */
#include "simulation/combat/HeroConfigs.h"

#include "lockstep/state/WireForms.h"
#include "simulation/combat/heroes/AllHeroes.h"

namespace {
template <class Config> void serializeHero(HeroConfigBase& hero, FrameSerializer& s) {
  // Base parts come before the hero's own fields. The order fixes the serialized layout, so
  // changing it makes older data unreadable.
  serialize(hero, s);
  if constexpr (std::is_base_of_v<HeroConfigWithDuration, Config>)
    serialize(static_cast<HeroConfigWithDuration&>(hero), s);
  serialize(static_cast<Config&>(hero), s);
}

template <class... Configs> struct Heroes {
  static constexpr bool areAllInOrder() {
    int count = 0;
    // The first ABILITY must be 0, the next 1, and so on. A swap or gap ends the fold, and the
    // last test catches a hero missing at the end.
    return ((int(Configs::ABILITY) == count++) && ...) && count == HeroConfigs::HEROES;
  }
  static void create(HeroConfigs::All& all) { ((all[size_t(Configs::ABILITY)] = std::make_unique<Configs>()), ...); }
  static void serialize(HeroConfigs::All& all, FrameSerializer& s) {
    (serializeHero<Configs>(*all[size_t(Configs::ABILITY)], s), ...);
  }
};
#define ITS_CONFIG(NAME) NAME##Config
using AllHeroes = Heroes<EACH_HERO(ITS_CONFIG)>;
static_assert(AllHeroes::areAllInOrder(), "each PlayerAbility needs its hero in EACH_HERO, in the same order");
}  // namespace

HeroConfigs::HeroConfigs() {
  AllHeroes::create(allConfigs);
  AllHeroes::create(bossConfigs);
}

HeroConfigs::~HeroConfigs() = default;

void HeroConfigs::Serialize(FrameSerializer& s) {
  AllHeroes::serialize(allConfigs, s);
  AllHeroes::serialize(bossConfigs, s);
}

const HeroConfigBase& HeroConfigs::GetHeroConfig(const RuntimePlayer* player) const {
  static const HeroConfigBase nobody;
  return player ? GetHeroConfig(*player) : nobody;
}

const HeroConfigBase& HeroConfigs::GetHeroConfig(const RuntimePlayer& player) const {
  // The remainder keeps the index inside the array: a value equal to HEROES picks the hero at 0.
  return *(player.isHeroBoss ? bossConfigs : allConfigs)[size_t(player.playerAbility) % HEROES];
}
