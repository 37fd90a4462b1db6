// The panel at the top of a match, with the score. Each game type has its own.
#include "engine/world/MeshImage.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Standings.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/RuntimePlayer.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using Graphic::ColorPreset;

// Tells in one coloured word whether the player's team is winning.
class StandingGui : public Component {
 public:
  NEEDS(m_Localization)
  Color show(int ours, int theirs, Color winning = ColorPreset::get().lightBlue) {
    const auto& colors = ColorPreset::get();
    // The colour is worked out in each call, even when the word stays the same, because
    // PayloadInfoGui paints its own number with the returned value.
    const Color color = ours == theirs ? colors.yellow : ours > theirs ? winning : colors.softRed;
    // This is the sign of the difference: 7 against 4 gives 1 - 0 = 1, 2 against 5 gives 0 - 1 =
    // -1, and equal scores give 0.
    const int lead = (ours > theirs) - (ours < theirs);
    // The panels call this in each of their updates, so the label and its glow are touched only
    // when the lead passes from one state to another.
    if (std::exchange(m_Lead, lead) == lead) return color;
    m_Status->setText(m_Localization->Localize(lead == 0 ? "ID_Draw" : lead > 0 ? "ID_Winning" : "ID_Losing"));
    m_Status->setColor(color);
    m_StatusGlow->setShadowColor(color.withAlpha(0.35f));
    return color;
  }
  // An empty m_Lead equals no number, so the first call after the panel comes back writes the word
  // and its colours even if the lead is the same as before.
  void onEnabled() override { m_Lead.reset(); }
  FIELDS(m_Status, m_StatusGlow)

 private:
  Ref<Label> m_Status;
  Ref<Image> m_StatusGlow;
  Ref<LocalizationModule> m_Localization;
  std::optional<int> m_Lead;
};
COMPONENT(StandingGui)

// ---- Head hunter: the race of two teams for kills

class TDMKillCounterGui : public Component {
 public:
  // Callers pass the count in each update. A new maxKills alone redraws nothing: the bar follows
  // only when the kills change too.
  void UpdateIfNeeded(int kills, int maxKills) {
    const int before = std::exchange(m_PreviousKills, kills);
    if (before == kills) return;
    m_Kills->setText(NumberFormatting::Format(kills));
    // A goal of 0 counts as 1, which keeps the division valid. With 15 kills of 20 the bar is
    // filled to 0.75.
    m_Filler->setAmount(float(kills) / float(std::max(1, maxKills)));
    // The first count after -1 isn't a new kill, so it appears without the jump below.
    if (before < 0) return;
    // The number jumps to 1.45 of its size and shrinks back within 0.3 seconds.
    m_Kills->object().setLocalScale(Vector3::one() * 1.45f);
    scaleTo(m_Kills->object(), 1, 0.3f);
  }
  // With -1 here, the next update writes the count again, and without a jump, whatever it was when
  // the panel went away.
  void onDisabled() override { m_PreviousKills = -1; }
  FIELDS(m_Kills, m_Filler)

 private:
  Ref<Label> m_Kills;
  Ref<Image> m_Filler;
  int m_PreviousKills = -1;
};
COMPONENT(TDMKillCounterGui)

class TDMInfoGui : public Component {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &TDMInfoGui::OnUpdateGame, 5); }
  void OnUpdateGame(const Game::MatchView& match) {
    const int mine = m_PlayerCamera->GetShowedForTeam(match);
    // This is null if the config holds the data of another mode. The goal then counts as 1.
    const auto* goal = std::get_if<HeadHunterModeData>(&match.frame.Config().modeData.mode);
    // The teams are numbered 0 and 1, so 1 - mine is the other team.
    const int ours = match.frame.teamScore(mine), theirs = match.frame.teamScore(1 - mine);
    m_Left->UpdateIfNeeded(ours, goal ? goal->killsToWin : 1);
    m_Right->UpdateIfNeeded(theirs, goal ? goal->killsToWin : 1);
    get<StandingGui>()->show(ours, theirs);
  }
  FIELDS(m_Left, m_Right)

 private:
  Ref<TDMKillCounterGui> m_Left, m_Right;
  Ref<Game::PlayerCamera> m_PlayerCamera;
};
COMPONENT(TDMInfoGui)

// Payload: how far it was pushed, and by which team

