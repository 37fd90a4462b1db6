#pragma once
#include "engine/interface/Pointer.h"
#include "engine/world/WorldImage.h"

namespace QV::Gui {

// A pod, a weapon or a trail on a small stage. Things turn slowly, and a finger can turn them; a trail is seen behind
// somebody who runs in a circle.
class LookImage : public engine::WorldImage, public engine::PressTarget, public engine::DragTarget {
 public:
  // yaw: from which side it is seen first, in degrees.
  void showThing(const std::string& mesh, float yaw = 0, bool arePair = false);
  void showTrail(const std::string& trail, const std::string& runner);
  void setRingColor(engine::Color color);  // of the ring on the ground, if the stage has one

  void onEnabled() override;
  void onFrame() override;
  bool wantsDrag(const engine::Finger&) const override { return m_Trail.empty(); }
  void onPress(const engine::Finger&) override { m_IsHeld = m_Trail.empty(); }
  void onRelease(const engine::Finger&) override { m_IsHeld = false; }
  void onDrag(const engine::Finger& finger) override;
  FIELDS()

 private:
  void arrange();

  std::string m_Thing, m_Trail, m_Runner;
  float m_Yaw = 0, m_Pitch = 0;  // degrees
  engine::Color m_RingColor;
  bool m_ArePair = false, m_IsHeld = false;
  engine::Ref<engine::Object> m_Behind;  // the trail itself
};

}  // namespace QV::Gui
