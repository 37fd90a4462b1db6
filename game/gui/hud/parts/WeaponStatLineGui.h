#pragma once
#include "engine/interface/Image.h"
#include "framework/basics/TweenManager.h"

namespace QV::Gui {

// A point in the row that counts a weapon's upgrades of one kind. It is filled or empty.
class UpgradePointGui : public engine::Component {
 public:
  void SetPoint(bool isHighlight, engine::Color highlightColor, bool animate, bool recolorDelayed);
  void onDisabled() override { m_Tweens.CompleteTweens(true); }
  FIELDS(m_Background, m_Highlight, m_Animation)

 private:
  engine::Ref<engine::Object> m_Background;  // seen while the point is empty
  engine::Ref<engine::Image> m_Highlight, m_Animation;
  TweenManager m_Tweens;
};

// One kind of a weapon's upgrades, as a row of points.
class WeaponStatLineGui : public engine::Component {
 public:
  void SetUpgrades(int count, int limit, bool skipAnimation);
  FIELDS(m_StatIcon, m_UpgradePoints)

 private:
  engine::Ref<engine::Image> m_StatIcon;
  std::vector<engine::Ref<UpgradePointGui>> m_UpgradePoints;
  int m_PreviousCount = 0, m_PreviousLimit = 0;
};

}  // namespace QV::Gui
