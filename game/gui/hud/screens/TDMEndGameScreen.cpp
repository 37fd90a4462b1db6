#include "game/gui/hud/screens/TDMEndGameScreen.h"

#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/ModeSpecificData.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(TDMEndGameScreen)
COMPONENT(EndPayloadGui)

void TDMEndGameScreen::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &TDMEndGameScreen::OnUpdateGame, 10);
}

void TDMEndGameScreen::Initialize() {
  const TeamEndGameDataBase* data = m_Data.teams();
  if (!data) return;
  const GameMatchResult result = data->gameMatchResult;
  const bool goesOn = result == GameMatchResult::NotFinished, isWon = result == GameMatchResult::Win,
             isDraw = result == GameMatchResult::Draw;
  m_KilledBy->show(goesOn ? m_Data : EndGameScreenData());
  m_Timer->setActive(goesOn);
  m_Title->setText(translated(goesOn   ? "ID_KilledBy"
                              : isWon  ? "ID_YourTeamWon"
                              : isDraw ? "ID_Draw"
                                       : "ID_YourTeamLost"));
  const auto& colors = Graphic::ColorPreset::get();
  m_Title->setColor(isWon ? colors.tdmTeamColor : isDraw ? colors.white : colors.softRed);
  m_Continue->setText(translated(goesOn ? "ID_Continue" : "ID_Exit"));
  if (std::exchange(m_GoesOn, goesOn) && !goesOn) bringExit();
  m_Sky->show(isWon ? EndMood::Won : isDraw ? EndMood::Over : EndMood::Lost);
  m_GameEndMvp->setLocalScale({0, 0, 1});
  m_Best->show(0, {});
  if (goesOn) showHeroes(looks(true), true);
  else showBest(*data);
  showSides(*data);
  showScore(*data);
}

void TDMEndGameScreen::onDisabled() {
  EndScreen::onDisabled();
  m_ArrivalSequence.kill();
  m_Exit.complete();
  m_GoesOn = false;
}

// The match ends while the screen is open. Whoever is just pressing "Continue" would leave without seeing who has won,
// so the button goes, and comes anew.
void TDMEndGameScreen::bringExit() {
  m_Exit = flyIn(*m_Continue->object().parent()->rect(), {0, -700}, 0.6f).unscaled();
  m_Exit.pause();  // until the first picture of the result is there, which may take long
  delayedCall(this, 0, [this] { m_Exit.play(); }).unscaled();
}

// The best three of the winning side come in one after the other. Then the very best of them is named.
void TDMEndGameScreen::showBest(const TeamEndGameDataBase& data) {
  constexpr size_t MOST = 3;
  constexpr int PLACES[] = {1, 0, 2};  // from left to right
  const bool isOurs = data.gameMatchResult != GameMatchResult::Lost;
  const TeamEndDataBase& team = isOurs ? data.GetLocalTeam() : data.GetOtherTeam();
  const size_t count = std::min(MOST, team.players.size());
  std::vector<HeroLook> heroes;
  for (size_t i = 0; i < count; i++) heroes.push_back(lookOf(*m_Resources, team.players[i].legendLink));
  showHeroes(heroes, false);
  m_ArrivalSequence.kill();
  m_ArrivalSequence = Sequence(this).wait(1);
  m_Best->show(MOST, [&](int i, Object& card) {
    const size_t place = size_t(PLACES[i]);
    card.get<Group>()->setAlpha(0);
    if (place >= count) return;
    const EndGamePlayerKillAssist& player = team.players[place];
    card.get<PlayerAndHeroInfoGui>()->show(
        player, ComputeWinStreak(isOurs ? int(data.gameMatchResult) : 1, int(place) + 1, player.originalWinstreak));
    m_ArrivalSequence.insert(1 + 0.65f * float(place), fadeTo(*card.get<Group>(), 1, 0.35f));
  });
  m_ArrivalSequence.insert(1.9f, scaleTo(*m_GameEndMvp, 1, 0.5f).ease(Ease::OutBack));
}

