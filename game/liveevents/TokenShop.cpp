/*
 * Lists the deals of a token event, counts how many of each are left and buys them. Everything
 * starts from wares(), which is null while no event runs, and a deal is identified by its group
 * and slot numbers in the definition. Purchase() repeats the checks behind groups(), since the
 * event may have changed after the deal was shown.
 */
#include "game/liveevents/TokenShop.h"

#include "game/heroes/LegendsManager.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {

const ScavengerHuntShopSlot* TokenShop::GetShopItem(int group, int slot) const {
  const TokenDefinition* all = wares();
  const bool hasGroup = all && group >= 0 && size_t(group) < all->shop.size();
  if (!hasGroup || slot < 0 || size_t(slot) >= all->shop[size_t(group)].slots.size()) return nullptr;
  return &all->shop[size_t(group)].slots[size_t(slot)];
}

bool TokenShop::IsLocked(const ScavengerHuntShopSlot& item) const {
  if (!item.lockData || item.lockData->lockType != EventShopLock::LockType::Hero) return false;
  const PlayerLegend* hero = heroes().GetPlayerLegend(item.lockData->lockParam);
  // With negative false, the item is locked once the player has the hero; with negative true, it
  // is locked until he has the hero. If the hero isn't known, the item stays unlocked.
  return hero && hero->isFound() != item.lockData->negative;
}

std::vector<TokenShop::Group> TokenShop::groups() const {
  std::vector<Group> shown;
  const TokenDefinition* all = wares();
  for (int group = 0; all && group < int(all->shop.size()); group++) {
    const ScavengerHuntShopGroup& of = all->shop[size_t(group)];
    Group seen{of.titleId, {}};
    for (int slot = 0; slot < int(of.slots.size()); slot++) {
      const ScavengerHuntShopSlot& item = of.slots[size_t(slot)];
      // The deal keeps its slot number from the definition: if slot 1 is locked, slot 2 is still
      // stored as 2, which purchases need.
      if (!IsLocked(item)) seen.deals.push_back({group, slot, item, GetAvailableToPurchase(group, slot)});
    }
    if (!seen.deals.empty()) shown.push_back(std::move(seen));
  }
  return shown;
}

int TokenShop::GetAvailableToPurchase(int group, int slot) const {
  const ScavengerHuntShopSlot* item = GetShopItem(group, slot);
  // With a maximum of 3 and 5 already bought, the result is 0, not -2.
  return item ? std::max(item->maxToPurchase - bought().GetPurchased(group, slot), 0) : 0;
}

engine::Task<bool> TokenShop::Purchase(Deal deal) {
  if (GetAvailableToPurchase(deal.group, deal.slot) < 1 || !payDesk()) co_return false;
  // The slot exists, because GetAvailableToPurchase() returns 0 for a missing one.
  const ScavengerHuntShopSlot& item = *GetShopItem(deal.group, deal.slot);
  if (IsLocked(item) || item.reward != deal.item.reward) co_return false;
  const bool isBought = co_await payDesk()->buy(purchaseOf(deal.group, deal.slot, deal.item.cost));
  co_return isBought;
}

float TokenShop::boost() const {
  // A boosted value of 3 over a base value of 2 gives 1.5. The base counts as at least 1, which
  // avoids a division by zero.
  return wares() ? float(wares()->boostedItemValue) / float(std::max(wares()->baseItemValue, 1)) : 1;
}

}  // namespace QV::Meta
