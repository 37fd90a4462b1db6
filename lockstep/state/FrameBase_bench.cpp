#include "lockstep/state/FrameBase.h"

#include "lockstep/state/Assets.h"
#include "tools/bench/Bench.h"

namespace {
template <int N> struct Part {
  std::array<int32_t, 4 + N % 24> values{};
  FIELDS(values)
};

template <int... N> void registerParts(std::integer_sequence<int, N...>) { (Components::add<Part<N>>("Part"), ...); }

constexpr int TYPES = 100;

// 500 entities after 5,000 creations and removals. Component types are spread as in a full match: all entities have the
// first two types, a quarter has a few more, and most types belong to few entities.
std::unique_ptr<FrameBase> crowdedFrame() {
  static Assets assets;
  Components::setUp([] { registerParts(std::make_integer_sequence<int, TYPES>()); });
  auto frame = std::make_unique<FrameBase>(assets);
  RandomSession random(1);
  std::vector<EntityRef> living;
  auto populate = [&]<int... N>(EntityRef entity, std::integer_sequence<int, N...>) {
    ((N < 2 || (N < 8 ? entity.index % 4 == 0 : N % 20 == entity.index % 20) ? void(frame->add<Part<N>>(entity))
                                                                             : void()),
     ...);
  };
  for (int i = 0; i < 5000 || living.size() < 500; i++) {
    if (living.size() >= 500) {
      int gone = random.nextInt(0, int(living.size()));
      frame->destroy(living[size_t(gone)]);
      living[size_t(gone)] = living.back();
      living.pop_back();
      frame->commit();
    }
    living.push_back(frame->create());
    populate(living.back(), std::make_integer_sequence<int, TYPES>());
  }
  return frame;
}
}  // namespace

BENCH(copy) {
  std::shared_ptr<FrameBase> from = crowdedFrame(), to = crowdedFrame();
  auto bytes = std::make_shared<std::vector<uint8_t>>(from->entities.liveBytes());
  auto target = std::make_shared<std::vector<uint8_t>>(*bytes);
  // A frame copy takes longer than a plain one, as it also copies the table of where each component lies. The table is
  // worth it: for each copy, rules look up some 2,000 components.
  return {"frame copy / plain copy of " + std::to_string(bytes->size() / 1024) + " KB", [=] { to->Copy(*from); },
          [=] { std::memcpy(target->data(), bytes->data(), bytes->size()); }, 2.5};
}

BENCH(filter) {
  std::shared_ptr<FrameBase> frame = crowdedFrame();
  struct Pair {
    Part<0> a;
    Part<1> b;
  };
  auto plain = std::make_shared<std::vector<Pair>>(500);
  return {"filter over two components of 500 entities / array",
          [=] {
            for (auto [entity, a, b] : frame->each<Part<0>, Part<1>>()) a.values[0] += b.values[1] + 1;
          },
          [=] {
            for (Pair& pair : *plain) pair.a.values[0] += pair.b.values[1] + 1;
          },
          5};
}
