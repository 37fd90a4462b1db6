#include "game/gui/hud/screens/EndScreens.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(PlunderEndGameScreen)

std::string_view PlunderEndGameScreen::bottomText(int place) {
  if (place == 0) return "ID_GoBackAndGetYourCoins";
  if (place == 1) return "ID_YouAreTheLegend";
  return place <= 4 ? "ID_YouDidWell" : "ID_BetterLuckNextTime";
}

void PlunderEndGameScreen::Initialize() {
  const auto* end =
      m_Data.showGameEndEvent ? dynamic_cast<const SoloGameEndData*>(m_Data.showGameEndEvent->data.get()) : nullptr;
  m_KilledBy->show(end ? EndGameScreenData() : m_Data);
  m_Rows->object().setActive(end);
  showHeroes(looks(!end));
  m_Name->setText(end && !m_Data.playersInfo.empty() ? m_Data.playersInfo[0].name : "");
  m_Title->setText(Text("ID_KilledBy"));
  m_Title->setColor(*paletteColor("enemy"));
  m_WinnerTitle->setText("");
  m_BottomText->setText(Text(std::string(bottomText(0))));
  if (end) showPlaces(*end);
}

void PlunderEndGameScreen::showPlaces(const SoloGameEndData& end) {
  std::vector<LadderRow::Player> players;
  int localPlace = INT_MAX;
  bool isAlive = true;
  for (const auto& entry : end.playersForPlaces) {
    const auto* player = dynamic_cast<const PlunderEndGamePlayerData*>(entry.get());
    if (!player) continue;
    const int place = int(players.size()) + 1;
    if (player->isLocal) localPlace = place, isAlive = !player->isEliminated;
    players.push_back({place, player->playerName, std::string(nameOf(HeroName(player->legendLink.ability))),
                       player->isLocal, player->coins, -1});
  }
  m_Rows->show<LadderRow>(players);
  m_Title->setText(isAlive ? Text("ID_XFinished", Text("ID_PlunderSmp")) : Text("ID_YouDied"));
  m_Title->setColor(*paletteColor(isAlive ? "friend" : "enemy"));
  m_WinnerTitle->setText(Text(isAlive ? "ID_Winner" : "ID_Leader"));
  m_BottomText->setText(Text(std::string(bottomText(localPlace))));
}

}  // namespace QV::Gui
