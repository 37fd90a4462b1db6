#include "engine/core/Object.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
std::string history;

struct Witness : Component {
  std::string id;
  void note(const char* what) { history += " " + id + what; }
  void onFilled() override { note(":filled"); }
  void onCreated() override { note(":created"); }
  void onEnabled() override { note(":enabled"); }
  void onStarted() override { note(":started"); }
  void onFrame() override { note(":frame"); }
  void onLateFrame() override { note(":late"); }
  void onDisabled() override { note(":disabled"); }
  void onDestroyed() override { note(":destroyed"); }
  FIELDS(id)
};
COMPONENT(Witness)

Object& witness(const char* id, Object* parent = nullptr, bool on = true) {
  Object& object = Object::create(id, parent);
  object.setActive(on);
  object.add<Witness>().id = id;
  return object;
}
std::string since() { return std::exchange(history, ""); }
}  // namespace

TEST_CASE("hooks") {
  Engine engine;
  Object& a = witness("a", nullptr, false);
  Object& b = witness("b", &a);
  since();
  a.setActive(true);
  CHECK(since() == " a:created b:created a:enabled b:enabled");
  engine.step(0.1);
  CHECK(since() == " a:started b:started a:frame b:frame a:late b:late");
  b.destroy();
  CHECK(since() == " b:disabled b:destroyed");
}
