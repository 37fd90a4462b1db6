#pragma once
// What members of a clan can buy; the higher its level, the more of it.

#include "framework/core/Scene.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Events {
struct ClanShopSeen {};
struct ClanShopUpdated {};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

class ClanManager;
class PlayerManager;

class ClanShopManager : public GameManager {
 public:
  void Construct(PlayerManager& playerManager, ClanManager& clans, Server::IShop* shop);

  bool haveNewShop() const { return false; }  // that the player hasn't seen
  void ShopSeen() {}
  int GetSlotLockLevel(int /*index*/) const { return INT32_MAX; }  // of the clan
  bool IsUnlocked(int /*index*/) const { return false; }
  void BuyClanShop(int /*index*/) {}  // PurchaseCompletedForGui tells how it ended

 private:
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ClanManager> m_ClanManager;
  Server::IShop* m_ShopManager = nullptr;
};

}  // namespace QV::Meta
