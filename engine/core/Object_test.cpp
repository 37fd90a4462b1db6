/*
 * Checks the tree of objects: the order of its hooks, changes made from within hooks, searches and
 * poses. Witness components append what is called on them to one shared string, and since() hands
 * that string out and empties it, so a check sees what has happened since the last one. The
 * fixture Family builds four of them below a root that is switched off, so a test decides itself
 * when the tree becomes active.
 */
#include "engine/core/Object.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
std::string history;
std::string since() { return std::exchange(history, ""); }

// Writes down each of its hooks that is called. The one that `when` names also runs `act`.
class Witness : public Component {
 public:
  std::string id;
  std::string when;
  std::function<void(Witness&)> act;
  // A copy gets id alone: its `when` stays empty, which matches no note, so a copy never runs act.
  FIELDS(id)

  void Construct(Container&) { note(":injected"); }
  void onFilled() override { note(":filled"); }
  void onCreated() override { note(":created"); }
  void onEnabled() override { note(":enabled"); }
  void onStarted() override { note(":started"); }
  void onFrame() override { note(":frame"); }
  void onLateFrame() override { note(":late"); }
  void onDisabled() override { note(":disabled"); }
  void onDestroyed() override { note(":destroyed"); }

 private:
  // The note is written before act runs, so the hooks that act sets off stand behind the one that
  // caused them.
  void note(const std::string& what) {
    history += (history.empty() ? "" : " ") + id + what;
    if (what == when) act(*this);
  }
};
COMPONENT(Witness)

Witness& witness(const char* id, Object* parent = nullptr) {
  Object& object = Object::create(id, parent);
  // Switched off before the component is added, so that onCreated doesn't run before id is set.
  object.setActive(false);
  Witness& component = object.add<Witness>();
  component.id = id;
  return component;
}

