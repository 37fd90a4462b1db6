#pragma once
#include "engine/core/Tween.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/world/MeshImage.h"
#include "framework/basics/TweenManager.h"
#include "framework/gui/GUIWindow.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/GameResourceManager.h"
#include "simulation/model/WeaponComponents.h"

class WeaponAttack;

namespace QV::Gui {

class WeaponStatLineGui;

// Shows the weapon of the hero on the screen, and its magazine. After each upgrade, and when the camera goes over to
// another hero, it also shows for a moment what the weapon has gained in this match.
class WeaponInfoWidget : public Corvane::Core::GUIWidget {
 public:
  NEEDS(m_Resources)
  void Construct(Game::SimGuiUpdater& updater);
  void onDisabled() override;
  void OnUpdateGame(const Game::MatchView& match);

  void HidePartsInBootcamp();  // they stay hidden until the match ends
  bool forceHidden = false;    // for tutorials
  FIELDS(m_WidgetContent, m_WeaponIcon, m_ReloadPart, m_ReloadSlider, m_AmmoText, m_Stats, m_WeaponStats)

 private:
  void load(const Weapon& weapon, const WeaponAttack& attack, bool isLocal);
  void showAmmo(int ammo, int maximum);
  void animate(bool isMelee);
  void showStats();

  engine::Ref<engine::Object> m_WidgetContent;
  engine::Ref<engine::MeshImage> m_WeaponIcon;
  engine::Ref<engine::Object> m_ReloadPart, m_Stats;
  engine::Ref<engine::Image> m_ReloadSlider;
  engine::Ref<engine::Label> m_AmmoText;
  std::vector<engine::Ref<WeaponStatLineGui>> m_WeaponStats;  // by WeaponUpgrade
  engine::Ref<Game::GameResourceManager> m_Resources;

  std::optional<uint16_t> m_ShowedForWeapon;
  std::pair<int, int> m_ShowedAmmo{-1, -1};  // shots in the magazine, and the most that it holds
  EntityRef m_ShownFor;
  bool m_ShowUpgrades = true;
  int m_Upgrades = 0;  // how many upgrades of all kinds the weapon has
  engine::Tween m_StatsEnd;
  TweenManager m_Tweens;
};

}  // namespace QV::Gui
