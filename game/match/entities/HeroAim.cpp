/*
 * Places ground marks for a hero's range, his spread and his hammer. Show() reads weapon, aim and
 * upgrades from the current frame and sets all three marks anew, so it has to be called again as
 * the hero turns or his weapon changes. Warn() first hides everything and then lets the shared
 * showHammer() switch the hammer's area back on. That function leaves the colour alone, so both
 * callers set it before.
 */
#include "game/match/entities/HeroAim.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/core/Time.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/heroes/Ares.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/StatusComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(HeroAim)

static constexpr float HAMMER = 0.56f;  // opacity of the hammer's area: the ground is seen through it

void HeroAim::Hide() {
  m_WeaponRangeCircle->setEnabled(false);
  m_AimRay->setEnabled(false);
  m_RectArea->setEnabled(false);
}

void HeroAim::Show(const Moment& moment, EntityRef hero, const LiveData& live) {
  const auto* weapon = moment.now.get<::Weapon>(hero);
  const auto* aim = moment.now.get<AimData>(hero);
  const auto* shooter = moment.now.get<Shooter>(hero);
  // A dead hero, or one who lacks a component, loses all marks, the hammer's too.
  if (!weapon || !aim || !shooter || live.hp == 0) return Hide();
  const auto* ability = moment.now.get<PlayerAbilityManager>(hero);
  const bool hasMinigun = ability && ability->HaveActive(PlayerAbility::Minigun);
  const auto& weapons = assetOf<WeaponDefinition>(moment.now);
  // The minigun of the ability replaces the weapon in hand, for range as well as for spread.
  const WeaponAttack& attack =
      hasMinigun ? weapons.GetAbilityMinigunWeapon() : weapons.GetWeaponAttack(weapon->weaponIndex);
  const RuntimePlayer* player = moment.now.GetPlayerOrBotDataWithCheck(live.myOwner);
  const float range =
      real(attack.GetFullRange(moment.now, player, hasMinigun ? nullptr : weapon, moment.now.get<AimHelper>(hero))) +
      real(attack.bulletOffset.y);
  // In the tutorial the circle comes with the first enemy to shoot at.
  const auto* lesson = moment.now.Global().modeSpecific.get<TutorialSpecificData>();
  m_WeaponRangeCircle->setEnabled(!lesson || lesson->progress >= TutorialProgress::KILL_1ST_ZOMBIE_STEP);
  m_WeaponRangeCircle->setSize({2 * range, 2 * range});

  const float angle = real(hasMinigun ? attack.missAngleNoUpgraded : attack.GetAimAngle(*weapon)) + 1 +
                      real(AimDisrupted::Count(moment.now, hero));
  constexpr double FADES_IN = 0.12;  // seconds
  const bool isAiming = shooter->shooting() || hasMinigun;
  // Must be asked before setEnabled() below, which makes the ray look as if it had been on. Taking
  // one frame off the start gives the first frame some opacity: at 60 frames a second, about 0.14
  // of the full value.
  if (isAiming && !m_AimRay->enabled()) m_AimStart = Time::now() - Time::delta();  // seen from this frame on
  m_AimRay->setEnabled(isAiming);
  m_AimRay->setSize({2 * range, 2 * range});
  // The amount is a share of the full circle: a spread of 9 degrees gives 0.025.
  m_AimRay->setAmount(std::max(angle, 4.f) / 360);  // a narrower ray can't be seen
  // The ray is fainter when the game aims or the minigun fires.
  m_AimRay->setAlpha((aim->autoAim || hasMinigun ? 0.25f : 0.45f) *
                     clamp01(float((Time::now() - m_AimStart) / FADES_IN)));
  m_AimRay->object().setLocalRotation(turnOf(moment.now.need<Transform2D>(hero).Rotation));
  m_RectArea->setColor(paletteColor("action")->withAlpha(HAMMER));
  showHammer(*m_RectArea, moment, hero, live);
}

void HeroAim::Warn(const Moment& moment, EntityRef hero, const LiveData& live, Color side) {
  Hide();
  m_RectArea->setColor(side.withAlpha(HAMMER));
  showHammer(*m_RectArea, moment, hero, live);
}

void showHammer(GroundSprite& area, const Moment& moment, EntityRef hero, const LiveData& live) {
  const auto* ability = moment.now.get<PlayerAbilityManager>(hero);
  const RuntimePlayer* player = moment.now.GetPlayerOrBotDataWithCheck(live.myOwner);
  const auto* ares = assetOf<HeroConfigs>(moment.now).playedBy<AresConfig>(player);
  // The ability alone isn't enough: the player's hero must also have the config that knows the
  // size of the blow.
  const bool isSwung = live.hp != 0 && ares && ability && ability->HaveActive(PlayerAbility::HammerTime);
  area.setEnabled(isSwung);
  if (!isSwung) return;
  const Vec2 half = ares->GetSmashRect(player->perks);
  const Quaternion turn = turnOf(moment.now.need<Transform2D>(hero).Rotation);
  // GetSmashRect() gives half sizes, so they are doubled here.
  area.setSize({2 * real(half.x), 2 * real(half.y)});
  area.object().setLocalRotation(turn);
  // Moved forward by half its depth, the area begins at the hero's feet: with a half.y of 2 it
  // reaches from 0 to 4 units ahead of him.
  area.object().setLocalPosition(turn * Vector3{0, 0, real(half.y)});
}

}  // namespace QV::Game
