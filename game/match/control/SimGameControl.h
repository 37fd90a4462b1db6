#pragma once
// Makes the match that the players have agreed on, runs it, and ends it. A program that shows matches without menus has
// an IMatchControl of its own: m_Other. In such a program, this class only passes calls on to m_Other.

#include "framework/modules/Scene.h"
#include "game/match/control/FrameExchange.h"
#include "game/match/hub/IMatchControl.h"
#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"

struct MatchOrder;
struct PlayerRecord;
namespace Corvane::Core {
class LocalizationModule;
class TablesModule;
}  // namespace Corvane::Core
namespace QV {
class IGameFlow;
}
namespace QV::Meta {
class BoostersManager;
class CustomizationsManager;
class LegendsManager;
class PlayerCustomizationInventory;
class PlayerManager;
class WeaponAttachmentsManager;
}  // namespace QV::Meta
namespace QV::Networking {
class RealtimeConnection;
}

namespace QV::Game {
class GameResourceManager;
class LocalInput;
class MatchRunner;

class SimGameControl : public Corvane::Core::GameManager, public IMatchControl {
 public:
  NEEDS(m_GameFlow, m_Realtime, m_Tables, m_LocalInput, m_Runner, m_Resources, m_PlayerManager, m_LegendsManager,
        m_BoostersManager, m_WeaponAttachmentsManager, m_CustomizationsManager, m_PlayerCustomizationInventory,
        m_Localization)
  void Construct();
  engine::Task<> InitAsync() override;

  bool isGameInProgress() const override;
  bool gameWaitingNextRound() const override;
  void EndGame(bool keepInGameScene) override;
  void giveUp(bool isOver) override;

 private:
  engine::Task<> OnEveryoneReady(bool isReconnect);
  void OnAllLoaded();
  engine::Task<> StartSimulation(int botStartIndex);
  void begin(int botStartIndex);
  void OnGameStart(Session& game);
  void OnGameDestroyed(const Session& game);
  void OnGameFailed(const Session& game);

  PlayerRecord playerRecord() const;
  MatchOrder orderFor(int botStartIndex);
  void loadField(MatchOrder& order);  // loads the map and the bots' behaviour graphs
  void dressBots(RuntimeConfig& config, const MatchOrder& order);
  RuntimePlayer localPlayer(RuntimePlayer player) const;
  void run(const RuntimeConfig& config);
  void announce(const RuntimeConfig& config, int botStartIndex);

  engine::OptionalRef<IGameFlow> m_GameFlow;
  engine::Ref<IMatchControl> m_Other;  // runs the match instead, if there is no game flow
  engine::OptionalRef<Networking::RealtimeConnection> m_Realtime;
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::Ref<LocalInput> m_LocalInput;
  engine::Ref<MatchRunner> m_Runner;
  engine::OptionalRef<GameResourceManager> m_Resources;
  engine::OptionalRef<Meta::PlayerManager> m_PlayerManager;
  engine::OptionalRef<Meta::LegendsManager> m_LegendsManager;
  engine::OptionalRef<Meta::BoostersManager> m_BoostersManager;
  engine::OptionalRef<Meta::WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  engine::OptionalRef<Meta::CustomizationsManager> m_CustomizationsManager;
  engine::OptionalRef<Meta::PlayerCustomizationInventory> m_PlayerCustomizationInventory;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;

  Assets m_Assets;
  std::optional<MatchSimulation> m_Simulation;
  std::optional<Session> m_Session;
  bool m_IsStarting = false;                // the match begins with the next frame, unless the player leaves before
  std::optional<FrameExchange> m_Frames;    // none: there is no other player to ask
  std::optional<FrameSnapshot> m_Snapshot;  // a player who comes back into a match goes on from this frame
  // The last frame of a battle to which the player may return. He does so in another scene, so it is static. If he was
  // alone with bots in the battle, nobody else could send him a frame.
  static inline std::optional<FrameSnapshot> s_LastSeen;
  std::vector<uint8_t> m_LocalPlayer;  // the player's own data, sent to the others when the match has started
  EventSubscription m_Registered;
};

}  // namespace QV::Game
