// The windows that are there in all scenes, and what opens them.
#include "framework/gui/WindowKit.h"
#include "framework/modules/SceneEvents.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/gameflow/ISystemMenu.h"
#include "game/gui/system/LoadingOverlay.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/requests/PlayerDataRequest.h"

namespace QV::Gui {
using LoadingType = Events::StartLoading::LoadingType;

class SystemMenu : public GUIMenu, public ISystemMenu {
 public:
  NEEDS(m_GameFlow, m_Core)
  void onStarted() override {
    GUIMenu::onStarted();
    listen();
    m_GameFlow->RegisterSystemMenu(*this);
  }

  void ShowLoading() override { loading().Show("ID_Loading"); }
  void HideLoading() override { loading().Leave(); }
  void showBackdrop() override { loading().showBehindDialogs(); }
  void ShowSyncing(bool starts) { starts ? loading().Show("ID_Syncing") : loading().HideIfShowedFor("ID_Syncing"); }
  bool isLoadingBussy() const override { return m_Loading && m_Loading->isBusy(); }
  bool isgenericDialogShowed() const override {
    for (const auto& window : windows())
      if (window && dynamic_cast<GenericDialog*>(window.get())) return window->object().isActive();
    return false;
  }

 private:
  LoadingOverlay& loading() {
    if (!m_Loading) m_Loading = Get<LoadingOverlay>();
    return *m_Loading;
  }
  void hideLobby() {
    for (const auto& window : windows())
      if (auto* overlay = dynamic_cast<GUIOverlay*>(window.get()); overlay && overlay != m_Loading)
        if (overlay->isOverlayShown()) overlay->HideOverlay();
  }
  bool isOver() const;
  void listen();
  void tellOfFullDisk();
  void tell(GenericDialogData message);
  void error(const char* text, const char* button, std::function<void(bool isConfirmed)> answered,
             const std::string& title = "ID_Error");
  Task<> hideStartgameLoading();

  Ref<GameFlowManager> m_GameFlow;
  Ref<Core> m_Core;
  Ref<LoadingOverlay> m_Loading;
};
COMPONENT(SystemMenu)

// Whether the player has nothing left to do in his battle. Two signs are needed: once his result is known, he may still
// watch the other players, and in some modes an end screen also comes with a death after which he plays on.
bool SystemMenu::isOver() const {
  const GUIScreen* shown = m_GuiModule->newScreen;
  return m_GameFlow->isResultTold() && shown && shown->object().name().ends_with("EndGameScreen");
}

void SystemMenu::listen() {
  // The lobby opens by itself, so only the loading cover is hidden here.
  hear<Networking::RealtimeRoomEntered>([this](auto&) { HideLoading(); });
  hear<Networking::StartConnecting>([this](auto&) { loading().Show(LoadingOverlay::CONNECTING_LOC); });
  // Only for the loading cover: if the lobby is open instead, LobbyOverlay itself shows who is missing.
  hear<Networking::TeamBattleConnectionProgress>([this](auto& progress) {
    if (progress.waitingForFriends && loading().isOverlayShown()) loading().showWaitingFor(progress.missing);
  });
  hear<Events::StartLoading>([this](auto& event) {
    const bool isAppStart = event.type == LoadingType::AppStart;
    loading().Show("ID_Loading", isAppStart);
    if (isAppStart) tellOfFullDisk();
  });
  hear<Events::LoadingFinished>([this](auto&) { HideLoading(); });
  hear<Events::WaitForData>([this](auto& event) { ShowSyncing(event.started); });
  hear<Server::PlayerDataRefresh>([this](auto& event) { ShowSyncing(event.started); });
  hear<Events::GameStart>([this](auto&) { (void)hideStartgameLoading(); });
  hear<Events::GameReconnected>([this](auto&) { (void)hideStartgameLoading(); });
  hear<Server::RelogEvent>([this](auto& event) {
    hideLobby();
    if (event.isStart) ShowLoading();
  });
  hear<SceneLoadedEvent>([this](auto& event) {
    if (event.sceneName == "MainMenu") hideLobby();
  });
  // If the menu is already open when the player is led there, it isn't loaded again: the loading screen closes at once.
  hear<SceneAlreadyLoadedEvent>([this](auto& event) {
    if (event.sceneName != "MainMenu") return;
    m_EventAggregator->Publish(Events::LoadingFinished{});
    hideLobby();
  });

  GameFlowManager* flow = m_GameFlow;
  hear<Networking::ConnectionFailed>([this](auto&) { error("ID_ConnectionFailed", "ID_Ok", nullptr); });
  hear<Events::BattleNotLoaded>([this](auto&) { error("ID_BattleNotLoaded", "ID_Ok", nullptr); });
  hear<Networking::TeamBattleFriendError>([this, flow](auto& event) {
    const auto partIfNeeded = [flow, staysTogether = event.isFriendMissing()](bool) {
      if (!staysTogether) flow->LeaveTeam();
    };
    error(event.errorText.c_str(), "ID_Ok", partIfNeeded, event.errorTitle);
  });
  hear<Networking::NoGameToReconnect>(
      [this, flow](auto&) { error("ID_GameToReconnectEnded", "ID_Ok", [flow](bool) { flow->NoReconectToGame(); }); });
  hear<Networking::GameDisconnected>([this, flow](auto& event) {
    if (event.canReconnect && isOver()) return flow->ReportDisconnectAndEnterMenu();
    if (!event.canReconnect) return error("ID_Disconnected", "ID_Ok", [flow](bool) { flow->NoReconectToGame(); });
    error(flow->losesByStaying() ? "ID_DisconnectedReturnOrLose" : "ID_Disconnected", "ID_TryReconnect",
          [flow](bool isWanted) { isWanted ? flow->TryReconnectToGame() : flow->ReportDisconnectAndEnterMenu(); });
  });
}

// A full disk keeps no account, so the player would be a new guest at each start: a message tells him why. Saving any
// value shows whether the disk is full; an empty file could be saved even then. Call this after the loading cover is
// shown: otherwise the cover would hide the message, nobody could close it, and later errors would wait for ever.
void SystemMenu::tellOfFullDisk() {
  m_Core->settings.set("hasStarted", "yes");
  if (!m_Core->settings.save())
    tell(GenericDialogData::CreateDialog("ID_StorageFull", "ID_StorageFullDesc", "ID_Ok", nullptr));
}

void SystemMenu::tell(GenericDialogData message) {
  message.isUnasked = true;
  m_EventAggregator->Publish(message);
}

// However the player closes the message, also by the back key, `answered` is called and decides what comes next: there
// may be no other window on the screen.
void SystemMenu::error(const char* text, const char* button, std::function<void(bool isConfirmed)> answered,
                       const std::string& title) {
  hideLobby();
  auto dialog =
      GenericDialogData::CreateDialog(title, text, button, nullptr, nullptr, Graphic::ColorPreset::get().lightRed);
  dialog.answered = std::move(answered);
  tell(std::move(dialog));
}

Task<> SystemMenu::hideStartgameLoading() {
  co_await nextFrame();
  HideLoading();
  hideLobby();
}

}  // namespace QV::Gui
