/*
 * Runs figures in steps of a sixtieth of a second and checks the states they enter and where their
 * joints end up. Most cases build a Hero, set values or triggers on its animator, let time pass
 * and then compare. The expected names and numbers depend on the meshes, clips and moves loaded by
 * name, so a change to that data can fail a case while the code stays the same.
 */
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/figures/Figure.h"
#include "engine/figures/Ragdoll.h"

using namespace engine;

namespace {
// Members are built in the order of their declaration: the engine has to stay first, the figure
// before the animator that is added to its object.
struct Hero {
  Engine engine;
  Figure& figure = Object::create("Hero").add<Figure>();
  Animator& animator = figure.object().add<Animator>();
  std::vector<std::string> entered;

  Hero() {
    figure.setMesh("Zoe");
    animator.setMoves("Hero");
    animator.entered.add(&animator, [this](std::string_view state) { entered.emplace_back(state); });
  }
  // Makes whole steps until the time is used up, so a remainder costs a full step: 0.04 seconds
  // take three.
  void pass(double seconds) {
    for (; seconds > 0; seconds -= 1 / 60.0) engine.step(1 / 60.0);
  }
};
}  // namespace

TEST_CASE("a figure does what its values say, layer by layer") {
  struct Case {
    std::vector<std::pair<const char*, float>> values;
    std::string legs, arms, body;
  } cases[] = {
      {{}, "Idle", "", ""},
      {{{"speedSqr", 4}, {"weaponType", 5}}, "Run", "HoldLong", ""},
      {{{"speedSqr", 0.1f}, {"weaponType", 9}, {"shooting", 1}, {"shootRate", 1}}, "Idle", "ShootDual", ""},
      {{{"weaponType", 12}, {"shooting", 1}}, "Idle", "ShootHip", ""},
      {{{"weaponType", 1}, {"shooting", 1}, {"raise", 1}, {"firstShooRate", 0.5f}}, "Idle", "RaiseLong", ""},
      {{{"weaponType", 1}, {"shooting", 1}, {"raise", 1}, {"firstShooRate", 2}}, "Idle", "ShootLong", ""},
      {{{"dead", 1}, {"weaponType", 1}}, "Idle", "HoldLong", "Die"},
  };
  // Each case gets a new Hero, so no value carries over. The two cases with raise differ only in
  // firstShooRate: 0.5 expects RaiseLong, 2 expects ShootLong.
  for (auto& [values, legs, arms, body] : cases) {
    Hero hero;
    for (auto [name, value] : values) hero.animator.set(name, value);
    hero.pass(0.1);
    // Layer 0 moves the legs, 1 the arms and 2 the whole body; an empty name means that the layer
    // is in no state.
    CHECK(hero.animator.state(0) == legs);
    CHECK(hero.animator.state(1) == arms);
    CHECK(hero.animator.state(2) == body);
  }
}

TEST_CASE("zombies don't all walk alike") {
  Engine engine;
  std::vector<Quaternion> arms;
  for (int i = 0; i < 8; i++) {
    auto& zombie = Object::create("Zombie").add<Figure>();
    zombie.setMesh("Zombie_Green");
    auto& animator = zombie.object().add<Animator>();
    animator.setMoves("Zombie");
    animator.set("speedSqr", 1);
    for (int frame = 0; frame < 20; frame++) animator.update(1 / 60.f);
    arms.push_back(zombie.object().find("ArmL")->localRotation());
  }
  // All eight have the same values, and clips are chosen at random, so some may well agree. One
  // arm that points more than about 8 degrees away from the first one's (cosine 0.99) is enough.
  CHECK(std::ranges::any_of(arms,
                            [&](Quaternion arm) { return dot(arm * Vector3::up(), arms[0] * Vector3::up()) < 0.99f; }));
}

