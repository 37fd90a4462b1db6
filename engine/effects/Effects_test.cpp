/*
 * Plays effects, trails and thrown bodies in a real engine, without drawing. Most tests step the
 * engine by fixed times and then count the flats that the camera collects; the thrown bodies are
 * judged by their position and rotation instead.
 */
#include <doctest/doctest.h>

#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/effects/Particles.h"
#include "engine/effects/Ribbon.h"
#include "engine/effects/ThrownBody.h"
#include "engine/interface/Canvas.h"
#include "engine/world/Camera.h"

using namespace engine;

namespace {
// Members are built in this order, so the engine is there before the camera's object is created.
struct Field {
  Engine engine;
  Camera& camera = Object::create("Eye").add<Camera>();
  Field() { camera.object().setLocalPosition({0, 0, -20}); }
  size_t seen() { return camera.look().flats.count(); }
  void pass(double seconds) {
    // Rounds up to whole frames: 0.02 seconds take two steps.
    for (; seconds > 0; seconds -= 1 / 60.0) engine.step(1 / 60.0);
  }
};
}  // namespace

TEST_CASE("an effect plays, lets its last pieces finish, and can be cleared at once") {
  Field field;
  Object& effect = *Template::create("Heal", nullptr);
  field.pass(1);
  CHECK(Particles::isPlaying(effect));
  size_t busy = field.seen();
  CHECK(busy > 6);
  // Only ends the emission; pieces that are already there live on, so the effect still counts as
  // playing.
  Particles::stop(effect);
  field.pass(0.55);  // the oldest pieces are gone by now, and the newest live for longer
  CHECK(Particles::isPlaying(effect));
  CHECK(field.seen() < busy);
  field.pass(1);
  CHECK_FALSE(Particles::isPlaying(effect));
  CHECK(field.seen() == 1);  // only the ring on the ground is left
  Particles::play(effect);
  field.pass(0.5);
  // Unlike stop(), removes the pieces at once, without another step.
  Particles::clear(effect);
  CHECK(field.seen() == 1);
}

TEST_CASE("one-shot effects end by themselves, all of them are well written") {
  std::string complaints;
  // Gathers whatever is logged while the effects play. It is compared only after the loop, so one
  // run shows the complaints about all files.
  int listener = addLogListener(
      [&](std::string_view text, std::string_view, LogLevel) { complaints += std::string(text) + "\n"; });
  for (const std::string& file : Content::all("effects", ".template")) {
    // A new engine for each file, so that no pieces of the effect before are counted.
    Field field;
    std::string name = file.substr(file.rfind('/') + 1);
    // Cuts the folder and the ending off: effects/Heal.template becomes Heal.
    Object* effect = Template::create(name.substr(0, name.find('.')), nullptr);
    REQUIRE(effect);
    CAPTURE(name);
    field.pass(0.05);
    CHECK(field.seen() > 0);
    // Endless effects are told by the text of their template; they only have to show something.
    bool isEndless = Content::read(file)->find("loops=yes") != std::string::npos;
    field.pass(2.5);
    if (!isEndless) CHECK_FALSE(Particles::isPlaying(*effect));
  }
  removeLogListener(listener);
  CHECK(complaints == "");
}

TEST_CASE("ground burns all over, the more the larger it is, and the narrowest strip isn't without a flame") {
  Field field;
  auto& fire = Object::create("Fire").add<Particles>();
  fire.setRate(3);
  auto flames = [&](Vector2 size) {
    // Clears first, or pieces of the size before would be counted, too.
    fire.clear();
    fire.cover(size, false);
    fire.play();
    fire.advance(0.9f);
    return field.seen();
  };
  // cover() multiplies the rate by the area, so the second has four times the ground of the first.
  // The check below asks for three times, which leaves room for rounding to whole pieces.
  const size_t few = flames({2, 2}), many = flames({4, 4});
  CHECK(many > 3 * few);
  // By its area of 0.06 alone, this strip would get 0.16 pieces in 0.9 seconds, so none; the least
  // that cover() sets brings the flame.
  CHECK(flames({0.3f, 0.2f}) > 0);
}

TEST_CASE("particles below a canvas are drawn among its images, not in the world") {
  Field field;
  Object& canvas = Object::create("Canvas");
  canvas.add<Canvas>();
  Object& spot = Object::create("Spot", &canvas);
  // Particles::onEnabled() looks for a canvas above and a Rect to decide where to draw, so both
  // come before the particles.
  spot.add<Rect>();
  spot.add<Particles>().emit(5);
  field.pass(0.05);
  CHECK(field.seen() == 0);
  CHECK(canvas.get<Canvas>()->refresh());
  // All five pieces go into a single draw call.
  CHECK(canvas.get<Canvas>()->callCount() == 1);
}

TEST_CASE("a trail follows its object, ends with time, and stays for ever where none is set") {
  // A time of 0 means that the trail never ends.
  for (float time : {0.3f, 0.f}) {
    Field field;
    auto& trail = Object::create("Bullet").add<Trail>();
    trail.setTime(time);
    for (int i = 0; i < 30; i++) {
      trail.object().setLocalPosition({float(i) * 0.2f, 0, 0});
      field.engine.step(1 / 60.0);
    }
    size_t moving = field.seen();
    // One piece comes with each frame. In 0.3 seconds there are 18 frames, so older ones are gone;
    // without a time all 30 remain.
    CHECK(moving == (time > 0 ? 18 : 30));
    field.pass(1);
    // Once the object rests, a trail with a time shrinks to one piece.
    CHECK(field.seen() == (time > 0 ? 1 : moving));
    trail.clear();
    CHECK(field.seen() == 0);
  }
}

TEST_CASE("a thrown body moves in each frame, and flies as high and far on every display") {
  // The same throw at several frame rates has to give the same height and distance.
  for (const double rate : {30, 60, 144, 240}) {
    CAPTURE(rate);
    Field field;
    auto& body = Object::create("Lid").add<ThrownBody>();
    body.reset();
    body.push({3, 8, 0});
    float highest = 0;
    int stood = 0;  // frames
    while (!body.isResting()) {
      const Vector3 before = body.object().position();
      field.engine.step(1 / rate);
      // Vectors closer than 1e-5 are equal, so a frame with less movement than that counts as
      // standing.
      stood += body.object().position() == before;
      highest = std::max(highest, body.object().position().y);
    }
    CHECK(stood == 0);
    // doctest multiplies epsilon by 1 plus the value, so this allows about 0.03, and the distance
    // below about 0.04.
    CHECK(highest == doctest::Approx(1.87).epsilon(0.01));
    CHECK(body.object().position().x == doctest::Approx(3.08).epsilon(0.01));
  }
}

TEST_CASE("a thrown body flies, bounces and rests on the ground, and can be put back") {
  Field field;
  auto& body = Object::create("Lid").add<ThrownBody>();
  // Placed before onFilled(), as reset() is expected to bring the body back here at the end.
  body.object().setLocalPosition({0, 1, 0});
  body.onFilled();
  // Pushed beside its middle, so that it has to turn as well; the angle to the identity turn is
  // checked below.
  body.pushAt({2, 6, 0}, {0.2f, 1, 0});
  field.pass(0.4);
  CHECK(body.object().position().y > 1.5f);
  CHECK(angleBetween(body.object().rotation(), {}) > 10);
  field.pass(5);
  CHECK(body.isResting());
  // At rest its position is 0.1 above the ground, not 0.
  CHECK(body.object().position().y == doctest::Approx(0.1));
  CHECK(body.object().position().x > 1);
  body.reset();
  CHECK(body.object().position() == Vector3{0, 1, 0});
}