// a with the children b and c, and d below c; all but a are switched on.
struct Family {
  // Members are set up in this order: the engine before the objects, and a parent before the child
  // that names it.
  Engine engine;
  Witness &a = witness("a"), &b = witness("b", &a.object()), &c = witness("c", &a.object()),
          &d = witness("d", &c.object());
  Family() {
    // The root a stays off, so no object becomes active here. since() then drops what an earlier
    // test has left in history, which outlives the fixture.
    for (Witness* w : {&b, &c, &d}) w->object().setActive(true);
    since();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Family, "hooks run in their order, parents before children") {
  struct Step {
    const char* what;
    std::function<void()> act;
    const char* hooks;
  };
  Container container;
  Object* copied = nullptr;
  // The steps share one tree, and a step starts from what those before it have left, so their
  // order matters.
  const Step steps[] = {
      {"a disabled component is created, not enabled",
       [&] {
         b.setEnabled(false);
         a.object().setActive(true);
       },
       "a:created b:created c:created d:created a:enabled c:enabled d:enabled"},
      {"the same again changes nothing",
       [&] {
         a.object().setActive(true);
         d.setEnabled(true);
       },
       ""},
      {"started before the first frame", [&] { engine.step(0.1); },
       "a:started c:started d:started a:frame c:frame d:frame a:late c:late d:late"},
      {"enabled on its own", [&] { b.setEnabled(true); }, "b:enabled"},
      {"frames go in the order of first activation", [&] { engine.step(0.1); },
       "b:started a:frame c:frame d:frame b:frame a:late c:late d:late b:late"},
      {"switching a parent off", [&] { c.object().setActive(false); }, "c:disabled d:disabled"},
      {"switching a child of an inactive parent", [&] { d.object().setActive(false); }, ""},
      {"it stays off with its parent on", [&] { c.object().setActive(true); }, "c:enabled"},
      {"re-parenting between active objects", [&] { c.object().setParent(&b.object(), Keep::Place); }, ""},
      // setParent() refuses this and changes nothing: d lies below b by now, so b can't move into d.
      {"into an inactive one", [&] { b.object().setParent(&d.object(), Keep::Local); }, ""},
      {"into an inactive one",
       [&] {
         // d has to leave c first, since c can't move into an object below itself. d is switched
         // off, so c becomes inactive under it, although c itself stays switched on.
         d.object().setParent(&a.object(), Keep::Local);
         c.object().setParent(&d.object(), Keep::Local);
       },
       "c:disabled"},
      {"and out again", [&] { c.object().setParent(nullptr, Keep::Local); }, "c:enabled"},
      {"a copy is filled and injected before its hooks", [&] { copied = &a.object().copy(nullptr, &container); },
       "a:filled b:filled d:filled a:injected b:injected d:injected a:created b:created a:enabled b:enabled"},
      {"a copy of what is off is born off",
       [&] {
         // The root is off when it is copied, so none of the copy's objects is active and filling
         // is all that runs. Without a container nothing is injected.
         a.object().setActive(false);
         a.object().copy();
       },
       "a:disabled b:disabled a:filled b:filled d:filled"},
      {"destroying disables first; what was never active isn't destroyed", [&] { copied->destroy(); },
       "a:disabled b:disabled a:destroyed b:destroyed"},
      {"an inactive tree that had been active", [&] { a.object().destroy(); }, "a:destroyed b:destroyed d:destroyed"},
      {"one component alone", [&] { c.remove(); }, "c:disabled c:destroyed"},
  };
  printLog(false);
  for (const Step& step : steps) {
    // doctest shows this name only when a check fails in the same round of the loop.
    INFO(step.what);
    step.act();
    CHECK(since() == step.hooks);
  }
  printLog(true);
}

// doctest runs the test case anew for each SUBCASE, with a Family of its own.
TEST_CASE_FIXTURE(Family, "a hook may change the tree that is being changed") {
  SUBCASE("switch itself off again") {
    a.when = ":enabled";
    // By now onCreated has run for the whole tree. As a goes off inside its own onEnabled, b, c
    // and d never become enabled, and so they get no onDisabled either.
    a.act = [](Witness& w) { w.object().setActive(false); };
    a.object().setActive(true);
    CHECK(since() == "a:created b:created c:created d:created a:enabled a:disabled");
  }
  SUBCASE("destroy a sibling") {
    b.when = ":enabled";
    // c and d have been created but not enabled yet, so they get onDestroyed without onDisabled.
    b.act = [&](Witness&) { c.object().destroy(); };
    a.object().setActive(true);
    CHECK(since() == "a:created b:created c:created d:created a:enabled b:enabled c:destroyed d:destroyed");
  }
  SUBCASE("destroy itself within a frame") {
    a.object().setActive(true);
    since();
    a.when = ":frame";
    a.act = [](Witness& w) {
      w.object().destroy();
      // Writing to the component is still possible here, as its memory is kept until the frame
      // ends. The hooks of destroy() ran before this line, so their notes show the id without the
      // mark.
      w.id += "!";
    };
    // Once the frame has freed the objects, the fixture's plain reference dangles, while a Ref
    // reads as none and can still be asked.
    Ref<Witness> d = this->d;
    engine.step(0.1);
    CHECK(since() ==
          "a:started b:started c:started d:started a:frame a:disabled b:disabled c:disabled d:disabled "
          "a:destroyed b:destroyed c:destroyed d:destroyed");
    CHECK_FALSE(d);
    engine.step(0.1);
    CHECK(since() == "");
  }
  SUBCASE("reach others while all are destroyed, in any order") {
    a.object().setActive(true);
    since();
    Ref<Witness> first = a, last = d;
    std::string seen;
    a.when = ":destroyed";
    a.act = [&](Witness&) { seen += last->id; };
    d.when = ":destroyed";
    d.act = [&](Witness&) { seen += first->id; };
    engine.scenes.unload(engine.scenes.active());
    // a reads d first, then d reads a, whose own onDestroyed is over by then: references hold
    // until the hooks of the whole tree have run.
    CHECK(seen == "da");
    CHECK_FALSE(first);
  }
  SUBCASE("save nobody who is destroyed with it") {
    a.object().setActive(true);
    engine.step(0.1);
    since();
    a.when = ":destroyed";
    // c leaves the tree while it is being destroyed and takes d along. Both are destroyed all the
    // same, and the next frame finds nobody to call.
    a.act = [&](Witness&) { c.object().setParent(nullptr, Keep::Place); };
    engine.scenes.unload(engine.scenes.active());
    CHECK(since().ends_with("a:destroyed b:destroyed c:destroyed d:destroyed"));
    engine.step(0.1);
    CHECK(since() == "");
  }
  SUBCASE("throw") {
    std::string logged;
    printLog(false);
    // The listener writes to a local string by reference, so it has to be removed before the
    // subcase ends.
    int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { logged = text; });
    a.when = ":created";
    // Using an empty Ref throws. This cuts the hook short, yet a is enabled afterwards like the
    // others.
    a.act = [](Witness&) { Ref<Object>()->setActive(true); };
    a.object().setActive(true);
    removeLogListener(listener);
    printLog(true);
    CHECK(logged == "Witness.onCreated of a: a reference to engine::Object is none");
    CHECK(since().ends_with("a:enabled b:enabled c:enabled d:enabled"));
  }
}

