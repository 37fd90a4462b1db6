// For filming: nothing but the match, and two sliders that turn the camera and move it. They hide when nobody moves
// them.
#include <sstream>

#include "framework/gui/WindowKit.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Gui {

class CinematicScreen : public GUIScreen {
 public:
  NEEDS(m_PlayerCamera)
  void Initialize() override {
    m_Rotation = m_PlayerCamera->object().rotation();
    m_Distance = m_PlayerCamera->baseCameraDistance;
    const float yaw = std::remainder(m_Rotation.degrees().y, 360.f), depth = -m_Distance;
    m_RotationSlider->setValue(yaw);
    m_PositionSlider->setValue(depth);
    tell(*m_RotationNum, yaw);
    tell(*m_PositionNum, depth);
    m_PlayerCamera->setFilming(true);
    ShowSliders();
  }
  void onDisabled() override {
    GUIScreen::onDisabled();
    if (!m_PlayerCamera) return;
    m_PlayerCamera->object().setRotation(m_Rotation);
    m_PlayerCamera->baseCameraDistance = m_Distance;
    m_PlayerCamera->setFilming(false);
  }
  void onFrame() override {
    if (m_Timer > 0 && (m_Timer -= Time::unscaledDelta()) <= 0) m_Content->setActive(false);
  }

  void ShowSliders() {
    m_Content->setActive(true);
    m_Timer = 2;
  }
  void RotationChanged(float degrees) {
    tell(*m_RotationNum, degrees);
    m_PlayerCamera->object().setRotation(Quaternion::degrees({30, degrees, 0}));
    m_Timer = 2;
  }
  void PositionChange(float depth) {
    tell(*m_PositionNum, depth);
    m_PlayerCamera->baseCameraDistance = -depth;  // the camera moves to this distance
    m_Timer = 2;
  }
  FIELDS(m_Content, m_RotationSlider, m_PositionSlider, m_RotationNum, m_PositionNum)

 private:
  static void tell(Label& label, float number) {
    std::ostringstream text;
    text << std::round(number * 1000) / 1000;
    label.setText(text.str());
  }
  Ref<Object> m_Content;
  Ref<Slider> m_RotationSlider, m_PositionSlider;
  Ref<Label> m_RotationNum, m_PositionNum;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Quaternion m_Rotation;  // the camera's rotation before filming; m_Distance is its distance then
  float m_Distance = 0;
  float m_Timer = 0;  // seconds until the sliders hide
};
COMPONENT(CinematicScreen)
OPERATION(CinematicScreen, ShowSliders)
OPERATION(CinematicScreen, RotationChanged)
OPERATION(CinematicScreen, PositionChange)

}  // namespace QV::Gui
