/*
 * Shows the weapon of the hero on the screen: icon, ammo, reload progress and upgrades. Each match
 * update compares the weapon, the ammo, the hero and the number of upgrades with what was
 * remembered from the last one, and does the costly or eye-catching work only on a change. A new
 * weapon must be loaded before its ammo is written, since loading clears the remembered ammo.
 */
#include "game/gui/hud/parts/WeaponInfoWidget.h"

#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/parts/WeaponStatLineGui.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/rules/Reloading.h"

namespace QV::Gui {

COMPONENT(WeaponInfoWidget)

void WeaponInfoWidget::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &WeaponInfoWidget::OnUpdateGame);
}

void WeaponInfoWidget::onDisabled() {
  GUIWidget::onDisabled();
  m_Tweens.CompleteTweens(true);
  // With no remembered weapon, the next update loads the icon again, but without the animation for
  // a swap.
  m_ShowedForWeapon.reset();
  m_StatsEnd.kill();
  m_Stats->setActive(false);
}

void WeaponInfoWidget::HidePartsInBootcamp() {
  m_ShowUpgrades = false;
  for (auto& line : m_WeaponStats) line->object().setActive(false);
}

void WeaponInfoWidget::OnUpdateGame(const Game::MatchView& match) {
  const auto* weapon = match.get<Weapon>();
  const auto* live = match.get<LiveData>();
  m_WidgetContent->setActive(weapon && live && !forceHidden);
  if (!weapon || !live || forceHidden) return;
  const WeaponAttack& attack = assetOf<WeaponDefinition>(match.frame).GetWeaponAttack(weapon->weaponIndex);
  if (m_ShowedForWeapon != weapon->weaponIndex) load(*weapon, attack, match.isLocal);
  if (attack.useAmmo()) showAmmo(weapon->ammo, weapon->GetMaxAmmo(attack));
  const Fixed hurry = GetReloadingMult(match.frame, match.frame.GetPlayerOrBotDataWithCheck(live->myOwner), *live);
  m_ReloadSlider->setAmount(weapon->isReloading() ? Game::real(attack.GetReloadProgress(match.frame, *weapon, hurry))
                                                  : 0);
  // The hero and the upgrade total are remembered even while upgrades are hidden, so the
  // comparison stays up to date.
  const bool isOther = std::exchange(m_ShownFor, match.shown) != match.shown;
  int upgrades = 0;
  for (int count : weapon->upgrades) upgrades += count;
  const bool hasGained = std::exchange(m_Upgrades, upgrades) < upgrades;
  // For the same hero, a rise from 2 to 3 opens the lines. After a change of hero the totals can't
  // be compared, so they open only for someone else's hero who has upgrades.
  if (m_ShowUpgrades && (isOther ? upgrades > 0 && !match.isLocal : hasGained)) showStats();
  for (size_t i = 0; m_ShowUpgrades && i < m_WeaponStats.size(); i++)
    m_WeaponStats[i]->SetUpgrades(weapon->upgrades[i], attack.maxUpgrades[i], isOther);
}

void WeaponInfoWidget::showStats() {
  constexpr float LENGTH = 2;  // seconds
  m_Stats->setActive(true);
  // Restarts the time: with gains at 0 and 1.5 seconds, the lines stay until 3.5.
  m_StatsEnd.kill();
  m_StatsEnd = delayedCall(this, LENGTH, [this] { m_Stats->setActive(false); });
}

void WeaponInfoWidget::load(const Weapon& weapon, const WeaponAttack& attack, bool isLocal) {
  // Only a swap in the player's own hands is animated, not the first weapon shown.
  if (m_ShowedForWeapon && isLocal) animate(attack.weaponType == WeaponType::Meelee);
  m_ShowedForWeapon = weapon.weaponIndex;
  // No real ammo has these values, so the next showAmmo writes its text even if the numbers are
  // equal.
  m_ShowedAmmo = {-1, -1};
  m_WeaponIcon->setMesh(m_Resources->GetWeaponModelName(weapon.weaponIndex));
  m_ReloadPart->setActive(attack.useAmmo());
  m_AmmoText->object().setActive(attack.useAmmo());
}

void WeaponInfoWidget::showAmmo(int ammo, int maximum) {
  if (std::exchange(m_ShowedAmmo, {ammo, maximum}) == std::pair(ammo, maximum)) return;
  const auto& colors = Graphic::ColorPreset::get();
  m_AmmoText->setText("<color=" + colors.azureString() + ">" + NumberFormatting::Format(ammo) + "</color> / " +
                      NumberFormatting::Format(maximum));
}

// A new gun slams in, a new melee weapon pops up.
void WeaponInfoWidget::animate(bool isMelee) {
  // Ends a running animation first, as it would fight over the same scale and alpha.
  m_Tweens.CompleteTweens(true);
  Object& icon = m_WeaponIcon->object();
  m_WeaponIcon->setAlpha(0);
  icon.setLocalScale(Vector3::one() * (isMelee ? 0.1f : 2.25f));
  m_Tweens.Add(fadeTo(*m_WeaponIcon, 1, isMelee ? 0.25f : 0.3f));
  // Runs beside the fade and overshoots: a gun shrinks from 2.25 to 0.75 and settles at 1, a melee
  // weapon grows from 0.1 to 1.3 first.
  m_Tweens.Add(Sequence(this)
                   .append(scaleTo(icon, isMelee ? 1.3f : 0.75f, isMelee ? 0.375f : 0.425f))
                   .append(scaleTo(icon, 1, isMelee ? 0.25f : 0.3f)));
}

}  // namespace QV::Gui
