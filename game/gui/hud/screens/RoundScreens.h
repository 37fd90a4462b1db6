#pragma once
// The screens between two rounds: what happened, and how long it takes to the next round.

#include "game/gui/hud/screens/EndScreen.h"

namespace QV::Gui {

class RoundEndScreen : public GUIScreen {
 public:
  NEEDS(m_Resources, m_Control, m_GameFlow)
  void Construct(Game::SimGuiUpdater& updater);
  void ShowScreen(const Events::ShowRoundEndTournament& data);
  void ShowScreen(const Events::ShowRoundEndTeamBattle& data);
  void PrepareTournament(const Events::ShowRoundEndTournament& data);  // keeps the data for ShowLastPrepare
  void ShowLastPrepare() { GUIScreen::ShowScreen(); }
  void Initialize() override;
  void OnBack() override;
  void OnUpdateGame(const Game::MatchView& match);
  void onDisabled() override;
  FIELDS(m_Sky, m_Hero, m_Title, m_Result, m_CountGlow, m_Versus, m_Stars, m_Duel, m_Rows, m_Counter, m_Exit)

 private:
  Task<> ShowInternally(float waited);
  void showTournament();
  void showHero(const Meta::LegendLink& hero, int place);
  void showDuel(const std::vector<const Events::ShowRoundEndTournament::Line*>& last);
  void arriveForDuel();
  void animateEliminated(const std::vector<int>& rows, int left);
  void showTeamBattle();

  Ref<EndSkyGui> m_Sky;
  Ref<HeroImage> m_Hero;
  Ref<Label> m_Title, m_Result, m_Versus, m_Counter;
  Ref<Image> m_CountGlow;  // behind m_Result while it counts players: red until those who go on are named
  Ref<Tiles> m_Stars, m_Duel, m_Rows;
  Ref<Object> m_Exit;
  Ref<Game::GameResourceManager> m_Resources;
  OptionalRef<Game::IMatchControl> m_Control;
  OptionalRef<IGameFlow> m_GameFlow;
  std::optional<Events::ShowRoundEndTournament> m_Tournament;
  std::shared_ptr<const Events::WipeoutEndGameData> m_TeamBattle;  // none: a tournament
  int m_ShowedSeconds = -1;
  Sequence m_Sequence;
};

// Tells a player briefly that he is still in the tournament, before he sees RoundEndScreen.
class SurvivedScreen : public GUIScreen {
 public:
  void ShowScreen(const Events::ShowRoundEndTournament& data);
  void Initialize() override;
  void onFrame() override;
  FIELDS(m_Band, m_Glow, m_Text, m_Picture, m_SurvivedSound)

 private:
  static constexpr float SHOW_TIME = 1.9f;  // seconds
  Ref<Object> m_Band, m_Glow;
  Ref<Label> m_Text;
  Ref<Image> m_Picture;
  OptionalRef<SoundEntryBase> m_SurvivedSound;
  std::optional<Events::ShowRoundEndTournament> m_Data;
  double m_ContinueTime = 0;
};

}  // namespace QV::Gui
