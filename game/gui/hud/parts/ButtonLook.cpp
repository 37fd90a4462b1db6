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
    m_Button = get<Corvane::Core::PlayerInput::ButtonInGame>();
    m_Button->ButtonPressed.add(this, [this] {
      m_Back.kill();
      m_IsSmall = true;
      m_Look->setLocalScale(Vector3::one() * 0.9f);
    });
  }
  // It may also forget its finger, without a word.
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