TEST_CASE("a trigger plays its state once, from start to end, and again for the next one") {
  Hero hero;
  hero.pass(0.1);
  int throws = 0;
  hero.animator.called.add(&hero.animator, [&](std::string_view name) { throws += name == "Throw"; });
  hero.animator.trigger("throwGrenade");
  hero.pass(0.3);
  CHECK(hero.animator.state(2) == "Throw");
  CHECK(throws == 1);
  // After 0.7 seconds in all the throw has ended, and the layer must be empty again without
  // anybody resetting the trigger.
  hero.pass(0.4);
  CHECK(hero.animator.state(2) == "");
  hero.animator.trigger("hit");
  hero.pass(0.05);
  // Comes 0.05 seconds after the first one. The list below must name Hit twice: a trigger enters
  // its state anew even if that was the last one entered.
  hero.animator.trigger("hit");
  hero.pass(0.05);
  CHECK(hero.entered == std::vector<std::string>{"Idle", "Throw", "Hit", "Hit"});
}

TEST_CASE("values that are set while a figure is inactive are kept; other moves begin anew") {
  Hero hero;
  hero.figure.object().setActive(false);
  hero.animator.set("speedSqr", 9);
  hero.pass(0.1);
  hero.figure.object().setActive(true);
  hero.pass(0.1);
  CHECK(hero.animator.state() == "Run");
  // The same moves again, yet speedSqr must fall back to its first value: setMoves forgets what
  // was set, while being inactive does not.
  hero.animator.setMoves("Hero");
  hero.pass(0.1);
  CHECK(hero.animator.state() == "Idle");
}

TEST_CASE("limbs move, and come to rest softly in the next state") {
  Hero hero;
  Object& leg = *hero.figure.joint("LegR");
  const Quaternion stood = leg.localRotation();
  hero.animator.set("speedSqr", 9);
  hero.pass(1 / 60.0);
  CHECK(angleBetween(leg.localRotation(), stood) > 1);  // he sets out in the first picture
  // Lets the change from standing to running pass, so that the measuring below sees only the run.
  hero.pass(0.3);
  float widest = 0, fastest = 0;
  Quaternion last = leg.localRotation();
  auto watch = [&](double seconds) {
    for (int i = 0; i < int(seconds * 60); i++) {
      hero.engine.step(1 / 60.0);
      widest = std::max(widest, angleBetween(leg.localRotation(), {}));
      // exchange hands back the former rotation while it stores the present one, so fastest is the
      // widest turn within one step, in degrees.
      fastest = std::max(fastest, angleBetween(leg.localRotation(), std::exchange(last, leg.localRotation())));
    }
  };
  watch(0.5);
  CHECK(widest > 40);
  float running = fastest;
  fastest = 0;
  hero.animator.set("speedSqr", 0);
  watch(0.5);
  // last still holds the final pose of the run, so the first step of stopping counts, too. A leg
  // that snapped to its new pose would turn much further in one step than a running one does.
  CHECK(fastest < running * 1.5f);
  CHECK(angleBetween(leg.localRotation(), {}) < 10);
}

TEST_CASE("a hero runs one way and aims another, backwards too") {
  Hero hero;
  hero.animator.set("speedSqr", 9);
  hero.animator.set("stride", 60);
  hero.animator.set("pace", -1);
  hero.pass(1);
  // Reads the rotation in the world, in degrees from straight ahead; 57.3 is about 180 / pi.
  auto yaw = [&](const char* joint) {
    Vector3 ahead = hero.figure.joint(joint)->rotation() * Vector3::forward();
    return std::atan2(ahead.x, ahead.z) * 57.3f;
  };
  CHECK(yaw("Hips") == doctest::Approx(60).epsilon(0.2));
  // The chest hangs below the hips and would share their 60 degrees; it stays under 20 only if it
  // is turned back against them.
  CHECK(std::abs(yaw("Chest")) < 20);
}

