// The menu's scene: what happens when the player comes to the menu.
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/notifications/NotificationsManager.h"
#include "game/progression/AdsManager.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/PurchaseServices.h"
#include "game/shop/ShopManager.h"
#include "game/social/chat/ConnectionManager.h"

namespace QV::Gui {

// After a battle the player first sees what it brought. Then comes the loop: the main screen and, once it is open, all
// windows that are due. A download that replaces all the player's data interrupts the loop, as no window may show data
// that are gone. Then he returns to the screen where he was.
class Menu : public GUIMenu {
 public:
  NEEDS(m_GameFlow, m_GameResult, m_PlayerManager, m_AdsManager, m_ConnectionManager, m_NotificationsManager,
        m_ShopManager, m_Tutorials)
  void onStarted() override;
  void onDestroyed() override;
  void onAppPaused(bool isPaused) override;

 private:
  void doStart();
  Task<> LoadEndScreen();
  Task<> ContinueFromEndScreen();
  void closeWindows();
  void enter();
  void SetForceScreen();
  bool isShopWanted();
  Task<> EnterMenuLoop();
  void LeaveMenuLoop();

  Ref<GameFlowManager> m_GameFlow;
  Ref<Game::GameResultHolder> m_GameResult;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::AdsManager> m_AdsManager;
  OptionalRef<ConnectionManager> m_ConnectionManager;
  OptionalRef<NotificationsManager> m_NotificationsManager;
  OptionalRef<Meta::ShopManager> m_ShopManager;
  OptionalRef<IMenuTutorials> m_Tutorials;
  Ref<GUIScreen> m_SavedLastScreen;  // kept while the player's data are loaded anew
  bool m_HasEntered = false;         // false until the first tutorials are done and the last battle's result was seen
  // Whether the player comes from a battle. The next GameFlowEnterMenu event tells this to its listeners; then it is
  // reset.
  bool m_IsAfterBattle = false;
  bool m_IsInMenuLoop = false;
  // How often the loop was entered. An entry that is still waiting gives up when a newer one begins.
  int m_Entries = 0;
};
COMPONENT(Menu)

void Menu::onStarted() {
  GUIMenu::onStarted();
  hear<Events::BattleEndSeen>([this](auto&) { (void)ContinueFromEndScreen(); });
  hear<Server::PlayerDataRefresh>([this](auto& refresh) {
    if (refresh.started) closeWindows();
    else if (m_HasEntered) enter();
  });
  if (m_NotificationsManager) hear(m_NotificationsManager->notificationClicked, [this] { SetForceScreen(); });
  hear<Events::PurchaseCompletedForGui>([this](auto& purchase) {
    if (purchase.finishState == Events::PurchaseCompletedForGui::FinishState::AdNotAwailable)
      m_EventAggregator->Publish(
          GenericDialogData::CreateDialog("ID_Advertisement", "ID_AdNotAvailableTryLater", "ID_Ok", nullptr));
  });
  if (!m_GameFlow->isFtueRuning()) return doStart();
  hear<Events::FtueDone>([this](auto&) { doStart(); });
  m_EventAggregator->Publish(Events::WaitingForFtue{});
}

void Menu::onDestroyed() {
  GUIMenu::onDestroyed();
  LeaveMenuLoop();
}

// The chats are only connected while the app is in the foreground.
void Menu::onAppPaused(bool isPaused) {
  if (!m_ConnectionManager) return;
  if (isPaused) m_ConnectionManager->Disconnect();
  else if (m_IsInMenuLoop) m_ConnectionManager->Connect();
}

void Menu::doStart() {
  if (m_GameResult->dataState() != Game::GameResultHolder::DataState::NoData) return void(LoadEndScreen());
  m_EventAggregator->Publish(Events::LoadingFinished{});
  enter();
}

// Waits for the battle's result and shows it. If the server sends none, the player comes to the menu without it.
Task<> Menu::LoadEndScreen() {
  using State = Game::GameResultHolder::DataState;
  if (!m_GameResult->hasResult()) {
    engine::logInfo("#MENU# waiting for game result data");
    m_EventAggregator->Publish(Events::UpdateLoadingEvent{.progress = 0, .forceInfinite = true});
    co_await until([this] { return m_GameResult->dataState() != State::WaitingForServer; });
  }
  m_EventAggregator->Publish(Events::LoadingFinished{});
  const bool isShown = m_GameResult->hasResult() && !m_GameResult->startedGame()->isTutorial() &&
                       Content::find("EndMenuScreen", ".template");
  if (isShown && m_AdsManager && m_AdsManager->needShowAdAfterBattle()) co_await m_AdsManager->ShowInterstitial();
  if (isShown) m_EventAggregator->Publish(Events::BattleEndAnswered{});
  else co_await ContinueFromEndScreen();
}

Task<> Menu::ContinueFromEndScreen() {
  co_await m_PlayerManager->RefreshPlayerDataIfNeeded();
  m_IsAfterBattle = true;
  enter();
}

void Menu::closeWindows() {
  LeaveMenuLoop();
  if (!m_HasEntered) return;
  m_GuiModule->FastForwardShowScreen();
  m_SavedLastScreen = m_GuiModule->currentScreen;
  m_GuiModule->ShowScreen(nullptr);
  m_GuiModule->HideAllDialogs();
}

void Menu::enter() {
  m_GuiModule->FastForwardShowScreen();
  if (isShopWanted()) open("ShopScreen");
  else if (m_SavedLastScreen) m_GuiModule->ShowScreen(m_SavedLastScreen);
  else open("MainScreen");
  m_SavedLastScreen = nullptr;
  (void)EnterMenuLoop();
}

// Opens the screen that a pressed notification is about, unless a lesson is going on.
void Menu::SetForceScreen() {
  if (!m_IsInMenuLoop) return;  // enter() opens it later
  const char* screen = isShopWanted() ? "ShopScreen" : "MainScreen";
  if (m_Tutorials && m_Tutorials->tutorialInProgress()) return;
  m_GuiModule->HideAllDialogs();
  m_GuiModule->FastForwardShowScreen();
  open(screen);
}

bool Menu::isShopWanted() {
  return m_NotificationsManager &&
         m_NotificationsManager->GetClickedScreenAndClear() == LocalNotificationDefinition::SHOW_SHOP &&
         m_ShopManager && m_ShopManager->shopUnlocked();
}

Task<> Menu::EnterMenuLoop() {
  m_HasEntered = true;
  const int entry = ++m_Entries;
  co_await until([this] { return m_GuiModule->isScreenStateMachineInIdleState(); });
  if (entry != m_Entries || std::exchange(m_IsInMenuLoop, true)) co_return;
  engine::logInfo("#MENU# entering menu loop");
  if (m_ConnectionManager) m_ConnectionManager->Connect();
  m_EventAggregator->Publish(Events::GameFlowEnterMenu{.isAfterFinishedBattle = std::exchange(m_IsAfterBattle, false)});
}

void Menu::LeaveMenuLoop() {
  m_Entries++;
  if (!std::exchange(m_IsInMenuLoop, false)) return;
  if (m_ConnectionManager) m_ConnectionManager->Disconnect();
  m_EventAggregator->Publish(Events::GameFlowLeaveMenu{});
}

}  // namespace QV::Gui
