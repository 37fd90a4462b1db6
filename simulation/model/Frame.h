#pragma once
// The frame of a match: what lockstep keeps (entities, lists), the match-wide block, and the players' entries.

#include <map>

#include "lockstep/physics/Physics.h"
#include "lockstep/session/TickInputs.h"
#include "lockstep/state/FrameBase.h"
#include "simulation/enums/ItemTypes.h"
#include "simulation/model/Commands.h"
#include "simulation/model/Globals.h"
#include "simulation/model/Log.h"
#include "simulation/model/Systems.h"

class SimulationConfig;
struct RuntimeConfig;
struct RuntimePlayer;

// Everything here is shared by all frames of a simulation, and stays the same during a match.
struct FrameContextUser {
  const Assets& assets;
  const Systems& systems;
  const RuntimeConfig& runtimeConfig;
  const SimulationConfig& simulationConfig;
  int playerCount;            // bots included
  int updateRate = 60;        // frames per second
  bool debugAllowed = false;  // whether commands of developers count
  EventQueue* events = nullptr;
  std::function<void(LogLevel, const std::string&)> log = nullptr;
};

// What a human player has sent about himself (see RuntimePlayer).
struct RuntimePlayerData {
  int32_t ActorId = 0;        // who sent it
  std::vector<uint8_t> Data;  // as it arrived
  std::shared_ptr<const RuntimePlayer> Player;
  FIELDS(ActorId, Data, Player)
};

class Frame final : public FrameBase {
 public:
  explicit Frame(const FrameContextUser& context);

  const FrameContextUser& Context() const { return m_Context; }
  const RuntimeConfig& Config() const { return m_Context.runtimeConfig; }
  const ::SimulationConfig& SimulationConfig() const { return m_Context.simulationConfig; }
  int PlayerCount() const { return m_Context.playerCount; }
  int updateRate() const { return m_Context.updateRate; }

  Globals& Global() { return m_Globals; }
  const Globals& Global() const { return m_Globals; }
  RandomSession& RNG() { return m_Globals.RngSession; }
  RandomSession& RNG(EntityRef who);  // the entity's own random numbers; without any, the frame's
  Fixed DeltaTime() const { return m_Globals.DeltaTime; }
  // The slots in play.
  std::span<PlayerHolder> players() { return {m_Globals.playerHolders.data(), size_t(PlayerCount())}; }
  std::span<const PlayerHolder> players() const { return {m_Globals.playerHolders.data(), size_t(PlayerCount())}; }

  Physics2D& Physics() { return m_Physics; }
  const Physics2D& Physics() const { return m_Physics; }

  int32_t frames(Fixed seconds) const { return (seconds * updateRate()).floor(); }
  int32_t In(Fixed seconds) const { return Number + frames(seconds); }  // number of the frame so many seconds ahead

  // Calls everyone who listens: f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, GadgetType::Mine).
  template <class Listener, class... Parameters>
  void signal(void (Listener::*operation)(Frame&, Parameters...), std::type_identity_t<Parameters>... arguments) {
    for (auto [listener, system] : m_Context.systems.listening<Listener>())
      if (SystemIsEnabled(system)) (listener->*operation)(*this, arguments...);
  }

  template <class S> void SystemEnable() { switchOne(FindSystem<S>(), true); }
  template <class S> void SystemDisable() { switchOne(FindSystem<S>(), false); }
  void switchResting(Systems::Rests group, bool on);
  template <class S> bool SystemIsEnabledSelf() const { return SystemIsEnabled(FindSystem<S>()); }
  template <class S> int FindSystem() const {  // the system's place in the tick, or -1
    int system = m_Context.systems.find<S>();
    if (system < 0)
      logError("System '{0}' not found, did you forget to add it to SystemSetup.CreateSystems ?",
               Systems::nameOf(typeid(S)));
    return system;
  }

  // One tick: first SetPlayerInput for each slot below PlayerCount, then Update, which runs each system that is
  // switched on. A payload is a command, or the player's entry into the match (RuntimePlayer.h).
  void SetPlayerInput(int player, Input input, uint8_t flags = 0, std::span<const uint8_t> payload = {});
  void Update();
  void Init();  // before the first tick: each system's OnInit, then OnEnabled

