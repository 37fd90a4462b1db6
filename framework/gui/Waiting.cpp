#include "engine/core/ComponentClass.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/interface/Group.h"

namespace Corvane::Core {

// Lies over a scene whose game waits for something (GUIWait). What is over soon shows no sign.
class Waiting : public engine::Component {
 public:
  void onEnabled() override { start(turn()); }
  FIELDS(m_Sign)

 private:
  engine::Routine turn() {
    constexpr float PATIENCE = 0.5f, FADE = 0.2f, DEGREES_A_SECOND = 400;
    m_Sign->setAlpha(0);
    co_await engine::unscaledSeconds(PATIENCE);
    for (float time = 0;; time += engine::Time::unscaledDelta()) {
      m_Sign->setAlpha(std::min(1.0f, time / FADE));
      m_Sign->object().setLocalRotation(engine::Quaternion::degrees({0, 0, -time * DEGREES_A_SECOND}));
      co_await engine::nextFrame();
    }
  }
  engine::Ref<engine::Group> m_Sign;
};
COMPONENT(Waiting)

}  // namespace Corvane::Core
