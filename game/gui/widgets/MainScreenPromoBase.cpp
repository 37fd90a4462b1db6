/*
 * Shows a button's cards in turn: Initialize loads their number and hides the button if there are
 * none, and turn() fades the card out, changes it while it can't be seen and fades it in.
 */
#include "game/gui/widgets/MainScreenPromoBase.h"

namespace QV::Gui {

COMPONENT(MainScreenPromoBase)

void MainScreenPromoBase::Initialize() {
  m_Count = Load();
  if (m_Count == 0) return object().setActive(false);
  showCard(shown());
}
void MainScreenPromoBase::onEnabled() {
  MainScreenButtonBase::onEnabled();
  m_Card->setAlpha(1);
  start(turn());
}

Routine MainScreenPromoBase::turn() {
  constexpr float STAY_SHOWN_TIME = 3.4f, FADE = 0.35f, PAUSE = 0.1f;  // seconds
  while (true) {
    co_await unscaledSeconds(STAY_SHOWN_TIME);
    // A single card stays without fading, but the loop goes on, as a later Initialize may load
    // more.
    if (m_Count < 2) continue;
    fadeTo(*m_Card, 0, FADE).unscaled();
    co_await unscaledSeconds(FADE + PAUSE);
    m_Index++;
    showCard(shown());
    fadeTo(*m_Card, 1, FADE).unscaled();
    co_await unscaledSeconds(FADE);
  }
}

}  // namespace QV::Gui
