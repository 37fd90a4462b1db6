/*
 * Shows a win streak at rest and animates its change. Initialize() stores the old and the new
 * number and draws the state before the change; changeTween() then plays the way from there to the
 * new one, so it has to be called second. Both scale the object relative to m_Rest.
 */
#include "game/gui/widgets/WinStreakGui.h"

#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

COMPONENT(WinStreakGui)

int WinStreakGui::flameOf(int streak) const {
  if (!m_PlayerManager) return 0;
  // The steps must be in ascending order for the binary search. The result is the number of steps
  // already reached: with steps 3, 5 and 10, a streak of 5 gives flame 2, and a streak of 2 gives
  // 0.
  const std::vector<int32_t> steps = m_PlayerManager->data.winStreakGuiFlame();
  return int(std::ranges::upper_bound(steps, streak) - steps.begin());
}

void WinStreakGui::show(int streak) {
  constexpr float LOWEST = 118, PER_FLAME = 14;
  const int flame = flameOf(streak);
  m_Flame->object().setActive(flame > 0);
  const float size = LOWEST + PER_FLAME * float(flame);
  m_Flame->object().rect()->setSize({size, size});
  flicker(flame);
  m_Circle->setColor(*paletteColor(flame > 0 ? "enemy" : "friend"));
  m_Number->setColor(*paletteColor(flame > 0 ? "white" : "ink"));
  m_Number->setText(std::to_string(streak));
}

// The higher the flame, the faster it flickers.
void WinStreakGui::flicker(int flame) {
  // SLOWEST: seconds from small to large at the lowest flame. LARGEST: the scale to which the flame grows.
  constexpr float SLOWEST = 0.8f, FASTER = 0.35f, LARGEST = 1.1f;
  // The endless old tween must end before the scale is reset, or it would go on changing the
  // scale, even of a flame that should rest.
  m_Flicker.kill();
  m_Flame->object().setLocalScale(Vector3::one());
  if (flame < 1) return;
  // Flame 1 takes 0.8 seconds one way, flame 3 takes 0.8 / 1.7, about 0.47.
  m_Flicker = scaleTo(m_Flame->object(), LARGEST, SLOWEST / (1 + FASTER * float(flame - 1)))
                  .ease(Ease::InOutSine)
                  .loops(-1, Tween::Loop::BackAndForth);
}

void WinStreakGui::showBroken() {
  m_Flame->object().setActive(false);
  m_Circle->setColor(*paletteColor("dim"));
  m_Number->setColor(*paletteColor("ink"));
  m_Number->setText("0");
}

void WinStreakGui::Initialize(int current, int previous) {
  m_CurrentStreak = current;
  m_OldStreak = previous;
  // The larger number decides, so a streak that has just broken, such as 5 to 0, is still visible
  // for its last animation.
  object().setActive(current >= 0 && std::max(current, previous) >= 2);
  if (!shown()) return;
  const bool isReached = previous != UNCHANGED && previous < 2;
  // A new streak, such as 1 to 2, is drawn with its final number but shrunk almost to nothing, and
  // changeTween() only has to let it grow.
  show(previous == UNCHANGED || isReached ? current : previous);
  object().setLocalScale(Vector3::one() * (isReached ? 0.001f : m_Rest));
  m_Number->object().setLocalScale(Vector3::one() * (isReached ? 0.001f : 1));
}

Tween WinStreakGui::changeTween() {
  if (!shown() || m_OldStreak == UNCHANGED || m_OldStreak == m_CurrentStreak) return {};
  const bool isReached = m_OldStreak < 2, isBroken = m_CurrentStreak < m_OldStreak;
  Sequence change(this);
  change.call([this, isReached, isBroken] {
    const auto& sound = isBroken ? m_BrokenSound : isReached ? m_ReachedSound : m_IncreasedSound;
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, false, SoundLayers::GUI_DIALOG_LAYER);
  });
  if (isReached) {  // first the circle, then its number
    change.append(scaleTo(object(), m_Rest, 0.3f).ease(Ease::OutBack, 5)).wait(0.05f);
    return change.append(scaleTo(m_Number->object(), 1, 0.3f).ease(Ease::OutBack, 5));
  }
  change.append(scaleTo(object(), m_Rest * (isBroken ? 0.3f : 1.45f), 0.2f).ease(Ease::OutSine));
  // The content is swapped between the two scalings, at the turning point of the movement.
  change.call([this, isBroken] { isBroken ? showBroken() : show(m_CurrentStreak); });
  return change.append(scaleTo(object(), m_Rest, 0.2f).ease(Ease::OutSine));
}

}  // namespace QV::Gui
