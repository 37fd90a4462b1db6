#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Rect.h"
#include "tools/bench/Bench.h"

using namespace engine;

namespace {
struct Still : Component {};
struct Turning : Component {
  float angle = 0;
  void onFrame() override { object().setLocalRotation(Quaternion::about(Vector3::up(), angle += 90 * Time::delta())); }
};
COMPONENT(Still)
COMPONENT(Turning)

// 5,000 objects in groups of ten: a root that may move, and nine below it that are carried along.
Engine& crowd(int tweening, int turning) {
  static std::unique_ptr<Engine> engine;
  engine.reset();
  engine = std::make_unique<Engine>();
  for (int group = 0; group < 500; group++) {
    Object& root = Object::create("Group");
    root.add<Still>();
    if (group < turning) root.add<Turning>();
    if (group < tweening) moveTo(root, {10, 0, 0}, 1).loops(-1, Tween::Loop::BackAndForth);
    for (int i = 0; i < 9; i++) Object::create("Part", &root).add<Still>();
  }
  return *engine;
}

// Does the work of a frame that is drawn: the engine's own step, then reading the place of every object.
std::function<void()> frameOf(int tweening, int turning) {
  Engine& engine = crowd(tweening, turning);
  return [&engine] {
    engine.step(1 / 60.0);
    float sum = 0;
    for (auto& root : engine.scenes.active().roots()) {
      sum += root->world().origin.x;
      for (auto& child : root->children()) sum += child->world().origin.x;
    }
    if (sum == 0.123f) std::abort();  // keeps the compiler from leaving out the sum
  };
}
}  // namespace

BENCH(frameOfFiveThousandObjects) {
  return {"a frame with 5,000 objects, 300 groups tweening and 100 turning", frameOf(300, 100), nullptr, 1, 1};
}

BENCH(copyOfFiftyObjects) {
  crowd(0, 0);
  static Object* original;
  original = &Object::create("Card");
  original->add<Rect>();
  for (int i = 0; i < 50; i++) Object::create("Part", original).add<Rect>();
  return {"copying a card of 50 rectangles and destroying it",
          [] {
            original->copy().destroy();
            Engine::current().step(0);
          },
          nullptr, 1, 0.1};
}
