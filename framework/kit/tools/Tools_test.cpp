/*
 * Checks the small tools one by one: search, factors, geometry, lists, event listeners, labels and
 * the JSON log. Most cases compare a result with values worked out by hand. Those that need
 * objects or frames create their own engine first, since objects are created in it.
 */
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Rect.h"
#include "engine/interface/Label.h"
#include "engine/pictures/Shader.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/ListEx.h"
#include "framework/kit/tools/Colors.h"
#include "framework/kit/tools/FieldMarkers.h"
#include "framework/kit/tools/FuzzySearch.h"
#include "framework/kit/tools/Geometry.h"
#include "framework/kit/tools/JsonTracer.h"
#include "framework/kit/tools/Lists.h"
#include "framework/kit/tools/ModifiableFloat.h"
#include "framework/kit/tools/SmallComponents.h"

using namespace Corvane::Core;

namespace {
struct Offer {
  int64_t endTime = 0;
  float price = 0;
};
}  // namespace
template <> inline constexpr TimestampAttribute Corvane::Core::fieldMarker<&Offer::endTime>{"never"};
// Markers are looked up by member pointer at compile time, so a wrong one stops the build. A field
// without a marker yields null.
static_assert(fieldMarker<&Offer::endTime>.minusLabel == "never" && !fieldMarker<&Offer::endTime>.allowZero);
static_assert(fieldMarker<&Offer::price> == nullptr && TimestampAttribute().allowZero);

TEST_CASE("texts are found by the letters of a pattern") {
  struct Row {
    const char *text, *pattern;
    int score;
    bool isFound;
  };
  // Score and success are separate: an empty pattern is found although its score is negative, and
  // "ca" fails on "abc" because the letters must come in order.
  for (const Row& row : {Row{"ab", "ab", 15, true}, Row{"FooBar", "fb", 16, true}, Row{"abc", "", -3, true},
                         Row{"", "a", 0, false}, Row{"abc", "ca", -8, false}}) {
    CAPTURE(row.text);
    CHECK(FuzzySearch::CalculateScore(row.text, row.pattern) == std::pair(row.score, row.isFound));
  }
}

TEST_CASE("factors are put on a value and taken off again") {
  ModifiableFloat speed(10);
  int changes = 0;
  speed.valueChanged.add([&](float, float) { changes++; });
  // A factor of 0 couldn't be divided out again. Once it is removed, the product is built anew
  // from the base: 10 * 2 * 0.5 = 10.
  speed.AddModifier(0);
  speed.AddModifier(2);
  speed.AddModifier(0.5f);
  CHECK(speed == 0.0f);
  speed.RemoveModifier(0);
  CHECK(speed == 10.0f);
  speed.RemoveModifier(2);
  // The factor 3 was never added, so neither the value nor the count of changes moves: three
  // additions and two removals make 5.
  speed.RemoveModifier(3);
  CHECK(speed == 5.0f);
  CHECK(changes == 5);
}

TEST_CASE("lines, spheres, angles and sizes") {
  auto hits = [](Vector3 start, Vector3 end) {
    return GeometryHelpers::LineCircleIntersection({0, 0, 0}, 2, start, end);
  };
  // The two points merely give a start and a direction: both hits lie beyond the end at -4.
  // Starting from the centre, the hit behind the start is left out.
  CHECK(hits({-5, 0, 0}, {-4, 0, 0}) == std::vector<Vector3>{{-2, 0, 0}, {2, 0, 0}});
  CHECK(hits({0, 0, 0}, {1, 0, 0}) == std::vector<Vector3>{{2, 0, 0}});
  CHECK(hits({-5, 3, 0}, {-4, 3, 0}).empty());
  Vector3 a, b;
  // Each line is a point and a direction. The second one runs along y at x = 3 and crosses the x
  // axis at 3; moved to z = 1 it passes by without touching, but still has a closest point.
  CHECK(GeometryHelpers::LineLineIntersection(a, {0, 0, 0}, {1, 0, 0}, {3, 5, 0}, {0, 1, 0}));
  CHECK(a == Vector3{3, 0, 0});
  CHECK_FALSE(GeometryHelpers::LineLineIntersection(a, {0, 0, 0}, {1, 0, 0}, {3, 5, 1}, {0, 1, 0}));
  CHECK(GeometryHelpers::ClosestPointsOnTwoLines(a, b, {0, 0, 0}, {1, 0, 0}, {3, 5, 1}, {0, 1, 0}));
  CHECK(b == Vector3{3, 0, 1});
  // The height of 9 is ignored: seen from above, the directions are x and z.
  CHECK(VectorEx::AnglePlanar({1, 9, 0}, {0, 0, 5}) == doctest::Approx(90));
  CHECK(VectorEx::AddY(VectorEx::ReplaceXZ(Vector3{1, 2, 3}, 7, 9), 1) == Vector3{7, 3, 9});
  CHECK(VectorEx::MultiplyXY(Vector3{1, 2, 3}, 2) == Vector3{2, 4, 3});
  CHECK(Color32Ex::ReplaceG({1, 2, 3, 4}, 9) == Color32{1, 9, 3, 4});
  // A zero vector has no direction to be lengthened in, so it stays zero despite the minimum of 1.
  CHECK(VectorEx::ClampMagnitude(Vector3(), 1, 2) == Vector3());
  CHECK(VectorEx::ClampMagnitude(Vector2{9, 0}, 1, 2) == Vector2{2, 0});

  engine::Engine engine;
  engine::Rect& rect = engine::Object::create("Shop", &engine::Object::create("Menu")).add<engine::Rect>();
  rect.setSize({100, 50});
  // Matching scales by the smaller of 400 / 100 and 400 / 50, which is 4, and keeps the
  // proportions. Restricting leaves a size that already fits.
  CHECK(RectTransformEx::SizeDeltaToMatch(rect, 400, 400) == Vector2{400, 200});
  CHECK(RectTransformEx::SizeDeltaToRestrict(rect, 400, 400) == Vector2{100, 50});
  CHECK(TransformEx::GetPathInScene(rect.object()) == "Menu/Shop");
  CHECK(TransformEx::PrinObjectHiearchy(*rect.object().parent()) == "- Menu: .\n  - Shop: Rect.\n");
}

