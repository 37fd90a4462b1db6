#pragma once
// Texts in the world: names that follow somebody, and numbers that fly up where something happened.

#include "engine/core/Tween.h"
#include "engine/interface/Label.h"
#include "game/match/view/HudCamera.h"

namespace QV::Graphic {

class TextIn3d : public HudCameraElement {
 public:
  void UpdateText(std::string_view text, engine::Color color);
  void UpdateColor(engine::Color color) { m_Text->setColor(color); }
  float GetWidth() const override;
  FIELDS(m_Text)

 protected:
  engine::Ref<engine::Label> m_Text;
};

}  // namespace QV::Graphic

namespace QV::Game {

// It pops up, settles and shrinks away; then it goes back by itself.
class IngameText : public Graphic::HudCameraElement {
 public:
  enum TextType { common, damage, hurt, heal, kevlar, coins, levelUp, dontShow };
  static engine::Color GetColorByType(TextType type);

  // It swings out to a side: -1 or 1 is as far as it rises. `hasTags`: it is one of our own texts, with markup.
  void ShowStart(std::string_view text, engine::Vector3 place, engine::Color color, float scale, float side);
  void onDisabled() override;
  FIELDS(m_Text)

 private:
  engine::Ref<engine::Label> m_Text;
  engine::Tween m_Anim;
};

}  // namespace QV::Game
