// Decides by the events of the match which of its screens is seen. The screens know each other only where one leads to
// the next.
#include <climits>

#include "framework/device/PlayerInput.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/EndScreen.h"
#include "game/gui/hud/screens/GameWinScreen.h"
#include "game/gui/hud/screens/Hud.h"
#include "game/gui/hud/screens/RoundScreens.h"
#include "game/gui/hud/screens/SpawnScreens.h"
#include "game/gui/hud/screens/SpectateScreen.h"
#include "game/match/hub/Units.h"
#include "game/match/view/HudCamera.h"
#include "simulation/model/CoinModes.h"

namespace QV::Gui {

using namespace Events;

class InGameMenu : public Listener {
 public:
  NEEDS(m_EventAggregator, m_GuiModule, m_Menu, m_PlayerCamera, m_HudCamera, m_Control)
  void Construct(PlayerInput::PlayerInput& input);
  void onCreated() override;
  void onDestroyed() override { disposables.Dispose(); }

 private:
  void endScreenChange();                   // a change that is under way ends at once
  template <class Screen> Screen& ready();  // ends a change first: the screen can be shown at once
  void ShowEndGameScreen(const EndGameScreenData& data);
  Task<> ShowEndGameScreenInTime(EndGameScreenData data);
  bool isEndShown() const;
  void startKillCam(Vector3 place, bool isShorter, bool timescale);

  void onSomeoneDied(const SomeoneDiedEvent& death);
  void onDied(const SomeoneDiedEvent& death);
  void OnShowGameEnd(const ShowGameEndEvent& end);
  void OnShowRoundEnd(const ShowRoundEndTournament& end);
  void OnShowRoundEnd(const ShowRoundEndTeamBattle& end);

