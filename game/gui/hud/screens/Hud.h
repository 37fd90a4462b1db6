#pragma once
// What a player sees and touches while he fights.

#include "engine/core/Tween.h"
#include "framework/gui/GUIWindow.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/enums/GameType.h"

namespace QV::Game {
class HudCamera;
}

namespace QV::Gui {

class HudControlsGui;
class TapIndicator;

// Which game types have it: `KillFeed KillFeedGui + ShownIn gameTypes=[Deathmatch Payload]`
class ShownIn : public engine::Component {
 public:
  bool allows(GameType type) const { return std::ranges::find(m_GameTypes, type) != m_GameTypes.end(); }
  FIELDS(m_GameTypes)

 private:
  std::vector<GameType> m_GameTypes;
};

class Hud : public Corvane::Core::GUIScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void onFrame() override;
  void OnUpdateGame(const Game::MatchView& match);

  void SetDummyForceHidden(bool hidden) { m_DummyForceHidden = hidden; }
  FIELDS(m_OpacityElements, m_MoveIndicator, m_DummyControls, m_Controls, m_RunAwayFromZone)

 protected:
  void EmptyTexts() override {}  // it goes on while it is hidden

 private:
  void lay(const Game::MatchView& match);
  void dim(bool isDimmed);

  engine::Ref<engine::Group> m_OpacityElements;  // that dim while the hero steers something else
  engine::Ref<TapIndicator> m_MoveIndicator;
  engine::Ref<engine::Group> m_DummyControls;  // show where a thumb may rest
  engine::Ref<HudControlsGui> m_Controls;
  engine::Ref<engine::Object> m_RunAwayFromZone;
  bool m_IsLaid = false, m_DummyForceHidden = false, m_OpacityElementsFaded = false;
  engine::Tween m_Dimming;
};

}  // namespace QV::Gui
