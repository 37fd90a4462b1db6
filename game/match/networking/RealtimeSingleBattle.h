#pragma once
// A battle of everybody for himself, with others who look for one at the same time. Bots take the seats that stay free;
// the room's master lets them come.

#include "framework/realtime/RealtimeClient.h"
#include "game/match/networking/OfflineBattles.h"
#include "game/match/networking/RoomProperties.h"

namespace QV::Networking {

class RealtimeSingleBattle : public OfflineBase {
 public:
  RealtimeSingleBattle(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client, Mode mode);
  ~RealtimeSingleBattle() override;
  void Disconnect() override;
  void DoUpdate(ConnectGameStatus status) override;
  void OnAllresourcesLoaded() override;
  bool hasFailed() const { return m_HasFailed; }  // the service can't be used now

 private:
  using Member = Corvane::Core::RoomMember;
  void joinLobby();
  void joinRoom();
  void createRoom();
  void onRoomChanged();
  void showSeats();
  void addBotToRoom();
  void prepareToStart();  // everybody is there: the room closes
  bool areAllPrepared() const;
  int freeSeats() const;
  BotForGame replacementOf(const Member& member, int seat) const;

  Corvane::Core::RealtimeClient& m_Client;
  std::vector<engine::Subscription> m_Listeners;
  Properties m_GameProperties;
  bool m_HasFailed = false, m_IsLoading = false, m_HasStarted = false;
};

}  // namespace QV::Networking