  const Input& GetPlayerInput(PlayerRef player) const { return m_Globals.input[player]; }
  uint8_t GetPlayerInputFlags(PlayerRef player) const { return m_Ticks[player].flags; }
  // The player's command in this tick; null if there is none of this type. For example:
  //   if (auto* spawn = f.GetPlayerCommand<SpawnCommand>(player))
  template <class C> const C* GetPlayerCommand(PlayerRef player) const {
    return std::get_if<C>(GetPlayerCommand(player));
  }
  const Command* GetPlayerCommand(PlayerRef player) const { return m_Ticks[player].command.get(); }

  using PlayerDataMap = std::map<int32_t, RuntimePlayerData>;
  const PlayerDataMap& PlayerData() const { return *m_PlayerData; }  // by slot
  // These three functions return the hero, perks and boosters of whoever plays. Null if there are none.
  const RuntimePlayer* GetPlayerData(PlayerRef player) const;  // null for bots
  const RuntimePlayer* GetPlayerOrBotData(const PlayerHolder& holder) const;
  const RuntimePlayer* GetPlayerOrBotDataWithCheck(PlayerRef player) const;  // any owner, the hero boss included

  // Boosts that all members of a team get from their heroes' passive abilities. The hero boss has no team: only his own
  // passive ability boosts him.
  void WriteTeamBoost(const RuntimePlayer& data, uint8_t team);
  const TeamBoosts* GetTeamBoosts(PlayerRef player) const;  // null without a slot or a team
  uint16_t ApplyHealBoost(uint16_t hpAdd, const RuntimePlayer* playerData, PlayerRef player) const;
  Fixed GetPoleBoosts(const RuntimePlayer* playerData, PlayerRef player) const;
  uint16_t ApplyDamageBoost(uint16_t damage, DamageType damageType, EntityTypes damageSource,
                            const RuntimePlayer* playerData, PlayerRef player, DamageSourceType type) const;
  Fixed GetDashCooldown(uint8_t team) const;  // seconds

  int teamScore(int team) const;  // kills of all its members
  bool CheckWinTDMByTeam(uint8_t myTeam) const;

  template <class... Values> void logInfo(std::string_view text, const Values&... values) const {
    Log(LogLevel::Info, text, values...);
  }
  template <class... Values> void logError(std::string_view text, const Values&... values) const {
    Log(LogLevel::Error, text, values...);
  }
  // Logs in verified frames only: else a line would come again whenever a rollback repeats its frame.
  template <class... Values> void logVerified(std::string_view text, const Values&... values) const {
    if (IsVerified) Log(LogLevel::Info, text, values...);
  }

  void Copy(const FrameBase& other) override;
  void serializePlayers(FrameSerializer& s) override;

 protected:
  void serializeGame(FrameSerializer& s) override;

 private:
  struct Tick {
    uint8_t flags = 0;
    bool dataSet = false;
    std::shared_ptr<const Command> command;
  };

  template <class... Values> void Log(LogLevel level, std::string_view text, const Values&... values) const {
    if (m_Context.log) m_Context.log(level, formatted(text, {textOf(values)...}));
  }
  template <class Step> void attempt(int system, Step&& step);
  template <class Step> void guarded(int system, Step&& step);
  bool SystemIsEnabled(int system) const { return system >= 0 && m_Globals.Systems.IsSet(system); }
  void switchOne(int system, bool on);
  std::shared_ptr<const RuntimePlayer> admitted(RuntimePlayer player) const;
  void SetPlayerData(int player, std::span<const uint8_t> payload);

  friend struct BotsAtWork;

  const FrameContextUser& m_Context;
  CommandFactories m_Commands;
  Globals m_Globals;
  Physics2D m_Physics;
  std::shared_ptr<const PlayerDataMap> m_PlayerData;  // replaced, never changed: frames share it
  Slots<Tick> m_Ticks{};                              // each player's flags and command in this tick; not in the state
  std::shared_ptr<struct BotsAtWork> m_BotsAtWork;    // what bots have looked up (Bot.cpp); not a part of the state
};
