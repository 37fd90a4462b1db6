#pragma once
// Tokens that battles bring while an event runs, and what the player buys with them. Each day only a limited number of
// tokens counts, and the day's first ones are worth more.

#include "game/liveevents/EventRecords.h"
#include "game/requests/StoreServices.h"

namespace QV::Meta {

class LegendsManager;

class TokenShop {
 public:
  struct Deal {
    int group, slot;  // as in the event's definition
    ScavengerHuntShopSlot item;
    int left;  // how often it can still be bought
  };
  struct Group {
    std::string titleId;
    std::vector<Deal> deals;
  };
  virtual ~TokenShop() = default;

  std::vector<Group> groups() const;  // without deals that are locked for the player, and without empty groups
  int GetAvailableToPurchase(int group, int slot) const;
  engine::Task<bool> Purchase(Deal deal);  // the deal as it was shown; false also if a new event has replaced it since

  virtual Server::Currency currency() const = 0;
  int gainedToday() const { return wares() ? bought().gainedToday : 0; }
  int dayLimit() const { return wares() ? wares()->dayLimit : 0; }
  int boostedDayLimit() const { return wares() ? wares()->boostedLimit : 0; }
  float boost() const;  // how many times more a day's first tokens are worth

 protected:
  virtual const TokenDefinition* wares() const = 0;  // null unless the event runs
  virtual const TokenPlayerData& bought() const = 0;
  virtual const LegendsManager& heroes() const = 0;
  virtual Server::IPayDesk* payDesk() const = 0;  // null: nothing can be bought
  virtual std::shared_ptr<Server::BaseShopServerAction> purchaseOf(int group, int slot,
                                                                   const Server::Cost& cost) const = 0;

 private:
  const ScavengerHuntShopSlot* GetShopItem(int group, int slot) const;  // null: there is no such slot
  bool IsLocked(const ScavengerHuntShopSlot& item) const;
};

}  // namespace QV::Meta
