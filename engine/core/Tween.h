#pragma once
// Values that change over time by themselves.
//
//   tween(*m_Group, &Group::alpha, &Group::setAlpha, 0.0f, 0.15f).unscaled().onComplete([this] { close(); });
//   Sequence(this).append(scaleTo(badge, 1.2f, 0.1f)).join(fadeIn).wait(1).call([this] { next(); });
//
// A tween starts by itself, in the next frame. It reads its start value when its delay is over, or when its step of a
// sequence begins. Of two tweens on one value the later one wins. Tweens run on inactive objects too, and end silently
// when their owner (the target, or whoever a sequence was made for) is destroyed.
//
// At the end come onComplete, then onKill. A killed tween leaves its value where it is and only calls onKill.

#include <functional>
#include <memory>

#include "engine/core/Curve.h"
#include "engine/core/Object.h"
#include "tools/names/Enum.h"

namespace engine {

ENUM(Ease, uint8_t, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
     InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc,
     InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce,
     Flash, InFlash, OutFlash, InOutFlash)  // a flash goes to the end value and back, several times
float eased(Ease ease, float t, float overshoot = 1.70158f);

class Tween {
 public:
  enum class Loop { Restart, BackAndForth };

  Tween() = default;  // an empty tween: it isn't active, and every call on it does nothing

  // begin() reads the start value; show(part) sets the value that lies this part (0..1) of the way from start to end.
  static Tween make(const Referable* owner, float seconds, std::function<void()> begin,
                    std::function<void(float)> show);

  Tween& ease(Ease ease, float overshoot = 1.70158f);
  Tween& ease(Curve curve);  // a curve from 0 to 1; a tween that is given no ease has OutQuad
  Tween& delay(float seconds);
  Tween& loops(int count, Loop how = Loop::Restart);  // -1: endless
  Tween& unscaled();                                  // goes on while the game is paused
  Tween& atOnce();                                    // starts in this frame: for what answers a finger
  Tween& onStart(std::function<void()> call);         // when the delay is over
  Tween& onUpdate(std::function<void()> call);
  Tween& onLoop(std::function<void()> call);  // at the end of each loop, the last one too
  Tween& onComplete(std::function<void()> call);
  Tween& onKill(std::function<void()> call);

  bool isActive() const;  // until it has ended
  void pause();
  void play();
  void kill(bool complete = false);
  // Jumps to the end; an endless tween to the end of its present loop. A sequence's remaining calls run in their order,
  // unless `withCalls` is false; onComplete runs in any case.
  void complete(bool withCalls = true);

 protected:
  friend class Sequence;
  friend class Tweens;
  struct State;
  explicit Tween(std::shared_ptr<State> state) : m_State(std::move(state)) {}
  std::shared_ptr<State> m_State;
};

class Sequence : public Tween {
 public:
  Sequence() = default;
  explicit Sequence(const Referable* owner);  // stops when the owner, if any, is destroyed

  Sequence& append(const Tween& tween) { return insert(end(), tween); }      // after all others
  Sequence& join(const Tween& tween) { return insert(m_LastStart, tween); }  // together with the last one
  Sequence& insert(float at, const Tween& tween);
  Sequence& wait(float seconds);
  Sequence& call(std::function<void()> call) { return callAt(end(), std::move(call)); }
  Sequence& callAt(float at, std::function<void()> call);
  Sequence& atLeast(float seconds);  // makes the sequence last at least this long
  float end() const;                 // its length in seconds, with all that has been added so far

 private:
  float m_LastStart = 0;
};

Tween delayedCall(const Referable* owner, float seconds, std::function<void()> call);

constexpr int mix(int a, int b, float t) { return a + int(float(b - a) * t + (b < a ? -0.5f : 0.5f)); }

template <class T, class Get, class Set>
Tween tweenValue(const Referable* owner, Get get, Set set, T to, float seconds) {
  auto from = std::make_shared<T>(to);
  return Tween::make(
      owner, seconds, [from, get] { *from = get(); }, [from, set, to](float t) { set(mix(*from, to, t)); });
}

// Any pair of functions that reads and writes a value: tween(*label, &Label::color, &Label::setColor, red, 0.3f)
template <class C, class Base, class Got, class T>
Tween tween(C& target, Got (Base::*get)() const, void (Base::*set)(T), std::type_identity_t<std::remove_cvref_t<T>> to,
            float seconds) {
  return tweenValue(
      &target, [&target, get] { return (target.*get)(); },
      [&target, set](const std::remove_cvref_t<T>& value) { (target.*set)(value); }, to, seconds);
}

Tween moveTo(Object& object, Vector3 position, float seconds);  // in the world
Tween moveLocalTo(Object& object, Vector3 position, float seconds);
Tween scaleTo(Object& object, Vector3 scale, float seconds);
inline Tween scaleTo(Object& object, float scale, float seconds) {
  return scaleTo(object, Vector3::one() * scale, seconds);
}
Tween turnTo(Object& object, Quaternion rotation, float seconds);  // the shorter way round, in the parent's space
Tween turnBy(Object& object, Vector3 degrees, float seconds);  // added to its rotation; can be more than a full turn
Tween anchorTo(Rect& rect, Vector2 position, float seconds);
Tween anchorXTo(Rect& rect, float x, float seconds);
Tween anchorYTo(Rect& rect, float y, float seconds);
Tween sizeTo(Rect& rect, Vector2 size, float seconds);

// All running tweens; the engine steps them.
class Tweens {
 public:
  void step();

 private:
  friend class Tween;
  friend class Sequence;
  std::vector<std::shared_ptr<Tween::State>> m_Running;
};

}  // namespace engine
