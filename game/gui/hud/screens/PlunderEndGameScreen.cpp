#include "game/gui/hud/screens/PlunderEndGameScreen.h"

#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Standings.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(PlunderEndGameScreen)

void PlunderEndGameScreen::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &PlunderEndGameScreen::OnUpdateGame, 10);
}

// While others still play, the ladder shows how many coins they have now.
void PlunderEndGameScreen::OnUpdateGame(const Game::MatchView& match) {
  if (m_Data.showGameEndEvent) return;
  std::vector<LadderRow::Player> players;
  for (const Game::CoinPlace& entry : Game::coinLadder(match.frame)) {
    const bool isLocal = entry.player == match.local;
    const RuntimePlayer* data = match.frame.GetPlayerOrBotDataWithCheck(entry.player);
    players.push_back({.place = entry.place,
                       .name = m_Resources->GetPlayerName(match, entry.player),
                       .hero = m_Resources->GetPlayerSkinName(match, entry.player),
                       .isLocal = isLocal,
                       .score = entry.coins,
                       .assists = -1,
                       .lost = isLocal ? entry.lostCoins : 0,
                       .title = data ? data->title : 0,
                       .flag = data ? data->flag : 0,
                       .hasCrown = entry.place == 1 && entry.coins > 0});
  }
  m_Rows->show<LadderRow>(players);
}

// Once showGameEndEvent is set, the match is over for this player: the button leaves it, even while others play on.
void PlunderEndGameScreen::OnContinueClick() { m_Data.showGameEndEvent ? leave() : EndScreen::OnContinueClick(); }

const char* PlunderEndGameScreen::bottomText(int place) {
  if (place == 0) return "ID_GoBackAndGetYourCoins";
  if (place == 1) return "ID_YouAreTheLegend";
  return place <= 4 ? "ID_YouDidWell" : "ID_BetterLuckNextTime";
}

void PlunderEndGameScreen::Initialize() {
  const auto* end =
      m_Data.showGameEndEvent ? dynamic_cast<const SoloGameEndData*>(m_Data.showGameEndEvent->data.get()) : nullptr;
  m_KilledBy->show(end ? EndGameScreenData() : m_Data);
  m_Timer->setActive(!end);
  m_Rows->show(0, {});
  const Shown before = std::exchange(m_Shown, end ? Shown::Result : Shown::Killer);
  const bool isAfterKiller = end && before == Shown::Killer;
  if (!isAfterKiller) showHeroes(looks(!end), !end);
  m_Winner->object().setActive(end && !m_Data.playersInfo.empty());
  if (m_Winner->object().isSwitchedOn()) {
    const PlayerInfo& first = m_Data.playersInfo[0];
    m_Winner->show(first, ComputeWinStreak(1, 0, first.winStreak));
  }
  m_Title->setText(translated("ID_KilledBy"));
  m_Title->setColor(Graphic::ColorPreset::get().softRed);
  m_WinnerTitle->object().setActive(end);
  m_Badge->object().setActive(false);
  m_Continue->setText(translated(end ? "ID_Exit" : "ID_Continue"));
  m_Sky->show(EndMood::Lost);
  m_BottomText->setText(translated(bottomText(0)));
  m_BottomText->setVisibleCharacters(-1);
  if (end) showPlaces(*end);
  if (end && before != Shown::Result) presentResult(isAfterKiller);
}

static Group& faderOf(Object& part) {
  auto* group = part.get<Group>();
  return group ? *group : part.add<Group>();
}

