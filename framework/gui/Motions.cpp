// Motions without end that a template puts on parts of a window. They run while they are seen, on unscaled time, and
// leave their object as they found it:
//
//   Tap  caption "ID_TapToContinue" + PulsateAlphaGui interval=0.8
//   Play button "ID_Play" + UIShine
//
// Animations that play once, when the window appears, are in AnimationComponent.h.
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Tween.h"
#include "engine/effects/Particles.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"

namespace QV::Gui {
using namespace engine;

// What all motions have in common: one tween, which runs while the object is active.
class Motion : public Component {
 public:
  void onEnabled() override { m_Tween = begin().unscaled(); }
  void onDisabled() override {
    m_Tween.kill();
    rest();
  }

 protected:
  virtual Tween begin() = 0;
  virtual void rest() = 0;  // gives the object its former look
  Tween m_Tween;
};
COMPONENT(Motion)

// The object shrinks and grows, as if it breathed.
class SimplePulseAnimGui : public Motion {
 public:
  void onCreated() override { m_PresetScale = object().localScale(); }
  FIELDS(m_LoopTime, m_AnimStartScale, m_AnimEndScale)

 private:
  Tween begin() override {
    object().setLocalScale(m_PresetScale * m_AnimStartScale);
    return scaleTo(object(), m_PresetScale * m_AnimEndScale, m_LoopTime)
        .ease(Ease::InOutQuad)
        .loops(-1, Tween::Loop::BackAndForth);
  }
  void rest() override { object().setLocalScale(m_PresetScale); }
  float m_LoopTime = 0.5f, m_AnimStartScale = 1, m_AnimEndScale = 0.94f;
  Vector3 m_PresetScale;
};
COMPONENT(SimplePulseAnimGui)

// The object fades and comes back, again and again.
class PulsateAlphaGui : public Motion {
 public:
  FIELDS(m_MinValue, m_MaxValue, m_Interval)

 private:
  Tween begin() override {
    show(m_MaxValue);
    return tweenValue(
               this, [this] { return m_MaxValue; }, [this](float alpha) { show(alpha); }, m_MinValue, m_Interval)
        .ease(Ease::InOutSine)
        .loops(-1, Tween::Loop::BackAndForth);
  }
  void rest() override { show(m_MaxValue); }
  void show(float alpha) {
    if (auto* group = get<Group>()) group->setAlpha(alpha);
    else if (auto* graphic = get<engine::Graphic>()) graphic->setAlpha(alpha);
  }
  float m_MinValue = 0.3f, m_MaxValue = 1, m_Interval = 0.7f;
};
COMPONENT(PulsateAlphaGui)

// An arrow that bobs up and down, to catch the eye.
class SmallUpgradeArrow : public Motion {
 public:
  void onCreated() override { m_At = object().rect()->anchoredPosition(); }
  FIELDS(m_StartDelay, m_Height)

 private:
  Tween begin() override {
    object().rect()->setAnchoredPosition(m_At - Vector2{0, m_Height / 2});
    return anchorYTo(*object().rect(), m_At.y + m_Height / 2, 0.9f)
        .ease(Ease::OutCubic)
        .delay(m_StartDelay)
        .loops(-1, Tween::Loop::BackAndForth);
  }
  void rest() override { object().rect()->setAnchoredPosition(m_At); }
  float m_StartDelay = 0, m_Height = 25;
  Vector2 m_At;
};
COMPONENT(SmallUpgradeArrow)

// For an image behind another part: it grows and fades out again and again, like a wave.
class StrokePulse : public Motion {
 public:
  FIELDS(m_LoopDelay, m_EffectDuration, m_FinalSize)

 private:
  Tween begin() override {
    auto& image = *get<Image>();
    image.setAlpha(0);
    Sequence wave(this);
    wave.call([this, &image] {
          image.setAlpha(1);
          object().setLocalScale(Vector3::one());
        })
        .append(fadeTo(image, 0, m_EffectDuration).ease(Ease::OutSine))
        .join(scaleTo(object(), {m_FinalSize.x, m_FinalSize.y, 1}, m_EffectDuration))
        .wait(m_LoopDelay)
        .loops(-1);
    return wave;
  }
  void rest() override { get<Image>()->setAlpha(0); }
  float m_LoopDelay = 1.2f, m_EffectDuration = 0.9f;
  Vector2 m_FinalSize{1.2f, 1.5f};
};
COMPONENT(StrokePulse)

// The object shakes now and then, as if something in it wanted to get out.
class ShakingRTGui : public Motion {
 public:
  FIELDS(m_SecondsBetweenShakes, m_Degrees)

