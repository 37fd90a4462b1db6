/*
 * Turns presses, clicks and drags into changes of scale, state or value. Toggle and Slider work
 * alike: the setter leaves early if nothing changes, then stores the value, updates the look with
 * show() and raises `changed` last, so listeners already find the new state.
 */
#include "engine/interface/Button.h"

#include "engine/core/ComponentClass.h"

namespace engine {

COMPONENT(Pressable)
COMPONENT(Button)
COMPONENT(Toggle)
COMPONENT(Slider)

void Pressable::onPress(const Finger&) {
  if (!isUsable() || m_IsPressed) return;
  m_IsPressed = true;
  // The resting scale is only taken when the tween begins: a button that just appears may still grow until then.
  if (!m_Tween.isActive()) m_RestScale = {};
  m_Tween.kill();
  auto from = std::make_shared<Vector3>();
  auto begin = [this, from] {
    *from = object().localScale();
    if (m_RestScale == Vector3()) m_RestScale = *from;
  };
  auto show = [this, from](float t) { object().setLocalScale(mix(*from, m_RestScale * m_PressedScale, t)); };
  m_Tween = Tween::make(&object(), 0.06f, begin, show).unscaled().atOnce();
}

void Pressable::spring() {
  // A release and a disabling can both come after one press; only the first has an effect.
  if (!std::exchange(m_IsPressed, false)) return;
  m_Tween.kill();
  // The press ended before its tween began, so the scale was never changed.
  if (m_RestScale == Vector3()) return;
  if (object().isActive()) m_Tween = scaleTo(object(), m_RestScale, 0.22f).ease(Ease::OutBack, 3).unscaled();
  else object().setLocalScale(m_RestScale);
}

Event<Button&>& Button::anyClicked() {
  static Event<Button&> event;
  return event;
}

void Button::click() {
  if (!isUsable() || !isActive()) return;
  // Comes first, as a listener of `clicked` may change or remove the button.
  anyClicked()(*this);
  clicked();
}

void Toggle::setOn(bool isOn) {
  if (isOn == m_IsOn) return;
  m_IsOn = isOn;
  show();
  changed(isOn);
}

void Toggle::onClick(const Finger&) {
  if (isUsable()) setOn(!m_IsOn);
}

void Toggle::onFilled() {
  // Has to be read before show(), which moves the knob.
  if (m_Knob) m_KnobMargin = m_Knob->anchoredPosition().x;
  show();
}

void Toggle::onDisabled() {
  Pressable::onDisabled();
  // Puts the knob at its end at once, so it isn't found halfway later.
  m_Slide.complete();
}

void Toggle::show() {
  if (m_On) m_On->setActive(m_IsOn);
  if (m_Off) m_Off->setActive(!m_IsOn);
  if (!m_Knob) return;
  m_Slide.kill();
  if (!isActive()) return slide(m_IsOn);
  m_Slide = tweenValue(
      this, [this] { return m_KnobAt; }, [this](float part) { slide(part); }, float(m_IsOn), 0.16f);
  m_Slide.unscaled();
}

void Toggle::slide(float part) {
  m_KnobAt = part;
  m_Knob->setAnchors({part, m_Knob->anchorMin().y}, {part, m_Knob->anchorMax().y});
  m_Knob->setPivot({part, m_Knob->pivot().y});
  // With a margin of 4, the offset goes from 4 at the left end through 0 in the middle to -4 at
  // the right end.
  m_Knob->setAnchoredPosition({m_KnobMargin * (1 - 2 * part), m_Knob->anchoredPosition().y});
}

void Slider::setValue(float value) {
  // std::clamp needs limits in order, which the inner max ensures even if m_Most is below m_Least.
  value = std::clamp(m_IsWhole ? std::round(value) : value, m_Least, std::max(m_Least, m_Most));
  if (value == m_Value) return;
  m_Value = value;
  show();
  changed(value);
}

// Takes only drags to the side: a list around the slider may scroll up and down.
bool Slider::wantsDrag(const Finger& finger) const {
  Vector2 way = finger.position - finger.start;
  return isUsable() && std::abs(way.x) >= std::abs(way.y);
}

void Slider::followFinger(const Finger& finger) {
  if (!isUsable()) return;
  const Rect& rect = *object().rect();
  float x = object().world().inverse().point(finger.position).x;
  // On a rect from -100 to 100 with values from 0 to 10, x = 50 gives 7.5. A finger beyond the
  // ends is limited by setValue().
  setValue(m_Least + (x - rect.min().x) / rect.size().x * (m_Most - m_Least));
}

void Slider::show() {
  // An empty range gives 0 instead of a division by zero.
  float part = m_Most > m_Least ? clamp01((m_Value - m_Least) / (m_Most - m_Least)) : 0;
  if (m_Bar) m_Bar->setAmount(part);
  if (!m_Handle) return;
  m_Handle->setAnchors({part, m_Handle->anchorMin().y}, {part, m_Handle->anchorMax().y});
  m_Handle->setAnchoredPosition({0, m_Handle->anchoredPosition().y});
}

}  // namespace engine
