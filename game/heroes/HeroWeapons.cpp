// The weapons of the player's heroes.
#include "engine/core/Log.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

static const WeaponConcreteTier& weaponOrFirst(const WeaponCatalogue& all, const std::string& id) {
  // The reference points into the catalogue, so it is valid only as long as that is. at() throws
  // if the index lies outside it.
  return all.allWeapons.at(all.indexOf(id, "#HERO#"));
}
const std::string& PlayerLegend::selectedWeapon() const { return raw().weapons.selected; }
bool PlayerLegend::IsWeaopnOwned(const std::string& weaponId) const { return raw().weapons.owned.contains(weaponId); }
const WeaponConcreteTier& PlayerLegend::usedWeapon() const { return weaponOrFirst(m_All.weapons(), selectedWeapon()); }
const WeaponConcreteTier& PlayerLegend::startWeapon() const {
  return weaponOrFirst(m_All.weapons(), getConfig().StartWeapon);
}

bool PlayerLegend::SelectWeapon(const std::string& weaponId) {
  // A weapon has to be owned before it can be selected; otherwise neither the data nor the server
  // hears of it.
  if (!isFound() || !IsWeaopnOwned(weaponId)) return false;
  mutableRaw().weapons.selected = weaponId;
  m_All.m_ServerModule->BufferAction(Server::SelectWeaponCommand(definitionName(), weaponId));
  // The first flag tells that the selection changed, the second that the owned weapons did;
  // SetWeaponPurchased() sets them accordingly.
  m_All.m_EventAggregator->Publish(Events::HeroWeaponsChanged{this, true, false});
  return true;
}

// Changes only the local data and tells listeners; unlike SelectWeapon(), it sends no command to
// the server. Adding a weapon twice leaves one entry, but the event is published each time.
void PlayerLegend::SetWeaponPurchased(const std::string& weaponId, bool select) {
  HeroWeaponDataRaw& weapons = mutableRaw().weapons;
  weapons.owned.insert(weaponId);
  if (select) weapons.selected = weaponId;
  m_All.m_EventAggregator->Publish(Events::HeroWeaponsChanged{this, select, true});
}

// A hero's premium weapons with their prices, the cheapest first.
static std::vector<std::pair<std::string, Server::Cost>> premiumWeapons(const HeroesRow& hero) {
  // The map orders the weapons by id, and the stable sort keeps that order among equal prices: B
  // for 50, A for 50 and C for 20 become C, A, B.
  std::map<std::string, Server::Cost> prices;
  if (!hero.PremiumWeapons.text.empty()) readJsonText(hero.PremiumWeapons.text, prices);
  std::vector<std::pair<std::string, Server::Cost>> sorted(prices.begin(), prices.end());
  // Only amounts are compared, not currencies.
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const auto& one, const auto& other) { return one.second.amount < other.second.amount; });
  return sorted;
}

std::optional<Server::Cost> PlayerLegend::GetPremiumWeaponCost(const std::string& weaponId) const {
  for (const auto& [id, cost] : premiumWeapons(getConfig()))
    if (id == weaponId) return cost;
  // The start weapon and offer weapons end up here too unless they are also listed as premium,
  // because only premium weapons have a price.
  engine::logWarning("#HERO# try get cost for not existing weapon");
  return std::nullopt;
}

std::vector<std::string> PlayerLegend::GetAllPoosibleWeaponIds() const {
  // The start weapon comes first, then premium weapons by price, then those from offers. A weapon
  // that stands in several of these lists appears several times.
  std::vector<std::string> all{getConfig().StartWeapon};
  for (const auto& [id, cost] : premiumWeapons(getConfig())) all.push_back(id);
  all.insert(all.end(), getConfig().OfferWeapons.begin(), getConfig().OfferWeapons.end());
  return all;
}

std::vector<WeaponForGui> PlayerLegend::GetPossibleWeapons() const {
  std::vector<WeaponForGui> all;
  auto add = [&](const std::string& id, std::optional<Server::Cost> cost) {
    // Ids that the catalogue doesn't know are left out, so the result may be shorter than the
    // lists it comes from.
    if (const WeaponConcreteTier* weapon = m_All.weapons().GetWeaponTierByName(id))
      all.push_back({weapon, std::move(cost), IsWeaopnOwned(id), id == selectedWeapon()});
  };
  // Owned weapons come first and carry no cost. Then follow the premium weapons that are still to
  // be bought, the cheapest first; skipping owned ones keeps them from appearing twice. An offer
  // weapon shows up only once it is owned.
  for (const std::string& id : raw().weapons.owned) add(id, std::nullopt);
  for (const auto& [id, cost] : premiumWeapons(getConfig()))
    if (!IsWeaopnOwned(id)) add(id, cost);
  return all;
}

}  // namespace QV::Meta
