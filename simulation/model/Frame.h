#pragma once
// The frame of a match: what lockstep keeps (entities, lists) and the match-wide block.

#include "lockstep/state/FrameBase.h"
#include "simulation/model/Globals.h"
#include "simulation/model/Systems.h"

struct RuntimeConfig;
struct SimulationConfig;

// What all frames of a simulation share and no rule changes.
struct FrameContextUser {
  const Assets& assets;
  const Systems& systems;
  const RuntimeConfig& runtimeConfig;
  const SimulationConfig& simulationConfig;
  int playerCount;      // bots included
  int updateRate = 60;  // frames per second
  bool debugAllowed = false;
  EventQueue* events = nullptr;
};

class Frame final : public FrameBase {
 public:
  explicit Frame(const FrameContextUser& context);

  const FrameContextUser& Context() const { return m_Context; }
  const RuntimeConfig& Config() const { return m_Context.runtimeConfig; }
  int PlayerCount() const { return m_Context.playerCount; }
  int UpdateRate() const { return m_Context.updateRate; }

  Globals& Global() { return m_Globals; }
  const Globals& Global() const { return m_Globals; }
  RandomSession& RNG() { return m_Globals.RngSession; }
  Fixed DeltaTime() const { return m_Globals.DeltaTime; }

  // Number of the frame that lies so many seconds ahead.
  int32_t In(Fixed seconds) const { return Number + (seconds * UpdateRate()).floor(); }

  // Calls everyone who listens: f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, GadgetType::Mine).
  template <class Listener, class... Parameters>
  void signal(void (Listener::*operation)(Frame&, Parameters...), std::type_identity_t<Parameters>... arguments) {
    for (auto [listener, system] : m_Context.systems.listening<Listener>())
      if (SystemIsEnabled(system)) (listener->*operation)(*this, arguments...);
  }

  template <class S> void SystemEnable() { Switch(m_Context.systems.find<S>(), true); }
  template <class S> void SystemDisable() { Switch(m_Context.systems.find<S>(), false); }
  template <class S> bool SystemIsEnabledSelf() const { return SystemIsEnabled(m_Context.systems.find<S>()); }

  void Init();    // before the first frame: each system's OnInit, then OnEnabled
  void Update();  // one tick: each system that is switched on

  void Copy(const FrameBase& other) override;
  void Serialize(FrameSerializer& s) override;

 private:
  bool SystemIsEnabled(int system) const { return system >= 0 && m_Globals.Systems.IsSet(system); }
  void Switch(int system, bool on);

  const FrameContextUser& m_Context;
  Globals m_Globals;
};
