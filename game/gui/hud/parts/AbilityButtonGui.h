#pragma once
// A button that uses the hero's ability or a gadget when it is tapped briefly. The simulation chooses the target.

#include "engine/interface/Image.h"
#include "framework/device/PlayerInput.h"
#include "framework/device/SoundsManager.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

class AbilityButtonGui : public engine::Component {
 public:
  NEEDS(m_LocalInput, m_SoundsManager)
  void Construct(Game::SimGuiUpdater& updater);
  void onCreated() override;
  void onDisabled() override;

  engine::Event<> AbilityDone;  // after each command that the button sent
  bool forceDeny = false;       // for tutorials: taps do nothing, and a hidden button stays hidden
  FIELDS(m_Button, m_Icon, m_UseSound)

 protected:
  virtual int8_t abilityIndex() const = 0;
  virtual void OnDoAbility() {}
  virtual void OnUpdateGame(const Game::MatchView& match) = 0;  // called while the button is hidden, too
  void play(const Corvane::Core::SoundEntryBase* sound) const;

  bool m_Active = false;  // whether a tap does something
  engine::Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;
  engine::Ref<engine::Image> m_Icon;
  engine::Ref<Game::LocalInput> m_LocalInput;

 private:
  void OnClick(float holdTime);
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_UseSound;
  engine::OptionalRef<Corvane::Core::SoundsManager> m_SoundsManager;
};

}  // namespace QV::Gui
