/*
 * Runs pools in a small engine, with a prefab Shot and a parent Shots. The first case follows a
 * limited pool from preloading through the refusal of a third rent to the reuse of a returned
 * instance; the second compares injection, switching and hiding in three other pools.
 */
#include "framework/basics/ObjectPools.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"

using namespace Corvane::Core;

namespace {
struct Pocket : engine::Component {};
struct Shot : engine::Component, IPooledObject {
  void Construct(Pocket&) { isInjected = true; }
  void onCreated() override { s_Created++; }
  bool isInjected = false;
  static inline int s_Created = 0;
};
COMPONENT(Pocket)
COMPONENT(Shot)

struct Fixture {
  // Members are made in the order of their declaration, so the engine exists before the objects
  // are created.
  engine::Engine engine;
  engine::Container container;
  engine::Object &shots = engine::Object::create("Shots"), &object = engine::Object::create("Shot");
  Shot& shot = object.add<Shot>();
  Fixture() { container.bindNew<Pocket>(shots); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a limited pool makes its instances ahead, and hands out no more than it may") {
  BasicObjectPool pool(&shot);
  pool.limitedSize = true;
  pool.maximalPoolSize = 2;
  pool.preloadCount = 5;
  Shot::s_Created = 0;
  pool.Init(&shots);
  CHECK(pool.activeObjects() == 2);  // counts instances that are still to be preloaded
  // One instance is preloaded in each frame, so four steps are more than enough for two.
  for (int i = 0; i < 4; i++) engine.step(0.1);
  CHECK(pool.activeObjects() == 0);
  CHECK(Shot::s_Created == 0);  // onCreated() runs when an object is first rented, not while it is preloaded

  auto* first = pool.Rent<Shot>();
  auto* second = pool.Rent<Shot>();
  CHECK(pool.Rent() == nullptr);
  CHECK(first->object().name() == "Shot 0");
  CHECK(second->object().isActive());
  // The prefab was on before it was copied, and copyPrefab must put that back.
  CHECK(object.isSwitchedOn());
  first->pool->Return(first);
  CHECK_FALSE(first->object().isActive());
  CHECK(pool.Rent() == first);
}

TEST_CASE_FIXTURE(Fixture, "pools differ in what renting and returning does to an object") {
  // Switched off here, so that the check after renting shows that copyPrefab restores this state
  // too.
  object.setActive(false);
  InjectPool injecting(&shot);
  injecting.Init(&shots, &container);
  CHECK(injecting.Rent<Shot>()->isInjected);
  CHECK_FALSE(object.isSwitchedOn());

  GameItemPool items(&shot);
  items.Init(&shots);
  CHECK_FALSE(items.Rent()->object().isActive());

  HideObjectPool hidden;
  hidden.m_Prefab = &shot;
  hidden.hidePosition = {0, -100, 0};
  // Used in place of the null parent that Init gets.
  hidden.parent = &shots;
  hidden.Init(nullptr);
  engine::Object& shown = hidden.Rent()->object();
  CHECK(shown.isActive());
  CHECK(shown.parent() == &shots);
  shown.setPosition({1, 2, 3});
  hidden.Return(shown.get<Shot>());
  CHECK(shown.position().y == -100);
}
