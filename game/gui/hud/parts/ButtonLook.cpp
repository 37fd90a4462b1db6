#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"
#include "framework/device/PlayerInput.h"

namespace QV::Gui {

using namespace engine;

// What all round buttons of a match share: their look gives way under the thumb. The button itself keeps its size, or
// the finger would lose it at its edge.
class ButtonLook : public Component {
 public:
  void onCreated() override {
    auto* button = get<Corvane::Core::PlayerInput::ButtonInGame>();
    button->ButtonPressed.add(this, [this] {
      m_Back.kill();
      m_Look->setLocalScale(Vector3::one() * 0.9f);
    });
    button->ButtonLeft.add(this, [this] { m_Back = scaleTo(*m_Look, 1, 0.15f).ease(Ease::OutBack, 3).unscaled(); });
  }
  FIELDS(m_Look)

 private:
  Ref<Object> m_Look;
  Tween m_Back;
};

COMPONENT(ButtonLook)

}  // namespace QV::Gui