TEST_CASE_FIXTURE(Family, "objects and components are found in the tree") {
  c.object().setName("b");
  CHECK(a.object().find("b") == &b.object());
  // The first b has nothing below it, so the search has to go on to the second one.
  CHECK(a.object().find("b/d") == &d.object());  // c is now called b, too, and d lies below it
  CHECK(a.object().find("d/b") == nullptr);
  CHECK(d.object().above<Witness>() == &d);
  CHECK(a.object().all<Witness>() == std::vector{&a, &b, &c, &d});
  // a is off, so this search ends at the root, though b, c and d are switched on.
  CHECK(a.object().below<Witness>(Search::ActiveOnly) == nullptr);
  b.object().setSiblingIndex(-1);
  CHECK(a.object().all<Witness>() == std::vector{&a, &c, &d, &b});
}

TEST_CASE("poses") {
  Engine engine;
  Object &ship = Object::create("ship"), &mast = Object::create("mast", &ship);
  ship.setPosition({10, 0, 0});
  ship.setLocalRotation(Quaternion::degrees({0, 90, 0}));
  ship.setLocalScale({2, 2, 2});
  mast.setLocalPosition({0, 1, 1});
  // The scale makes (0, 1, 1) into (0, 2, 2), the turn takes that to (2, 2, 0), and the ship's
  // place adds (10, 0, 0).
  CHECK(mast.position() == Vector3{12, 2, 0});  // the ship is turned, so that its forward is the world's right
  // A root has no parent to scale it, so the mast's local scale has to take over the ship's 2 to
  // look the same.
  mast.setParent(nullptr, Keep::Place);
  CHECK(mast.position() == Vector3{12, 2, 0});
  CHECK(mast.localScale() == Vector3{2, 2, 2});
  CHECK(mast.rotation() * Vector3::forward() == Vector3{1, 0, 0});
  // Keep::Local keeps the numbers, not the place: (12, 2, 0) now counts from the ship.
  mast.setParent(&ship, Keep::Local);
  CHECK(mast.localPosition() == Vector3{12, 2, 0});
  mast.setPosition({10, 0, 4});
  // The mast is (0, 0, 4) away from the ship in the world. Turned back, that is (-4, 0, 0), and
  // the ship's scale of 2 halves it.
  CHECK(mast.localPosition() == Vector3{-2, 0, 0});
  // moves() tells of changes since world() was read, so position(), which reads it, has to come
  // before the count is noted.
  mast.position();
  uint32_t moves = mast.moves();
  ship.setPosition({0, 0, 0});
  CHECK(mast.moves() != moves);
  CHECK(mast.position() == Vector3{0, 0, 4});
  moves = mast.moves();
  // Setting the value that is there already doesn't count as a move.
  ship.setLocalScale(ship.localScale());
  CHECK(mast.moves() == moves);

  Quaternion turned = Quaternion::degrees({30, 200, 70});
  CHECK(turned.degrees().x == doctest::Approx(30));
  CHECK(turned.degrees().y == doctest::Approx(200));
  CHECK(turned.degrees().z == doctest::Approx(70));
  Vector3 forward = turned * Vector3::forward();
  // The rotations are compared by what they do to a vector, since a quaternion and its negative
  // turn it alike.
  CHECK(Quaternion::looking(forward, turned * Vector3::up()) * Vector3{1, 2, 3} == turned * Vector3{1, 2, 3});
  CHECK(angleBetween(turnToward(Quaternion(), turned, 20), Quaternion()) == doctest::Approx(20));
  // A share of 7 acts like 1: mix() doesn't turn past its second rotation.
  CHECK(mix(Quaternion(), turned, 7) * forward == turned * forward);
}
