#include "engine/core/ComponentClass.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/interface/Group.h"

namespace Corvane::Core {

// Covers a scene while a GUIWait exists, so that nothing can be pressed. The sign appears only if the wait takes long.
class Waiting : public engine::Component {
 public:
  void onEnabled() override { start(showSign()); }
  void onDisabled() override { m_Fade.kill(); }
  FIELDS(m_Sign)

 private:
  engine::Routine showSign() {
    constexpr float PATIENCE = 0.5f, FADE = 0.2f;
    m_Sign->setAlpha(0);
    co_await engine::unscaledSeconds(PATIENCE);
    m_Fade = fadeTo(*m_Sign, 1, FADE);
    m_Fade.unscaled();
  }
  engine::Ref<engine::Group> m_Sign;
  engine::Tween m_Fade;
};
COMPONENT(Waiting)

}  // namespace Corvane::Core
