#include "game/gui/hud/parts/WeaponStatLineGui.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"

namespace QV::Gui {

using namespace engine;

COMPONENT(UpgradePointGui)
COMPONENT(WeaponStatLineGui)

static constexpr float FRAME = 1 / 60.f;

// The point of a new upgrade bursts first; then the whole line takes its new colour.
void UpgradePointGui::SetPoint(bool isHighlight, Color highlightColor, bool animate, bool recolorDelayed) {
  m_Tweens.CompleteTweens(true);
  m_Background->setActive(!isHighlight);
  if (!isHighlight || animate) m_Highlight->object().setActive(false);
  if (!isHighlight) return;
  auto recolor = [this, highlightColor] {
    m_Highlight->object().setActive(true);
    m_Highlight->setColor(highlightColor);
  };
  if (animate || recolorDelayed) m_Tweens.Add(delayedCall(this, 26 * FRAME, recolor).unscaled());
  else recolor();
  if (!animate) return;
  m_Animation->setAlpha(0.8f);
  m_Animation->object().setLocalScale(Vector3::one() * 2);
  m_Tweens.Add(fadeTo(*m_Animation, 0, 26 * FRAME).delay(14 * FRAME));
  m_Tweens.Add(scaleTo(m_Animation->object(), 0.48f, 40 * FRAME));
}

void WeaponStatLineGui::SetUpgrades(int count, int limit, bool skipAnimation) {
  if (count == m_PreviousCount && limit == m_PreviousLimit) return;
  const int before = std::exchange(m_PreviousCount, count);
  m_PreviousLimit = limit;
  object().setActive(count >= 0 && limit >= 0);
  if (!object().isSwitchedOn()) return;
  const bool isFull = limit == 0 || count >= limit;
  const Color color = Graphic::ColorPreset::get().weaponStatUpgrade.at(isFull ? 1 : float(count) / float(limit));
  m_StatIcon->setColor(color);
  bool hasBurst = false;
  for (int i = 0; i < int(m_UpgradePoints.size()); i++) {
    const bool isFilled = isFull || i < count;
    const bool isNew = isFilled && !skipAnimation && before < count && i >= before;
    hasBurst |= isNew;
    m_UpgradePoints[size_t(i)]->object().setActive(i < limit);
    if (i < limit) m_UpgradePoints[size_t(i)]->SetPoint(isFilled, color, isNew, hasBurst);
  }
}

}  // namespace QV::Gui
