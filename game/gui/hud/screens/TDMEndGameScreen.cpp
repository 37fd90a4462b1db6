#include "game/gui/hud/screens/EndScreens.h"
#include "simulation/model/ModeSpecificData.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(TDMEndGameScreen)

void TDMEndGameScreen::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &TDMEndGameScreen::OnUpdateGame, 10);
}

void TDMEndGameScreen::Initialize() {
  const TeamEndGameDataBase* data = m_Data.teams();
  if (!data) return;
  const GameMatchResult result = data->gameMatchResult;
  const bool goesOn = result == GameMatchResult::NotFinished;
  m_KilledBy->show(goesOn ? m_Data : EndGameScreenData());
  m_Timer->object().setActive(goesOn);
  m_Title->setText(Text(goesOn                            ? "ID_KilledBy"
                        : result == GameMatchResult::Win  ? "ID_YourTeamWon"
                        : result == GameMatchResult::Draw ? "ID_Draw"
                                                          : "ID_YourTeamLost"));
  m_Title->setColor(*paletteColor(result == GameMatchResult::Win    ? "friend"
                                  : result == GameMatchResult::Draw ? "white"
                                                                    : "enemy"));
  std::vector<HeroLook> heroes;
  if (goesOn) heroes = looks(true);
  else {
    const auto& best = result == GameMatchResult::Lost ? data->GetOtherTeam() : data->GetLocalTeam();
    for (size_t i = 0; i < best.players.size() && i < 3; i++) heroes.push_back(lookOf(best.players[i].legendLink));
  }
  showHeroes(heroes);
  showSides(*data);
}

void TDMEndGameScreen::showSides(const TeamEndGameDataBase& data) {
  auto show = [](Tiles& rows, Label& score, const TeamEndDataBase& team) {
    std::vector<LadderRow::Player> players;
    for (const auto& player : team.players)
      players.push_back({int(players.size()) + 1, player.playerName,
                         std::string(nameOf(HeroName(player.legendLink.ability))), player.isLocal, player.kills,
                         player.assists});
    rows.show<LadderRow>(players);
    score.setText(NumberFormatting::Format(team.totalKills));
  };
  show(*m_LeftRows, *m_LeftScore, data.GetLocalTeam());
  show(*m_RightRows, *m_RightScore, data.GetOtherTeam());
}

// While others fight on, their kills go on counting.
void TDMEndGameScreen::OnUpdateGame(const Game::MatchView& match) {
  const TeamEndGameDataBase* told = m_Data.teams();
  if (!told || told->gameMatchResult != GameMatchResult::NotFinished) return;
  TeamEndGameDataBase now = *told;
  for (TeamEndDataBase& team : now.teams) {
    for (EndGamePlayerKillAssist& player : team.players)
      player.kills = match.frame.Global().playerHolders[player.playerNum].killed;
    team.CountAndSort();
  }
  showSides(now);
}

}  // namespace QV::Gui
