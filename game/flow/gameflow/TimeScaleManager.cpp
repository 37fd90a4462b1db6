// Tutorials and the kill camera slow the game down. The next scenes begin at normal speed, even if the slow motion was
// never ended.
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
