#pragma once
// Signs that come and go: that somebody is nearly dead, that his armour broke, that a car is free.

#include "engine/interface/Image.h"
#include "game/match/view/HudCamera.h"

namespace QV::Graphic {

class HudCameraFadeElement : public HudCameraElement {
 public:
  void appear(engine::Object& target, float scale);
  void popUp(engine::Object& target, std::function<void()> whenGone);  // for a moment
  void Free() override;                                                // at once
  void fadeAway();
  FIELDS(m_Image)

 private:
  engine::Ref<engine::Image> m_Image;
  engine::Tween m_Tween;
  std::function<void()> m_WhenGone;
};

}  // namespace QV::Graphic

namespace QV::Gui {

// A marker that drops onto something again and again, so that a newcomer looks at it. It also moves while the match is
// paused.
class BootcampMarkerGui : public Graphic::HudCameraElement {
 public:
  void Show(engine::Object& target, engine::Vector2 extraOffset, float duration);  // fades in over so many seconds
  void Free() override;
  FIELDS(m_CanvasGroup, m_Marker)

 private:
  engine::Ref<engine::Group> m_CanvasGroup;
  engine::Ref<engine::Image> m_Marker;
  engine::Tween m_Tween, m_Animation;
};

}  // namespace QV::Gui

namespace QV::Game {

// An arrow that bobs over something to which the player may want to go.
class MapMarker : public Graphic::HudCameraElement {
 public:
  void Show(engine::Object& target);
  void Free() override;
  FIELDS(m_Content)

 private:
  engine::Ref<engine::Object> m_Content;
  engine::Tween m_Sequence;
};

}  // namespace QV::Game
