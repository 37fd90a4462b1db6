#include "engine/core/Event.h"

#include <doctest/doctest.h>

#include "engine/core/Log.h"

using namespace engine;

namespace {
struct Owner : Referable {};
}  // namespace

TEST_CASE("listeners may come, go and fail while they are called") {
  std::string heard;
  std::optional<Owner> owner(std::in_place);
  Event<int> event;
  Subscription last;
  event.add([&](int n) {
    heard += "a" + std::to_string(n);
    if (n == 1) {
      last.end();
      owner.reset();
    }
    if (n == 2) event.add([&](int) { heard += "new"; });
  });
  event.add([](int) { throw std::runtime_error("broken"); });
  event.add(&*owner, [&](int) { heard += "owned"; });
  last = event.add([&](int) { heard += "last"; });
  event.add([&](int) { heard += "z "; });
  printLog(false);
  for (int n : {0, 1, 2, 3}) event(n);
  printLog(true);
  CHECK(heard == "a0ownedlastz a1z a2z a3z new");
  event.clear();
  CHECK_FALSE(event.hasListeners());
}

TEST_CASE("an event that never happens doesn't keep whoever has gone") {
  Event<> event;
  const auto kept = std::make_shared<int>();
  for (int i = 0; i < 100; i++) {
    Owner owner;
    event.add(&owner, [kept] {});
  }
  CHECK(kept.use_count() < 5);
}
