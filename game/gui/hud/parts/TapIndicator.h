#pragma once
// Marks where a finger touches a stick, and in which direction it pulls the stick.

#include "engine/core/Rect.h"
#include "game/match/input/Sticks.h"

namespace QV::Gui {

class TapIndicator : public engine::Component {
 public:
  void Construct(Game::LocalInput& input);
  void onLateFrame() override;
  void onEnabled() override { m_LatestUseTime.reset(); }
  void onDisabled() override;

  void ForceShow(bool state);              // for lessons: seen without a finger, too
  engine::Event<bool> OnShowStateChanged;  // whether it shows a touch
  float inactiveTime() const;              // seconds since the stick was last used
  FIELDS(m_TypeName, m_FingerPoint, m_StickShadow)

 private:
  void begin(engine::Vector2 position);
  void follow(engine::Vector2 position);
  void rest();

  std::string m_TypeName;  // the class of the stick
  engine::Ref<engine::Rect> m_FingerPoint;
  engine::Ref<engine::Object> m_StickShadow;  // points in the direction in which the stick is pulled
  engine::Ref<IIndicableInputController> m_Mover;
  std::optional<double> m_LatestUseTime = 0;  // seconds; none: it is in use now
  bool m_ForceShown = false, m_WasInTap = false;
};

}  // namespace QV::Gui
