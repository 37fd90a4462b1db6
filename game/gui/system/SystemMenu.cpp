// The windows that are there in all scenes, and what opens them.
#include "framework/core/SceneEvents.h"
#include "framework/gui/Window.h"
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
  void Constructor(GameFlowManager& gameFlow) { m_GameFlow = &gameFlow; }
  void onStarted() override {
    GUIMenu::onStarted();
    listen();
    m_GameFlow->RegisterSystemMenu(*this);
  }
  void onDestroyed() override { m_Disposables.Dispose(); }

  void ShowLoading() override { loading().Show("ID_Loading"); }
  void HideLoading() override { loading().Leave(); }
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
  template <class T, class Handler> void on(Handler handler) {
    m_EventAggregator->GetEvent<T>()
        .Subscribe(this, [handler = std::move(handler)](const T& event) { handler(event); })
        .AddTo(m_Disposables);
  }
  void listen();
  void error(const char* text, const char* button, std::function<void(bool isConfirmed)> answered);
  Task<> hideStartgameLoading();

  Ref<GameFlowManager> m_GameFlow;
  Ref<LoadingOverlay> m_Loading;
  CompositeDisposable m_Disposables;
};
COMPONENT(SystemMenu)

void SystemMenu::listen() {
  // The lobby opens itself; what it waits for hides it.
  on<Networking::RealtimeRoomEntered>([this](auto&) { HideLoading(); });
  on<Networking::StartConnecting>([this](auto&) { loading().Show(LoadingOverlay::CONNECTING_LOC); });
  on<Events::StartLoading>([this](auto& event) { loading().Show("ID_Loading", event.type == LoadingType::AppStart); });
  on<Events::LoadingFinished>([this](auto&) { HideLoading(); });
  on<Events::WaitForData>([this](auto& event) { ShowSyncing(event.started); });
  on<Server::PlayerDataRefresh>([this](auto& event) { ShowSyncing(event.started); });
  on<Events::GameStart>([this](auto&) { (void)hideStartgameLoading(); });
  on<Events::GameReconnected>([this](auto&) { (void)hideStartgameLoading(); });
  on<Server::RelogEvent>([this](auto& event) {
    hideLobby();
    if (event.isStart) ShowLoading();
  });
  on<SceneLoadedEvent>([this](auto& event) {
    if (event.sceneName == "MainMenu") hideLobby();
  });

  GameFlowManager* flow = m_GameFlow;
  on<Networking::ConnectionFailed>([this](auto&) { error("ID_ConnectionFailed", "ID_Ok", nullptr); });
  on<Networking::TeamBattleFriendError>(
      [this, flow](auto& event) { error(event.errorText.c_str(), "ID_Ok", [flow](bool) { flow->LeaveTeam(); }); });
  on<Networking::NoGameToReconnect>(
      [this, flow](auto&) { error("ID_GameToReconnectEnded", "ID_Ok", [flow](bool) { flow->NoReconectToGame(); }); });
  on<Networking::GameDisconnected>([this, flow](auto& event) {
    if (!event.canReconnect) return error("ID_Disconnected", "ID_Ok", [flow](bool) { flow->NoReconectToGame(); });
    error("ID_Disconnected", "ID_TryReconnect",
          [flow](bool isWanted) { isWanted ? flow->TryReconnectToGame() : flow->ReportDisconnectAndEnterMenu(); });
  });
}

// However he leaves it, also by the back key, he is led on: there may be nothing else to be seen.
void SystemMenu::error(const char* text, const char* button, std::function<void(bool isConfirmed)> answered) {
  hideLobby();
  auto dialog = GenericDialogData::CreateDialog("ID_Error", text, button, nullptr, nullptr, paletteColor("enemy"));
  dialog.answered = std::move(answered);
  m_EventAggregator->Publish(dialog);
}

Task<> SystemMenu::hideStartgameLoading() {
  co_await nextFrame();
  HideLoading();
  hideLobby();
}

}  // namespace QV::Gui
