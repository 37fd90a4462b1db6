/*
 * Moves values from a start to an end over time, alone or as steps of a sequence. Tween::make puts
 * a shared State into the current engine's running list; a Tween is only a handle to it.
 * Tweens::step adds the frame's time and calls playTo, which splits it into loops; showAt then
 * eases one value, while a sequence calls playTo on its steps. Loops that run backwards go through
 * showSteps and showTime instead, which set values without callbacks. As a callback may kill its
 * own tween, playTo asks isGone again between loops.
 */
#include "engine/core/Tween.h"

#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Rect.h"

namespace engine {
namespace {
// Seconds: times that are this close count as equal, as sums of frame times are never exact.
constexpr double CLOSE = 1e-6;

float wave(float turns) { return std::sin(turns * 2 * std::numbers::pi_v<float>); }

// Moves like a ball that falls on the end value and bounces three times, lower each time.
float bounced(float t) {
  // Each arc is a parabola with its lowest point at (top / PART, base), used up to t = end / PART.
  // Neighbours meet at 1: at t = 1 / 2.75 the first gives 7.5625 / 2.75² = 1, the second 7.5625 *
  // (0.5 / 2.75)² + 0.75 = 1.
  struct Arc {
    float end, top, base;
  };
  constexpr float STEEP = 7.5625f, PART = 2.75f;
  for (Arc arc : {Arc{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {PART, 2.625f, 0.984375f}})
    if (float x = t - arc.top / PART; t <= arc.end / PART) return STEEP * x * x + arc.base;
  return 1;
}

float easedIn(Ease ease, float t, float overshoot) {
  switch (ease) {
    case Ease::InSine: return 1 - std::cos(t * std::numbers::pi_v<float> / 2);
    case Ease::InQuad: return t * t;
    case Ease::InCubic: return t * t * t;
    case Ease::InQuart: return t * t * t * t;
    case Ease::InQuint: return t * t * t * t * t;
    // Without the check the start would lie at 2^-10, about 0.001, instead of 0.
    case Ease::InExpo: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
    case Ease::InCirc: return 1 - std::sqrt(1 - t * t);
    // Below 0 while t < overshoot / (overshoot + 1), which is 0.63 for 1.70158; at t = 1 the
    // overshoot cancels out.
    case Ease::InBack: return t * t * ((overshoot + 1) * t - overshoot);
    // The shift of 1.075 makes it end on 1: at t = 1 the wave is at -0.25 turns, so -1 * -1 = 1.
    case Ease::InElastic: return t <= 0 ? 0 : -std::pow(2.0f, 10 * (t - 1)) * wave((t - 1.075f) / 0.3f);
    case Ease::InBounce: return 1 - bounced(1 - t);
    default: return t;
  }
}

// Three triangles from 0 to 1 and back: t = 1/6 gives part = 0.5 and the full strength. At t = 1
// part is 0 again, so unlike the other eases a flash ends on the start value.
float flashed(Ease ease, float t) {
  constexpr float TIMES = 3;
  float strength = ease == Ease::InFlash ? t : ease == Ease::OutFlash ? 1 - t : 1;
  if (ease == Ease::InOutFlash) strength = 1 - std::abs(2 * t - 1);
  float part = std::fmod(t * TIMES, 1.0f);
  return strength * (1 - std::abs(2 * part - 1));
}
}  // namespace

// The enumeration Ease lists each kind, except the flashes, in three forms: In, Out, InOut.
float eased(Ease ease, float t, float overshoot) {
  if (ease == Ease::Linear) return t;
  if (ease >= Ease::Flash) return flashed(ease, t);
  // Relies on the order of Ease: after Linear come groups of In, Out, InOut. OutQuad is 5, so form
  // = (5 - 1) % 3 = 1 and in = 4, InQuad. Out is In turned round; InOut joins a half of each.
  int form = (int(ease) - 1) % 3;
  Ease in = Ease(int(ease) - form);
  if (form == 0) return easedIn(in, t, overshoot);
  if (form == 1) return 1 - easedIn(in, 1 - t, overshoot);
  if (in == Ease::InBack) overshoot *= 1.525f;
  return t < 0.5f ? easedIn(in, t * 2, overshoot) / 2 : 1 - easedIn(in, 2 - t * 2, overshoot) / 2;
}

struct Tween::State {
  struct Step {
    double at;
    std::shared_ptr<State> tween;
  };
  Handle owner;
  // Tells a tween made without an owner, which is never an orphan, from one whose owner is gone.
  bool isOwned = false;
  std::function<void()> begin;
  // Empty for a sequence, and isSequence goes by this alone. A tween that shows nothing therefore
  // needs a function that does nothing, not nullptr.
  std::function<void(float)> show;
  std::vector<Step> steps;  // of a sequence, in the order of time
  double delay = 0, length = 0;
  int loops = 1;
  Loop loop = Loop::Restart;
  Ease ease = Ease::OutQuad;
  float overshoot = 0;
  Curve curve;
  std::function<void()> onStart, onUpdate, onLoop, onComplete, onKill;
  bool isUnscaled = false, isPaused = false;
  bool isStep = false;  // belongs to a sequence, which plays it

