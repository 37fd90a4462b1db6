#pragma once
// Where the controls of a match lie: with or without a button to shoot, and mirrored for left-handed players.

#include "engine/core/Rect.h"
#include "framework/gui/GUIModule.h"
#include "game/flow/player/SettingsManager.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

// A control that lies elsewhere for heroes without a button to shoot or dash, and is mirrored for left-handed players.
class AdjustingLayoutElement : public engine::Component {
 public:
  struct PosData {
    engine::Vector2 anchorMin, anchorMax, pivot, anchoredPosition;
  };
  void ApplySettings(bool hasButtons, bool leftHanded);
  engine::Vector2 GetCurrentPosition() const { return object().rect()->anchoredPosition(); }
  FIELDS(m_Automatic, m_StaticDuringFlips)

 private:
  engine::Vector2 m_Automatic;       // added to its position if the hero needs no button to shoot or dash
  bool m_StaticDuringFlips = false;  // true: it isn't mirrored for left-handed players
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
  bool m_IgnoredTouches = false;  // whether the stick ignored new touches in the last frame
};

}  // namespace QV::Gui
