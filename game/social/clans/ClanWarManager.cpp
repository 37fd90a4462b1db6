#include "game/social/clans/ClanWarManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {

COMPONENT(ClanWarManager)

void ClanWarManager::Construct(PlayerManager& playerManager, ServerModule& server, TablesModule& tables,
                               ClanManager& clans, IInbox& inbox) {
  m_PlayerManager = playerManager;
  m_ServerModule = server;
  m_Tables = tables;
  m_ClanManager = clans;
  m_InboxManager = inbox;
}

}  // namespace QV::Meta