  int64_t bornIn = Time::frame();  // it isn't played in this frame yet
  double time = 0;                 // since the start, delay included
  int passes = 0;                  // loops that are over
  int stepsAreIn = 0;              // the loop that the steps were last played in
  bool hasBegun = false, isOver = false, isActive = true;

  bool isSequence() const { return !show; }
  bool isOrphan() const { return isOwned && !owner.isAlive(); }
  // Makes sense only for loops > 0; complete and insert replace an endless count before they ask
  // for it.
  double total() const { return delay + length * loops; }

  static void call(const std::function<void()>& callback) {
    if (!callback) return;
    auto kept = callback;  // the callback may replace or destroy the member that holds it
    try {
      kept();
    } catch (...) {
      logCaught("a tween's callback");
    }
  }

  // Goes by the loops already over, so passes may rise only after the present loop has been played
  // to its end.
  bool isBack() const { return loop == Loop::BackAndForth && passes % 2 == 1; }
  bool isGone() const { return !isActive || isOrphan(); }

  // Plays on to the time `to`, which may lie several loops ahead: each loop is played to its end before the next one
  // begins.
  void playTo(double to, bool withCalls) {
    if (isOver || isGone()) return;
    time = to;
    double since = to - delay;
    if (since < -CLOSE) return;
    // reset leaves hasBegun alone: a step of a looping sequence reads its start value once and
    // keeps it for later loops.
    if (!std::exchange(hasBegun, true)) {
      if (begin) begin();
      call(onStart);
    }
    // With a length of 0.2 and since = 0.5 this gives 2 loops, capped by `loops`. A tween without
    // a length can't be divided, so it ends one loop with each call.
    int ended = length > 0 ? int((since + CLOSE) / length) : passes + 1;
    if (loops >= 0) ended = std::min(ended, loops);
    while (passes < ended && !isGone()) {
      playLoopTo(length, withCalls);
      if (isGone()) return;
      passes++;
      call(onLoop);
    }
    if (isGone()) return;
    isOver = passes == loops;
    // Shows what is left of the time in the loop now running. After the last loop this is skipped,
    // or a restarting tween would jump back to its start value.
    if (!isOver) playLoopTo(since - passes * length, withCalls);
    if (isGone()) return;
    call(onUpdate);
    // withCalls holds back only onComplete, here and in the steps below. onKill comes later, from
    // end().
    if (isOver && withCalls) call(onComplete);
  }

  void playLoopTo(double at, bool withCalls) {
    if (!isSequence()) return showAt(at, isBack());
    if (isBack()) return showSteps(length - at);
    // The steps are still at the end of the loop before, and marked as over. Time -1 lies before
    // them, so it shows their start values; reset then lets playTo run them again.
    if (std::exchange(stepsAreIn, passes) != passes) {  // a new loop has begun
      showSteps(-1);
      for (auto& step : steps) step.tween->reset();
    }
    // A callback may add steps, so the size is asked anew and the step's State is held by a copy.
    // A step that is over returns from playTo at once and so can't overwrite what a later step
    // shows.
    for (size_t i = 0; i < steps.size() && steps[i].at <= at + CLOSE && !isGone(); i++) {
      auto tween = steps[i].tween;
      tween->playTo(std::min(at - steps[i].at, tween->total()), withCalls);
    }
  }

  void showAt(double at, bool isBack) {
    float t = length > 0 ? clamp01(float(at / length)) : 1;
    if (isBack) t = 1 - t;
    show(curve.isEmpty() ? eased(ease, t, overshoot) : curve.at(t));
  }

  // Shows the tweened values as they are `at` seconds into one loop of this sequence. Calls no callbacks.
  void showSteps(double at) {
    // First the steps that haven't begun yet go back to their start, or they would overwrite what earlier steps show.
    for (size_t i = steps.size(); i-- > 0;)
      if (steps[i].at > at) steps[i].tween->showTime(0);
    // In the order of time, so that of two steps on one value the later has the last word.
    for (auto& step : steps)
      if (step.at <= at) step.tween->showTime(std::min(at - step.at, step.tween->total()));
  }

