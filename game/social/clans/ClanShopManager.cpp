#include "game/social/clans/ClanShopManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/player/PlayerManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {

COMPONENT(ClanShopManager)

void ClanShopManager::Construct(PlayerManager& playerManager, ClanManager& clans, Server::IShop* shop) {
  m_PlayerManager = playerManager;
  m_ClanManager = clans;
  m_ShopManager = shop;
}

}  // namespace QV::Meta
