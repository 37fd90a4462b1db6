#pragma once
// Stacks the signs over one entity in lines, so that none covers another: bars, above them the name, above that small
// signs side by side; the sign for reloading is below the bars.

#include "game/match/view/HudCamera.h"

namespace QV::Graphic {

class HudElementAligner {
 public:
  enum Line { RELOADING = -1, FILL_BARS, NAME, INLINE_INDICATORS };

  void AddItem(HudCameraElement& item, int priority, Line line);  // lower priorities stand lower, or further left
  void RemoveItem(const HudCameraElement* item);
  void arrange();  // stacks the signs anew: due when the size of one has changed
  // True for the hero whom the camera shows, and for his car: their signs are drawn over all others, which turn
  // see-through where they lie over him.
  void setOnTop(bool isOnTop);

 private:
  struct Item {
    engine::Ref<HudCameraElement> element;
    int priority;
    Line line;
  };
  void layer(HudCameraElement& item) const;
  float stack(Line line, float from);
  float spread(Line line, float from);
  std::vector<Item> m_Items;  // by priority
  bool m_IsOnTop = false;
};

}  // namespace QV::Graphic
