#include "engine/core/Input.h"

#include <climits>
#include <map>

#include "engine/core/Device.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"

namespace engine {
namespace {
std::string pointText(Vector2 p) {
  char text[64];
  std::snprintf(text, sizeof text, "%.9g,%.9g", double(p.x), double(p.y));
  return text;
}

// Where pictures come slowly, quick taps would wait longer and longer, and at last answer windows that have come since.
// So only the latest ones of each finger stay. Returns the beginnings of the others.
std::vector<Touch> dropOldTaps(std::vector<Touch>& waiting) {
  constexpr int MOST = 2;  // taps of one finger that wait until they are shown
  std::map<int, int> all;  // how many taps of each finger wait
  std::map<int, int> met;  // how many of them have been looked at
  std::vector<Touch> dropped;
  for (const Touch& touch : waiting) all[touch.finger] += touch.phase == TouchPhase::Began;
  std::erase_if(waiting, [&](const Touch& touch) {
    const int tap = met[touch.finger] += touch.phase == TouchPhase::Began;  // 0: it is being shown already
    const bool isOld = tap > 0 && tap <= all[touch.finger] - MOST;
    if (isOld && touch.phase == TouchPhase::Began) dropped.push_back(touch);
    return isOld;
  });
  return dropped;
}
}  // namespace

Input::State& Input::state() {
  static State state;
  return state;
}

bool Input::wentDown(Key key) {
  return std::ranges::any_of(state().strokes, [key](const Stroke& stroke) { return stroke.key == key; });
}

bool Input::take(Key key) {
  return std::erase_if(state().strokes, [key](const Stroke& stroke) { return stroke.key == key; }) > 0;
}

std::vector<Stroke> Input::takeStrokes() { return std::exchange(state().strokes, {}); }

void Input::touch(int finger, TouchPhase phase, Vector2 position, float pressure, float maximumPressure) {
  state().waiting.push_back({finger, phase, position, pressure, maximumPressure});
  if (state().recorder)
    state().recorder("touch " + std::to_string(finger) + " " + std::string(nameOf(phase)) + " " + pointText(position));
}

void Input::press(Key key) {
  state().waitingStrokes.push_back({key, ""});
  if (state().recorder) state().recorder("press " + std::string(nameOf(key)));
}

void Input::type(std::string_view typed) {
  std::string text(typed);
  // Line breaks and other control characters are left out: text fields, and the texts of scripts, have only one line.
  std::erase_if(text, [](char c) { return uint8_t(c) < ' '; });
  state().waitingStrokes.push_back({std::nullopt, text});
  if (!state().recorder) return;
  std::string quoted;
  for (char c : text) quoted += c == '"' || c == '\\' ? std::string{'\\', c} : std::string(1, c);
  state().recorder("text \"" + quoted + "\"");
}

void Input::turnWheel(Vector2 position, Vector2 way) {
  state().waitingWheel = {position, state().waitingWheel.way + way};
  if (state().recorder) state().recorder("wheel " + pointText(position) + " " + pointText(way));
}

void Input::record(std::function<void(const std::string&)> recorder) {
  static Subscription resized;
  resized.end();
  state().recorder = std::move(recorder);
  if (!state().recorder) return;
  auto tellSize = [] {
    state().recorder("size " + std::to_string(Screen::get().width) + "x" + std::to_string(Screen::get().height));
  };
  tellSize();
  resized = Screen::get().resized.add(tellSize);
  int seed = Random::between(0, INT_MAX);
  Random::setSeed(uint64_t(seed));
  state().recorder("seed " + std::to_string(seed));
  state().recorder("date " + std::to_string(int64_t(Time::date())));
  Time::setDate(double(int64_t(Time::date())));
}

void Input::beginFrame(double seconds) {
  State& s = state();
  if (s.recorder) {
    char text[64];
    std::snprintf(text, sizeof text, "step %.17g", seconds);
    s.recorder(text);
  }
  s.strokes = std::exchange(s.waitingStrokes, {});
  s.wheel = std::exchange(s.waitingWheel, {});
  std::erase_if(s.touches, [](Touch& touch) { return touch.phase >= TouchPhase::Ended; });
  for (Touch& touch : s.touches) touch.phase = TouchPhase::Stationary;

  std::vector<Touch> later;
  for (const Touch& next : std::exchange(s.waiting, {})) {
    auto same = [&](const Touch& other) { return other.finger == next.finger; };
    auto now = std::find_if(s.touches.begin(), s.touches.end(), same);
    bool isDown = now != s.touches.end();
    // A frame that shows a finger's first or last phase shows nothing else of this finger; the rest follows in the next
    // frame.
    if (std::any_of(later.begin(), later.end(), same) ||
        (isDown && (now->phase == TouchPhase::Began || now->phase >= TouchPhase::Ended)))
      later.push_back(next);
    else if (isDown && next.phase != TouchPhase::Began) *now = next;
    else if (!isDown && next.phase == TouchPhase::Began) s.touches.push_back(next);
  }
  s.droppedTaps = dropOldTaps(later);
  for (Touch& touch : later) touch.framesLate++;
  s.waiting = std::move(later);
}

}  // namespace engine
