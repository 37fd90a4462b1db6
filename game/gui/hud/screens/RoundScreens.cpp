#include "game/gui/hud/screens/RoundScreens.h"

#include "game/gui/hud/screens/EndScreens.h"
#include "game/gui/hud/screens/Hud.h"
#include "simulation/model/Frame.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(RoundEndScreen)
COMPONENT(SurvivedScreen)

void RoundEndScreen::Construct(Game::SimGuiUpdater& updater, Game::IMatchControl* control) {
  m_Control = control;
  updater.Register(*this, &RoundEndScreen::OnUpdateGame);
}

void RoundEndScreen::PrepareTournament(const ShowRoundEndTournament& data) {
  m_Tournament = data;
  m_TeamBattle = nullptr;
}

void RoundEndScreen::ShowScreen(const ShowRoundEndTournament& data) {
  PrepareTournament(data);
  (void)ShowInternally(1);
}

void RoundEndScreen::ShowScreen(const ShowRoundEndTeamBattle& data) {
  m_TeamBattle = data.gameData;
  (void)ShowInternally(0);
}

// After the last picture of the round. Who has landed in the next one by then, or is out, isn't disturbed.
Task<> RoundEndScreen::ShowInternally(float waited) {
  while (waited < 1 || !m_GuiModule->isScreenStateMachineInIdleState()) {
    co_await nextFrame();
    waited += Time::delta();
  }
  GUIScreen* current = m_GuiModule->currentScreen;
  if (dynamic_cast<EndGameScreen*>(current) || dynamic_cast<Hud*>(current) || current == this) co_return;
  GUIScreen::ShowScreen();
}

void RoundEndScreen::Initialize() {
  m_ShowedSeconds = -1;
  m_Counter->setText("");
  m_Exit->setActive(false);
  m_Stars->object().setActive(m_TeamBattle != nullptr);
  m_Rows->object().setActive(!m_TeamBattle);
  if (m_TeamBattle) showTeamBattle();
  else if (m_Tournament) showTournament();
}

void RoundEndScreen::showTeamBattle() {
  const auto& rounds = m_TeamBattle->roundsInfo;
  const size_t number = size_t(std::max(1, m_TeamBattle->roundNumber));
  const bool isWon = number <= rounds.size() && rounds[number - 1] == WipeoutRoundState::Won;
  m_Title->setText(Text("ID_RoundX", int(number)));
  m_Result->setText(Text(isWon ? "ID_Won" : "ID_Lost"));
  m_Result->setColor(*paletteColor(isWon ? "friend" : "enemy"));
  m_Stars->show(int(rounds.size()), [&](int i, Object& star) {
    const WipeoutRoundState state = rounds[size_t(i)];
    star.get<Image>()->setColor(state == WipeoutRoundState::Won    ? *paletteColor("friend")
                                : state == WipeoutRoundState::Lost ? *paletteColor("enemy")
                                                                   : Color{1, 1, 1, 0.25f});
  });
}

// Who goes on stands first, then the last ones to leave.
void RoundEndScreen::showTournament() {
  std::vector<LadderRow::Player> players;
  int left = 0;
  for (size_t i = 0; i < m_Tournament->players.size(); i++) {
    const auto& line = m_Tournament->players[i];
    left += line.playerPosition < 0;
    players.push_back({std::max(0, line.playerPosition), line.playerName,
                       std::string(nameOf(HeroName(line.legend.ability))), int(i) == m_Tournament->youIndex, 0, -1});
  }
  std::ranges::stable_sort(players, {}, &LadderRow::Player::place);
  m_Title->setText(Text("ID_RoundX", m_Tournament->finishedRound));
  m_Result->setText(Text("ID_PLAYERS_LEFT_X", left));
  m_Result->setColor(*paletteColor("friend"));
  m_Rows->show<LadderRow>(players);
}

void RoundEndScreen::OnUpdateGame(const Game::MatchView& match) {
  const Frame& f = match.frame;
  const int seconds = (f.Global().mapData.roundStartFrame - f.Number - 1 + f.UpdateRate()) / f.UpdateRate();
  if (std::exchange(m_ShowedSeconds, seconds) != seconds)
    m_Counter->setText(Text("ID_NextRoundInX", NumberFormatting::FormatTimeCountdown(std::max(0, seconds))));
  m_Exit->setActive(!m_TeamBattle && match.local.valid() &&
                    f.Global().playerHolders[match.local].state == PlayerState::Dead);
}

void RoundEndScreen::OnBack() {
  if (m_Exit->isSwitchedOn() && m_Control) m_Control->EndGame(false);
}

// ---- Joy

void SurvivedScreen::ShowScreen(const ShowRoundEndTournament& data) {
  m_Data = data;
  GUIScreen::ShowScreen();
}

void SurvivedScreen::Initialize() {
  m_ContinueTime = Time::now() + SHOW_TIME;
  if (m_SoundsManager) m_SoundsManager->PlayMenuSound(m_SurvivedSound, false, SoundLayers::GUI_INFO_LAYER);
  Object& picture = m_Picture->object();
  picture.setLocalScale(Vector3::one() * 0.001f);
  scaleTo(picture, 1, 0.3f).ease(Ease::OutBack).delay(0.3f);
  Rect& text = *m_Text->object().rect();
  text.setAnchoredPosition({1400, text.anchoredPosition().y});
  anchorXTo(text, 0, 0.45f).ease(Ease::OutBack).delay(0.3f);
}

void SurvivedScreen::onFrame() {
  if (!m_Data || Time::now() < m_ContinueTime) return;
  menu().Get<RoundEndScreen>()->ShowScreen(*std::exchange(m_Data, std::nullopt));
}

}  // namespace QV::Gui
