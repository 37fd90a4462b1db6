#pragma once
// Small signs over a hero: that he reloads, how many coins he carries, how strong an enemy is.

#include "engine/interface/Image.h"
#include "game/match/view/TextIn3d.h"

namespace QV::Graphic {

// A number of coins, with a crown for the player who has the most.
class NumberIn3d : public TextIn3d {
 public:
  bool UpdateNumber(int number, bool best);  // whether the text has changed
  float GetWidth() const override;
  FIELDS(m_BestIcon)

 private:
  engine::Ref<engine::Object> m_BestIcon;
  int m_ShownNumber = INT32_MIN;
};

// The sign for reloading. It flashes when it appears, so that the player notices it.
class ReloadingIndicator : public HudCameraElement {
 public:
  void UpdateProgress(float part) { m_IndicatorFill->setAmount(part); }
  void onEnabled() override;
  FIELDS(m_IndicatorFill, m_Glow)

 private:
  engine::Ref<engine::Image> m_IndicatorFill, m_Glow;
};

class ReloadingText : public TextIn3d {  // blinks
 public:
  void onFrame() override;
};

// The badge with an NPC's level: a number from 1 to 3, or a star for levels 4 and 5. Each level has its own colour.
class NpcLevel : public HudCameraElement {
 public:
  void UpdateLevel(int level);
  FIELDS(m_Number, m_Image)

 private:
  engine::Ref<engine::Label> m_Number;
  engine::Ref<engine::Image> m_Image;
};

}  // namespace QV::Graphic
