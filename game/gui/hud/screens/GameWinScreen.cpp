#include "game/gui/hud/screens/GameWinScreen.h"

#include "engine/effects/Particles.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/screens/EndScreen.h"
#include "simulation/model/CoinModes.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(GameWinScreen)

void GameWinScreen::ShowScreen(const EndGameScreenData& data) {
  m_Data = data;
  GUIScreen::ShowScreen();
}

GameWinScreen::Words GameWinScreen::words() const {
  const GameType type = m_Data.gameType;
  const bool isWon = m_Data.isWon();
  if (type == GameType::HeadHunter || type == GameType::Teambattle || type == GameType::TeamDominance ||
      type == GameType::Payload) {
    const bool isDraw = m_Data.resultOfSides() == GameMatchResult::Draw || m_Data.hasNoWinner();
    return {"", translated(isDraw ? "ID_Draw" : isWon ? "ID_Tdm_win" : "ID_Tdm_loss"), isWon, !isDraw};
  }
  if (isWon && type == GameType::Tutorial) return {translated("ID_Bootcamp"), translated("ID_Completed"), true};
  if (isWon && type == GameType::TeamDeathmatch) return {"", translated("ID_Tdm_win"), true};
  if (isWon) return {translated("ID_YouAre"), translated("ID_Legend"), true};
  const GameEndEventData& end = *m_Data.showGameEndEvent->data;
  if (!end.showResultScreen)
    return {"", translated(end.showForMe ? "ID_Defeated" : "ID_Winner"), false, end.showForMe,
            isAboutCoins(type) ? 2.f : 4.f};
  return {"", "", false, false, isAboutCoins(type) || type == GameType::TeamDeathmatch ? 2.f : 4.f};
}

void GameWinScreen::Initialize() {
  const Words said = words();
  m_Timer = said.seconds;
  m_Above->setText(said.above);
  m_Result->setText(said.result);
  const auto& colors = Graphic::ColorPreset::get();
  m_Result->setColor(!said.above.empty() ? *paletteColor("action")
                     : said.isWon        ? colors.tdmWinText
                                         : colors.tdmLossText);
  m_Confetti->setActive(false);
  PlaySound(said.isWon ? m_GameWinSound : m_GameEndSound);
  animate(said);
}

// A winner sees the end of the fight before the words cover it.
void GameWinScreen::animate(const Words& words) {
  m_ShowSequence.kill();
  const float start = words.isWon ? 1.6f : 0;
  Rect &above = *m_Above->object().rect(), &result = *m_Result->object().rect();
  above.setAnchoredPosition({0, 1700});
  result.setAnchoredPosition({-1400, 0});
  m_Result->setAlpha(0);  // in a wide window, this place can be seen
  // A defeat is told in smaller letters. A draw has no dark band behind it, and would be hard to read.
  m_Result->object().setLocalScale(Vector3::one() * (!words.isWon && words.hasGlow ? 0.66f : 1));
  m_Glow->object().setLocalScale(Vector3::one() * 0.0001f);
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = !words.above.empty() ? *paletteColor("action")
                      : words.isWon        ? colors.tdmWinGlow
                                           : colors.tdmLossGlow;
  m_Glow->setEdgeColor(color);
  m_Glow->setShadowColor(color.withAlpha(0.5f));
  m_Glow->object().setActive(words.hasGlow);
  m_ShowSequence = Sequence(this);
  m_ShowSequence.insert(start, anchorTo(above, {0, 160}, 0.5f).ease(Ease::OutCubic));
  const float resultComes = start + (words.above.empty() ? 0 : 0.33f);
  m_ShowSequence.insert(resultComes, anchorTo(result, {0, 0}, 0.5f).ease(Ease::OutBack));
  m_ShowSequence.insert(resultComes, fadeTo(*m_Result, 1, 0.1f));
  m_Wings->object().setActive(!words.above.empty());
  m_Wings->show(color);
  m_ShowSequence.insert(start + 0.55f, m_Wings->flyIn(0.6f));
  m_ShowSequence.insert(start + 0.3f, scaleTo(m_Glow->object(), 1, 0.3f));
  if (words.isWon) m_ShowSequence.callAt(start, [this] { m_Confetti->setActive(true); });
  m_ShowSequence.unscaled();
}

void GameWinScreen::onDisabled() {
  GUIScreen::onDisabled();
  m_ShowSequence.kill();
}

void GameWinScreen::onFrame() {
  // The timer runs only once this screen is fully open, as the next screen would be refused before that. Without this
  // rule, the long frame after a pause of the app could end the timer while the screen still opens.
  if (!m_GuiModule->isScreenStateMachineInIdleState() || m_Timer <= 0) return;
  m_Timer -= Time::unscaledDelta();
  if (m_Timer <= 0) goOn();
}

void GameWinScreen::goOn() {
  if (!m_Data.showGameEndEvent->data->showResultScreen) {
    if (m_Control) m_Control->EndGame(false);
    return;
  }
  endScreenFor(menu(), m_Data).ShowScreen(m_Data);
}

}  // namespace QV::Gui
