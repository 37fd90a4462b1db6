#include "game/gui/widgets/XpBatteryGui.h"

namespace QV::Gui {

COMPONENT(XpBatteryGui)

// Subscribers' batteries hold more, and are golden.
void XpBatteryGui::Initialize(int xp) {
  m_Filled->setColor(*paletteColor(m_Vip && m_Vip->haveActiveVip() ? "action" : "good"));
  SetXp(xp);
}

void XpBatteryGui::SetXp(int xp) {
  const int most = m_XpPoolManager ? m_XpPoolManager->maxXp() : 0;
  m_CurrentXp = xp;
  m_Bar->setAmount(most > 0 ? std::clamp(float(xp) / float(most), 0.0f, 1.0f) : 0);
  m_BarText->setText(xp > 0 ? NumberFormatting::Format(xp) + " / " + NumberFormatting::Format(most)
                            : m_Localization->Localize("ID_XpPoolEmpty"));
}

Tween XpBatteryGui::changeTween(int newXp) {
  constexpr float HOP = 0.13f, SECONDS = 0.45f;
  return Sequence(this)
      .append(scaleTo(object(), 1.25f, HOP))
      .append(scaleTo(object(), 1, HOP))
      .append(tweenValue(
          this, [this] { return m_CurrentXp; }, [this](int xp) { SetXp(xp); }, newXp, SECONDS));
}

// The tooltip waits until all dialogs are closed. The call of until() also lets the rest of the window be set up first,
// so that the battery is at its place.
Routine XpBatteryGui::tell() {
  co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });
  if (m_CurrentXp > 0) m_Elements->TryHideTooltip(m_TooltipID);
  else
    m_Elements->ShowTooltip(object(), m_Localization->Localize("ID_XpPoolBatteryEmptyTooltip"),
                            {.isImportant = true, .isBelow = true, .id = m_TooltipID});
}

}  // namespace QV::Gui