void TDMEndGameScreen::showSides(const TeamEndGameDataBase& data) {
  constexpr float DIM = 0.8f;
  const auto* race = dynamic_cast<const TDMEndGameData*>(m_Data.teams());
  m_Race->setActive(race);
  auto show = [this, race](Tiles& rows, Label& score, Image& way, const TeamEndDataBase& team, GameMatchResult result) {
    std::vector<LadderRow::Player> players;
    for (const auto& player : team.players) {
      const int place = int(players.size()) + 1;
      players.push_back(
          LadderRow::of(player, m_Resources->GetSkinName(player.legendLink), place, player.kills, player.assists));
      if (result == GameMatchResult::NotFinished) continue;
      players.back().oldStreak = player.originalWinstreak;
      players.back().streak = ComputeWinStreak(int(result), place, player.originalWinstreak);
      players.back().after = &rows == &*m_RightRows ? int(m_Data.teams()->GetLocalTeam().players.size()) : 0;
    }
    rows.show<LadderRow>(players);
    rows.get<Group>()->setAlpha(result == GameMatchResult::Lost ? DIM : 1);
    score.setText(NumberFormatting::Format(team.totalKills));
    if (race) way.setAmount(clamp01(float(team.totalKills) / float(std::max(1, race->killsToWin))));
  };
  using enum GameMatchResult;
  const GameMatchResult ours = data.gameMatchResult, theirs = ours == Win ? Lost : ours == Lost ? Win : ours;
  show(*m_LeftRows, *m_LeftScore, *m_LeftWay, data.GetLocalTeam(), ours);
  show(*m_RightRows, *m_RightScore, *m_RightWay, data.GetOtherTeam(), theirs);
}

// Shows the score of both sides: kills, held places, won rounds, or how far the payload was pushed.
void TDMEndGameScreen::showScore(const TeamEndGameDataBase& data) {
  const auto* payload = dynamic_cast<const PayloadEndGameData*>(&data);
  const auto* rounds = dynamic_cast<const WipeoutEndGameData*>(&data);
  m_Kills->setActive(!payload && !rounds);
  const auto* places = dynamic_cast<const DominanceEndGameData*>(&data);
  m_Counted->setSprite(places ? "flag" : "skull");
  if (places) {
    const auto held = [&](int team) { return NumberFormatting::FormatPercent(places->held[size_t(team)]); };
    m_LeftScore->setText(held(places->localTeamIndex));
    m_RightScore->setText(held(1 - places->localTeamIndex));
  }
  m_Payload->object().setActive(payload);
  if (payload) m_Payload->show(*payload);
  m_Stars->show(rounds ? std::min(rounds->roundNumber, int(rounds->roundsInfo.size())) : 0, [&](int i, Object& star) {
    const WipeoutRoundState state = rounds->roundsInfo[size_t(i)];
    star.get<Image>()->setColor(state == WipeoutRoundState::Won    ? *paletteColor("friend")
                                : state == WipeoutRoundState::Lost ? *paletteColor("enemy")
                                                                   : Color{1, 1, 1, 0.4f});
  });
}

void EndPayloadGui::show(const PayloadEndGameData& data) {
  const auto& colors = Graphic::ColorPreset::get();
  const bool isLost = data.refreshnigResult == GameMatchResult::Lost;
  const Color color = data.refreshnigResult == GameMatchResult::Win    ? colors.lightBlue
                      : data.refreshnigResult == GameMatchResult::Draw ? colors.yellow
                                                                       : colors.softRed;
  const float way = isLost ? -data.winnerPushFract : data.winnerPushFract;
  m_Ours->setAmount(std::max(way, 0.f));
  m_Theirs->setAmount(std::max(-way, 0.f));
  m_Crusher->object().rect()->setAnchoredPosition({m_Track->size().x / 2 * way, 0});
  m_Crusher->setColor(isLost ? colors.softRed : colors.white);
  m_Number->setText(NumberFormatting::FormatPercentRounded(data.winnerPushFract));
  m_Number->setColor(color);
}

// While others fight on, their kills and the payload's progress are kept up to date.
void TDMEndGameScreen::OnUpdateGame(const Game::MatchView& match) {
  const TeamEndGameDataBase* told = m_Data.teams();
  if (!told || told->gameMatchResult != GameMatchResult::NotFinished) return;
  const Frame& f = match.frame;
  TeamEndGameDataBase now = *told;
  for (TeamEndDataBase& team : now.teams) {
    for (EndGamePlayerKillAssist& player : team.players) {
      const PlayerHolder& holder = f.Global().playerHolders[player.playerNum];
      player.kills = holder.killed;
      player.assists = holder.modeData.assists();
    }
    team.CountAndSort();
  }
  showSides(now);
  const auto* payload = f.Global().modeSpecific.get<PayloadGame>();
  const auto* pushed = dynamic_cast<const PayloadEndGameData*>(told);
  const auto* mech = payload ? f.get<Payload>(payload->mechRef) : nullptr;
  const auto* place = payload ? f.get<Transform2D>(payload->mechRef) : nullptr;
  if (!pushed || !mech || !place || mech->side == Payload::NEUTRAL) return;
  PayloadEndGameData state = *pushed;
  state.refreshnigResult = mech->side == state.localTeamIndex ? GameMatchResult::Win : GameMatchResult::Lost;
  state.winnerPushFract = clamp01(Game::real(mapData(f).payloadPath.ComputePathPercent(*mech, *place)));
  m_Payload->show(state);
}

}  // namespace QV::Gui
