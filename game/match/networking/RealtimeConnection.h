#pragma once
// Gathers the players of a battle: people over the relay, or bots. Each way to gather them is a class, an
// IRealtimeObserver; m_ActiveObserver is the one in use. What the players have agreed on is in terms().

#include "framework/modules/Scene.h"
#include "framework/realtime/RealtimeClient.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/player/PlayerPings.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/networking/IRealtimeObserver.h"
#include "game/match/networking/MatchPlayers.h"
#include "game/match/networking/UnfinishedBattle.h"

namespace Corvane::Core {
class PersistenceModule;
class RelayAddress;
class PlayerLogin;
}  // namespace Corvane::Core

namespace QV {
class ConnectionManager;
class IParty;
class PartyChatChannel;
}  // namespace QV

namespace QV::Networking {
class RealtimePartyBuilder;
struct Party;

class RealtimeConnection : public Corvane::Core::GameManager, public IMatchRoom {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  RealtimeConnection();
  ~RealtimeConnection() override;
  NEEDS(m_GameFlow, m_Party, m_PlayerManager, m_PersistenceModule, m_Relay, m_Login, m_Chats)
  void Constructor(Meta::LegendsManager& legendsManager, Meta::ModeSlotsManager& modeSlots, Meta::SeasonManager& season,
                   Meta::CustomizationsManager& looks, Meta::PlayerCustomizationInventory& inventory,
                   Corvane::Core::TablesModule& tables, Meta::HeroOfTheWeekManager* week,
                   Meta::ScavengerHuntManager* hunt);
  engine::Task<> InitAsync() override;
  void onFrame() override;
  void onAppPaused(bool isPaused) override;
  void OnQuit() override;

  // ---- What the game flow does with it
  void SetOffline(bool ftue, bool offline, bool noMatchmaking);
  void ClerBeforeGameLoad(bool isReconnect, Mode startedGameMode);
  void StartConnection(Mode gameSettings, const Party& party, const std::string& useRegion);
  void TryReconnectAndRejoin();
  bool DisconnectIfConnected() override;
  void FastStart();  // without waiting for more players

  // ---- A party between its battles
  // Returns null while the connection is used for something else (isBusy()).
  RealtimePartyBuilder* StartTeamBuilder(Party& party, bool useTimeouts, Mode gameMode, double battleLasts = 0,
                                         const std::string& rejoins = "");
  RealtimePartyBuilder* partyBuilder() const;  // none: there is no party now
  PartyChatChannel* partyChat() const;         // null: this scene has no chat
  bool hasPartyLeaderLeft() const;             // the leader left the last battle more than RETURN_TIMEOUT seconds ago
  // Keeps the id of the party's leader on the device, in case the program is killed. Empty: the player is in no party.
  void keepParty(const std::string& leader);
  struct KeptParty {
    std::string leader;
    std::string code;  // that a guest has used, and can share; empty if an earlier version has kept the party
  };
  KeptParty keptParty() const;

  // ---- How far away the regions are
  Meta::PlayerPingsWithHistory pingCache;
  bool HaveRegionPings(bool allowAsk);  // allowAsk: starts to measure the pings if they aren't known
  bool isPingInProgress() const;

  // ---- A battle that the player was thrown out of
  // Keeps the battle and the player's party on the device, in case the program is killed. Without the match's room, he
  // can only return to his party. The battle must be over after `lasts` seconds.
  void keepBattle(const std::string& room = "", double lasts = UnfinishedBattle::REJOIN_WITHIN);
  void FullRegisteredForGame();  // the match knows him: from now on he can come back
  void ProcessDisconnect();
  std::optional<UnfinishedBattle> unfinishedBattle() const;  // also if the program was killed in it
  void keepOnlyParty();  // the battle is over for the player, or he has left it: he can only return to his party
  void forgetBattle();

  // ---- What observers do with it
  template <class Event> void Publish(const Event& event) { m_EventAggregator->Publish(event); }
  IGameFlow& gameFlow() const { return *m_GameFlow; }
  Corvane::Core::EventAggregator& events() const { return *m_EventAggregator; }
  void connectToRegion(const std::string& code);  // with the player's id and name
  void PrepareToStart();                          // if this player is the room's master, he closes the room
  void StartFinalGameLoading();                   // ends the gathering of players, and waits until the scene is loaded
  void StartGame(bool reconnecting);
  double serverTime() const;
  const std::string& playerId() const;
  RandomSession& random() { return m_Random; }

