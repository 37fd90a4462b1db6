/*
 * Measures engine steps in a crowded scene, along with collecting what the camera sees.
 * crowdedField() builds the scene, lets it run for two seconds and returns the function for one
 * frame, which BENCH passes on.
 */
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/effects/Particles.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/world/Camera.h"
#include "tools/bench/Bench.h"

using namespace engine;

namespace {
// What a match shows at its worst: 20 armed figures that run and shoot, 200 props, and 30 effects that never end.
std::function<void()> crowdedField() {
  // Static, because the returned function goes on using the engine and the camera after this one
  // has ended.
  static std::unique_ptr<Engine> engine;
  // Destroys an earlier engine before the next is built; the assignment alone would have both at
  // once.
  engine.reset();
  engine = std::make_unique<Engine>();
  Object& eye = Object::create("Eye");
  auto& camera = eye.add<Camera>();
  eye.setLocalPosition({0, 40, -28});
  eye.setLocalRotation(Quaternion::degrees({56, 0, 0}));
  static constexpr const char *HEROES[] = {"BigBob", "Zoe", "Goro", "Leon"},
                              *PROPS[] = {"crates", "car", "tree", "barrel", "wall"},
                              *EFFECTS[] = {"Fire", "PoisonCloud", "Heal"};
  for (int i = 0; i < 20; i++) {
    auto& figure = Object::create("Hero").add<Figure>();
    figure.setMesh(HEROES[i % 4]);
    figure.hold("HandR", "Vanguard");
    auto& animator = figure.object().add<Animator>();
    animator.setMoves("Hero");
    for (auto [name, value] : {std::pair{"speedSqr", 20.f}, {"shooting", 1.f}, {"weaponType", 1.f}, {"shootRate", 1.f}})
      animator.set(name, value);
    // Five in a row, by whole-number division: figure 7 is in column 2 of row 1, at x = -1, z =
    // -2.
    figure.object().setLocalPosition({float(i % 5) * 2 - 5, 0, float(i / 5) * 3 - 5});
  }
  for (int i = 0; i < 200; i++) {
    auto& model = Object::create("Prop").add<Model>();
    model.setMesh(PROPS[i % 5]);
    model.object().setLocalPosition({float(i % 20) - 10, 0, float(i / 20) * 2 - 10});
  }
  for (int i = 0; i < 30; i++)
    Template::create(EFFECTS[i % 3], nullptr)->setLocalPosition({float(i % 6) * 2 - 5, 0, float(i / 6) * 3 - 7});
  for (int i = 0; i < 120; i++) engine->step(1 / 60.0);  // until all effects show as many pieces as they ever do
  return [&camera] {
    engine->step(1 / 60.0);
    // Stops the program if fewer than 300 flats are seen, so that a scene without its effects
    // can't pass as a fast one.
    if (camera.look().flats.count() < 300) std::abort();
  };
}
}  // namespace

BENCH(crowdedFieldFrame) {
  return {"a frame of 20 figures, 200 props and 30 effects, without drawing", crowdedField(), nullptr, 1, 2};
}