  void showTime(double at) {
    // Before begin() has run there is no start value to go back to.
    if (!hasBegun || isOrphan()) return;
    double since = std::max(at - delay, 0.0);
    // Here CLOSE is subtracted, so the exact end of a loop still belongs to it: with length 0.2
    // and 2 loops, 0.4 gives pass 1 and inLoop 0.2, the end value, not the start of a third loop.
    int pass = length > 0 ? std::clamp(int((since - CLOSE) / length), 0, loops - 1) : 0;
    bool isBack = loop == Loop::BackAndForth && pass % 2 == 1;
    double inLoop = since - pass * length;
    isSequence() ? showSteps(isBack ? length - inLoop : inLoop) : showAt(inLoop, isBack);
  }
  void reset() {
    time = 0;
    passes = 0;
    stepsAreIn = 0;
    isOver = false;
    for (auto& step : steps) step.tween->reset();
  }

  void end() {
    // Cleared before onKill runs, so a kill from within that callback does nothing and onKill
    // comes only once.
    if (!std::exchange(isActive, false)) return;
    call(onKill);
    for (auto& step : steps) step.tween->end();
  }
};

Tween Tween::make(const Referable* owner, float seconds, std::function<void()> begin, std::function<void(float)> show) {
  auto state = std::make_shared<State>();
  state->owner = Handle(owner);
  state->isOwned = owner;
  state->length = std::max(seconds, 0.0f);
  state->begin = std::move(begin);
  state->show = std::move(show);
  Engine::current().tweens.m_Running.push_back(state);
  return Tween(state);
}

// ---- Settings and control; on an empty Tween they do nothing.

Tween& Tween::ease(Ease ease, float overshoot) {
  if (m_State) {
    m_State->ease = ease;
    m_State->overshoot = overshoot;
  }
  return *this;
}
Tween& Tween::ease(Curve curve) {
  // showAt prefers a curve that isn't empty to the ease, whichever was set last.
  if (m_State) m_State->curve = std::move(curve);
  return *this;
}
Tween& Tween::delay(float seconds) {
  if (m_State) m_State->delay = seconds;
  return *this;
}
Tween& Tween::loops(int count, Loop how) {
  if (m_State) {
    m_State->loops = count == 0 ? 1 : count;
    m_State->loop = how;
  }
  return *this;
}
Tween& Tween::unscaled() {
  if (m_State) m_State->isUnscaled = true;
  return *this;
}
Tween& Tween::atOnce() {
  // Differs from the present frame, so step() doesn't skip the tween as newly made.
  if (m_State) m_State->bornIn = -1;
  return *this;
}
Tween& Tween::onStart(std::function<void()> call) {
  if (m_State) m_State->onStart = std::move(call);
  return *this;
}
Tween& Tween::onUpdate(std::function<void()> call) {
  if (m_State) m_State->onUpdate = std::move(call);
  return *this;
}
Tween& Tween::onLoop(std::function<void()> call) {
  if (m_State) m_State->onLoop = std::move(call);
  return *this;
}
Tween& Tween::onComplete(std::function<void()> call) {
  if (m_State) m_State->onComplete = std::move(call);
  return *this;
}
Tween& Tween::onKill(std::function<void()> call) {
  if (m_State) m_State->onKill = std::move(call);
  return *this;
}

bool Tween::isActive() const { return m_State && m_State->isActive && !m_State->isOrphan(); }
void Tween::pause() {
  if (m_State) m_State->isPaused = true;
}
void Tween::play() {
  if (m_State) m_State->isPaused = false;
}

void Tween::kill(bool complete) {
  auto state = m_State;  // kept here, as a callback may assign another tween to this one
  // Usually this ends the tween already, and end() below does nothing. Called from its own
  // onComplete, complete() returns early and end() does the work.
  if (complete) this->complete();
  if (state && !state->isOrphan()) state->end();
}

void Tween::complete(bool withCalls) {
  auto state = m_State;
  if (!isActive() || state->isOver) return;
  // Gives an endless tween an end: after 3 loops it gets 4, and total() becomes delay + 4 *
  // length.
  if (state->loops < 0) state->loops = state->passes + 1;
  state->playTo(state->total(), withCalls);
  // playTo has held back the callbacks of the steps and this one alike; only this one is made up
  // for.
  if (!withCalls && !state->isOrphan()) State::call(state->onComplete);
  state->end();
}

// ---- Sequences

Sequence::Sequence(const Referable* owner) : Tween(Tween::make(owner, 0, nullptr, nullptr)) {}

float Sequence::end() const { return m_State ? float(m_State->length) : 0; }

// The step's delay, length and loops are added up here, so set them before it is inserted; later
// changes don't lengthen the sequence.
Sequence& Sequence::insert(float at, const Tween& tween) {
  if (!m_State || !tween.m_State) return *this;
  if (tween.m_State->loops < 0) {
    logError("an endless tween in a sequence runs once");
    tween.m_State->loops = 1;
  }
  auto& steps = m_State->steps;
  // The first step that starts later than `at`: steps with the same start keep the order in which
  // they were added.
  auto later =
      std::upper_bound(steps.begin(), steps.end(), double(at), [](double t, auto& step) { return t < step.at; });
  steps.insert(later, {at, tween.m_State});
  m_State->length = std::max(m_State->length, at + tween.m_State->total());
  m_LastStart = at;
  tween.m_State->isStep = true;
  return *this;
}

Sequence& Sequence::wait(float seconds) { return atLeast(end() + seconds); }

Sequence& Sequence::callAt(float at, std::function<void()> call) {
  return insert(at, Tween::make(nullptr, 0, nullptr, [](float) {}).onComplete(std::move(call)));
}

// Also moves m_LastStart to the end, so a join after a wait starts when the wait is over.
Sequence& Sequence::atLeast(float seconds) {
  if (m_State) m_State->length = std::max(m_State->length, double(seconds));
  m_LastStart = end();
  return *this;
}

Tween delayedCall(const Referable* owner, float seconds, std::function<void()> call) {
  return Tween::make(owner, seconds, nullptr, [](float) {}).onComplete(std::move(call));
}

// A tween that is made during this loop is first played in the next frame.
void Tweens::step() {
  for (size_t i = 0, count = m_Running.size(); i < count; i++) {
    // A copy, as callbacks may make tweens and so move the vector's contents.
    auto tween = m_Running[i];
    // Not by end(), as a tween whose owner is gone must not call onKill.
    if (tween->isOrphan()) tween->isActive = false;
    if (!tween->isActive || tween->isPaused || tween->isStep || tween->bornIn == Time::frame()) continue;
    try {
      tween->playTo(tween->time + (tween->isUnscaled ? Time::unscaledDelta() : Time::delta()), true);
    } catch (...) {
      logCaught("a tween");
      // Callbacks catch their own exceptions, so this one came from reading or setting the value.
      // The tween stops, or it would fail again in each frame.
      tween->isActive = false;
    }
    if (tween->isOver && !tween->isOrphan()) tween->end();
  }
  // Steps leave the list too: their sequence holds them and plays them by its own time.
  std::erase_if(m_Running, [](auto& tween) { return !tween->isActive || tween->isStep; });
}

// ---- Common tweens

Tween moveTo(Object& o, Vector3 to, float seconds) {
  return tween(o, &Object::position, &Object::setPosition, to, seconds);
}
Tween moveLocalTo(Object& o, Vector3 to, float seconds) {
  return tween(o, &Object::localPosition, &Object::setLocalPosition, to, seconds);
}
Tween scaleTo(Object& o, Vector3 to, float seconds) {
  return tween(o, &Object::localScale, &Object::setLocalScale, to, seconds);
}
Tween turnTo(Object& o, Quaternion to, float seconds) {
  return tween(o, &Object::localRotation, &Object::setLocalRotation, to, seconds);
}
// Scales the angles instead of mixing two rotations, which can't tell 720 degrees from none: a
// quarter of the way it has turned by 180. The two functions share the start rotation through
// `from`.
Tween turnBy(Object& o, Vector3 degrees, float seconds) {
  auto from = std::make_shared<Quaternion>();
  return Tween::make(
      &o, seconds, [&o, from] { *from = o.localRotation(); },
      [&o, from, degrees](float t) { o.setLocalRotation(*from * Quaternion::degrees(degrees * t)); });
}
Tween anchorTo(Rect& rect, Vector2 to, float seconds) {
  return tween(rect, &Rect::anchoredPosition, &Rect::setAnchoredPosition, to, seconds);
}
Tween anchorXTo(Rect& rect, float x, float seconds) {
  // Reads y anew each time, so anchorXTo and anchorYTo can run on one rectangle together.
  return tweenValue(
      &rect, [&rect] { return rect.anchoredPosition().x; },
      [&rect](float x) {
        rect.setAnchoredPosition({x, rect.anchoredPosition().y});
      },
      x, seconds);
}
Tween anchorYTo(Rect& rect, float y, float seconds) {
  return tweenValue(
      &rect, [&rect] { return rect.anchoredPosition().y; },
      [&rect](float y) {
        rect.setAnchoredPosition({rect.anchoredPosition().x, y});
      },
      y, seconds);
}
Tween sizeTo(Rect& rect, Vector2 to, float seconds) { return tween(rect, &Rect::size, &Rect::setSize, to, seconds); }

}  // namespace engine
