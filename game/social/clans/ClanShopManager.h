#pragma once
// What members of a clan can buy. The higher the clan's level, the more goods there are. They are kept in
// ClanPlayerRaw.
//
//   auto wait = Wait();  // nothing in the window can be pressed meanwhile
//   const bool isBought = co_await m_ClanShopManager->BuyClanShop(index);

#include "framework/content/tables/ClanTables.h"
#include "framework/modules/Scene.h"
#include "game/requests/StoreServices.h"
#include "game/social/clans/ClanRecords.h"

namespace Corvane::Core {
class ServerModule;
class TablesModule;
}  // namespace Corvane::Core

namespace QV::Events {
struct ClanShopSeen {};
struct ClanShopUpdated {};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

class ClanManager;

class ClanShopManager : public GameManager, public Server::IStoreSeller {
 public:
  NEEDS(m_ServerModule, m_Tables, m_ClanManager, m_ShopManager)
  engine::Task<> InitAsync() override;

  const std::vector<DailyDealRaw>& clanShop() const;  // the shop's slots
  const ClanShop& shopConfig() const;
  bool haveNewShop() const;  // there are goods that the player hasn't seen
  void ShopSeen();
  int GetSlotLockLevel(int index) const;  // the clan level that unlocks this slot; INT_MAX: no level does
  bool IsUnlocked(int index) const;
  engine::Task<bool> BuyClanShop(int index);  // true: the player got what he paid for
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;

 private:
  void LoadShop(const JsonPart& clanShop);
  std::shared_ptr<Server::BaseShopServerAction> CreateClanShopPurchaseForId(const Server::Cost& cost) const;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<ClanManager> m_ClanManager;
  engine::OptionalRef<Server::IPayDesk> m_ShopManager;
};

}  // namespace QV::Meta
