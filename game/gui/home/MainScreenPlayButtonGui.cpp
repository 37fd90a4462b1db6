#include "framework/gui/WindowKit.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/CrateReminder.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/home/HowToPlayDialog.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// The Play button. A guest in a party presses it to tell that he is ready.
class MainScreenPlayButtonGui : public GUIElement {
 public:
  using State = Events::TeamCreatingState;
  NEEDS(m_GameFlowManager, m_PlayerManager, m_ModeSlotsManager, m_CratesManager, m_Party, m_Lessons, m_HowToPlayDialog,
        m_Elements)

  void Initialize() override {
    ChangeState(m_GameFlowManager ? m_GameFlowManager->teamState() : State::NoTeam);
    const int wins = m_PlayerManager->data.battleAnalytics().currentWinStreak();
    m_Streak->setActive(wins > 1 && isFree(m_State));  // in other states the button's text is longer and needs the room
    m_Wins->setText("×" + NumberFormatting::Format(wins));
    const std::string missing = m_Party ? m_Party->whoIsMissing() : "";  // empty: the name isn't known yet
    m_WaitsFor->setText(missing.empty() ? translated("ID_WaitingForOthers") : translated("ID_WaitingForX", missing));
  }
  void ConnectEvents() override {
    refreshOn<Events::GameStatusChangedEvent>();
    hear<Events::MenuTutorialStartedEvent>([this](auto&) { m_Elements->TryHideTooltip(HINT); });
    start(CheckForHint());
  }
  void press() {
    if (!m_GameFlowManager) return;
    if (isFree(m_State)) return play();
    if (m_State == State::MatchedWithLeader) return withRoomForCrates([party = m_Party] { party->SetReady(); });
    if (m_State == State::IsReady) m_Party->SetNotReady();
  }
  FIELDS(m_Plate, m_Looks, m_WaitsFor, m_Streak, m_Wins)

 private:
  static constexpr const char* HINT = "PlayButton";
  static bool isFree(State state) { return state == State::NoTeam || state == State::AllReady; }
  void play() {
    withRoomForCrates([this] {
      const auto mode = m_ModeSlotsManager->GetSelectedGameMode();
      // While the player read the explanation, a friend may have joined him, or the slot may have got another mode.
      // Then no battle starts: the main screen shows what has changed.
      auto start = [flow = m_GameFlowManager, modes = m_ModeSlotsManager, explained = mode->modeName()] {
        const bool isOn = modes && modes->GetSelectedGameMode()->modeName() == explained;
        if (isOn && flow && isFree(flow->teamState())) (void)flow->StartSelectedGameMode();
      };
      if (m_ModeSlotsManager->takeExplanation(*mode))
        m_HowToPlayDialog->ShowDialog(mode, start, HowToPlayDialog::Reading::Whole);
      else start();
    });
  }
  // If no slot is free for a crate that he may win, the player is first asked whether he wants to open one of his
  // crates.
  void withRoomForCrates(std::function<void()> goOn) {
    if (m_CratesManager->HaveFreeSlot() || !m_CratesManager->isReminderAllowed()) return goOn();
    m_EventAggregator->Publish(Events::CrateReminderNeeded{std::move(goOn)});
  }
  void ChangeState(State state) {
    m_State = state;
    for (size_t i = 0; i < m_Looks.size(); i++) m_Looks[i]->setActive(i == size_t(state));
    m_Plate->setInteractable(state != State::WaitingTillAllReady);
    if (!isFree(state)) m_Elements->TryHideTooltip(HINT);
  }
  // After the first battles, a hint tells what the button is there for, unless a lesson does.
  Routine CheckForHint() {
    constexpr float SETTLES = 0.5f;  // seconds after which a lesson or a window that is due has opened
    const int hint = m_PlayerManager->data.IsBattleArrayConditionMet("MenuHintPlayButtonAtBattles");
    if (hint < 0) co_return;
    do {
      co_await until([this] { return isQuiet(); });
      co_await unscaledSeconds(SETTLES);
    } while (!isQuiet());
    // No hint while the player waits for his party: the button starts no battle then.
    auto* screen = object().above<GUIScreen>();
    if (!screen || !isFree(m_State)) co_return;
    m_Elements->ShowTooltip(*screen->object().find("Who"),
                            translated("ID_MainScreenBattleTooltip" + std::to_string(std::min(hint, 2) + 1)),
                            {.isImportant = true, .id = HINT});
  }
  bool isQuiet() const {
    return m_GuiModule->isScreenStateMachineInIdleState() && m_GuiModule->visibleDialogs.empty() &&
           !(m_Lessons && m_Lessons->isTeaching());
  }

  OptionalRef<GameFlowManager> m_GameFlowManager;
  OptionalRef<IParty> m_Party;
  OptionalRef<IMenuTutorials> m_Lessons;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::CratesManager> m_CratesManager;
  GUIReference<HowToPlayDialog> m_HowToPlayDialog;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Button> m_Plate;
  std::vector<Ref<Object>> m_Looks;  // the button's look for each state
  Ref<Label> m_WaitsFor;
  Ref<Object> m_Streak;
  Ref<Label> m_Wins;
  State m_State = State::NoTeam;
};
COMPONENT(MainScreenPlayButtonGui)
OPERATION(MainScreenPlayButtonGui, press)

}  // namespace QV::Gui
