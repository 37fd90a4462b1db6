#pragma once
#include "framework/basics/TweenManager.h"
#include "game/gui/hud/parts/AbilityButtonGui.h"
#include "simulation/model/AbilityComponents.h"

namespace QV::Gui {

// The button for the hero's ability: one ring fills while the ability charges, another one empties while it lasts.
// While the hero drives a car or steers a drone, the same button blows up the car or the drone.
class PlayerAbilityButtonGui : public AbilityButtonGui {
 public:
  void onDisabled() override;
  FIELDS(m_ChargingProgress, m_BackgroundGlow, m_AnimationCircle, m_DurationProgress, m_ApexArrows, m_TapToCancel,
         m_IconChargingSize, m_IconReadySize, m_RechargedSound)

 protected:
  int8_t abilityIndex() const override { return int8_t(m_Index); }
  void OnDoAbility() override;
  void OnUpdateGame(const Game::MatchView& match) override;

 private:
  // What the button shows in one frame.
  struct State {
    std::string icon = "ability-autodestruct";
    PlayerAbilityManager::Index index = PlayerAbilityManager::HERO_ABILITY;
    bool isActive = true;
    float charge = 0;  // the part of the waiting time that is left
    // Seconds: `remaining` is how long the ability still runs, `duration` how long it runs in all. 0: no ring is shown.
    float remaining = 0, duration = 0;
    bool canCancel = false;
    engine::Color charging, ready;
  };
  static State read(const Game::MatchView& match, const PlayerAbilityManager& hero);
  static State readHero(const Game::MatchView& match, const PlayerAbilityManager& hero);
  void SetCharge(const State& state, bool isOther);
  void finishCharging(const State& state);
  void startCharging(const State& state);

  engine::Ref<engine::Image> m_ChargingProgress, m_BackgroundGlow, m_AnimationCircle, m_DurationProgress;
  engine::Ref<engine::Object> m_ApexArrows, m_TapToCancel;
  engine::Vector2 m_IconChargingSize{131, 131}, m_IconReadySize{170, 170};
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_RechargedSound;

  PlayerAbilityManager::Index m_Index = PlayerAbilityManager::HERO_ABILITY;
  EntityRef m_ForPlayer;
  std::string m_LoadedFor;
  bool m_WasReady = false;
  TweenManager m_Tweens;
  engine::Tween m_ApexArrowsTween;
};

}  // namespace QV::Gui
