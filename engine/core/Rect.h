#pragma once
// An object's rectangle in the interface. It hangs on its parent's rectangle by two anchors, given as parts of the
// parent's size (0,0 lower left, 1,1 upper right): where they are one point, the rectangle keeps its size; where they
// are apart, it stretches with the parent. After a change, all values are up to date at once.

#include "engine/core/Object.h"

namespace engine {

class Rect : public Component {
 public:
  Vector2 anchorMin() const { return m_AnchorMin; }
  Vector2 anchorMax() const { return m_AnchorMax; }
  Vector2 pivot() const { return m_Pivot; }
  Vector2 anchoredPosition() const { return m_AnchoredPosition; }  // from anchorPoint() to the pivot
  Vector2 sizeDelta() const { return m_SizeDelta; }                // the size minus the distance between the anchors
  void setAnchors(Vector2 min, Vector2 max);
  void setPivot(Vector2 pivot);
  void setAnchoredPosition(Vector2 position);
  void setSizeDelta(Vector2 delta);

  Vector2 size() const { return m_Size; }
  void setSize(Vector2 size);
  // How far the lower left corner is from the lower left anchor, and the upper right corner from the upper right
  // anchor.
  Vector2 offsetMin() const { return m_AnchoredPosition - m_SizeDelta * m_Pivot; }
  Vector2 offsetMax() const { return offsetMin() + m_SizeDelta; }
  void setOffsets(Vector2 min, Vector2 max);

  Vector2 min() const { return m_Size * m_Pivot * -1; }  // corners in the object's own space, whose origin is the pivot
  Vector2 max() const { return min() + m_Size; }
  std::array<Vector3, 4> worldCorners() const;  // lower left, upper left, upper right, lower right
  bool contains(Vector3 worldPoint) const;      // a point in the rectangle's plane

  void onFilled() override { place(); }
  FIELDS(m_AnchorMin, m_AnchorMax, m_Pivot, m_AnchoredPosition, m_SizeDelta)

 private:
  friend class Object;
  void place();            // computes the size, then places this rectangle and those of the children
  void move();             // computes only the local position
  void positionChanged();  // called when the local position was set directly
  Vector2 anchorPoint() const;

  Vector2 m_AnchorMin{0.5f, 0.5f}, m_AnchorMax{0.5f, 0.5f}, m_Pivot{0.5f, 0.5f}, m_AnchoredPosition,
      m_SizeDelta{100, 100};
  Vector2 m_Size{100, 100};
  bool m_IsMoving = false;
};

}  // namespace engine
