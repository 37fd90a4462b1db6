#pragma once
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "framework/device/PlayerInput.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

// The button for a dash in the direction in which the hero walks or, if he stands, looks. In a car it uses the nitro.
class DashButton : public engine::Component {
 public:
  NEEDS(m_LocalInput)
  void Construct(Game::SimGuiUpdater& updater);
  void onCreated() override;
  void onEnabled() override;
  void OnUpdateGame(const Game::MatchView& match);

  engine::Event<> DashDone;  // the player has pressed the button: sent just before the dash command
  void setDenyControl(bool deny) { m_Button->object().setActive(!deny); }
  FIELDS(m_Button, m_Look, m_Cooldown, m_Icon, m_BlackRdyHighlight)

 private:
  struct State {
    bool ready = false;
    float cooldown = 0;  // the part of the waiting time that is left
    bool inCar = false;
  };
  static State read(const Game::MatchView& match);

  engine::Ref<Game::LocalInput> m_LocalInput;
  engine::Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;
  engine::Ref<engine::Group> m_Look;
  engine::Ref<engine::Image> m_Cooldown, m_Icon;
  engine::Ref<engine::Object> m_BlackRdyHighlight;
};

}  // namespace QV::Gui
