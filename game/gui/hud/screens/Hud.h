#pragma once
// What a player sees and touches while he fights.

#include "engine/core/Tween.h"
#include "framework/gui/GUIWindow.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/enums/GameType.h"

namespace QV::Game {
class HudCamera;
}

namespace QV::Gui {

class GameplayCard;
class HudControlsGui;
class TapIndicator;

// Shows its object in some game types only. To add it, write in a .template file:
// `KillFeed KillFeedGui + ShownIn gameTypes=[Deathmatch Payload]`
class ShownIn : public engine::Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) {
    updater.Register(*this, &ShownIn::OnUpdateGame, 0, Game::Hears::Always);
  }
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_GameTypes)

 private:
  std::vector<GameType> m_GameTypes;
  // Whether OnUpdateGame() has shown or hidden the object. It does so only once, as a lesson may hide the object later.
  bool m_IsDecided = false;
};

// Marks a group outside of the HUD that, like the HUD's own, stays hidden until the match has been introduced.
class WaitsForIntro : public engine::Component {};

class Hud : public Corvane::Core::GUIScreen {
 public:
  NEEDS(m_GameFlow, m_HudCamera)
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void onFrame() override;
  void onDisabled() override;
  void OnUpdateGame(const Game::MatchView& match);

  void ShowCoinGoal();  // called when the lesson about coins begins
  void SetDummyForceHidden(bool hidden) { m_DummyForceHidden = hidden; }
  FIELDS(m_MainElements, m_Intro, m_OpacityElements, m_MoveIndicator, m_DummyControls, m_Controls, m_RunAwayFromZone)

 protected:
  void emptyTexts() override {}  // keeps its texts, as the match goes on while the HUD is hidden

 private:
  void lay(const Game::MatchView& match);
  void introduce(const Game::MatchView& match);                     // tells once what this match is about
  void present(std::string_view picture, const std::string& text);  // shows a card; the rest of the HUD waits
  void showSignsToLanded(const Game::MatchView& match);
  void showSigns();
  void dim(bool isDimmed);
  std::vector<engine::Group*> waiting() const;

  engine::OptionalRef<IGameFlow> m_GameFlow;
  engine::Ref<Game::HudCamera> m_HudCamera;
  engine::Ref<engine::Group> m_MainElements;  // the score and the like; hidden until the match has been introduced
  engine::Ref<GameplayCard> m_Intro;
  engine::Ref<engine::Group> m_OpacityElements;  // dimmed while the hero steers something else
  engine::Ref<TapIndicator> m_MoveIndicator;
  engine::Ref<engine::Group> m_DummyControls;  // show where a thumb may rest
  engine::Ref<HudControlsGui> m_Controls;
  engine::Ref<engine::Object> m_RunAwayFromZone;
  bool m_GameplayIntroPlayed = false, m_AreSignsWaiting = false;
  bool m_IsLaid = false, m_DummyForceHidden = false, m_OpacityElementsFaded = false;
  engine::Tween m_Dimming;
  engine::Sequence m_InitialSequence;
};

}  // namespace QV::Gui
