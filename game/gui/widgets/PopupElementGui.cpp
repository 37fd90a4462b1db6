#include "game/gui/widgets/PopupElementGui.h"

namespace QV::Gui {

COMPONENT(PopupElementGui)

void PopupElementGui::ShowPopup(float seconds) {
  constexpr float IN = 0.3f, PAUSE = 0.1f, SHINE = 0.16f, OUT = 0.25f;
  m_Screen = m_GuiModule->newScreen;
  if (!m_Rest) m_Rest = m_Plate->anchoredPosition();
  const Vector2 away = *m_Rest + Vector2{wayOut(), 0};
  m_Showing.kill();
  m_Plate->setAnchoredPosition(away);
  m_Highlight->setAlpha(0);
  if (isOverlayShown()) Initialize();
  else ShowOverlay();
  m_Showing = Sequence(this);
  m_Showing.append(anchorTo(*m_Plate, *m_Rest, IN).ease(Ease::OutBack)).wait(PAUSE);
  m_Showing.append(fadeTo(*m_Highlight, 0.7f, SHINE).loops(2, Tween::Loop::BackAndForth)).wait(seconds);
  m_Showing.append(anchorTo(*m_Plate, away, OUT)).call([this] { end(); });
  m_Showing.unscaled();
}
// From the note's place to beyond the edge of the screen: to the left, the distance is negative.
float PopupElementGui::wayOut() const {
  constexpr float SHADOW = 40;
  const float width = m_Plate->object().parent()->rect()->size().x, at = m_Plate->anchorMax().x * width + m_Rest->x;
  return isFromRight() ? width - at - m_Plate->min().x + SHADOW : -(at + m_Plate->max().x + SHADOW);
}
void PopupElementGui::onFrame() {
  if (isOfScreen() && isOverlayShown() && m_Screen != m_GuiModule->newScreen) HideOverlay();
}
void PopupElementGui::onDisabled() {
  m_Showing.kill();
  GUIOverlay::onDisabled();
}

}  // namespace QV::Gui
