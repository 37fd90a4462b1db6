/*
 * Moves a drawn hand through one gesture at a time. Taps, holds and swipes each hand a function to
 * show, which resets the hand, runs the function and fades the hand in. While Hide is fading it
 * out, show only stores the function in m_Next.
 */
#include "game/gui/widgets/BootcampInputHelperGui.h"

namespace QV::Gui {

COMPONENT(BootcampInputHelperGui)

void BootcampInputHelperGui::show(std::function<void()> gesture) {
  if (m_IsHiding) {
    // Only the latest request is kept.
    m_Next = std::move(gesture);
    return;
  }
  m_Tweens.KillTweens(false);
  object().setActive(true);
  m_Hand->setLocalRotation({});
  m_Hand->setLocalScale(Vector3::one());
  m_Trail->object().setActive(false);
  m_Point->setActive(false);
  // Must follow the reset above, since a swipe switches the trail and the point on again.
  gesture();
  m_Tweens.Add(fadeTo(*m_CanvasGroup, 1, 0.1f).unscaled());
}

void BootcampInputHelperGui::press(Object& target, int times) {
  // DOWN: the hand's size while it presses. TILT: degrees. LENGTH and WAIT: seconds.
  constexpr float DOWN = 0.88f, TILT = 10, LENGTH = 0.4f, WAIT = 0.1f;
  show([this, times, target = Ref(target)] {
    m_Target = target;
    // Places the hand at once instead of waiting for the next late frame.
    onLateFrame();
    // With `times` 1 the movement goes one way and stays there, as a held finger; -1 repeats it
    // back and forth.
    for (Tween move : {turnTo(*m_Hand, Quaternion::degrees({0, 0, TILT}), LENGTH), scaleTo(*m_Hand, DOWN, LENGTH)})
      m_Tweens.Add(move.delay(WAIT).loops(times, Tween::Loop::BackAndForth).unscaled());
  });
}

void BootcampInputHelperGui::onLateFrame() {
  if (!m_Target) return;
  const auto corners = m_Target->rect()->worldCorners();
  // Corners 0 and 2 are opposite, so their mean is the target's centre.
  m_Hand->setPosition((corners[0] + corners[2]) / 2);
}

// The finger runs out along a growing trail, again and again.
void BootcampInputHelperGui::PrepareForSwipeAndShow(Object& from, Vector2 swipeDirection, float fullDistance) {
  show([this, from = Ref(from), way = normalized(swipeDirection), fullDistance] {
    constexpr float RUN = 0.55f, REST = 0.45f;
    // Otherwise onLateFrame would pull the hand back to the last tapped target.
    m_Target = nullptr;
    Rect& trail = *m_Trail->object().rect();
    trail.object().setActive(true);
    m_Point->setActive(true);
    // A swipe to the right, (1, 0), gives -90 degrees, which turns an upright trail to the right.
    trail.object().setLocalRotation(Quaternion::degrees({0, 0, toDegrees(std::atan2(-way.x, way.y))}));
    // Turns canvas units into world units for the hand; the trail's size needs no such factor.
    const float unit = object().scale().x;
    auto run = Tween::make(
        this, RUN, [] {},
        [this, from, way, fullDistance, unit, &trail](float t) {
          if (!from) return;
          trail.object().setPosition(from->position());
          m_Point->setPosition(from->position());
          trail.setSize({trail.size().x, t * fullDistance});
          m_Hand->setPosition(from->position() + Vector3(way * t * fullDistance * unit));
        });
    m_Tweens.Add(Sequence(this).append(run.ease(Ease::OutQuad)).wait(REST).loops(-1).unscaled());
  });
}

void BootcampInputHelperGui::Hide(float duration) {
  m_Next = nullptr;
  if (m_IsHiding && duration > 0) return;
  m_Tweens.KillTweens(false);
  m_IsHiding = duration > 0;
  if (!m_IsHiding) return m_CanvasGroup->setAlpha(0);
  m_Tweens.Add(fadeTo(*m_CanvasGroup, 0, duration).unscaled().onComplete([this] {
    // Cleared first, or show would only store the gesture again.
    m_IsHiding = false;
    if (m_Next) show(std::exchange(m_Next, nullptr));
  }));
}

void BootcampInputHelperGui::onDisabled() {
  m_Tweens.KillTweens(false);
  // The killed fade can no longer clear this flag.
  m_IsHiding = false;
  m_Next = nullptr;
  m_CanvasGroup->setAlpha(0);
}

}  // namespace QV::Gui
