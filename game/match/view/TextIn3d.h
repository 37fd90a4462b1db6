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
  void fadeTo(bool isSeen);  // a little in each picture
  bool isSeen() const { return m_IsSeen; }
  float GetWidth() const override;
  FIELDS(m_Text)

 protected:
  engine::Ref<engine::Label> m_Text;

 private:
  bool m_IsSeen = true;
  float m_Alpha = 1;  // of its colour, while it is seen
};

// Where heroes stand so close together that a name would cover another, it is seen of whoever is nearer to the player.
class NamesGiveWay : public engine::Component {
 public:
  NEEDS(m_Camera)
  void onLateFrame() override;

 private:
  engine::Ref<Game::PlayerCamera> m_Camera;
};

}  // namespace QV::Graphic

namespace QV::Game {

// It pops up, settles and shrinks away; then it goes back by itself.
class IngameText : public Graphic::HudCameraElement {
 public:
  static constexpr float LENGTH = 0.78f;  // seconds
  enum TextType { common, damage, hurt, heal, kevlar, coins, levelUp, dontShow };
  static engine::Color GetColorByType(TextType type);

  // Beside the place: so many times the usual way to the right and up.
  void ShowStart(std::string_view text, engine::Vector3 place, engine::Color color, float scale, engine::Vector2 way);
  // Below his feet, where it goes along with him: the first line, or another one.
  void showUnder(engine::Object& hero, std::string_view text, engine::Color color, float scale, int line = 0);
  // On the canvas, if it shows up on that side of where it is.
  engine::Vector2 settlesAt(engine::Vector2 way) const;
  void fade(float alpha) { m_Text->setColor(m_Text->color().withAlpha(m_Text->color().a * alpha)); }
  void onDisabled() override;
  FIELDS(m_Text)

 private:
  engine::Ref<engine::Label> m_Text;
  engine::Tween m_Anim;
};

}  // namespace QV::Game
