#include "framework/gui/Window.h"
#include "game/gui/hud/parts/MapImage.h"
#include "game/gui/hud/screens/Hud.h"
#include "simulation/field/GameMapData.h"

namespace QV::Gui {

// The whole map. The match goes on meanwhile, and takes it away when it has something to tell.
class MinimapScreen : public GUIScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &MinimapScreen::OnUpdateGame, 60); }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr float EDGES = 28;
    const float width = m_Frame->size().x;
    m_Frame->setSize({width, std::min(1500.f, MapImage::heightFor(mapData(match.frame), width - EDGES) + EDGES)});
  }
  void OnBack() override {
    if (!isBusy()) menu().Get<Hud>()->ShowScreen();
  }
  FIELDS(m_Frame)

 private:
  Ref<Rect> m_Frame;
};
COMPONENT(MinimapScreen)

}  // namespace QV::Gui
