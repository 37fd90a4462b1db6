// What a new player sees before the main screen: the choice of his first hero, and the battles that teach him to play.
#include "engine/core/Log.h"
#include "framework/device/SoundEntry.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::FTUE {
using namespace Gui;

// Leads a new player to his first hero and through his first battles. StartFlow() chooses the next step from the
// player's record, so a player who quit the game resumes at the same step.
class FirstStartMenu : public GUIMenu {
 public:
  NEEDS(m_GameFlow, m_PlayerManager, m_LegendsManager, m_ModeSlotsManager, m_SoundsManager)
  void onStarted() override;
  FIELDS(m_Music)

 private:
  void StartFlow();
  void show(std::string_view screen);
  Task<> play(std::shared_ptr<const GameModeSetting> mode);
  Task<> goOnAfterBattle();

  OptionalRef<SoundEntryBase> m_Music;
  Ref<GameFlowManager> m_GameFlow;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  OptionalRef<SoundsManager> m_SoundsManager;
  bool m_MenuIsFullyLoaded = false;
};
COMPONENT(FirstStartMenu)

void FirstStartMenu::onStarted() {
  GUIMenu::onStarted();
  hear<Events::StartHeroPicked>([this](auto&) { StartFlow(); });
  hear<Events::StartModeSelected>([this](auto&) { StartFlow(); });
  hear<Events::WaitingForFtue>([this](auto&) {
    m_MenuIsFullyLoaded = true;
    StartFlow();
  });
  hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
    if (loading.type == Events::StartLoading::LoadingType::EndGame) (void)goOnAfterBattle();
  });
  if (m_SoundsManager && m_Music && m_PlayerManager->data.playedTutorials() == 0) m_SoundsManager->PlayMusic(m_Music);
  StartFlow();
}

void FirstStartMenu::StartFlow() {
  const Meta::PlayerData& player = m_PlayerManager->data;
  if (m_GameFlow->isInGameState()) return;  // the battle's end leads to the next step
  if (!m_LegendsManager->havePickedStartHero()) return show("PickHeroScreen");
  if (player.playedTutorials() < 1) return void(play(m_ModeSlotsManager->GetTutorial()));
  if (!m_ModeSlotsManager->isStartModePicked()) return show("StyleChoiceScreen");
  const bool isFirstBattleDue = !player.useSecondTutorial() && player.totalPlayedBattles() == 0;
  if (player.missingSecondTutorial() || isFirstBattleDue) return void(play(m_ModeSlotsManager->GetSelectedGameMode()));
  if (m_MenuIsFullyLoaded) m_GameFlow->FtueStepsCompleted();
}

void FirstStartMenu::show(std::string_view screen) {
  m_EventAggregator->Publish(Events::LoadingFinished{});
  const GUIScreen* shown = m_GuiModule->newScreen;
  if (!shown || shown->object().name() != screen) open(screen);
}

// The next battle would overwrite the report on the last one, so it waits until the server has answered that report.
Task<> FirstStartMenu::play(std::shared_ptr<const GameModeSetting> mode) {
  m_GuiModule->ShowScreen(nullptr);
  co_await until([this] { return m_PlayerManager->data.battleReport->modeInReport().empty(); });
  bool isIn = co_await m_GameFlow->StartGameMode(mode);
  if (isIn) co_return;
  co_await unscaledSeconds(1);  // the battle didn't start: after this pause, StartFlow() tries again
  StartFlow();
}

// Starts the next step after a battle. If the battle couldn't be loaded, that is the same battle again, once the player
// has closed the message about it.
Task<> FirstStartMenu::goOnAfterBattle() {
  co_await until([this] { return !m_GameFlow->isInGameState() && m_GameFlow->canAutoRetryEddorDialog(); });
  StartFlow();
}

}  // namespace QV::FTUE
