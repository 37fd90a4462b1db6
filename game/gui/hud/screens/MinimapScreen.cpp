#include "framework/gui/WindowKit.h"
#include "game/gui/hud/parts/MapImage.h"
#include "game/gui/hud/screens/Hud.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

// The whole map, for players who fight or watch. The match goes on meanwhile, and closes the map when another screen
// has to be shown.
class MinimapScreen : public GUIScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &MinimapScreen::OnUpdateGame, 60); }
  void Initialize() override {
    GUIScreen* before = m_GuiModule->currentScreen;
    if (before != this) m_OpenedFrom = before;
  }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr float CLOSE = 120, MARGIN = 60, EFFECTS = 330;
    const bool hasEffects = match.frame.Config().effect2 != BattleEffect::None;
    MapImage::fitFrame(*m_Frame, mapData(match.frame), CLOSE, hasEffects ? EFFECTS : MARGIN);
  }
  void OnBack() override {
    if (!isBusy()) (m_OpenedFrom ? m_OpenedFrom.get() : menu().Get<Hud>())->ShowScreen();
  }
  FIELDS(m_Frame)

 private:
  Ref<Rect> m_Frame;
  Ref<GUIScreen> m_OpenedFrom;
};
COMPONENT(MinimapScreen)

}  // namespace QV::Gui
