#include "game/gui/hud/screens/EndScreens.h"
#include "game/gui/hud/screens/RoundScreens.h"
#include "game/gui/hud/screens/SpectateScreen.h"

namespace QV::Gui {

COMPONENT(EndGameScreen)

void EndGameScreen::Initialize() {
  const bool isWon = m_Data.localPlace == 1, hasOtherWon = m_Data.localPlace == -1, isDead = !isWon && !hasOtherWon;
  m_Title->setText(hasOtherWon ? Text("ID_Winner") : Text("ID_YouPlacedHsX", m_Data.localPlace));
  m_Title->setColor(*paletteColor(isWon ? "action" : "white"));
  m_Subtitle->setText(isWon ? Text("ID_AnAbsoluteLegend") : isDead ? Text("ID_EliminatedBy") : "");
  m_Subtitle->setColor(*paletteColor(isWon ? "action" : "enemy"));
  showHeroes(looks(isDead));
  m_KilledBy->show(isDead ? m_Data : EndGameScreenData());
  std::string names;
  if (!isDead)
    for (const auto& player : m_Data.playersInfo) names += (names.empty() ? "" : " & ") + player.name;
  m_Name->setText(names);
  const bool isOne = !isDead && m_Data.playersInfo.size() == 1;
  m_HeroName->setText(isOne ? Text("ID_AsX", heroName(m_Data.playersInfo[0].legendLink)) : "");
}

// Those who are out watch the others.
void EndGameScreen::OnContinueClick() {
  if (goesOn()) menu().Get<SpectateScreen>()->ShowScreen();
  else if (m_Control && m_Control->gameWaitingNextRound()) menu().Get<RoundEndScreen>()->ShowLastPrepare();
  else leave();
}

}  // namespace QV::Gui
