/*
 * Draws the field around a hero from the state of the simulation, anew on each update.
 * UpdateApexVisuals hides everything when the field is missing or the hero is dead; otherwise it
 * has the rays drawn first, then sizes and colours the circles, turns the signs and shows the
 * charge if the hero's player has the perk. The turn of the signs and the blinking of the charge
 * build up from the time between frames, so updates should come once a frame.
 */
#include "game/match/entities/ApexCharacterIndicator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Apex.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/StatusComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(ApexCharacterIndicator)

void ApexCharacterIndicator::Free() {
  m_Rays.end();
  object().setActive(false);
}

void ApexCharacterIndicator::UpdateApexVisuals(const Moment& moment, EntityRef hero, bool isAlly) {
  const auto* field = moment.now.get<BioticField>(hero);
  const auto* live = moment.now.get<LiveData>(hero);
  if (!field || !live || live->hp == 0) {
    // Free runs just once when the hero dies or loses the field, not again on each update while
    // the view is already off.
    if (object().isSwitchedOn()) Free();
    return;
  }
  object().setActive(true);
  UpdateApexBeams(moment, hero, *field, isAlly);

  const auto& colors = Graphic::ColorPreset::get();
  const bool heals = field->fieldMode == BioticField::HEAL;
  const Color color = heals    ? isAlly ? colors.apexAbilityVisualGreen : colors.apexAbilityVisualSecondaryGreen
                      : isAlly ? colors.apexAbilityVisualBlue
                               : colors.apexAbilityVisualRed;
  // Sprites take a full width, so the radius is doubled: a radius of 4 gives 8 for the outer
  // circle and 7.52 for the ring inside it.
  const float size = 2 * real(field->radius);
  const RuntimePlayer* player = moment.now.GetPlayerOrBotDataWithCheck(live->myOwner);
  // The player may be null; the settings are then those of an ordinary hero, not of a boss.
  const auto& config = assetOf<HeroConfigs>(moment.now).of<ApexConfig>(player && player->isHeroBoss);
  const float strength = clamp01(partOf(field->activeTime, config.passiveMaxTime));
  m_OutSideCircle->setColor(color.withAlpha(0.8f));
  m_OutSideCircle->setSize({size, size});
  m_InsideProgress->setColor(color.withAlpha(0.6f));
  m_InsideProgress->setSize({0.94f * size, 0.94f * size});
  m_InsideProgress->setAmount(strength);

  // Speed follows strength: a field at half strength turns its signs by 25 degrees a second, a
  // full one by 50. Healing turns them the other way than burning.
  m_Yaw += Time::delta() * 50 * strength * (heals ? -1 : 1);
  m_CircleIcons->setLocalRotation(Quaternion::about(Vector3::up(), m_Yaw));
  int count = 0;
  for (GroundSprite* icon : m_CircleIcons->all<GroundSprite>()) {
    icon->setShape(heals ? Flat::Plus : Flat::Flame);
    icon->setColor(color);
    // The signs stand 60 degrees apart on the outer circle, beginning straight ahead. Six fill the
    // circle; a seventh would lie on the first.
    icon->object().setLocalPosition(Quaternion::about(Vector3::up(), 60 * float(count++)) * Vector3{0, 0, size / 2});
  }
  const bool hasCharge = player && player->perks.HavePerk(ApexPerks::FieldChargeHeal) > 0;
  m_ExplodeArea->setEnabled(hasCharge);
  if (hasCharge) showCharge(clamp01(partOf(field->activeTime, config.maxFieldChargeTime)), size, color);
}

// The charge's disc grows to the field's size, and blinks twice when it is full.
void ApexCharacterIndicator::showCharge(float part, float size, Color color) {
  constexpr float BLINK = 0.15f;
  // Lifting -1 to 0 before adding makes the count begin at the moment of fullness. As soon as the
  // part drops to 0.99 or less it is -1 again, so the next full charge blinks anew.
  m_BlinkTime = part > 0.99f ? std::max(m_BlinkTime, 0.f) + Time::delta() : -1;
  // Bright until 0.15 s, dim until 0.3, bright until 0.45, dim until 0.6, then bright for as long
  // as the charge stays full. While it still grows, the disc is dim.
  const bool isBright = m_BlinkTime >= 0 && (m_BlinkTime >= 4 * BLINK || int(m_BlinkTime / BLINK) % 2 == 0);
  m_ExplodeArea->setSize({size * part, size * part});
  m_ExplodeArea->setColor(color.withAlpha(isBright ? 0.2f : 0.1f));
}

static bool canHeal(const Frame& frame, EntityRef entity, const LiveData& live, bool givesKevlar) {
  const auto* more = frame.get<OverHeal>(entity);
  // OverHeal raises the limit: 1000 health with 25 percent can be healed up to 1250.
  const int full = live.maxHP + (more ? live.maxHP * more->percent / 100 : 0);
  return live.hp < full || (givesKevlar && live.kevlar < live.maxKevlar);
}

void ApexCharacterIndicator::UpdateApexBeams(const Moment& moment, EntityRef hero, const BioticField& field,
                                             bool isAlly) {
  const Frame& frame = moment.now;
  const auto* transform = frame.get<Transform2D>(hero);
  const auto* vertical = frame.get<TransformVertical>(hero);
  const bool heals = field.fieldMode == BioticField::HEAL;
  const bool isNear = m_PlayerCamera->gameCamera().sees(object().position(), real(field.radius));
  // A healing field without a valid owner has no team to compare with, so it gets no rays. Leaving
  // here must also end the rays that are still shown from earlier updates.
  if (!transform || !vertical || !isNear || (heals && !field.owner.valid())) return m_Rays.end();
  const RuntimePlayer* player = frame.GetPlayerOrBotDataWithCheck(field.owner);
  const bool givesKevlar = player && player->perks.HavePerk(ApexPerks::ShieldPulse) > 0;
  const Vector3 from = m_View->middleOf(moment, hero);
  for (const Hit2D& hit : frame.Physics().overlap(Shape2D::circle(field.radius), transform->Position, 0,
                                                  EngineLayers::DestroyableMask, HIT_MOVING, Band::of(*vertical))) {
    const auto* live = frame.get<LiveData>(hit.entity);
    const auto* itsHeight = frame.get<TransformVertical>(hit.entity);
    if (hit.entity == hero || !live || live->hp == 0 || !itsHeight) continue;
    // A car without an owner isn't burned, so no ray may point at it.
    const bool isEmptyCar = !live->myOwner.valid() && frame.has<Vehicle>(hit.entity);
    const bool isMeant = heals ? CompareHelpers::IsInSameTeam(frame, field.owner, live->myOwner) &&
                                     canHeal(frame, hit.entity, *live, givesKevlar)
                               : !isEmptyCar && CompareHelpers::CanAimTarget(frame, field.owner, live->myOwner);
    // Somebody up to 2 units higher or lower still counts; beyond that he gets no ray, even if the
    // circle covers him.
    if (!isMeant || fixed::abs(itsHeight->Position - vertical->Position) > 2) continue;
    // Adding 1 relies on the order in RayEffect: the kind for enemies must come right after the
    // one for allies, for healing and for damage.
    const int kind = (heals ? RayEffect::APEX_HEAL_ALLY : RayEffect::APEX_DAMAGE_ALLY) + (isAlly ? 0 : 1);
    m_Rays.to(hit.entity, from, m_View->middleOf(moment, hit.entity), RayEffect::Kind(kind), *m_GamePool);
  }
  // Has to come after the loop, when all present targets have been named, so that rays to those
  // who left or were healed full go away.
  m_Rays.endOthers();
}

}  // namespace QV::Game
