#include "game/gui/widgets/XpBatteryGui.h"

namespace QV::Gui {

COMPONENT(XpBatteryGui)

void XpBatteryGui::SetXp(int xp) {
  const int most = m_XpPoolManager ? m_XpPoolManager->maxXp() : 0;
  m_CurrentXp = xp;
  m_Bar->setAmount(most > 0 ? std::clamp(float(xp) / float(most), 0.0f, 1.0f) : 0);
  m_BarText->setText(std::to_string(xp) + " / " + std::to_string(most));
}

Tween XpBatteryGui::changeTween(int newXp) {
  constexpr float HOP = 0.13f, SECONDS = 0.45f;
  return Sequence(this)
      .append(scaleTo(object(), 1.25f, HOP))
      .append(scaleTo(object(), 1, HOP))
      .append(tweenValue(
          this, [this] { return m_CurrentXp; }, [this](int xp) { SetXp(xp); }, newXp, SECONDS));
}

}  // namespace QV::Gui
