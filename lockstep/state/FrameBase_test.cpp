/*
 * Checks how a frame's entities, components, lists and assets fare through creation, loops,
 * removal, copying and snapshots. The tests build on World, which registers the component types
 * and holds the assets and the frame. Destroying hides an entity from lookups and loops at once,
 * while commit() frees its index for use again, so the order of these calls matters. Literal refs
 * such as {1, 1} work because the frame is fresh and indexes are still at their first version.
 */
#include "lockstep/state/FrameBase.h"

#include <doctest/doctest.h>

#include "lockstep/state/AssetForms.h"
#include "lockstep/state/Snapshot.h"

namespace {
struct Place {
  int32_t x = 0, y = 0;
  FIELDS(x, y)
};
struct Trail {
  HeapList<int32_t> points;
  FIELDS(points)
};
struct Mark {
  FIELDS()
};

// `assets` must stand before `frame`, as members are built in this order and the frame's
// constructor takes it. The comma expression runs setUp() before that constructor.
struct World {
  Assets assets;
  FrameBase frame;
  World()
      : frame((Components::setUp([] {
                 Components::add<Place>("Place");
                 // The heap doesn't know which component owns a block, so a Trail that goes has to
                 // give back its list here, or the block would stay taken.
                 Components::add<Trail>("Trail", [](FrameBase& frame, EntityRef, void* trail) {
                   frame.list(static_cast<Trail*>(trail)->points).free();
                 });
                 Components::add<Mark>("Mark");
               }),
               assets)) {}
};

std::vector<int> indexes(FrameBase& frame) {
  std::vector<int> result;
  for (auto [entity, place] : frame.each<Place>()) result.push_back(entity.index);
  return result;
}

// Lists are written without their offsets, so two frames with equal lists at different places in
// the heap still compare equal.
std::vector<uint8_t> bytesOf(FrameBase& frame) {
  FrameSerializer s;
  frame.Serialize(s);
  return s.take();
}
}  // namespace

TEST_CASE("a destroyed entity is gone at once, but readable until the system ends") {
  World world;
  FrameBase& frame = world.frame;
  EntityRef first = frame.create(), second = frame.create();
  Place& place = frame.add<Place>(first, {1, 2});
  frame.add<Place>(second, {3, 4});
  frame.destroy(first);
  CHECK_FALSE(frame.exists(first));
  CHECK(frame.get<Place>(first) == nullptr);
  CHECK(indexes(frame) == std::vector{second.index});
  // Until commit() the index of `first` stays taken. If `third` got it now, its Place could
  // overwrite the one that `place` still refers to.
  EntityRef third = frame.create();
  frame.add<Place>(third, {5, 6});
  CHECK(place.x == 1);
  CHECK(third.index != first.index);
  frame.commit();
  EntityRef again = frame.create();
  CHECK(again.index == first.index);
  CHECK(again.version == first.version + 1);
  CHECK_FALSE(frame.exists(first));
}

TEST_CASE("a loop visits what matched at its start and still does") {
  World world;
  FrameBase& frame = world.frame;
  for (int i = 0; i < 5; i++) frame.add<Place>(frame.create(), {i, 0});
  frame.add<Mark>({1, 1});
  std::vector<int> seen;
  // Index 1 is left out for its Mark, index 3 is destroyed during the first pass, and the entity
  // with x = 9 comes too late. That leaves 0, 2 and 4, the last of which removes the very
  // component that the loop stands on.
  for (auto [entity, place] : frame.each<Place>().without<Mark>()) {
    seen.push_back(place.x);
    if (place.x == 0) frame.destroy({3, 1});                     // destroyed before its turn: not visited
    if (place.x == 2) frame.add<Place>(frame.create(), {9, 9});  // created during the loop: not visited
    if (place.x == 4) frame.remove<Place>(entity);
  }
  CHECK(seen == std::vector{0, 2, 4});
}

TEST_CASE("whoever must lack several components may say so in several words") {
  World world;
  FrameBase& frame = world.frame;
  for (int i = 0; i < 4; i++) frame.add<Place>(frame.create(), {i, 0});
  frame.add<Mark>({1, 1});
  frame.add<Trail>({2, 1});
  std::vector<int> seen;
  for (auto [entity, place] : frame.each<Place>().without<Mark>().without<Trail>()) seen.push_back(place.x);
  CHECK(seen == std::vector{0, 3});
}

TEST_CASE("writing to a gone or full place touches nobody") {
  World world;
  FrameBase& frame = world.frame;
  // No entity exists yet, so none of these refs matches one. add() still returns a Place that can
  // be written to, but the 5 must not turn up in any entity.
  for (EntityRef nobody : {EntityRef{}, EntityRef{5000, 1}, EntityRef{-1, 1}, EntityRef{7, 3}}) {
    frame.add<Place>(nobody).x = 5;
    CHECK(frame.get<Place>(nobody) == nullptr);
    frame.remove<Place>(nobody);
    frame.destroy(nobody);
  }
  CHECK(indexes(frame).empty());
  // A full frame makes create() return a ref with version 0, which ends the loop. Reaching the
  // whole capacity shows that the calls above used up no entity.
  int made = 0;
  while (frame.create()) made++;
  CHECK(made == Entities::CAPACITY);
}

