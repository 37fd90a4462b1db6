// The map in the corner. A tap opens it large.
#include "framework/device/PlayerInput.h"
#include "framework/gui/WindowKit.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

// Moves its object up in modes that have no panel at the top of the screen.
class BelowPanel : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &BelowPanel::OnUpdateGame, 60); }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr float PANEL = 160;
    using enum GameType;
    const GameType type = match.frame.Config().gameType;
    const bool isFree = type == Deathmatch || type == TeamDeathmatch || type == Tutorial || type == Survival;
    Rect& rect = *object().rect();
    if (!m_Place) m_Place = rect.anchoredPosition();
    rect.setAnchoredPosition(*m_Place + Vector2{0, isFree ? PANEL : 0});
  }

 private:
  std::optional<Vector2> m_Place;
};
COMPONENT(BelowPanel)

class MinimapWidget : public GUIWidget {
 public:
  void FirstInitialize() override {
    m_Frame->get<PlayerInput::ButtonInGame>()->Clicked.add(this, [this](float) {
      if (!forceNoTap && m_GuiModule->isScreenStateMachineInIdleState()) menu().open("MinimapScreen");
    });
  }
  void SetForceHidden(bool state) { m_Frame->setActive(!state); }
  bool forceNoTap = false;  // for tutorials
  FIELDS(m_Frame)

 private:
  Ref<Object> m_Frame;
};
COMPONENT(MinimapWidget)

}  // namespace QV::Gui
