#pragma once
// How the player meets others for a battle, or bots in their place. One way of doing so, an observer, is in charge at a
// time; the match's scene asks here what the players have agreed on.

#include "framework/content/tables/ConstantTables.h"
#include "framework/core/Scene.h"
#include "framework/realtime/RealtimeClient.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/player/PlayerPings.h"
#include "game/match/builders/MatchBots.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/networking/IRealtimeObserver.h"
#include "game/match/networking/LobbyPlayerData.h"
#include "game/match/networking/UnfinishedBattle.h"

namespace Corvane::Core {
class PersistenceModule;
class RelayAddress;
class PlayerLogin;
class TablesModule;
}  // namespace Corvane::Core
namespace QV::Meta {
class CustomizationsManager;
class HeroOfTheWeekManager;
class ScavengerHuntManager;
class LegendsManager;
class ModeSlotsManager;
class PlayerCustomizationInventory;
class PlayerManager;
class SeasonManager;
}  // namespace QV::Meta

namespace QV {
class ConnectionManager;
class PartyChatChannel;
}  // namespace QV

namespace QV::Networking {
class RealtimePartyBuilder;

class RealtimeConnection : public Corvane::Core::GameManager, public IMatchRoom {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  RealtimeConnection();
  ~RealtimeConnection() override;
  void Constructor(IGameFlow& gameFlow, Meta::PlayerManager& playerManager, Meta::LegendsManager& legendsManager,
                   Meta::ModeSlotsManager& modeSlots, Meta::SeasonManager& season, Meta::CustomizationsManager& looks,
                   Meta::PlayerCustomizationInventory& inventory, Corvane::Core::TablesModule& tables,
                   Corvane::Core::PersistenceModule& persistence, Corvane::Core::RelayAddress* relay,
                   Corvane::Core::PlayerLogin* login, Meta::HeroOfTheWeekManager* week,
                   Meta::ScavengerHuntManager* hunt, ConnectionManager* chats);
  engine::Task<> InitAsync() override;
  void onFrame() override;

  // ---- What the game flow does with it
  void SetOffline(bool ftue, bool offline, bool noMatchmaking);
  void ClerBeforeGameLoad(bool isReconnect, Mode startedGameMode);
  using Party = std::vector<Meta::DatabasePlayerInfo>;
  void StartConnection(Mode gameSettings, const Party& expectedTeammates, int inTeamIndex,
                       const std::string& useRegion);
  void TryReconnectAndRejoin();
  bool DisconnectIfConnected() override;
  void FastStart();  // without waiting for more players

  // ---- A party in the menu
  // None: another observer is in charge.
  RealtimePartyBuilder* StartTeamBuilder(bool leader, bool ready, Party& teamMates, bool useTimeouts, Mode gameMode);
  RealtimePartyBuilder* partyBuilder() const;  // none: there is no party now
  PartyChatChannel* partyChat() const;         // none: nobody talks in this scene

  // ---- How far away the regions are
  Meta::PlayerPingsWithHistory pingCache;
  bool HaveRegionPings(bool allowAsk);  // if not, and they are asked for, they come
  bool isPingInProgress() const;

  // ---- A battle that the player was thrown out of
  void FullRegisteredForGame();  // the match knows him: from now on he can come back
  void ProcessDisconnect();
  std::optional<UnfinishedBattle> unfinishedBattle() const;  // also that of a program that was killed
  void ForgetBattle();

  // ---- What observers do with it
  template <class Event> void Publish(const Event& event) { m_EventAggregator->Publish(event); }
  IGameFlow& gameFlow() const { return *m_GameFlow; }
  Corvane::Core::EventAggregator& events() const { return *m_EventAggregator; }
  void ClearEffects() { m_BattleEffects = {}; }
  void connectToRegion(const std::string& code);  // as the player that he is
  Corvane::Core::Properties CreateGameProperties(const GameModeSetting& mode) const;
  int GetSpecialLimitCode(int playedBattles) const;
  Corvane::Core::Properties fingerprints() const;  // of the program and its tables: others don't fit together
  Corvane::Core::Properties partyProperties(const GameModeSetting& mode) const;  // the player's own
  void PrepareToStart();                                                         // the room's master closes it
  void StartFinalGameLoading();                                                  // the players are known
  void StartGame(bool reconnecting);
  BotForGame CreateRandomBot(std::string playerId, int heroLevel, uint8_t team, uint8_t inTeamIndex);
  std::string newBotName() { return bots().GetBotName(m_Random); }
  std::string nameOfBot(const std::string& botId);  // the same for all who see him
  BotForGame ReplacementOfPlayer(std::string playerId, uint8_t team, uint8_t inTeamIndex) const;
  int GetRandomHeroLevel(int level) { return bots().GetRandomHeroLevel(level, m_Random); }
  int heroLevelForMatchmaking() const;
  int mmDifficulty(const GameModeSetting& mode) const;
  int playedBattles() const;
  double serverTime() const;
  int constant(MatchmakingConstants::Ids id) const;
  RandomSession& random() { return m_Random; }