TEST_CASE("lists: the latest items, quick removal, weighted picks, shuffling") {
  QV::RingBuffer<char> latest(3);
  for (char c : {'a', 'b', 'c', 'd'}) latest.Add(c);
  CHECK(latest.count() == 3);
  // The fourth item overwrites the oldest, 'a', and reading goes back from the newest.
  CHECK(std::string{latest[0], latest[1], latest[2]} == "dcb");
  latest.Clear();
  latest.Add('e');
  CHECK(latest.count() == 1);

  std::vector<std::string> list{"a", "b", "c", "d"};
  CHECK(TypeExtensions::SwapAndRemove(list, "b"));
  // "d" was last and fills the gap of "b", so the order changes.
  CHECK(list == std::vector<std::string>{"a", "d", "c"});
  CHECK_FALSE(TypeExtensions::SwapAndRemove(list, "x"));
  // The entry with weight 0 can't be picked, which makes the result certain despite the random
  // draw.
  CHECK(QV::ChanceIndex::pick({{4, 0}, {7, 3}}) == 7);
  CHECK(QV::ChanceIndex::pick({}) == -1);
  ListEx::Shuffle(list, 2);
  // The shuffled order isn't predictable, so sorting shows just that nothing was lost or doubled.
  std::sort(list.begin(), list.end());
  CHECK(list == std::vector<std::string>{"a", "c", "d"});
}

TEST_CASE("a component hears events while it is active, and follows another object") {
  struct Bell {};
  // It is static because a local class can't use the ordinary local variables of its function.
  static int heard = 0;
  struct Ear : QV::AggregatingComponent {
    void ConnectEvents() override {
      m_EventAggregator->Subscribe<Bell>(this, [](auto&) { heard++; }).addTo(disposables);
    }
  };
  engine::registerClass(engine::describe<Ear>());
  engine::Engine engine;
  engine::Container container;
  EventAggregator bus;
  container.bind(bus);
  Ear& ear = container.bindNew<Ear>(engine::Object::create("Ear"));
  bus.Publish(Bell{});
  ear.setEnabled(false);
  bus.Publish(Bell{});
  ear.setEnabled(true);
  bus.Publish(Bell{});
  // The second event falls into the pause. A count of 3 would mean that disabling didn't
  // unsubscribe, and 1 that enabling again didn't subscribe anew.
  CHECK(heard == 2);
}

TEST_CASE("shaders hear the game's time, and a label is emptied when it is left") {
  engine::Engine engine;
  engine::Object& object = engine::Object::create("Title");
  engine::Label& label = object.add<engine::Label>();
  object.add<Corvane::Core::Extension::NativeLocalize>();
  object.add<QV::UITimeForShader>();
  label.setText("Shop");
  engine.step(0.5);
  CHECK(engine::Shader::valueForAll("_UITime") == float(engine::Time::now()));
  CHECK(label.text() == "Shop");
  // Deactivating the object also disables its components, and this is what empties the label.
  object.setActive(false);
  CHECK(label.text().empty());
}

TEST_CASE("what fails in JSON is an error in the log, with its cause") {
  HeardLog log;
  JsonTracer::Trace(TraceLevel::Verbose, "read Offer");
  std::runtime_error cause("no bracket");
  JsonTracer::Trace(TraceLevel::Error, "read Offer", &cause);
  CHECK(log.lines ==
        std::vector<std::string>{"Json OK Verbose: read Offer", "Json failed: Error: read Offer", "no bracket"});
  // The failure counts twice, as the error and its cause are logged separately; the line of the
  // success is no problem.
  CHECK(log.problems.size() == 2);
}
