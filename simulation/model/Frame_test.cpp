#include "simulation/model/Frame.h"

#include <doctest/doctest.h>

#include "lockstep/state/Assets.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/Registry.h"
#include "simulation/model/Signals.h"

namespace {
struct EventHit {
  static constexpr EventKind KIND{1, EVERY_FRAME, 41};
  EntityRef target;
  uint16_t damage;
  FIELDS(target, damage)
};

// Hurts everybody once a frame and lets the others know of the dead.
class PoisonSystem : public System {
 public:
  void Update(Frame& f) override {
    for (auto [entity, live] : f.each<LiveData>()) {
      f.raise(EventHit{.target = entity, .damage = 1});
      if (--live.hp == 0) f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, entity, &live, Vec2{}, Place{}, 0, live.myOwner);
    }
  }
};

class BurialSystem : public System, public ISignalOnPlayerCharacterDie {
 public:
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData*, Vec2, Place, int, PlayerRef) override { f.destroy(entity); }
};

struct Match {
  Assets assets;
  Systems systems;
  EventQueue events;
  FrameContextUser context;
  Match()
      : context{.assets = assets,
                .systems = systems,
                .runtimeConfig = *static_cast<RuntimeConfig*>(nullptr),
                .simulationConfig = *static_cast<SimulationConfig*>(nullptr),
                .playerCount = 2,
                .events = &events} {
    registerComponents();
    systems.add(std::make_unique<PoisonSystem>());
    systems.add(std::make_unique<BurialSystem>());
  }
};
}  // namespace

TEST_CASE("systems run in order, call each other by signals and can be switched off in the state") {
  Match match;
  Frame frame(match.context), copy(match.context);
  frame.Init();
  EntityRef weak = frame.create(), strong = frame.create();
  frame.add<LiveData>(weak).hp = 1;
  frame.add<LiveData>(strong).hp = 9;
  copy.Copy(frame);

  frame.Update();
  CHECK_FALSE(frame.exists(weak));
  CHECK(frame.get<LiveData>(strong)->hp == 8);
  CHECK(match.events.take().size() == 2);

  copy.SystemDisable<BurialSystem>();  // listens no more
  copy.Update();
  CHECK(copy.exists(weak));
  copy.Copy(frame);
  CHECK(copy.SystemIsEnabledSelf<BurialSystem>());
}
