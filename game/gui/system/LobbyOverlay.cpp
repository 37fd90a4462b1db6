// Players gather: a place for each, which lights up when somebody takes it.
#include "engine/core/Random.h"
#include "engine/interface/Image.h"
#include "engine/world/MeshImage.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/gui/system/LoadingOverlay.h"
#include "game/match/networking/RealtimeConnection.h"

namespace QV::Gui {
using Networking::LobbyPlayerData;

class LobbySeatGui : public Component {
 public:
  void show(const LobbyPlayerData* player) {
    if (player) {
      m_Face->setMesh(player->playerSkinIco);
      m_Name->setText(player->playerName);
      m_Level->setText(std::to_string(player->heroLevel));
      m_Ground->setColor(*paletteColor(player->isMyTeam ? "friend" : "raised"));
    }
    if (m_Taken->object().isSwitchedOn() == bool(player)) return;
    m_Taken->object().setActive(player);
    if (!player) return;
    m_Taken->setAlpha(0);
    fadeTo(*m_Taken, 1, 0.25f);
  }
  FIELDS(m_Taken, m_Ground, m_Face, m_Name, m_Level)

 private:
  Ref<Group> m_Taken;
  Ref<Image> m_Ground;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Name, m_Level;
};
COMPONENT(LobbySeatGui)

class LobbyOverlay : public GUIOverlay {
 public:
  void Construct(Networking::RealtimeConnection& realtimeConnection, GameFlowManager& gameFlow, SoundsManager& sounds) {
    m_RealtimeConnection = &realtimeConnection, m_GameFlowManager = &gameFlow, m_SoundsManager = &sounds;
    realtimeConnection.PlayersChanged.add(this, [this] {
      if (isActive()) showPlayers();
    });
  }
  void ShowFor(const Networking::RealtimeRoomEntered&) { ShowOverlay(); }
  void Initialize() override {
    const auto mode = m_GameFlowManager->StartedGameMode();
    m_Mode->setText(mode ? Text(mode->config.NameLoc) : "");
    m_Hint->setText(Text("ID_LoadingHint" + std::to_string(Random::between(1, LoadingOverlay::HINTS + 1))));
    m_Connected = 0;
    showPlayers();
  }
  FIELDS(m_Mode, m_Count, m_Teams, m_Hint, m_ConnectedSound)

 private:
  void showPlayers() {
    const auto& players = m_RealtimeConnection->GetConnectedPlayerList();
    const int connected = int(players.size()), total = m_RealtimeConnection->GetMaxPlayers();
    if (connected > 1 && m_Connected < connected) m_SoundsManager->PlayMenuSound(m_ConnectedSound, false, 2);
    m_Connected = connected;
    m_Count->setText(Text("ID_XYConnected", connected, total));
    m_Teams->show(total, [&](int seat, Object& tile) {
      tile.get<LobbySeatGui>()->show(seat < connected ? &players[size_t(seat)] : nullptr);
    });
  }

  Ref<Label> m_Mode, m_Count, m_Hint;
  Ref<Tiles> m_Teams;
  Ref<SoundEntryBase> m_ConnectedSound;
  Ref<Networking::RealtimeConnection> m_RealtimeConnection;
  Ref<GameFlowManager> m_GameFlowManager;
  Ref<SoundsManager> m_SoundsManager;
  int m_Connected = 0;
};
COMPONENT(LobbyOverlay)
OPENED_BY(LobbyOverlay, Networking::RealtimeRoomEntered, IS_SYSTEM)

}  // namespace QV::Gui
