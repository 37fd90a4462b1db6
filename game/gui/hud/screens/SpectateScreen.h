#pragma once
#include "engine/world/MeshImage.h"
#include "framework/device/PlayerInput.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/hud/screens/EndScreen.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Gui {

// Lets a player who is out watch those who still fight, until he may return himself.
class SpectateScreen : public GUIScreen {
 public:
  NEEDS(m_PlayerCamera, m_Resources, m_Control)
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void OnBack() override;
  void OnUpdateGame(const Game::MatchView& match);
  void changePlayer() { m_ChangePlayer = true; }
  void ShowAfter(const EndGameScreenData& death);  // tells first who beat the player
  FIELDS(m_Plate, m_Face, m_PlayerName, m_LegendName, m_Others, m_Respawn, m_Counter, m_WaitForRevive, m_Exit,
         m_BeatenBy, m_KilledBy)

 private:
  bool ShowNextSpectate(const Game::MatchView& match, bool onlyTeamMates);
  void leaveFallen(const Game::MatchView& match);
  void showExit(const Game::MatchView& match);
  void showPlayer(const Game::MatchView& match);
  void showRespawn(const Game::MatchView& match);

  Ref<MeshImage> m_Face;
  Ref<Label> m_PlayerName, m_LegendName, m_Counter;
  Ref<Image> m_Plate;
  Ref<Object> m_Others, m_Respawn, m_WaitForRevive, m_Exit;
  Ref<Group> m_BeatenBy;
  Ref<EndScreenKilledByGui> m_KilledBy;
  Tween m_Forgotten;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<Game::GameResourceManager> m_Resources;
  OptionalRef<Game::IMatchControl> m_Control;
  bool m_ChangePlayer = false;
  std::optional<EntityRef> m_ShownFor;
  int32_t m_LastAlive = 0;  // the frame in which the hero on the screen was last alive, or came into view
};

}  // namespace QV::Gui
