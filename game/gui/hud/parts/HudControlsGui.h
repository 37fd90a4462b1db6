#pragma once
// Where the controls of a match lie: for both ways to shoot, and mirrored for left-handed players.

#include "engine/core/Rect.h"
#include "framework/gui/GUIModule.h"
#include "game/flow/player/SettingsManager.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

// Its place in the template is the one beside buttons to shoot and dash. Where heroes need neither it may have another.
class AdjustingLayoutElement : public engine::Component {
 public:
  struct PosData {
    engine::Vector2 anchorMin, anchorMax, pivot, anchoredPosition;
  };
  void ApplySettings(bool hasButtons, bool leftHanded);
  engine::Vector2 GetCurrentPosition() const { return object().rect()->anchoredPosition(); }
  FIELDS(m_Automatic, m_StaticDuringFlips)

 private:
  engine::Vector2 m_Automatic;       // how far it moves where heroes need no buttons for that
  bool m_StaticDuringFlips = false;  // left-handed players see it at the same place
  std::optional<PosData> m_Manual;
};

engine::Vector2 middleOf(const engine::Object& button);  // pixels

class HudControlsGui : public engine::Component {
 public:
  NEEDS(m_LocalInput, m_GuiModule, m_SettingsManager)
  void Show(bool manualShoot, bool dashOnButton);  // what this hero needs buttons for
  void Hide() { object().setActive(false); }
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_Shoot, m_Dash, m_Ability, m_Gadget1, m_Gadget2, m_DummyControls)

 private:
  engine::Ref<engine::Object> m_Shoot, m_Dash, m_Ability, m_Gadget1, m_Gadget2;
  engine::Ref<engine::Object> m_DummyControls;  // shows where a thumb may rest
  engine::Ref<Game::LocalInput> m_LocalInput;
  engine::Ref<Corvane::Core::GUIModule> m_GuiModule;
  engine::OptionalRef<SettingsManager> m_SettingsManager;
  bool m_WasDeaf = false;  // the stick, in the last picture
};

}  // namespace QV::Gui
