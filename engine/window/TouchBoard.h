#pragma once
// A page that tries a screen: which places react, what the fingers do, how smoothly things move.

#include "engine/core/Object.h"
#include "engine/core/Rect.h"
#include "engine/core/Tween.h"

namespace engine {

// A plain rectangle, all that can be drawn without shaders.
class Box : public Component {
 public:
  Color color() const { return m_Color; }
  void setColor(Color color) { m_Color = color; }
  FIELDS(m_Color)

 private:
  Color m_Color;
};

// Lights up while a finger is on it.
class TouchTarget : public Component {
 public:
  void onCreated() override { m_RestColor = m_Box->color(); }
  void onFrame() override;
  FIELDS(m_Box, m_LitColor)

 private:
  void light(bool isLit);
  Ref<Box> m_Box;
  Color m_LitColor, m_RestColor;
  Tween m_Tween;
  bool m_IsLit = false;
};

// Fills the screen, and has a marker follow each finger.
class TouchBoard : public Component {
 public:
  void onCreated() override;
  void onFrame() override;
  FIELDS(m_Marker)

 private:
  void fitScreen();
  Ref<Object> m_Marker;  // copied for each finger
  std::map<int, Ref<Object>> m_Markers;
};

}  // namespace engine
