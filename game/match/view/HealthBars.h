#pragma once
// Bars over somebody's head. What he loses stays white for a moment; a line marks each 500 points.

#include "engine/interface/Image.h"
#include "game/match/view/HudElementAligner.h"

namespace QV::Graphic {

// The lines between the parts of a bar.
class BarSegments : public engine::Graphic {
 public:
  void setMaximum(int points);

 protected:
  void draw(engine::Drawing& drawing, const engine::Plane& plane) override;

 private:
  static constexpr int SEGMENT_SIZE = 500;
  int m_Maximum = 0;
};

class BarSimple : public HudCameraElement {
 public:
  void Preset(engine::Object& target, float scale);  // call it before setPoints
  void setPoints(int points, int maximum);
  void setColor(engine::Color color) { m_Fill->setColor(color); }
  float clearest() const override { return 0.6f; }  // it tells how the fight stands
  FIELDS(m_White, m_Fill, m_More, m_Segments)

 protected:
  engine::Ref<engine::Image> m_White, m_Fill, m_More;  // More: points beyond the maximum

 private:
  engine::Ref<BarSegments> m_Segments;
  engine::Tween m_WhiteTween;
  int m_PreviousPoints = -1;
};

class HealthBarSimple : public BarSimple {};
class KevlarBarSimple : public BarSimple {
 public:
  void popIn();  // somebody has just put the armour on
};

}  // namespace QV::Graphic
