/*
 * Animates how parts of the interface appear and leave. The base class moves m_Part between 0,
 * hidden, and 1, fully shown; derived classes note the final look in remember() and apply a part
 * of it in show(). Prepare() hides the part and Animate() then brings it in, while Leave() takes
 * it out from wherever it is. Each of them first kills the running tween, so that only one drives
 * the part.
 */
#include "framework/gui/AnimationComponent.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Group.h"
#include "engine/interface/Label.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(AnimationComponent)

void AnimationComponent::Prepare() {
  m_Tween.kill();
  // The final look can be read only while the part is fully shown. Halfway through a fade, an
  // alpha of 0.5 would be taken for the final one.
  if (m_Part == 1) remember();
  set(0);
}

void AnimationComponent::Animate() {
  m_Tween.kill();
  // A part that is fully shown stays as it is; to play the animation again, call Prepare() first.
  if (m_Part == 1) return;
  // Starts from the current value, so a part that was leaving turns round without a jump. The
  // minimum also covers durations of 0, as in GuiDelayedShow.
  m_Tween = tweenValue(
      this, [this] { return m_Part; }, [this](float part) { set(part); }, 1.f, std::max(0.01f, duration()));
  m_Curve.isEmpty() ? m_Tween.ease(m_Ease, m_Overshoot) : m_Tween.ease(m_Curve);
  // Ends on exactly 1, whatever the curve gave last, because other methods compare m_Part with 1.
  m_Tween.delay(m_ShowDelay).unscaled().onComplete([this] { set(1); });
}

void AnimationComponent::ShowWithoutAnimation() {
  m_Tween.kill();
  if (m_Part != 1) set(1);
}

void AnimationComponent::Leave(float seconds) {
  m_Tween.kill();
  if (m_Part == 1) remember();
  if (m_Part <= 0) return;
  // The time shrinks with the way that is left: from 0.5, a leave of 0.4 seconds takes 0.2.
  // Overshooting may have put m_Part above 1, which must not lengthen it.
  m_Tween = tweenValue(
      this, [this] { return m_Part; }, [this](float part) { set(part); }, 0.f, seconds * std::min(1.f, m_Part));
  m_Tween.unscaled();
}

void AnimationComponent::onEnabled() {
  if (m_AnimateOnEnable) {
    Prepare();
    Animate();
  }
}

// The part fades in.
class AlphaAnimationComponent : public AnimationComponent {
 protected:
  void remember() override {
    m_CanvasGroup = get<Group>();
    if (!m_CanvasGroup) m_CanvasGroup = object().add<Group>();
    m_FinalAlpha = m_CanvasGroup->alpha();
  }
  // Clamped, since easing may go beyond 1. A final alpha of 0.8 gives 0.4 at half.
  void show(float part) override { m_CanvasGroup->setAlpha(m_FinalAlpha * clamp01(part)); }

 private:
  Ref<Group> m_CanvasGroup;
  float m_FinalAlpha = 1;
};
COMPONENT(AlphaAnimationComponent)

// The part appears all at once, after a delay.
class GuiDelayedShow : public AlphaAnimationComponent {
 public:
  GuiDelayedShow() {
    m_ShowDelay = 0.3f;
    m_Duration = 0;
  }
};
COMPONENT(GuiDelayedShow)

// Moves a part away from its place while it flies in or out. If something else moves the part meanwhile, for example
// because its window changes its size, the place moves as well.
class Away {
 public:
  void remember(const Rect& part) { m_Place = m_Shown = part.anchoredPosition(); }
  // Call remember() first. Example: with the place at 100 and a way of -300, the part is shown at
  // -200. If a window then moves it to -180, the next call shifts the place by 20 to 120, where
  // the flight will end.
  void show(Rect& part, Vector2 way) {
    m_Place += part.anchoredPosition() - m_Shown;
    m_Shown = m_Place + way;
    part.setAnchoredPosition(m_Shown);
  }

 private:
  Vector2 m_Place, m_Shown;
};

// The part flies in from a place beside its own.
class GuiPositionShowHide : public AnimationComponent {
 public:
  GuiPositionShowHide() {
    m_Ease = Ease::OutBack;
    m_Overshoot = 1.2f;
    m_Duration = 0.4f;
  }
  FIELDS(m_HidePosition)