// The parts of the result come in one after the other, and last the button to leave the match. If the killer is still
// shown, he fades out before the first part comes.
void PlunderEndGameScreen::presentResult(bool afterKiller) {
  auto appears = [](Object& part, float seconds) {
    faderOf(part).setAlpha(0);
    return fadeTo(faderOf(part), 1, seconds);
  };
  constexpr float FADE = 0.25f;  // seconds
  m_Result = Sequence(this);
  if (afterKiller) {
    Group& picture = faderOf(m_Hero->object());
    m_Result.append(fadeTo(picture, 0, FADE)).call([this] { showHeroes(looks(false), false); });
    m_Result.append(fadeTo(picture, 1, FADE));
  } else m_Result.wait(0.2f);
  m_Result.append(appears(m_Title->object(), 0.2f));
  m_Result.join(flyIn(*m_Title->object().rect(), {0, 250}, 0.4f).ease(Ease::OutBack));
  m_Result.join(appears(m_WinnerTitle->object(), 0.3f));
  m_Result.append(appears(m_Rows->object(), 0.2f));
  m_BottomText->setVisibleCharacters(0);
  m_Result.append(tween(*m_BottomText, &Label::visibleCharacters, &Label::setVisibleCharacters,
                        m_BottomText->characterCount(), 0.3f));
  m_Result.join(appears(m_Badge->object(), 0.3f));
  m_Result.wait(0.2f).append(appears(m_Winner->object(), 0.35f));
  m_Result.append(flyIn(*m_Continue->object().parent()->rect(), {0, -600}, 0.4f).ease(Ease::OutBack, 1.1f));
  m_Result.unscaled();  // the match may still run in slow motion
}

void PlunderEndGameScreen::onDisabled() {
  EndScreen::onDisabled();
  m_Shown = Shown::Nothing;
  m_Result.complete();
}

void PlunderEndGameScreen::showPlaces(const SoloGameEndData& end) {
  std::vector<LadderRow::Player> players;
  int localPlace = INT_MAX;
  bool isOut = false;  // the player is dead for good and not first, so the title says that he died
  for (const auto& entry : end.playersForPlaces) {
    const auto* player = dynamic_cast<const PlunderEndGamePlayerData*>(entry.get());
    if (!player) continue;
    const int place = int(players.size()) + 1;
    if (player->isLocal) {
      localPlace = place;
      isOut = place > 1 && player->isEliminated;
    }
    players.push_back(LadderRow::of(*player, m_Resources->GetSkinName(player->legendLink), place, player->coins));
    players.back().isOut = place > 1 && player->isEliminated;
    players.back().hasCrown = place == 1 && player->coins > 0;
    players.back().oldStreak = player->originalWinstreak;
    players.back().streak = ComputeWinStreak(place, 0, player->originalWinstreak);
  }
  m_Rows->show<LadderRow>(players);
  const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  const bool isRaid = mode && !mode->isPvp();
  m_Title->setText(isOut ? translated("ID_YouDied")
                         : translated("ID_XFinished", translated(isRaid ? "ID_RaidSmp" : "ID_PlunderSmp")));
  const auto& colors = Graphic::ColorPreset::get();
  m_Title->setColor(isOut ? colors.softRed : colors.lightBlue);
  m_Sky->show(m_Data.isWon() ? EndMood::Won : isOut ? EndMood::Lost : EndMood::Over);
  showPodium(localPlace);
  m_WinnerTitle->setText(translated(isOut ? "ID_Leader" : "ID_Winner"));
  m_WinnerTitle->get<Image>()->setColor(isOut ? colors.lightBlue : colors.gold);
  m_BottomText->setText(translated(localPlace == 1 && !m_Data.isWon() ? "ID_YouDidWell" : bottomText(localPlace)));
}

void PlunderEndGameScreen::showPodium(int place) {
  constexpr int PODIUM = 3;
  if (place > PODIUM) return;
  m_Badge->object().setActive(true);
  m_Badge->setText(translated("ID_TopX", place == 1 ? 1 : PODIUM));
  delayedCall(this, 0.3f, [this, place] {
    PlaySound(SoundEntryBase::named("PlunderEndGameScreen.EndPlaceSound" + std::to_string(place)));
  }).unscaled();
}

}  // namespace QV::Gui
