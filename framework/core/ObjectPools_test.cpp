/*
 * Checks the object pools, the controllers with their views, and the scratch collections. The
 * fixture provides a running engine, a container and a Shot that serves as the template for
 * copies. Most cases rent, return and rent again, and compare addresses to see that an instance is
 * used anew. Where pools load templates by name, a test folder holds them as text, and HeardLog
 * shows whether a problem was reported.
 */
#include "framework/core/ObjectPools.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "framework/core/AddressableObjectPool.h"
#include "framework/core/CollectionsPool.h"
#include "framework/core/ControllerPool.h"
#include "framework/core/HeardLog.h"
#include "framework/core/TestFolder.h"

using namespace Corvane::Core;

namespace {
struct Pocket : engine::Component {};
// Shows what a pool did to it: whether Construct ran, and how often onCreated was called. All
// shots share that count, so a case sets it to 0 before it counts.
struct Shot : engine::Component, IPooledObject {
  void Construct(Pocket&) { isInjected = true; }
  void onCreated() override { s_Created++; }
  bool isInjected = false;
  static inline int s_Created = 0;
};
COMPONENT(Pocket)
COMPONENT(Shot)

using namespace Tarnwick::Inject;
struct MarkerView : ViewController::View {};
// Takes its Pocket as a pointer, so a case can compare it with the one it handed over.
struct Marker : ViewController::PoolController<MarkerView> {
  void Construct(Pocket* given) { pocket = given; }
  void Initialise() override { View()->Show(); }
  void OnDestroy() override { View()->Hide(); }
  engine::Ref<Pocket> pocket;
};
COMPONENT(MarkerView)
COMPONENT(Marker)

struct Fixture {
  // Members are made in this order and destroyed in reverse, so the engine is there before the
  // objects are created and goes last.
  engine::Engine engine;
  engine::Container container;
  engine::Object &shots = engine::Object::create("Shots"), &object = engine::Object::create("Shot");
  Shot& shot = object.add<Shot>();
  // Construct of Shot asks for a Pocket, which injection takes from here.
  Fixture() { container.bindNew<Pocket>(shots); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a limited pool makes its instances ahead, and hands out no more than it may") {
  BasicObjectPool pool(&shot);
  pool.limitedSize = true;
  pool.maximalPoolSize = 2;
  // More than the limit: only two instances are made ahead.
  pool.preloadCount = 5;
  Shot::s_Created = 0;
  pool.Init(&shots);
  CHECK(pool.activeObjects() == 2);
  // Instances made ahead count as active right after Init, and are out of use once some steps have
  // passed.
  for (int i = 0; i < 4; i++) engine.step(0.1);
  CHECK(pool.activeObjects() == 0);
  CHECK(Shot::s_Created == 0);  // they were never active

  auto* first = pool.Rent<Shot>();
  auto* second = pool.Rent<Shot>();
  CHECK(pool.Rent() == nullptr);
  CHECK(first->object().name() == "Shot 0");
  CHECK(second->object().isActive());
  // Making and renting copies must leave the template itself switched on.
  CHECK(object.isSwitchedOn());
  // An instance knows its pool, so whoever holds it can return it without knowing where it came
  // from.
  first->pool->Return(first);
  CHECK_FALSE(first->object().isActive());
  // The limit counts what is in use: after one return, renting works again and gives the same
  // instance.
  CHECK(pool.Rent() == first);
}

TEST_CASE_FIXTURE(Fixture, "pools differ in what renting and returning does to an object") {
  // Starts with a template that is switched off, to see that InjectPool leaves it so.
  object.setActive(false);
  InjectPool injecting(&shot);
  injecting.Init(&shots, &container);
  CHECK(injecting.Rent<Shot>()->isInjected);
  CHECK_FALSE(object.isSwitchedOn());

  GameItemPool items(&shot);
  items.Init(&shots);
  // This pool hands its objects out inactive, so switching them on is left to the user.
  CHECK_FALSE(items.Rent()->object().isActive());

  HideObjectPool hidden;
  hidden.m_Prefab = &shot;
  hidden.hidePosition = {0, -100, 0};
  hidden.parent = &shots;
  // No parent is passed, so the one set in the pool before must count.
  hidden.Init(nullptr);
  engine::Object& shown = hidden.Rent()->object();
  CHECK(shown.isActive());
  CHECK(shown.parent() == &shots);
  shown.setPosition({1, 2, 3});
  hidden.Return(shown.get<Shot>());
  // Returning moves the object to hidePosition; here y goes from 2 to -100.
  CHECK(shown.position().y == -100);
}

TEST_CASE_FIXTURE(Fixture, "a pool copies a template that is loaded by its name") {
  HeardLog log;
  TestFolder folder;
  // The Shot sits on the child Head and not on the root, which matters for the return below.
  folder.write("Rocket.template", "Rocket\n  Head + Shot\n");
  AddressableObjectPool pool;
  pool.asset = "Rocket";
  pool.parent = shots;
  pool.diContainer = container;
  CHECK(pool.Rent() == nullptr);  // it isn't loaded yet
  (void)pool.PreloadAssetAsync();
  engine::Component* rocket = pool.Rent();
  CHECK(rocket->object().name() == "Rocket0");
  CHECK(pool.Rent()->object().name() == "Rocket1");
  Shot* head = rocket->object().below<Shot>();
  CHECK(head->isInjected);
  // Returning the part in the child gives back the whole: the root is switched off, and the next
  // Rent yields it again.
  head->pool->Return(head);
  CHECK_FALSE(rocket->object().isActive());
  CHECK(pool.Rent() == rocket);
  CHECK(log.problems.empty());

  // Misspelt on purpose: a template that can't be found must be reported in the log by its name.
  pool.asset = "Rokcet";
  (void)pool.PreloadAssetAsync();
  engine.step(0.1);
  CHECK(log.has("a pool can't load Rokcet"));
}

TEST_CASE_FIXTURE(Fixture, "a pool of controllers takes the oldest from its user when all are out") {
  TestFolder folder;
  folder.write("Marker.template", "Marker + MarkerView\n");
  Pooling::Pool<Marker> markers(container);
  markers.Initialize();
  // Initialize alone makes four controllers, all inactive until Create hands them out.
  REQUIRE(markers.Count() == 4);
  CHECK_FALSE(markers[0].object().isActive());
  Marker& first = markers.Create();
  CHECK(first.object().isActive());
  for (int i = 1; i < 4; i++) CHECK(&markers.Create() == &markers[i]);
  // All four are out, so the fifth call takes back the one handed out first, and the sixth goes on
  // with the second.
  CHECK(&markers.Create() == &first);
  CHECK(&markers.Create() == &markers[1]);
  // A Ref turns empty when its object is destroyed, whereas the plain reference first couldn't be
  // tested after Dispose.
  engine::Ref<Marker> kept = first;
  markers.Dispose();
  CHECK_FALSE(kept);
}

TEST_CASE_FIXTURE(Fixture, "a controller is made with what it is given, and takes its view with it") {
  HeardLog log;
  TestFolder folder;
  folder.write("Marker.template", "Marker + MarkerView\n");
  ViewController::Controller<>::TransientFactory factory(container);
  // Shot is a component but no controller, so the factory declines it.
  CHECK(factory.Create(typeid(Shot)) == nullptr);
  Pocket& own = object.add<Pocket>();
  // The container has a Pocket too; the check below shows that the one given here goes before it.
  engine::Ref<Marker> marker = dynamic_cast<Marker*>(factory.Create(typeid(Marker), {&own}));
  REQUIRE(marker);
  CHECK(marker->pocket == &own);
  int disposed = 0;
  marker->Disposed.add([&](auto&) { disposed++; });
  marker->Dispose();
  CHECK(disposed == 1);
  // Dispose also destroys the controller, so the Ref is empty at once.
  CHECK_FALSE(marker);
}

TEST_CASE("scratch collections are the same ones each time, and empty but for arrays") {
  std::vector<int>& list = CollectionsPool::GetList<int>();
  list.push_back(1);
  // Asking again clears the same list, so a list in use doesn't survive another request for its
  // type.
  CHECK(&CollectionsPool::GetList<int>() == &list);
  CHECK(list.empty());
  CollectionsPool::GetArray<int>()[3] = 7;
  // Arrays keep their old values between requests, so a user must not count on zeros; only Clear
  // brings them back.
  CHECK(CollectionsPool::GetArray<int>()[3] == 7);
  CollectionsPool::GetDictionary<int, std::string>()[1] = "one";
  CHECK(CollectionsPool::GetDictionary<int, std::string>().empty());
  CollectionsPool::Clear();
  CHECK(CollectionsPool::GetArray<int>()[3] == 0);
}
