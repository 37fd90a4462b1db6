#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"
#include "framework/device/PlayerInput.h"

namespace QV::Gui {

using namespace engine;

// Makes the look of a round button shrink under the thumb. The part that hears touches keeps its size, or a finger at
// its edge would lose the button.
class ButtonLook : public Component {
 public:
  void onCreated() override {
    m_Button = get<Corvane::Core::PlayerInput::ButtonInGame>();
    m_Button->ButtonPressed.add(this, [this] {
      m_Back.kill();
      m_IsSmall = true;
      m_Look->setLocalScale(Vector3::one() * 0.9f);
    });
  }
  // Looks in each frame whether the button is still pressed, as a button that loses its finger sends no event.
  void onFrame() override {
    if (!m_IsSmall || m_Button->isPressed()) return;
    m_IsSmall = false;
    m_Back = scaleTo(*m_Look, 1, 0.15f).ease(Ease::OutBack, 3).unscaled();
  }
  FIELDS(m_Look)

 private:
  Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;
  Ref<Object> m_Look;
  bool m_IsSmall = false;
  Tween m_Back;
};

COMPONENT(ButtonLook)

}  // namespace QV::Gui