class PayloadInfoGui : public Component {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &PayloadInfoGui::OnUpdateGame); }
  void OnUpdateGame(const Game::MatchView& match) {
    const auto* game = match.frame.Global().modeSpecific.get<PayloadGame>();
    const auto* mech = game ? match.frame.get<Payload>(game->mechRef) : nullptr;
    const auto* place = game ? match.frame.get<Transform2D>(game->mechRef) : nullptr;
    // If the match has no payload data, or the payload's entity lacks one of the two components,
    // the panel keeps what it showed last.
    if (!mech || !place) return;
    // A payload on nobody's side has part 0, which empties both bars, puts its sign in the middle
    // of the track and shows a draw.
    const bool hasSide = mech->side != Payload::NEUTRAL;
    const int mine = m_PlayerCamera->GetShowedForTeam(match);
    const bool isMine = mech->side == mine;
    const float part =
        hasSide ? clamp01(Game::real(mapData(match.frame).payloadPath.ComputePathPercent(*mech, *place))) : 0;
    // At most one of the two bars is filled; the other is set to 0, as the payload may have
    // changed sides since the last update.
    m_Ours->setAmount(hasSide && isMine ? part : 0);
    m_Theirs->setAmount(hasSide && !isMine ? part : 0);
    // The two conditions serve as scores: 1 against 0 is winning, 0 against 1 is losing, and 0
    // against 0 is a draw.
    const Color color = get<StandingGui>()->show(hasSide && isMine, hasSide && !isMine, ColorPreset::get().azure);
    m_Number->setText(NumberFormatting::FormatPercentRounded(part));
    m_Number->setColor(color);
    // The sign moves from the middle of the track, by at most half its width. On a track 400 wide,
    // a part of 0.5 puts it at 100 for the player's team and at -100 for the enemies.
    const float half = m_Track->size().x / 2;
    m_Crusher->object().rect()->setAnchoredPosition({(isMine ? part : -part) * half, 0});
    // `side` chooses the bar and the word, but `controlingTeam` chooses the arrows and the
    // warning, so the two halves of the panel may speak for different teams. A value other than 0
    // and 1 means that nobody pushes.
    const bool isPushed = mech->controlingTeam == 0 || mech->controlingTeam == 1;
    run(!isPushed ? 0 : mech->controlingTeam == mine ? 1 : -1);
    warn(isPushed && mech->controlingTeam != mine);
  }
  // Both calls stop their looping tweens and bring the stored state back to its start, so the next
  // update sets the animations going again if the payload is still pushed.
  void onDisabled() override {
    run(0);
    warn(false);
  }
  FIELDS(m_Track, m_Ours, m_Theirs, m_Crusher, m_Arrows, m_Number)

 private:
  // Moves the arrows in the direction in which the payload is pushed, and turns its sign that way: 1 by the player's
  // team, -1 by the enemies, 0 by nobody.
  void run(int way) {
    // This is called in each update. Without the early return the arrows would start over each
    // time and hardly move.
    if (std::exchange(m_Way, way) == way) return;
    // The old loop has to end before the arrows are put back to the middle, or it would go on
    // moving them beside the new one.
    m_ArrowsTween.kill();
    m_Crusher->object().setLocalScale({way < 0 ? -1.f : 1.f, 1, 1});
    m_Arrows->object().setActive(way != 0);
    m_Arrows->setSprite(way > 0 ? "chevron-double-right" : "chevron-double-left");
    Rect& arrows = *m_Arrows->object().rect();
    arrows.setAnchoredPosition({0, 0});
    // The arrows glide 26 units to the side in 0.7 seconds and then start over from the middle,
    // which looks like a steady stream.
    if (way) m_ArrowsTween = anchorTo(arrows, {26.f * float(way), 0}, 0.7f).ease(Ease::Linear).loops(-1);
  }
  // The payload's sign pulses in red while the enemies push it.
  void warn(bool isComing) {
    if (std::exchange(m_IsComing, isComing) == isComing) return;
    m_CrusherPulsateTween.kill();
    // The pulse may be stopped halfway to red, so the plain colour is set again by hand.
    m_Crusher->setColor(Color());
    if (isComing)
      m_CrusherPulsateTween = colorTo(*m_Crusher, ColorPreset::get().softRed, 0.45f)
                                  .ease(Ease::OutBack)
                                  .loops(-1, Tween::Loop::BackAndForth);
  }
  int m_Way = 0;
  bool m_IsComing = false;
  Tween m_ArrowsTween, m_CrusherPulsateTween;
  Ref<Rect> m_Track;
  Ref<Image> m_Ours, m_Theirs, m_Crusher, m_Arrows;
  Ref<Label> m_Number;
  Ref<Game::PlayerCamera> m_PlayerCamera;
};
COMPONENT(PayloadInfoGui)

// ---- Team battle: who still stands, and the rounds