  // ---- The lobby
  engine::Event<> PlayersChanged;
  const std::vector<LobbyPlayerData>& GetConnectedPlayerList() const { return m_ConnectedPlayersCache; }
  int GetMaxPlayers() const;
  void NotifyPlayersUpdated(std::vector<LobbyPlayerData> seats);
  LobbyPlayerData ownSeat() const;
  LobbyPlayerData seatOf(const BotForGame& bot) const;
  LobbyPlayerData ParseFromBot(const BotForGame& bot) const;   // who plays in the player's team
  std::string faceOf(PlayerAbility hero, uint8_t skin) const;  // a mesh

  // ---- What the match's scene asks
  void GenerateEffects(const GameModeSetting& mode);
  int GetBattleModifierCode(int playedBattles) const;  // 0: the battle has no effects; else how hard they may be
  bool skipMatchmaking() const { return m_SkipMatchmaking; }
  bool isBusy() const { return m_ActiveObserver && m_ActiveObserver->IsRunning(); }  // also measuring pings
  bool isManagingConnection() const;
  BattleEffect battleEffect1() const override { return m_BattleEffects.first; }
  BattleEffect battleEffect2() const override { return m_BattleEffects.second; }
  int mapVariant() const override { return m_MapVariant; }
  HeroBossDef GetHeroBossHero(bool forceDefault) const override;
  int roomMatchmakingDifficulty() const override;
  bool activeHotw() const override;
  bool activeSh() const override;
  std::string huntTheme() const override;
  bool isFtue() const override { return m_IsFtue; }
  bool UseFriendlyBoost() const;
  bool passBotPickHeroLimit() const;  // bots may play all heroes
  int GetBotCount() const override { return isManagingConnection() ? m_ActiveObserver->GetBotCount() : 0; }
  BotForGame GetBot(int index) const override { return m_ActiveObserver->GetBot(index); }
  std::vector<BotForGame> PlayersOfMatch();  // by slot; the player himself first
  std::string GetBattleId();                 // that of the room, or a new one
  std::string GenerateBatlleId();
  uint8_t GetTeamForPlayer() const;         // the player's own; 255: everybody plays for himself
  uint8_t GetInTeamIndexForPlayer() const;  // his seat in it
  int modifiersDifficulty() const;          // code of the battle's effects, for all who play it
  int maxBoosterTier() const;               // that its bots may have
  // How strong those are who play it, and so their bots and zombies.
  AttachmentSlotsData GetBotWeaponAttachmentLimits() const;
  int GetRoomHeroLevel() const;
  int GetPlayedBattlesForCurrentGame() const;
  std::string GetRegion() const { return isOnline() ? m_RealtimeClient->region() : "none"; }
  bool isOnline() const { return m_RealtimeClient && m_RealtimeClient->room(); }
  bool hasRelay() const;
  Corvane::Core::RealtimeClient& client();  // of whom there is a relay for

 private:
  using Cause = Corvane::Core::DisconnectCause;
  void checkResources();
  void ApplyRoom(const Corvane::Core::Properties& room);
  void AskForRegionPings();
  void OnDisconnected(Cause cause);
  bool OnUserLimit();
  void SwitchToSoloOffline();
  Corvane::Core::Properties playerProperties(const GameModeSetting& mode) const;
  int botsOnStart(const GameModeSetting& mode);
  std::string configFingerprint() const;
  MatchBots& bots();
  uint8_t skinForBot(const HeroKind& hero);

  engine::Ref<IGameFlow> m_GameFlow;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Meta::ModeSlotsManager> m_ModeSlots;
  engine::Ref<Meta::SeasonManager> m_SeasonManager;
  engine::Ref<Meta::CustomizationsManager> m_CustomizationsManager;
  engine::Ref<Meta::PlayerCustomizationInventory> m_PlayerCustomizationInventory;
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::Ref<Corvane::Core::RelayAddress> m_Relay;
  engine::Ref<Corvane::Core::PlayerLogin> m_Login;
  engine::Ref<Meta::HeroOfTheWeekManager> m_Week;
  engine::Ref<Meta::ScavengerHuntManager> m_Hunt;
  engine::Ref<ConnectionManager> m_Chats;

  std::unique_ptr<Corvane::Core::RealtimeClient> m_RealtimeClient;  // none: nobody has looked for the relay yet
  ConnectGameStatus m_ConnectionStatus = ConnectGameStatus::disconnected;
  std::unique_ptr<IRealtimeObserver> m_ActiveObserver;
  std::vector<LobbyPlayerData> m_ConnectedPlayersCache;
  std::pair<BattleEffect, BattleEffect> m_BattleEffects;
  int m_MapVariant = 0;
  bool m_IsFtue = false, m_IsForcedOffline = false, m_SkipMatchmaking = false;
  bool m_ResourcesLoaded = false;  // of the match's scene
  bool m_CanReconnect = false, m_IsInInitialConnect = false;
  std::optional<MatchBots> m_Bots;
  RandomSession m_Random;
};

}  // namespace QV::Networking
