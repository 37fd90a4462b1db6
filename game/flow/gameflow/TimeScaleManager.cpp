// Tutorials and the kill camera slow the game down. Whatever became of them, the next scenes begin at its own pace.
#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/modules/Scene.h"
#include "framework/modules/SceneEvents.h"

namespace QV {

class TimeScaleManager : public Corvane::Core::GameManager {
 public:
  engine::Task<> InitAsync() override {
    hear<Corvane::Core::SceneLoadingStartedEvent>([](auto&) { engine::Time::setScale(1); });
    co_return;
  }
};
COMPONENT(TimeScaleManager)

}  // namespace QV
