#include "game/gui/hud/screens/EndGameScreen.h"

#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/screens/RoundScreens.h"
#include "game/gui/hud/screens/SpectateScreen.h"

namespace QV::Gui {

COMPONENT(EndGameScreen)

void EndGameScreen::Initialize() {
  m_Arrival.complete();
  const auto& colors = Graphic::ColorPreset::get();
  const bool isWon = m_Data.isWon(), isDraw = m_Data.hasNoWinner(), hasOtherWon = m_Data.hasOtherWon(),
             isDead = !isWon && !isDraw && !hasOtherWon;
  const std::string place = NumberFormatting::Format(m_Data.localPlace);
  const std::string placed = translated("ID_YouPlacedHsX", isWon ? place : colors.ColorText(place, colors.azure));
  m_Title->setText(isDraw ? translated("ID_Draw") : hasOtherWon ? translated("ID_Winner") : placed);
  m_Title->setColor(*paletteColor(isWon ? "action" : "white"));
  m_Wings->show(*paletteColor(isWon || hasOtherWon ? "action" : "dim"));
  const bool isAlone = m_Data.playersInfo.size() == 1;
  m_Subtitle->setText(isDead             ? translated("ID_EliminatedBy")
                      : isWon && isAlone ? translated("ID_AnAbsoluteLegend")
                                         : "");
  m_Subtitle->setColor(isDead ? colors.softRed : *paletteColor("action"));
  if (hasOtherWon) PlaySound(SoundEntryBase::named("OtherWinSound"));
  m_Continue->setText(translated(isDead ? "ID_Continue" : "ID_Exit"));
  m_Sky->show(isWon ? EndMood::Won : isDead ? EndMood::Lost : EndMood::Over);
  const std::vector<HeroLook> heroes = looks(isDead);
  const float size = heroes.size() < 3 ? 1200 : 900;  // one or two heroes have a larger stage
  Rect& stage = *m_Hero->object().rect();
  stage.setSize({stage.size().x, size});
  // Of two heroes, the first stands in the middle of the stage: the shift centres the pair on the screen.
  stage.setAnchoredPosition({heroes.size() == 2 ? 0.2f * size : 0, stage.anchoredPosition().y});
  showHeroes(heroes, isDead);
  const bool isByPlayer = isDead && !m_Data.playersInfo.empty() && m_Data.playersInfo[0].isPlayer;
  m_Killer->object().setActive(isByPlayer);
  if (isByPlayer)  // the killer fights on: his streak stays as it is
    m_Killer->show(m_Data.playersInfo[0], m_Data.playersInfo[0].winStreak, colors.playerEnemy);
  m_KilledBy->show(isDead ? m_Data : EndGameScreenData(), isByPlayer);
  Rect& cause = *m_KilledBy->object().rect();
  cause.setSize({cause.size().x, isByPlayer ? 310.f : 250.f});  // more room if the killer's card lies on this plate
  auto present = [this, &colors](int i, Object& card) {
    const Events::PlayerInfo& player = m_Data.playersInfo[size_t(i)];
    card.get<PlayerAndHeroInfoGui>()->show(
        player, ComputeWinStreak(1, 0, player.winStreak),
        player.isLocalTeam ? colors.GetInPartyColor(player.inPartyIndex) : colors.playerEnemy, player.winStreak);
  };
  const int winners = isDead ? 0 : int(m_Data.playersInfo.size());
  m_Players->show(winners > 2 ? 0 : winners, present);
  m_Team->show(winners > 2 ? winners : 0, present);
  arrive();
}

void EndGameScreen::arrive() {
  m_Arrival = Sequence(this);
  m_Arrival.insert(0, flyIn(*m_Title->object().rect(), {0, 1000}, 0.5f));
  m_Arrival.insert(0.3f, m_Wings->flyIn(0.5f));
  m_Arrival.insert(0.5f, flyIn(*m_Continue->object().parent()->rect(), {0, -700}, 0.6f));
  m_Arrival.unscaled();  // the match may still run in slow motion
}

void EndGameScreen::onDisabled() {
  EndScreen::onDisabled();
  m_Arrival.complete();
}

// While the match goes on, players who are out of it can watch the others.
void EndGameScreen::OnContinueClick() {
  if (goesOn()) menu().Get<SpectateScreen>()->ShowScreen();
  else if (m_Control && m_Control->gameWaitingNextRound()) menu().Get<RoundEndScreen>()->ShowLastPrepare();
  else leave();
}

}  // namespace QV::Gui
