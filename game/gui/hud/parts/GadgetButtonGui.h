#pragma once
#include "framework/basics/TweenManager.h"
#include "game/gui/hud/parts/AbilityButtonGui.h"
#include "simulation/model/AbilityComponents.h"

namespace QV::Gui {

// The button for one of the two gadgets that a hero carries. A tap uses the gadget, a long press throws it away.
class GadgetButtonGui : public AbilityButtonGui {
 public:
  void onFrame() override;
  void onDisabled() override;

  GadgetType loadedGadget() const { return m_LoadedGadget; }
  bool denyThrow = false;  // for tutorials
  FIELDS(m_GadgetIndex, m_Ground, m_GadgetBackground, m_Glow, m_QualityIndicators, m_ThrowIndicator, m_AnimationPickup,
         m_ChargingProgress, m_ThrowSound)

 protected:
  int8_t abilityIndex() const override { return m_GadgetIndex; }
  void OnUpdateGame(const Game::MatchView& match) override;

 private:
  void load(GadgetType gadget);
  void SetQuality(int quality);
  void Animate();

  int8_t m_GadgetIndex = 0;  // the gadget slot that the button belongs to
  engine::Ref<engine::Image> m_Ground;
  engine::Ref<engine::Image> m_GadgetBackground;  // in the colour of its quality, while it is ready
  engine::Ref<engine::Image> m_Glow, m_ThrowIndicator, m_AnimationPickup, m_ChargingProgress;
  std::vector<engine::Ref<engine::Image>> m_QualityIndicators;
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_ThrowSound;

  GadgetType m_LoadedGadget = GadgetType::NOABILITY;
  bool m_IsLocal = false;
  int m_LastQuality = 0;
  TweenManager m_TweenManager;
};

}  // namespace QV::Gui
