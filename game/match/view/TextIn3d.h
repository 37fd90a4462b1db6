#pragma once
// Texts in the world: names that follow somebody, and numbers that fly up where something happened.

#include "engine/core/Tween.h"
#include "engine/interface/Label.h"
#include "game/match/view/HudCamera.h"

namespace QV::Graphic {

class TextIn3d : public HudCameraElement {
 public:
  void UpdateText(std::string_view text, engine::Color color);
  void UpdateColor(engine::Color color);
  void fadeTo(bool isSeen);  // call it in each frame: each call fades the text a little
  bool isSeen() const { return m_IsSeen; }
  float GetWidth() const override;
  FIELDS(m_Text)

 protected:
  engine::Ref<engine::Label> m_Text;

 private:
  bool m_IsSeen = true;
  float m_Alpha = 1;  // of its colour, while it is seen
};

// Where heroes stand so close together that their names would cover each other, only that of the nearest one is seen.
class NamesGiveWay : public engine::Component {
 public:
  NEEDS(m_Camera)
  void onLateFrame() override;

 private:
  engine::Ref<Game::PlayerCamera> m_Camera;
};

}  // namespace QV::Graphic

namespace QV::Game {

// A text that pops up, settles and shrinks away; then it goes back into its pool by itself.
class IngameText : public Graphic::HudCameraElement {
 public:
  static constexpr float LENGTH = 0.78f;  // seconds
  enum TextType { common, damage, hurt, heal, kevlar, coins, levelUp, dontShow };
  static engine::Color GetColorByType(TextType type);

  // Shows it beside a place. `way`: to the right and up, as a multiple of the usual distance.
  void ShowStart(std::string_view text, engine::Vector3 place, engine::Color color, float scale, engine::Vector2 way);
  // Shows it below a hero's feet, in the first line where no other text stands; it goes along with him.
  void showUnder(engine::Object& hero, std::string_view text, engine::Color color, float scale);
  // The place on the canvas where it would settle if it were shown with this `way`.
  engine::Vector2 settlesAt(engine::Vector2 way) const;
  void fade(float alpha) { m_Text->setColor(m_Text->color().withAlpha(m_Text->color().a * alpha)); }
  void onDisabled() override;
  FIELDS(m_Text)

 private:
  engine::Ref<engine::Label> m_Text;
  engine::Tween m_Anim;
  int m_Line = 0;  // below m_TargetTransform
};

}  // namespace QV::Game
