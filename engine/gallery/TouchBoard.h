#pragma once
// A page for trying out a touch screen: which places react, what the fingers do, how smoothly things move.

#include "engine/core/Tween.h"
#include "engine/interface/Image.h"

namespace engine {

// A part of the page that lights up while a finger is on it.
class TouchTarget : public Component {
 public:
  void onCreated() override { m_RestColor = m_Plate->color(); }
  void onFrame() override;
  FIELDS(m_Plate, m_LitColor)

 private:
  void light(bool isLit);
  Ref<Image> m_Plate;
  Color m_LitColor, m_RestColor;
  Tween m_Tween;
  bool m_IsLit = false;
};

// A page on which a marker follows each finger.
class TouchBoard : public Component {
 public:
  void onFrame() override;
  FIELDS(m_Marker)

 private:
  Ref<Object> m_Marker;  // copied for each finger
  std::map<int, Ref<Object>> m_Markers;
};

}  // namespace engine
