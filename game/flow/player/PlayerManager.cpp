#include "game/flow/player/PlayerManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/tables/TablesModule.h"

namespace QV::Meta {

COMPONENT(PlayerManager)

PlayerManager::PlayerManager() {
  AddDataObject<DatabasePlayerData>(data, "playerData");
  AddDataObject<Server::ServerTimeData>(serverTime, "playerData/time");
  AddDataObject<WalletRaw>(data.wallet, "playerData/wallet");
}

void PlayerManager::Construct(ServerModule& server, PersistenceModule& persistence, TablesModule& tables,
                              LocalizationModule& texts, EventAggregator& events, IdentityService* identity) {
  m_ServerModule = server;
  m_PersistenceModule = persistence;
  m_Tables = tables;
  m_LocalizationModule = texts;
  m_Identity = identity;
  data.Construct(tables, texts, server, events);
}

engine::Task<> PlayerManager::InitAsync() { co_return; }
engine::Task<> PlayerManager::RelogAsync() { co_return; }

engine::Task<> PlayerManager::UntilPlayerData() {
  for (bool isThere = false; !isThere;) isThere = co_await m_WaitForPlayerData.task();
}

}  // namespace QV::Meta