class WipeoutPlayerStatusBoxGui : public Component {
 public:
  void Initialize(const std::string& hero, bool isAlive, Color color) {
    m_Face->setMesh(hero);
    // A fallen player keeps his box, but it is dimmed and crossed out, so the row doesn't change
    // its length when somebody falls.
    m_Face->setAlpha(isAlive ? 1 : 0.35f);
    m_Bg->setColor(color.withAlpha(isAlive ? 0.8f : 0.3f));
    m_XIcon->setActive(!isAlive);
  }
  FIELDS(m_Face, m_Bg, m_XIcon)

 private:
  Ref<MeshImage> m_Face;
  Ref<Image> m_Bg;
  Ref<Object> m_XIcon;
};
COMPONENT(WipeoutPlayerStatusBoxGui)

class WipeoutGameInfoGui : public Component {
 public:
  NEEDS(m_PlayerCamera, m_Resources)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &WipeoutGameInfoGui::OnUpdateGame, 5); }
  void OnUpdateGame(const Game::MatchView& match) {
    auto* game = match.frame.Global().modeSpecific.get<TeamBattleGame>();
    if (!game) return;
    const int mine = m_PlayerCamera->GetShowedForTeam(match);
    showTeam(match, mine, *m_Team, true);
    showTeam(match, 1 - mine, *m_Enemies, false);
    const auto results = match.frame.list(game->results);
    const auto* mode = match.frame.Config().modeData.as<TeamBattleModeData>();
    const int most = mode ? 2 * mode->wins - 1 : 1;  // the most rounds that a match has, unless one ends in a draw
    // More rounds than planned can be played after a draw. With 2 wins needed, `most` is 2 * 2 - 1
    // = 3 and three stars are shown; once round 4 begins, there are four.
    const int rounds = std::max({int(results.size()), int(game->round), most});
    fit(*m_Stars, rounds);
    m_Stars->show(rounds, [&](int i, Object& star) {
      // The results hold only the rounds that have been recorded, so a star past their end counts
      // as open.
      const uint8_t winner = size_t(i) < results.size() ? results[size_t(i)] : NO_TEAM;
      const bool isOpen = winner == NO_TEAM;
      const auto& colors = ColorPreset::get();
      // Stars are counted from 0 and rounds from 1: in round 2 the star with index 1 is fully
      // white, and other open stars are faint.
      star.get<Image>()->setColor(isOpen           ? colors.white.withAlpha(i + 1 == game->round ? 1 : 0.4f)
                                  : winner == mine ? colors.tdmTeamColor
                                                   : colors.tdmEnemyColor);
    });
  }
  FIELDS(m_Team, m_Enemies, m_Stars)

 private:
  // The panel has room for three friends, three stars and three enemies, side by side; more of a kind are drawn
  // smaller.
  static void fit(Tiles& row, int count) {
    // Up to three items keep their full size, and five are drawn at 3 / 5 = 0.6. An empty row
    // counts as one item, which avoids a division by zero.
    row.object().setLocalScale(Vector3::one() * std::min(1.f, 3 / float(std::max(count, 1))));
  }
  void showTeam(const Game::MatchView& match, int team, Tiles& boxes, bool isOwn) {
    std::vector<const PlayerHolder*> members;
    for (const PlayerHolder& holder : match.frame.players())
      if (holder.team == team) members.push_back(&holder);
    // The player whom the camera follows gets the last box of his team, next to m_Stars.
    const PlayerRef shown = m_PlayerCamera->GetLookingSafe(match);
    // The partition moves the followed player behind the others and has to be stable, or the other
    // boxes could change places. If A is followed, A, B, C become B, C, A. A team without him
    // keeps its order.
    std::ranges::stable_partition(members, [shown](const PlayerHolder* holder) { return holder->player != shown; });
    fit(boxes, int(members.size()));
    boxes.show(int(members.size()), [&](int i, Object& box) {
      const PlayerHolder& holder = *members[size_t(i)];
      // Friends have a colour for each player, while all enemies share one red.
      const Color color =
          isOwn ? m_Resources->GetTeamPlayerColor(true, match, holder.player) : ColorPreset::get().softRed;
      box.get<WipeoutPlayerStatusBoxGui>()->Initialize(m_Resources->GetPlayerSkinName(match, holder.player),
                                                       holder.alive(), color);
    });
  }
  Ref<Tiles> m_Team, m_Enemies, m_Stars;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<Game::GameResourceManager> m_Resources;
};
COMPONENT(WipeoutGameInfoGui)

// ---- Team dominance: how long each team has held areas