  // ---- The lobby
  engine::Event<> PlayersChanged;
  const std::vector<LobbyPlayerData>& GetConnectedPlayerList() const { return m_ConnectedPlayersCache; }
  int GetMaxPlayers() const;
  void NotifyPlayersUpdated(std::vector<LobbyPlayerData> seats);

  // ---- The battle
  RoomTerms& terms() { return *m_Terms; }
  MatchPlayers& players() { return *m_Players; }
  const IRealtimeObserver* battleObserver() const;  // none: no battle is being prepared or played
  bool isManagingConnection() const;
  bool skipMatchmaking() const { return m_SkipMatchmaking; }
  bool isBusy() const { return m_ActiveObserver && m_ActiveObserver->IsRunning(); }  // also while pings are measured

  // ---- What the match's scene asks (IMatchRoom.h)
  BattleEffect battleEffect1() const override { return m_Terms->battleEffect1(); }
  BattleEffect battleEffect2() const override { return m_Terms->battleEffect2(); }
  int mapVariant() const override { return m_Terms->mapVariant(); }
  HeroBossDef GetHeroBossHero(bool forceDefault) const override { return m_Terms->GetHeroBossHero(forceDefault); }
  int roomMatchmakingDifficulty() const override { return m_Terms->roomMatchmakingDifficulty(); }
  bool activeHotw() const override { return m_Terms->activeHotw(); }
  bool activeSh() const override { return m_Terms->activeSh(); }
  std::string huntTheme() const override { return m_Terms->huntTheme(); }
  bool isFtue() const override { return m_IsFtue; }
  int GetBotCount() const override { return isManagingConnection() ? m_ActiveObserver->GetBotCount() : 0; }
  BotForGame GetBot(int index) const override { return m_ActiveObserver->GetBot(index); }

  // ---- The relay
  bool hasRelay() const;
  bool isOnline() const { return room(); }
  const Corvane::Core::RealtimeRoom* room() const { return m_RealtimeClient ? m_RealtimeClient->room() : nullptr; }
  std::string GetRegion() const { return isOnline() ? m_RealtimeClient->region() : "none"; }
  Corvane::Core::Properties ownProperties() const {  // what the others in the room know of this player
    return isOnline() ? m_RealtimeClient->playerProperties() : Corvane::Core::Properties();
  }
  Corvane::Core::RealtimeClient& client();  // made at the first call; needs the address of a relay

 private:
  using Cause = Corvane::Core::DisconnectCause;
  void pump();
  void checkResources();
  void noteCompany();
  void AskForRegionPings();
  void onDisconnected(Cause cause);
  bool canGoOnWithBots() const;
  bool onUserLimit();
  void SwitchToSoloOffline();
  int botsOnStart(const GameModeSetting& mode);

  engine::Ref<IGameFlow> m_GameFlow;
  engine::OptionalRef<IParty> m_Party;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::OptionalRef<Corvane::Core::RelayAddress> m_Relay;
  engine::OptionalRef<Corvane::Core::PlayerLogin> m_Login;
  engine::OptionalRef<ConnectionManager> m_Chats;

  RandomSession m_Random;
  std::optional<RoomTerms> m_Terms;
  std::optional<MatchPlayers> m_Players;
  std::unique_ptr<Corvane::Core::RealtimeClient> m_RealtimeClient;  // null: client() was never called
  ConnectGameStatus m_ConnectionStatus = ConnectGameStatus::disconnected;
  std::unique_ptr<IRealtimeObserver> m_ActiveObserver;
  std::vector<LobbyPlayerData> m_ConnectedPlayersCache;
  bool m_IsFtue = false, m_IsForcedOffline = false, m_SkipMatchmaking = false;
  bool m_ResourcesLoaded = false;  // of the match's scene
  bool m_CanReconnect = false, m_IsInInitialConnect = false;
};

}  // namespace QV::Networking
