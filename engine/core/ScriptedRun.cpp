#include "engine/core/ScriptedRun.h"

#include <climits>
#include <stdexcept>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rect.h"
#include "engine/core/Tree.h"
#include "tools/options/Options.h"

namespace engine {
namespace {
constexpr int FINGER = 0;

void require(bool isTrue, const std::string& otherwise) {
  if (!isTrue) throw std::runtime_error(otherwise);
}
template <class E> E member(const Value& value) {
  auto found = named<E>(value.text);
  if (!found) expected("one of " + std::string(memberNames(E{})), value);
  return *found;
}
bool isPoint(const Value& value) { return value.text.find(',') != value.text.npos; }
}  // namespace

void ScriptedRun::wait(double seconds) {
  for (double left = seconds; left > m_Frame / 2; left -= m_Frame) m_Engine.step(m_Frame);
}

Object* ScriptedRun::find(std::string_view path) const {
  for (Scene* scene : m_Engine.scenes.all())
    if (Object* found = scene->find(path, Search::ActiveOnly)) return found;
  return nullptr;
}

bool ScriptedRun::until(std::string_view path, double seconds) {
  for (double left = seconds; !find(path) && left > 0; left -= m_Frame) m_Engine.step(m_Frame);
  return find(path);
}

bool ScriptedRun::gone(std::string_view path, double seconds) {
  for (double left = seconds; find(path) && left > 0; left -= m_Frame) m_Engine.step(m_Frame);
  return !find(path);
}

std::optional<Vector2> ScriptedRun::pointOf(std::string_view path) const {
  Object* object = find(path);
  if (!object) return std::nullopt;
  const Rect* rect = object->rect();
  return rect ? object->world().point((rect->min() + rect->max()) / 2).xy() : object->position().xy();
}

void ScriptedRun::tap(Vector2 point) {
  for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
    Input::touch(FINGER, phase, point);
    m_Engine.step(m_Frame);
  }
}

bool ScriptedRun::tap(std::string_view path) {
  auto point = pointOf(path);
  if (!point) return false;
  if (auto& coverOf = Screen::get().coverOf)
    if (std::string cover = coverOf(*find(path), *point); !cover.empty())
      logWarning("a finger that should press " + std::string(path) + " presses " + cover);
  tap(*point);
  return true;
}

void ScriptedRun::drag(Vector2 from, Vector2 to, double seconds) {
  int frames = std::max(1, int(seconds / m_Frame + 0.5));
  Input::touch(FINGER, TouchPhase::Began, from);
  m_Engine.step(m_Frame);
  for (int i = 1; i <= frames; i++) {
    Input::touch(FINGER, TouchPhase::Moved, mix(from, to, float(i) / float(frames)));
    m_Engine.step(m_Frame);
  }
  Input::touch(FINGER, TouchPhase::Ended, to);
  m_Engine.step(m_Frame);
}

void ScriptedRun::key(Key key) {
  Input::press(key);
  m_Engine.step(m_Frame);
}

void ScriptedRun::type(std::string_view text) {
  Input::type(text);
  m_Engine.step(m_Frame);
}

void ScriptedRun::picture(const std::string& file) {
  const auto& take = Screen::get().takePicture;
  if (!take || !take(file)) throw std::runtime_error("nothing could be written to " + file);
}

int ScriptedRun::run(std::string_view text, const std::string& file) {
  int failures = 0;
  auto fail = [&](int line, const std::string& what) {
    failures++;
    logError(file + ":" + std::to_string(line) + ": " + what);
  };
  for (const TreeNode& command : parseTree(text, fail)) {
    try {
      runCommand(command);
    } catch (const std::runtime_error& e) {
      fail(command.line, command.name + ": " + e.what());
    }
  }
  return failures;
}

void ScriptedRun::runCommand(const TreeNode& command) {
  auto value = [&](size_t i) -> const Value& {
    require(i < command.words.size(), "something is missing after it");
    return command.words[i].value;
  };
  auto number = [&](size_t i, double otherwise) {
    if (i < command.words.size()) read(value(i), otherwise);
    return otherwise;
  };
  auto point = [&](size_t i) {
    Vector2 point;
    read(value(i), point);
    return point;
  };
  const std::string& name = command.name;
  if (name == "step") m_Engine.step(number(0, m_Frame));
  else if (name == "touch") Input::touch(int(readInteger(value(0), 0, 9999)), member<TouchPhase>(value(1)), point(2));
  else if (name == "seed") Random::setSeed(uint64_t(readInteger(value(0), 0, LLONG_MAX)));
  else if (name == "date") Time::setDate(number(0, 0));
  else if (name == "press") Input::press(member<Key>(value(0)));
  else if (name == "text") Input::type(value(0).text);
  else if (name == "wait") wait(number(0, 0));
  else if (name == "until") require(until(value(0).text, number(1, 5)), value(0).text + " isn't there");
  else if (name == "gone") require(gone(value(0).text, number(1, 5)), value(0).text + " is still there");
  else if (name == "tap" && isPoint(value(0))) tap(point(0));
  else if (name == "tap") require(tap(value(0).text), value(0).text + " isn't there");
  else if (name == "drag") drag(point(0), point(1), number(2, 0.3));
  else if (name == "key") key(member<Key>(value(0)));
  else if (name == "type") type(value(0).text);
  else if (name == "wheel") Input::turnWheel(point(0), point(1));
  else if (name == "size") Screen::get().resize(int(point(0).x), int(point(0).y));
  else if (name == "picture") picture(fromCaller(value(0).text));
  else throw std::runtime_error("there is no such command");
}

}  // namespace engine
