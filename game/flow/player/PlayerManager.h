#pragma once
// The player's session with the game server, and his record. A service whose data come with it registers once:
//
//   void Construct(PlayerManager& playerManager) {
//     playerManager.AddDataObject<PlayerTrophiesDataRaw>(*this, "playerData/trophies");
//   }
//
// and gets its part of each download. Whoever needs data to go on: `co_await m_PlayerManager->UntilPlayerData();`

#include "engine/core/Task.h"
#include "framework/accounts/IdentityService.h"
#include "framework/core/Scene.h"
#include "framework/tables/GetDataServerAction.h"
#include "game/flow/player/PlayerData.h"
#include "game/requests/ServerTime.h"

namespace QV::Meta {

class PlayerManager : public GameManager {
 public:
  PlayerManager();
  void Construct(ServerModule& server, PersistenceModule& persistence, TablesModule& tables, LocalizationModule& texts,
                 EventAggregator& events, IdentityService* identity);
  engine::Task<> InitAsync() override;  // ends with the first download

  PlayerData data;
  Server::ServerTime serverTime;
  bool isChatBanned() const { return data.chatBan(); }

  template <class Raw> void AddDataObject(IDataAccessObject& object, const std::string& place) {
    m_DataFunctions.add<Raw>(object, place);
  }
  // True with the first download of a session; false if the session ends before, and then the next one counts.
  engine::Task<bool> waitForPlayerData() const { return m_WaitForPlayerData.task(); }
  engine::Task<> UntilPlayerData();
  void PlanDataRefresh() { m_RefreshPlanned = true; }  // soon, when it disturbs nobody

  void Relog() { (void)RelogAsync(); }
  engine::Task<> RelogAsync();

 private:
  engine::Task<> RegisterOrLoginPlayerAsync();
  engine::Task<> GetPlayerDataAsync();

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<PersistenceModule> m_PersistenceModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_LocalizationModule;
  engine::Ref<IdentityService> m_Identity;
  DataReceivers m_DataFunctions;
  engine::Completion<bool> m_WaitForPlayerData;
  bool m_RefreshPlanned = false;
};

}  // namespace QV::Meta