class DominanceSideGui : public Component {
 public:
  void show(int percent, bool isScoring) {
    // The text shows the percentage as it comes, while the bar stops at full: 104 would be written
    // as 104% over a full bar.
    m_Score->setText(std::to_string(percent) + "%");
    m_Filler->setAmount(clamp01(float(percent) / 100));
    m_ScoringIndicator->setActive(isScoring);
  }
  FIELDS(m_Score, m_Filler, m_ScoringIndicator)

 private:
  Ref<Label> m_Score;
  Ref<Image> m_Filler;
  Ref<Object> m_ScoringIndicator;
};
COMPONENT(DominanceSideGui)

class DominanceProgressInfo : public Component {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &DominanceProgressInfo::OnUpdateGame, 5); }
  void OnUpdateGame(const Game::MatchView& match) {
    const auto* areas = match.frame.Global().modeSpecific.get<DominanceSpecificData>();
    if (!areas) return;
    const int mine = m_PlayerCamera->GetShowedForTeam(match);
    const int ours = Game::heldPercent(match.frame, mine), theirs = Game::heldPercent(match.frame, 1 - mine);
    // One matching entry is enough: a team counts as scoring while it controls at least one area,
    // and both teams can do so at once.
    auto holds = [&](int team) {
      return std::ranges::find(areas->controllingTeams, team) != areas->controllingTeams.end();
    };
    m_Left->show(ours, holds(mine));
    m_Right->show(theirs, holds(1 - mine));
    get<StandingGui>()->show(ours, theirs);
  }
  FIELDS(m_Left, m_Right)

 private:
  Ref<DominanceSideGui> m_Left, m_Right;
  Ref<Game::PlayerCamera> m_PlayerCamera;
};
COMPONENT(DominanceProgressInfo)

// Tournament: how many players must still fall before the round ends

class TournamentInfoGui : public Component {
 public:
  NEEDS(m_Localization)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &TournamentInfoGui::OnUpdateGame, 5); }
  void OnUpdateGame(const Game::MatchView& match) {
    const int goOn = PlayZone::GetRoundEndPlayers(match.frame);
    // The count starts below zero by the number of players who go on, and each player still in the
    // round adds 1. With 12 still in and 8 to go on, it is -8 + 12 = 4.
    int left = -goOn;
    for (const PlayerHolder& holder : match.frame.players())
      left += holder.state != PlayerState::Dead && holder.state != PlayerState::NotConnected;
    // Title and number are written only when the count changes, so the number jumps once for each
    // change and not in each update.
    if (std::exchange(m_Number, left) == left) return;
    // If only one player goes on, there is no next round to count down to, so the title is another
    // one.
    m_Title->setText(m_Localization->Localize(goOn == 1 ? "ID_KillOrBeKilled" : "ID_NextRoundIn"));
    // Several players can fall at once and leave fewer than go on. The count is then negative and
    // shown as 0.
    m_Players->setText(NumberFormatting::Format(std::max(0, left)));
    m_Players->object().setLocalScale(Vector3::one() * 1.4f);
    scaleTo(m_Players->object(), 1, 0.3f);
  }
  // A count of 0 or more differs from -1, so it is written again when the panel comes back.
  void onDisabled() override { m_Number = -1; }
  FIELDS(m_Title, m_Players)

 private:
  Ref<Label> m_Title, m_Players;
  Ref<LocalizationModule> m_Localization;
  int m_Number = -1;
};
COMPONENT(TournamentInfoGui)

// ---- Plunder: who has most coins

class PlunderLadderRecordGui : public Component {
 public:
  void show(int place, const std::string& name, const std::string& hero, int flag, int coins, bool isLocal,
            bool isEliminated) {
    const auto& colors = ColorPreset::get();
    // First place alone isn't enough for the yellow edge, nor for the crown below: while nobody
    // has coins, nobody is marked as the leader.
    get<Image>()->setEdgeColor(
        (place == 1 && coins > 0 ? colors.plunderLadderRecordYellow : colors.azure).withAlpha(0.6f));
    m_You->setActive(isLocal);
    m_Face->setMesh(hero);
    m_Face->setAlpha(isEliminated ? 0.6f : 1);
    m_Place->setText(NumberFormatting::FormatOrdinal(place));
    m_Name->setText(name);
    // The local player's name stays yellow even after he is eliminated; only the names of others
    // fade.
    m_Name->setColor(isLocal ? colors.plunderLadderRecordYellow : colors.white.withAlpha(isEliminated ? 0.5f : 1));
    m_Coins->setText(isEliminated ? "X" : NumberFormatting::Format(coins));
    m_Coins->setColor(isEliminated ? colors.white.withAlpha(0.55f) : colors.plunderLadderRecordYellow);
    m_Coin->setActive(!isEliminated);
    m_Crown->setActive(place == 1 && coins > 0);
    m_Flag->Initialize(flag);
  }
  FIELDS(m_You, m_Face, m_Place, m_Name, m_Coins, m_Coin, m_Crown, m_Flag)

