#pragma once
#include "engine/world/Visible.h"

namespace engine {

// Thin lines for debugging, which every camera sees.
class DebugLines : public Visible {
 public:
  static void add(Vector3 from, Vector3 to, Color color, float seconds);  // 0: for one frame
  void onFrame() override;
  void show(Sight& sight, const Camera& camera) override;

 private:
  struct Line {
    Vector3 from, to;
    Color color;
    double until;
  };
  std::vector<Line> m_Lines;
};

}  // namespace engine
