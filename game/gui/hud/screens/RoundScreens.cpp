#include "game/gui/hud/screens/RoundScreens.h"

#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/Hud.h"
#include "game/gui/hud/screens/SpawnScreens.h"
#include "simulation/model/Frame.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(RoundEndScreen)
COMPONENT(SurvivedScreen)

void RoundEndScreen::Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &RoundEndScreen::OnUpdateGame); }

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

// Lets the player see the end of the round for a second before this screen covers it. `waited`: the part of this second
// that is already over.
Task<> RoundEndScreen::ShowInternally(float waited) {
  while (waited < 1 || !m_GuiModule->isScreenStateMachineInIdleState()) {
    co_await nextFrame();
    waited += Time::delta();
  }
  // This screen comes too late if the player is already in the next round, or sees his final result.
  GUIScreen* current = m_GuiModule->currentScreen;
  if (dynamic_cast<EndGameScreen*>(current) || dynamic_cast<Hud*>(current) || dynamic_cast<PickSpawnScreen*>(current) ||
      dynamic_cast<TapToLandScreen*>(current) || current == this)
    co_return;
  GUIScreen::ShowScreen();
}

void RoundEndScreen::Initialize() {
  m_Sequence.complete(false);
  m_ShowedSeconds = -1;
  m_Counter->setText("");
  m_Exit->setActive(false);
  m_Stars->show(0, {});
  m_Rows->show(0, {});
  m_Duel->show(0, {});
  m_Versus->setText("");
  m_CountGlow->object().setActive(false);
  for (int place : {0, 1, 2}) m_Hero->clear(place);
  m_Hero->object().setActive(false);  // an empty stage would still show a shadow
  m_Sky->show(EndMood::Over);
  if (m_TeamBattle) showTeamBattle();
  else if (m_Tournament) showTournament();
}

void RoundEndScreen::onDisabled() {
  GUIScreen::onDisabled();
  m_Sequence.complete(false);  // all parts are at their places when the screen comes again
}

void RoundEndScreen::showTeamBattle() {
  const auto& rounds = m_TeamBattle->roundsInfo;
  const size_t number = size_t(std::max(1, m_TeamBattle->roundNumber));
  const WipeoutRoundState result = number <= rounds.size() ? rounds[number - 1] : WipeoutRoundState::Lost;
  // A round that nobody has won is recorded as NotPlayed, and shown as a draw.
  const bool isWon = result == WipeoutRoundState::Won, isLost = result == WipeoutRoundState::Lost;
  m_Title->setText(translated("ID_RoundX", int(number)));
  m_Result->setText(translated(isWon ? "ID_Won" : isLost ? "ID_Lost" : "ID_Draw"));
  const auto& colors = Graphic::ColorPreset::get();
  m_Result->setColor(isWon ? colors.azure : isLost ? colors.softRed : colors.white);
  m_Sky->show(isWon ? EndMood::Won : isLost ? EndMood::Lost : EndMood::Over);
  const auto& winners = !isLost ? m_TeamBattle->GetLocalTeam() : m_TeamBattle->GetOtherTeam();
  for (size_t i = 0; i < std::min<size_t>(3, winners.players.size()); i++)
    showHero(winners.players[i].legendLink, int(i));
  m_Stars->show(int(rounds.size()), [&](int i, Object& star) {
    const WipeoutRoundState state = rounds[size_t(i)];
    star.get<Image>()->setColor(state == WipeoutRoundState::Won    ? *paletteColor("friend")
                                : state == WipeoutRoundState::Lost ? *paletteColor("enemy")
                                                                   : Color{1, 1, 1, 0.12f});
    star.find("Sign")->get<Image>()->setAlpha(state == WipeoutRoundState::NotPlayed ? 0.4f : 1);
  });
}

// The player himself stands first, then those who are still in the tournament, then those who are out, the last to fall
// first.
void RoundEndScreen::showTournament() {
  using Line = ShowRoundEndTournament::Line;
  std::vector<const Line*> lines, in;
  for (const Line& line : m_Tournament->players) {
    lines.push_back(&line);
    if (line.playerPosition < 0) in.push_back(&line);
  }
  m_Title->setText(translated("ID_RoundX", m_Tournament->finishedRound));
  m_Result->setColor(*paletteColor("white"));
  if (in.size() == 2) return showDuel(in);
  m_Sky->show(EndMood::Over, false);
  const Line* you = size_t(m_Tournament->youIndex) < lines.size() ? lines[size_t(m_Tournament->youIndex)] : nullptr;
  std::ranges::stable_sort(lines, {}, [you](const Line* line) { return line == you ? -2 : line->playerPosition; });
  std::vector<LadderRow::Player> players;
  std::vector<int> justDied;
  for (const Line* line : lines) {
    const int place = line->playerPosition, streak = line->playerOriginalWinstreak;
    const bool isIn = place < 0, isFalling = !isIn && place <= m_Tournament->startRoundPlayers;
    if (isFalling) justDied.push_back(int(players.size()));
    players.push_back({.place = std::max(0, place),
                       .name = line->playerName,
                       .hero = m_Resources->GetSkinName(line->legend),
                       .isLocal = line == you,
                       .score = 0,
                       .assists = -1,
                       .title = line->playerTitle,
                       .flag = line->playerFlag,
                       .isOut = !isIn && !isFalling,
                       .isFalling = isFalling,
                       .streak = isIn ? streak : winStreakAfter(m_GameFlow.get(), place, 0, streak),
                       .oldStreak = isFalling ? streak : WinStreakGui::UNCHANGED});
  }
  m_Rows->show<LadderRow>(players);
  std::ranges::sort(justDied, std::greater(), [&](int row) { return players[size_t(row)].place; });
  animateEliminated(justDied, int(in.size()));
}