 private:
  Ref<MeshImage> m_Face;
  Ref<FlagGui> m_Flag;
  Ref<Label> m_Place, m_Name, m_Coins;
  Ref<Object> m_You, m_Coin, m_Crown;
};
COMPONENT(PlunderLadderRecordGui)

// Shows the first three players, and the player himself if he isn't among them; with fewer than six players, all.
class PlunderLeaderBoardGui : public Component {
 public:
  NEEDS(m_Resources, m_Localization)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &PlunderLeaderBoardGui::OnUpdateGame, 6); }
  void OnUpdateGame(const Game::MatchView& match) {
    std::vector<Game::CoinPlace> places = Game::coinLadder(match.frame);
    // With five players or fewer, a limit of 5 leaves everybody in. With ten, a local player in
    // place 7 is listed after places 1, 2 and 3.
    const int top = match.frame.PlayerCount() < 6 ? 5 : 3;
    std::erase_if(places, [&](const auto& entry) { return entry.place > top && entry.player != match.local; });
    m_Records->show(int(places.size()), [&](int i, Object& row) {
      const Game::CoinPlace& entry = places[size_t(i)];
      // There may be no data for a player, and his flag is then number 0.
      const RuntimePlayer* data = match.frame.GetPlayerOrBotDataWithCheck(entry.player);
      row.get<PlunderLadderRecordGui>()->show(entry.place, m_Resources->GetPlayerName(match, entry.player),
                                              m_Resources->GetPlayerSkinName(match, entry.player),
                                              data ? data->flag : 0, entry.coins, entry.player == match.local,
                                              entry.isEliminated);
    });
    // The filter above never drops the local player, so he is missing here only if the ladder
    // didn't have him. His own place and the hint are then switched off.
    const auto own = std::ranges::find(places, match.local, &Game::CoinPlace::player);
    m_Own->setActive(own != places.end());
    if (own != places.end()) showOwnPlace(own->place);
    SetCollectCoinsHint(own != places.end() && own->place > SHOW_HINT_AFTER_POSITION);
  }
  void onDisabled() override { SetCollectCoinsHint(false); }
  FIELDS(m_Records, m_Own, m_OwnPlace, m_Glow, m_CollectCoins, m_CollectCoinsText)

 private:
  static constexpr int SHOW_HINT_AFTER_POSITION = 3;
  void showOwnPlace(int place) {
    const bool isOnPodium = place <= SHOW_HINT_AFTER_POSITION;
    // The first three places have a text each, such as ID_Place2. From the fourth on, one text
    // takes the number.
    m_OwnPlace->setText(
        m_Localization->LocalizeFormat(isOnPodium ? "ID_Place" + std::to_string(place) : "ID_PlaceX", place));
    const Color color = place == 1 ? ColorPreset::get().gold : ColorPreset::get().azure;
    m_OwnPlace->setColor(isOnPodium ? color : Color());
    // Beyond the third place the glow isn't switched off but made fully transparent.
    m_Glow->setEdgeColor(color.withAlpha(isOnPodium ? 1 : 0));
    m_Glow->setShadowColor(color.withAlpha(isOnPodium ? 0.8f : 0));
  }
  void SetCollectCoinsHint(bool show) {
    // The object's own switch serves as the memory of the last state. Without this check the
    // fading would start over in each update.
    if (m_CollectCoins->isSwitchedOn() == show) return;
    m_CollectCoins->setActive(show);
    m_CollectCoinsTween.kill();
    // A stopped fade can leave the text half transparent, so it is made opaque before a new one
    // begins at 1 and swings to 0.6 and back.
    m_CollectCoinsText->setAlpha(1);
    if (show) m_CollectCoinsTween = fadeTo(*m_CollectCoinsText, 0.6f, 0.35f).loops(-1, Tween::Loop::BackAndForth);
  }
  Ref<Object> m_Own;
  Ref<Label> m_OwnPlace;
  Ref<Image> m_Glow;           // around m_OwnPlace, while the player is among the first three
  Ref<Object> m_CollectCoins;  // tells players who are behind to collect coins
  Ref<Label> m_CollectCoinsText;
  Tween m_CollectCoinsTween;
  Ref<Tiles> m_Records;
  Ref<Game::GameResourceManager> m_Resources;
  Ref<LocalizationModule> m_Localization;
};
COMPONENT(PlunderLeaderBoardGui)

}  // namespace QV::Gui