TEST_CASE("another mesh takes over the joints, with what they hold") {
  Hero hero;
  Model* gun = hero.figure.hold("HandR", "Vanguard");
  REQUIRE(gun);
  Object* hand = hero.figure.joint("HandR");
  float former = hand->position().y;
  hero.figure.setMesh("Dutch");
  // Compares addresses: it must be the very same object, not a new one of the same name. The
  // changed height below shows that it did move to the new mesh's place.
  CHECK(hero.figure.joint("HandR") == hand);
  CHECK(gun->object().parent() == hand);
  CHECK(hand->position().y != former);
  hero.figure.hold("HandR", "");
  CHECK(hand->find("Held") == nullptr);
  CHECK(hero.figure.hold("Tail", "Vanguard") == nullptr);
}

TEST_CASE("a clip can be played alone, to its end or round and round, and shown at any part") {
  Hero hero;
  hero.animator.setMoves("");
  Object& hips = *hero.figure.joint("Hips");
  float rest = hips.localPosition().y;
  auto& player = hero.figure.object().add<ClipPlayer>();
  player.play("Jump");
  hero.pass(0.25);
  CHECK(hips.localPosition().y > rest + 0.1f);
  // 0.25 seconds are 0.42 of a clip that lasts about 0.6.
  CHECK(player.part() == doctest::Approx(0.42).epsilon(0.05));
  hero.pass(1);
  CHECK_FALSE(player.isPlaying());
  CHECK(player.part() == 1);
  player.setPart(0.4f);
  // No step has passed since setPart, and the clip had already ended: the pose must show at once.
  CHECK(hips.localPosition().y > rest + 0.1f);
  hero.figure.setMesh("buggy");
  Object& wheel = *hero.figure.joint("WheelL");
  // A player moves only objects below its own, so it sits on the wheel's parent.
  auto& wheels = wheel.parent()->add<ClipPlayer>();
  wheels.play("Drive");
  float furthest = 0;
  for (int i = 0; i < 60; i++) {
    Quaternion last = wheel.localRotation();
    hero.engine.step(1 / 60.0);
    furthest = std::max(furthest, angleBetween(last, wheel.localRotation()));
  }
  // 12 degrees a step are two full turns a second. A jump where the clip starts over would show as
  // a larger step.
  CHECK(furthest == doctest::Approx(12).epsilon(0.05));  // it turns evenly, also from one round to the next
  player.play("Run");
  hero.pass(3);
  CHECK(player.isPlaying());
}

TEST_CASE("a figure that falls is thrown away, stays in one piece, lies still on the ground, and stands up as it was") {
  Hero hero;
  auto& ragdoll = hero.figure.object().add<Ragdoll>();
  hero.figure.object().setLocalPosition({3, 2, 1});
  hero.animator.set("speedSqr", 9);
  hero.pass(0.3);
  // Measured from where the figure stands, since the ground is as high as its object: here at 2,
  // not at 0.
  auto place = [&](const char* joint) { return hero.figure.joint(joint)->position() - Vector3{3, 2, 1}; };
  float neck = (place("Head") - place("Chest")).length();
  ragdoll.fall({0, 2, -6});
  CHECK_FALSE(hero.animator.isActive());
  hero.pass(6);
  CHECK_FALSE(ragdoll.isFalling());
  CHECK(place("Hips").z < -1);
  for (const char* joint : {"Hips", "Chest", "Head", "HandL", "HandR", "FootL", "FootR"}) {
    CAPTURE(joint);
    CHECK(place(joint).y > -0.05f);
    CHECK(place(joint).y < 0.5f);
  }
  CHECK((place("Head") - place("Chest")).length() == doctest::Approx(neck));
  ragdoll.reset();
  for (auto& joint : hero.figure.mesh()->joints()) {
    // This joint is the figure's own object, which stands at 3, 2, 1 and not where the mesh has
    // the joint.
    if (joint.parent < 0) continue;
    CHECK(hero.figure.joint(joint.name)->localPosition() == joint.at);
    CHECK(angleBetween(hero.figure.joint(joint.name)->localRotation(), {}) == 0);
  }
  CHECK(hero.animator.isActive());
}