// Those who fell in this round are crossed out one after the other.
void RoundEndScreen::animateEliminated(const std::vector<int>& rows, int left) {
  constexpr float PAUSE = 0.3f, ALL = 1.6f;
  auto play = [this](const char* sound) { PlaySound(SoundEntryBase::named(sound)); };
  int still = left + int(rows.size());
  m_Result->setText(translated("ID_PLAYERS_LEFT_X", still));
  const auto& colors = Graphic::ColorPreset::get();
  m_CountGlow->object().setActive(true);
  m_CountGlow->setShadowColor(colors.softRed.withAlpha(0.7f));
  m_Sequence = Sequence(this).wait(PAUSE);
  for (int row : rows) {
    still--;
    m_Sequence.call([this, row, still, play] {
      m_Rows->tile(row).get<LadderRow>()->AnimateEliminated();
      m_Result->setText(translated("ID_PLAYERS_LEFT_X", still));
      play("RoundEndTournament.EliminateSound");
    });
    m_Sequence.wait(ALL / float(rows.size()));
  }
  // Last, the number of players who go on is shown.
  Object& result = m_Result->object();
  m_Sequence.wait(PAUSE).call([this, play, azure = colors.azure.withAlpha(0.7f)] {
    play("RoundEndTournament.QualifiedToSurvivedSound");
    m_CountGlow->setShadowColor(azure);
  });
  m_Sequence.append(scaleTo(result, Vector3{1, 0.5f, 1}, 0.2f).ease(Ease::InBack));
  m_Sequence.call([this, left] { m_Result->setText(translated("ID_XGoOn", left)); });
  m_Sequence.append(scaleTo(result, 1, 0.25f).ease(Ease::OutBack, 2.25f));
}

void RoundEndScreen::showHero(const Meta::LegendLink& hero, int place) {
  m_Hero->object().setActive(true);
  m_Hero->show(lookOf(*m_Resources, hero), place);
}

void RoundEndScreen::showDuel(const std::vector<const ShowRoundEndTournament::Line*>& last) {
  const bool isSecondMe = m_Tournament->youIndex == int(last[1] - m_Tournament->players.data());
  m_Result->setText(translated("ID_TOURNAMENT_ROUND_END_TOP_FINAL"));
  m_Versus->setText("VS");
  arriveForDuel();
  m_Duel->show(2, [&](int i, Object& card) {
    const auto& line = *last[size_t((i == 1) != isSecondMe)];  // the player himself comes first
    PlayerInfo player;
    player.name = line.playerName;
    player.legendLink = line.legend;
    player.heroLevel = line.heroLevel;
    player.playerTitle = line.playerTitle;
    player.playerIcon = line.playerIcon;
    player.playerFlag = line.playerFlag;
    card.get<PlayerAndHeroInfoGui>()->show(player, line.playerOriginalWinstreak,
                                           *paletteColor(i == 0 ? "friend" : "enemy"));
    showHero(line.legend, i);
  });
  PlaySound(SoundEntryBase::named("RoundEndOneVsOne.FinaleSound"));
}

// The title comes first, then the players' cards. The sign "VS" turns in once both heroes have run to their places.
void RoundEndScreen::arriveForDuel() {
  constexpr float RUN = 1;  // seconds
  Object& sign = m_Versus->object();
  m_Versus->setAlpha(0);
  sign.setLocalScale({-1, 1, 1});
  m_Duel->get<Group>()->setAlpha(0);
  m_Sequence = Sequence(this);
  for (Label* words : {&*m_Title, &*m_Result}) m_Sequence.insert(0.2f, flyIn(*words->object().rect(), {0, 400}, 0.6f));
  m_Sequence.insert(0.6f, fadeTo(*m_Duel->get<Group>(), 1, 0.3f));
  m_Sequence.insert(RUN, fadeTo(*m_Versus, 1, 0.2f)).insert(RUN, scaleTo(sign, 1, 0.5f));
  m_Sequence.unscaled();
}

void RoundEndScreen::OnUpdateGame(const Game::MatchView& match) {
  const Frame& f = match.frame;
  const int seconds = (f.Global().mapData.roundStartFrame - f.Number - 1 + f.updateRate()) / f.updateRate();
  if (std::exchange(m_ShowedSeconds, seconds) != seconds)
    m_Counter->setText(
        translated("ID_NextRoundInX", NumberFormatting::FormatTime(std::max(0, seconds), *m_Localization)));
  m_Exit->setActive(!m_TeamBattle && match.local.valid() &&
                    f.Global().playerHolders[match.local].state == PlayerState::Dead);
}

void RoundEndScreen::OnBack() {
  if (m_Exit->isSwitchedOn() && m_Control) m_Control->EndGame(false);
}

// ---- For those who survived

void SurvivedScreen::ShowScreen(const ShowRoundEndTournament& data) {
  m_Data = data;
  GUIScreen::ShowScreen();
}

void SurvivedScreen::Initialize() {
  m_ContinueTime = Time::now() + SHOW_TIME;
  PlaySound(m_SurvivedSound);
  for (Object* part : {&*m_Band, &*m_Glow}) part->setLocalScale({1, 0.001f, 1});
  scaleTo(*m_Band, 1, 0.3f);
  scaleTo(*m_Glow, 1, 0.3f).delay(0.25f);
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