 private:
  void remember() override { m_Away.remember(*object().rect()); }
  // When the easing overshoots, the way changes its sign: at 1.1, the part is 30 beyond its place,
  // and then comes back.
  void show(float part) override { m_Away.show(*object().rect(), m_HidePosition * (1 - part)); }
  Vector2 m_HidePosition{0, -300};
  Away m_Away;
};
COMPONENT(GuiPositionShowHide)

class FlyAndFadeAnimation : public AlphaAnimationComponent {
 public:
  FIELDS(m_FlyFromPosition)

 private:
  void remember() override {
    AlphaAnimationComponent::remember();
    m_Away.remember(*object().rect());
  }
  void show(float part) override {
    AlphaAnimationComponent::show(part);
    m_Away.show(*object().rect(), m_FlyFromPosition * (1 - part));
  }
  Vector2 m_FlyFromPosition{0, -200};
  Away m_Away;
};
COMPONENT(FlyAndFadeAnimation)

class ScaleAndFadeAnimation : public AlphaAnimationComponent {
 public:
  ScaleAndFadeAnimation() { m_Ease = Ease::OutBack; }
  FIELDS(m_StartScale)

 private:
  void remember() override {
    AlphaAnimationComponent::remember();
    m_Scale = object().localScale();
  }
  void show(float part) override {
    // The fade runs twice as fast as the scaling: at 0.5 the part already has its full alpha,
    // while it is still growing.
    AlphaAnimationComponent::show(part * 2);
    object().setLocalScale(m_Scale * mix(m_StartScale, 1.f, part));
  }
  float m_StartScale = 0;
  Vector3 m_Scale;
};
COMPONENT(ScaleAndFadeAnimation)

// The part changes from m_OldColor to its own colour.
class DiscolorAnimation : public AnimationComponent {
 public:
  FIELDS(m_OldColor)

 private:
  // Noted only while fully shown, or a mixed colour would become the target.
  void remember() override { m_Color = get<Graphic>()->color(); }
  void show(float part) override { get<Graphic>()->setColor(mix(m_OldColor, m_Color, part)); }
  Color m_OldColor{1, 1, 1, 1}, m_Color;
};
COMPONENT(DiscolorAnimation)

// The part is uncovered from the left to the right.
class GuiRectMaskAnimShow : public AnimationComponent {
 private:
  void remember() override {
    m_Mask = get<Mask>();
    m_IsOwnMask = !m_Mask;
    if (m_IsOwnMask) m_Mask = object().add<Mask>();
    m_Inset = m_Mask->inset();
  }
  void show(float part) override {
    Mask::Inset inset = m_Inset;
    // The right inset shrinks from the full width to its final value: with a width of 200 and a
    // final inset of 0, it is 150 at a quarter.
    inset.right = mix(object().rect()->size().x, m_Inset.right, clamp01(part));
    m_Mask->setInset(inset);
    m_Mask->setEnabled(part < 1 || !m_IsOwnMask);
  }
  Ref<Mask> m_Mask;
  Mask::Inset m_Inset;
  bool m_IsOwnMask = false;
};
COMPONENT(GuiRectMaskAnimShow)

// The text is written letter by letter.
class GuiTextShowPerLetters : public AnimationComponent {
 public:
  GuiTextShowPerLetters() {
    m_ShowDelay = 0.15f;
    // Linear, so that the letters come at an even pace.
    m_Ease = Ease::Linear;
  }
  FIELDS(m_PerLetter)

 private:
  // Longer texts take longer: 20 letters at 0.03 seconds make 0.6. An empty text gives 0, which
  // Animate() raises to its minimum.
  float duration() const override { return m_PerLetter * float(get<Label>()->characterCount()); }
  void show(float part) override {
    auto& label = *get<Label>();
    // Rounded down: of 21 letters, 10 are visible at half.
    label.setVisibleCharacters(part < 1 ? int(part * float(label.characterCount())) : -1);
  }
  float m_PerLetter = 0.03f;
};
COMPONENT(GuiTextShowPerLetters)

}  // namespace QV::Gui
