/*
 * Checks the pools for template copies, controllers and scratch collections, and the factory of
 * controllers. The tests of objects write a template into the fixture's folder, then let a pool or
 * factory build from it with the fixture's container. Comparing addresses shows whether an
 * instance is reused, and references that turn empty show that it was destroyed.
 */
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/kit/tools/AddressableObjectPool.h"
#include "framework/kit/tools/CollectionsPool.h"
#include "framework/kit/tools/ControllerPool.h"

using namespace Corvane::Core;

namespace {
struct Pocket : engine::Component {};
struct Shot : engine::Component, IPooledObject {
  void Construct(Pocket&) { isInjected = true; }
  bool isInjected = false;
};
COMPONENT(Pocket)
COMPONENT(Shot)

using namespace Tarnwick::Inject;
struct MarkerView : ViewController::View {};
struct Marker : ViewController::PoolController<MarkerView> {
  NEEDS(pocket)
  void Initialise() override { View()->Show(); }
  void OnDestroy() override { View()->Hide(); }
  engine::OptionalRef<Pocket> pocket;
};
COMPONENT(MarkerView)
COMPONENT(Marker)

struct Fixture {
  // Members are built in this order and torn down in reverse: the engine exists before the object
  // of the pools is created, and the container before the constructor binds to it.
  TestFolder folder;
  HeardLog log;
  engine::Engine engine;
  engine::Container container;
  engine::Object& shots = engine::Object::create("Shots");
  Fixture() { container.bindNew<Pocket>(shots); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a pool copies a template that is loaded by its name") {
  folder.write("Rocket.template", "Rocket\n  Head + Shot\n");
  AddressableObjectPool pool;
  pool.asset = "Rocket";
  pool.parent = shots;
  pool.diContainer = container;
  // Renting doesn't wait for the template: until it has been loaded, the caller gets null and must
  // cope with it.
  CHECK(pool.Rent() == nullptr);  // the template isn't loaded yet
  (void)pool.PreloadAssetAsync();
  engine::Component* rocket = pool.Rent();
  CHECK(rocket->object().name() == "Rocket0");
  CHECK(pool.Rent()->object().name() == "Rocket1");
  Shot* head = rocket->object().below<Shot>();
  CHECK(head->isInjected);
  // The Shot sits on a child, yet returning it puts the whole rocket away. The next Rent must then
  // hand out that rocket again, not a third copy.
  head->pool->Return(head);
  CHECK_FALSE(rocket->object().isActive());
  CHECK(pool.Rent() == rocket);
  CHECK(log.problems.empty());

  // No template has this name, so loading it must end in a logged problem that names it.
  pool.asset = "Rokcet";
  (void)pool.PreloadAssetAsync();
  engine.step(0.1);
  CHECK(log.has("a pool can't load Rokcet"));
}

TEST_CASE_FIXTURE(Fixture, "a pool of controllers takes the oldest from its user when all are out") {
  folder.write("Marker.template", "Marker + MarkerView\n");
  Pooling::Pool<Marker> markers(container);
  markers.Initialize();
  REQUIRE(markers.Count() == 4);
  CHECK_FALSE(markers[0].object().isActive());
  Marker& first = markers.Create();
  CHECK(first.object().isActive());
  // The four controllers go out in the order of their index. The fifth call finds none left and
  // takes back the first, which was rented longest ago, and the sixth takes the second.
  for (int i = 1; i < 4; i++) CHECK(&markers.Create() == &markers[i]);
  CHECK(&markers.Create() == &first);
  CHECK(&markers.Create() == &markers[1]);
  engine::Ref<Marker> kept = first;
  markers.Dispose();
  CHECK_FALSE(kept);
}

TEST_CASE_FIXTURE(Fixture, "a controller is made with what it is given, and takes its view with it") {
  folder.write("Marker.template", "Marker + MarkerView\n");
  ViewController::Controller<>::TransientFactory factory(container);
  // Shot is a component but no controller, so the factory gives null.
  CHECK(factory.Create(typeid(Shot)) == nullptr);
  // This is a second Pocket beside the one bound in the fixture. The comparison of addresses below
  // thus proves that an argument given to the factory is preferred to what the container holds.
  Pocket& own = shots.add<Pocket>();
  engine::Ref<Marker> marker = dynamic_cast<Marker*>(factory.Create(typeid(Marker), {&own}));
  REQUIRE(marker);
  CHECK(marker->pocket == &own);
  int disposed = 0;
  marker->Disposed.add([&](auto&) { disposed++; });
  marker->Dispose();
  CHECK(disposed == 1);
  CHECK_FALSE(marker);
}

TEST_CASE("scratch collections are the same ones each time, and empty but for arrays") {
  std::vector<int>& list = CollectionsPool::GetList<int>();
  list.push_back(1);
  // The call empties the very list that the caller still refers to, so a scratch list must be done
  // with before the next request for its type.
  CHECK(&CollectionsPool::GetList<int>() == &list);
  CHECK(list.empty());
  CollectionsPool::GetArray<int>()[3] = 7;
  // Unlike the list, the array keeps what was written to it until Clear.
  CHECK(CollectionsPool::GetArray<int>()[3] == 7);
  CollectionsPool::GetDictionary<int, std::string>()[1] = "one";
  CHECK(CollectionsPool::GetDictionary<int, std::string>().empty());
  CollectionsPool::Clear();
  CHECK(CollectionsPool::GetArray<int>()[3] == 0);
}