  Ref<GUIModule> m_GuiModule;
  Ref<GUIMenu> m_Menu;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<Game::HudCamera> m_HudCamera;
  OptionalRef<Game::IMatchControl> m_Control;
  std::optional<PlayerInput::VirtualButtonInGame> m_VirtualButton;  // takes all touches while a screen changes
};
COMPONENT(InGameMenu)

void InGameMenu::Construct(PlayerInput::PlayerInput& input) { m_VirtualButton.emplace(input, INT_MIN); }

void InGameMenu::onCreated() {
  // The HUD is built under the loading cover, or the player would wait for it while he lands.
  hear<AllResourcesLoaded>([this](auto&) { (void)m_Menu->Get<Hud>(); });
  hear<ShowSpawnPickEvent>([this](auto&) { ready<PickSpawnScreen>().ShowScreen(); });
  hear<HideSpawnPickEvent>(
      [this](auto& event) { event.setPrepared ? ready<TapToLandScreen>().ShowScreen() : ready<Hud>().ShowScreen(); });
  hear<ShowSpectateEvent>([this](auto& event) {
    endScreenChange();
    const bool waits = event.checkEndScreen && dynamic_cast<EndGameScreen*>(m_GuiModule->currentScreen.get());
    if (!waits) ready<SpectateScreen>().ShowScreen();
  });
  hear<SomeoneDiedEvent>([this](auto& event) { onSomeoneDied(event); });
  hear<ShowGameEndEvent>([this](auto& event) { OnShowGameEnd(event); });
  hear<ShowRoundEndTournament>([this](auto& event) { OnShowRoundEnd(event); });
  hear<ShowRoundEndTeamBattle>([this](auto& event) { OnShowRoundEnd(event); });
  hear<EndGameScreenData>([this](auto& event) { ShowEndGameScreen(event); });
  m_GuiModule->screenStateMachine.StateChanged.add(
      this, [this] { m_VirtualButton->setEnabled(!m_GuiModule->isScreenStateMachineInIdleState()); });
}

void InGameMenu::endScreenChange() {
  if (!m_GuiModule->isScreenStateMachineInIdleState()) m_GuiModule->FastForwardShowScreen();
}

template <class Screen> Screen& InGameMenu::ready() {
  endScreenChange();
  return *m_Menu->Get<Screen>();
}

bool InGameMenu::isEndShown() const {
  GUIScreen* current = m_GuiModule->currentScreen;
  return dynamic_cast<EndScreen*>(current) || dynamic_cast<GameWinScreen*>(current);
}

void InGameMenu::startKillCam(Vector3 place, bool isShorter, bool timescale) {
  m_HudCamera->HideHud(true);
  m_PlayerCamera->StartKillCam(place, isShorter, timescale);
}

// ---- Deaths

void InGameMenu::onSomeoneDied(const SomeoneDiedEvent& death) {
  // Once the match is over, its end screen tells of this death, too.
  if (m_Control && !m_Control->isGameInProgress() && !m_Control->gameWaitingNextRound()) return;
  if (death.killed.isLocal) return onDied(death);
  // `localPlayerKillType` is set if the player's whole team is out, so that nobody can revive him any more.
  const auto* team = dynamic_cast<const TeamDeathmatchDieData*>(death.modeSpecificData.get());
  if (team && team->fromLocalPlayerTeam && team->localPlayerKillType) ShowEndGameScreen(EndGameScreenData(*team));
}

void InGameMenu::onDied(const SomeoneDiedEvent& death) {
  const DieEventData& data = *death.modeSpecificData;
  if (data.canRevive) return ready<SpectateScreen>().ShowAfter(EndGameScreenData(death));
  const auto* plunder = dynamic_cast<const PlunderDieData*>(&data);
  const auto* payload = dynamic_cast<const PayloadDieData*>(&data);
  const auto* hunt = dynamic_cast<const HeadHunterDieData*>(&data);
  if (dynamic_cast<const TeamBattleDieData*>(&data)) return;  // the round's end has its own event
  if (!plunder && !payload && !hunt) return ShowEndGameScreen(EndGameScreenData(death));
  if ((plunder && !plunder->showEndScreen) || (payload && payload->gameEnded) || (hunt && hunt->gameEnded)) return;
  (void)ready<Hud>();
  m_GuiModule->ShowScreen(nullptr);
  startKillCam(Game::toWorld(death.coordinates, death.h), true, false);
  (void)ShowEndGameScreenInTime(EndGameScreenData(death));
}

Task<> InGameMenu::ShowEndGameScreenInTime(EndGameScreenData data) {
  co_await unscaledSeconds(2);
  while (!m_GuiModule->isScreenStateMachineInIdleState()) co_await nextFrame();
  if (!isEndShown()) ShowEndGameScreen(data);
}

void InGameMenu::ShowEndGameScreen(const EndGameScreenData& data) {
  endScreenChange();
  endScreenFor(*m_Menu, data).ShowScreen(data);
}

// ---- Ends

void InGameMenu::OnShowGameEnd(const ShowGameEndEvent& end) {
  const EndGameScreenData data(end);
  endScreenChange();  // if the player is just leaving his end screen to watch others, it closes at once
  // If the open end screen has a table of players, ShowEndGameScreen() updates it. An EndGameScreen has none.
  if (dynamic_cast<EndScreen*>(m_GuiModule->currentScreen.get())) {
    if (!dynamic_cast<EndGameScreen*>(m_GuiModule->currentScreen.get())) ShowEndGameScreen(data);
    return;
  }
  ready<GameWinScreen>().ShowScreen(data);
  // Where players come back to life again and again, the last death decides little: the kill camera shows it to a loser
  // only briefly.
  const bool isRace =
      isAboutCoins(data.gameType) || data.gameType == GameType::HeadHunter || data.gameType == GameType::Payload;
  startKillCam(end.lastDiePosition, isRace && !data.isWon(), true);
}

void InGameMenu::OnShowRoundEnd(const ShowRoundEndTournament& end) {
  const bool isIn = size_t(end.youIndex) < end.players.size() && end.players[size_t(end.youIndex)].playerPosition < 0;
  if (isIn) ready<SurvivedScreen>().ShowScreen(end);
  else if (dynamic_cast<Hud*>(m_GuiModule->currentScreen.get())) m_Menu->Get<RoundEndScreen>()->PrepareTournament(end);
  else m_Menu->Get<RoundEndScreen>()->ShowScreen(end);
}

void InGameMenu::OnShowRoundEnd(const ShowRoundEndTeamBattle& end) {
  (void)ready<Hud>();
  m_GuiModule->ShowScreen(nullptr);
  startKillCam(end.killCamPos, true, false);
  m_Menu->Get<RoundEndScreen>()->ShowScreen(end);
}

}  // namespace QV::Gui