 private:
  Tween begin() override {
    constexpr float STEP = 1 / 15.f;
    Sequence shake(this);
    shake.wait(m_SecondsBetweenShakes);
    for (float part : {1.f, -1.f, 0.7f, -0.7f, 0.f})
      shake.append(turnTo(object(), Quaternion::degrees({0, 0, part * m_Degrees}), STEP).ease(Ease::InOutSine));
    shake.loops(-1);
    return shake;
  }
  void rest() override { object().setLocalRotation({}); }
  float m_SecondsBetweenShakes = 2, m_Degrees = 7;
};
COMPONENT(ShakingRTGui)

// A glint passes over the image now and then.
class UIShine : public Motion {
 public:
  Event<> OnShineStart, OnShineEnd;
  FIELDS(m_ToShowMin, m_ToShowMax, m_Seconds, OnShineStart, OnShineEnd)

 private:
  Tween begin() override {
    auto& image = *get<Image>();
    image.setGlint(0);
    return tween(image, &Image::glint, &Image::setGlint, 1, m_Seconds)
        .ease(Ease::InOutSine)
        .delay(Random::between(m_ToShowMin, m_ToShowMax))
        .onStart([this] { OnShineStart(); })
        .onComplete([this] {
          m_Tween = begin().unscaled();
          OnShineEnd();
        });
  }
  void rest() override { get<Image>()->setGlint(0); }
  float m_ToShowMin = 1.2f, m_ToShowMax = 3, m_Seconds = 0.7f;
};
COMPONENT(UIShine)

// Plays its object's particles when the glint (UIShine) of an image above it in the tree ends; with m_PlayOnStart, when
// the glint starts.
class UiParticleAfterShine : public Component {
 public:
  void onCreated() override {
    auto& shine = *Ref<UIShine>(object().above<UIShine>());
    (m_PlayOnStart ? shine.OnShineStart : shine.OnShineEnd).add(this, [this] { Particles::play(object()); });
  }
  FIELDS(m_PlayOnStart)

 private:
  bool m_PlayOnStart = false;
};
COMPONENT(UiParticleAfterShine)

// The object turns without end.
class SpinningObjectGui : public Motion {
 public:
  FIELDS(m_Seconds, m_IsClockwise)

 private:
  Tween begin() override {
    return turnBy(object(), {0, 0, m_IsClockwise ? -360.f : 360.f}, m_Seconds).ease(Ease::Linear).loops(-1);
  }
  void rest() override { object().setLocalRotation({}); }
  float m_Seconds = 1;  // for one turn
  bool m_IsClockwise = true;
};
COMPONENT(SpinningObjectGui)

// The object rises from below its parent to above it, again and again. Several with different offsets fill the space.
class GuiMoveupRecttransformAnimator : public Motion {
 public:
  void onCreated() override { m_At = object().rect()->anchoredPosition(); }
  FIELDS(m_Speed, m_RelativeOffset)

 private:
  Tween begin() override {
    const float limit = 0.55f * (object().rect()->size().y + object().parent()->rect()->size().y);
    auto show = [this, limit](float part) {
      object().rect()->setAnchoredPosition({m_At.x, limit * (2 * std::fmod(part + m_RelativeOffset, 1.f) - 1)});
    };
    show(0);
    return tweenValue(
               this, [] { return 0.f; }, show, 1.f, 2 / m_Speed)
        .ease(Ease::Linear)
        .loops(-1);
  }
  void rest() override { object().rect()->setAnchoredPosition(m_At); }
  float m_Speed = 0.75f, m_RelativeOffset = 0;  // m_RelativeOffset: where on its path the object begins, from 0 to 1
  Vector2 m_At;
};
COMPONENT(GuiMoveupRecttransformAnimator)

}  // namespace QV::Gui
