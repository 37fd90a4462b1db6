#pragma once
#include "game/gui/hud/screens/EndScreen.h"

namespace QV::Gui {

// The end screen of modes in which coins count.
class PlunderEndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  void onDisabled() override;
  void OnContinueClick() override;
  void Construct(Game::SimGuiUpdater& updater);
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_Title, m_Timer, m_KilledBy, m_WinnerTitle, m_Winner, m_Badge, m_Rows, m_BottomText)

 private:
  static const char* bottomText(int place);
  void presentResult(bool afterKiller);
  void showPodium(int place);
  void showPlaces(const Events::SoloGameEndData& end);
  Ref<Label> m_Title, m_WinnerTitle, m_BottomText;
  Ref<Object> m_Timer;
  Ref<PlayerAndHeroInfoGui> m_Winner;
  Ref<Label> m_Badge;  // for a place on the podium
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_Rows;
  enum class Shown { Nothing, Killer, Result } m_Shown = Shown::Nothing;
  Sequence m_Result;
};

}  // namespace QV::Gui