TEST_CASE("what no longer fits into a frame throws and leaves all else as it was") {
  World world;
  FrameBase& frame = world.frame;
  EntityRef first = frame.create(), second = frame.create();
  HeapList<int32_t>& points = frame.add<Trail>(first).points;
  CHECK_THROWS_AS(while (true) frame.list(points).add(7), std::length_error);
  // grow() allocates the larger block before it frees the old one, and the count rises only after
  // that, so the throw leaves the list with its last 7 in place.
  CHECK(frame.list(points)[frame.list(points).size() - 1] == 7);
  // Uses up what room is left in the smallest size, 8 bytes, which is just what a Place needs.
  CHECK_THROWS_AS(while (true) frame.heap.allocate(8), std::length_error);
  CHECK_THROWS_AS(frame.add<Place>(second), std::length_error);
  CHECK_FALSE(frame.has<Place>(second));
  // The 4 bytes of a Trail round up to the same size class as the 8 of a Place, so the one can
  // take the other's room. The list's large block wouldn't do, as allocate() doesn't split free
  // places.
  frame.destroy(first);
  frame.commit();
  CHECK(frame.add<Place>(second, {4, 4}).x == 4);
}

TEST_CASE("copies and restored snapshots go on like their original") {
  World original, copy, restored;
  RandomSession random(7);
  // What a step does depends on nothing but the frame and the dice. Frames that get equal dice
  // therefore stay equal unless their states differed before.
  auto step = [](FrameBase& frame, RandomSession& dice) {
    EntityRef entity = frame.entities.at(dice.nextInt(0, 300));
    if (frame.exists(entity) && dice.nextInt(0, 3) == 0) {
      frame.destroy(entity);
    } else {
      entity = frame.create();
      if (dice.nextInt(0, 2)) frame.add<Place>(entity, {entity.index, entity.version});
      if (dice.nextInt(0, 2)) frame.list(frame.add<Trail>(entity).points).add(entity.index);
    }
    for (auto [owner, trail] : frame.each<Trail>())
      if (owner.index % 7 == 0 && frame.list(trail.points).size() < 500) frame.list(trail.points).add(1);
    if (dice.nextInt(0, 4) == 0) frame.commit();
  };
  for (int round = 0; round < 5; round++) {
    for (int i = 0; i < 300; i++) step(original.frame, random);
    original.frame.commit();
    // From the second round on, both targets still hold the outcome of the round before, of which
    // nothing may remain.
    copy.frame.Copy(original.frame);
    CHECK(restoreSnapshot(restored.frame, takeSnapshot(original.frame)).empty());
    RandomSession a(round), b(round), c(round);
    for (int i = 0; i < 300; i++) {
      step(original.frame, a);
      step(copy.frame, b);
      step(restored.frame, c);
    }
    for (World* world : {&original, &copy, &restored}) world->frame.commit();
    CHECK(bytesOf(original.frame) == bytesOf(copy.frame));
    CHECK(bytesOf(original.frame) == bytesOf(restored.frame));
  }
}

TEST_CASE("assets that rules make belong to the frame: rollbacks take them back, snapshots bring them along") {
  struct Sign : Asset {
    int32_t number = 0;
  };
  setAssetForms({{"Sign", typeid(Sign), [] { return std::make_unique<Sign>(); },
                  [](Asset& sign, FrameSerializer& s) { s.value(static_cast<Sign&>(sign).number); }}});
  auto make = [](FrameBase& frame, int number) {
    auto sign = std::make_unique<Sign>();
    sign->number = number;
    sign->path = "sign " + std::to_string(number);
    return frame.assets.add(std::move(sign));
  };
  World original, past, restored;
  AssetRef first = make(original.frame, 1);
  past.frame.Copy(original.frame);
  AssetRef second = make(original.frame, 2);
  CHECK(original.frame.assets.find<Sign>(second)->number == 2);
  CHECK(past.frame.assets.find<Sign>(first)->number == 1);
  CHECK(past.frame.assets.find<Sign>(second) == nullptr);
  // The original has an asset more, yet the checksums agree: assets made by rules don't count in
  // it.
  CHECK(original.frame.CalculateChecksum() == past.frame.CalculateChecksum());

  CHECK(restoreSnapshot(restored.frame, takeSnapshot(original.frame)) == "");
  CHECK(restored.frame.assets.find<Sign>("sign 1")->number == 1);
  CHECK(restored.frame.assets.find<Sign>(second)->number == 2);
  original.frame.Copy(past.frame);
  // After the rollback the next asset gets the ref that `second` had, as if that one had never
  // been made. The restored frame still has `second`, so there the ref must be a new one.
  CHECK(make(original.frame, 3) == second);
  CHECK(make(restored.frame, 3) != second);
}

TEST_CASE("a snapshot with a changed byte or an early end is refused with a message") {
  World original, restored;
  for (int i = 0; i < 20; i++) original.frame.list(original.frame.add<Trail>(original.frame.create()).points).add(i);
  std::vector<uint8_t> snapshot = takeSnapshot(original.frame);
  for (size_t i = 0; i < snapshot.size(); i++) {
    std::vector<uint8_t> changed = snapshot;
    changed[i] ^= 1 << (i % 8);
    // Some bits of the packed form have no meaning: a change of these has no effect.
    CHECK((!restoreSnapshot(restored.frame, changed).empty() || bytesOf(restored.frame) == bytesOf(original.frame)));
    CHECK_FALSE(restoreSnapshot(restored.frame, std::span(snapshot).first(i)).empty());
  }
}
