// Numbers, sparks and sounds of hits.

#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/effects/EventControledSpawning.h"
#include "game/match/hub/Units.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"

using namespace engine;

namespace QV::Game {

namespace {
enum class AttackCrit { Normal, Crit, SuperCrit };

// `ratios`: a hit with `first` times the weapon's own damage is a Crit, with `second` times a SuperCrit.
AttackCrit CalculateCrit(const Moment& moment, EntityRef shown, const EventDamageDealed& hit,
                         std::pair<float, float> ratios) {
  if (hit.damageData.sourceTypeCode == sourceCode::of(PlayerAbility::HammerTime)) return AttackCrit::Crit;
  const auto* weapon = moment.now.get<::Weapon>(shown);
  if (hit.damageData.sourceTypeCode != sourceCode::WEAPON || !weapon) return AttackCrit::Normal;
  if (weapon->weaponIndex != hit.damageData.typeDefinition) return AttackCrit::Normal;
  const int base = assetOf<WeaponDefinition>(moment.now).GetWeaponAttack(weapon->weaponIndex).GetDamage(*weapon);
  const float ratio = float(hit.damage) / float(std::max(base, 1));
  return ratio < ratios.first ? AttackCrit::Normal : ratio < ratios.second ? AttackCrit::Crit : AttackCrit::SuperCrit;
}

struct Look {
  Color color;
  float scale;
};
Look lookOf(AttackCrit crit, bool hadKevlar) {
  const auto& colors = Graphic::ColorPreset::get();
  if (crit == AttackCrit::SuperCrit) return {colors.dealSuperCritDamage, 1.2f};
  if (crit == AttackCrit::Crit) return {colors.dealCritDamage, 1.05f};
  return {hadKevlar ? colors.kevlar : colors.dealDamage, 0.8f};
}

// The sound of a special hit. Null: the hit has no sound of its own.
const char* specialSound(const EventDamageDealed& hit) {
  switch (hit.particle) {
    case ParticleType::landExplosionSmall:
    case ParticleType::landExplosionMedium:
    case ParticleType::landExplosionBig: return "Explosion";
    case ParticleType::electricTrap: return "ElectryTrapHit";
    default: break;
  }
  if (hit.damageData.damageCategory == DamageType::DashRam) return "DashRamHit";
  if (hit.damageData.damageCategory == DamageType::OffArea) return "RedStormHit";
  if (hit.damageData.damageCategory == DamageType::Meelee && hit.soundCode == DamageSound::NoOtherSound)
    return "MeeleeHit";
  return nullptr;
}
}  // namespace

// Where numbers stand around somebody who is hurt or healed: clear of his body, bar and name.
static constexpr Vector2 WAYS[] = {{-1.7f, 0.9f}, {1.7f, 0.9f}, {-2.5f, 0.1f},  {2.5f, 0.1f},
                                   {-2.3f, 1.7f}, {2.3f, 1.7f}, {-1.9f, -0.8f}, {1.9f, -0.8f}};

// The first of WAYS where no other number stands, or else the one that was taken longest ago. None leads onto the hero
// whom the camera shows.
size_t EventControledSpawning::freeWay(const IngameText& text) const {
  constexpr Vector2 SIZE{110, 45};  // of a number, in units of the canvas
  size_t best = 0, least = m_Numbers.size() + 1;
  for (size_t way = 0; way < std::size(WAYS); way++) {
    if (text.coversHero(text.settlesAt(WAYS[way]), SIZE)) continue;
    size_t taken = 0;  // 1 + index of the latest number that stands here; 0: none
    for (size_t i = 0; i < m_Numbers.size(); i++) {
      const Vector2 apart = m_Numbers[i].text->settlesAt(WAYS[m_Numbers[i].way]) - text.settlesAt(WAYS[way]);
      if (std::abs(apart.x) < SIZE.x && std::abs(apart.y) < SIZE.y) taken = i + 1;
    }
    if (taken < least) best = way, least = taken;
  }
  return best;
}

// Where many are hit at once, a few numbers tell enough: more would hide the hero in their midst. The hero's own
// numbers always show.
bool EventControledSpawning::makeRoom(EntityRef who, int weight) {
  constexpr size_t CROWD = 3, SHOWN = 5;
  const EntityRef hero = m_PlayerCamera->showedFor;
  if (who == hero) return true;
  std::vector<EntityRef> victims{who};
  std::vector<const Number*> others;
  for (const Number& number : m_Numbers) {
    if (number.who == hero) continue;
    others.push_back(&number);
    if (std::ranges::find(victims, number.who) == victims.end()) victims.push_back(number.who);
  }
  if (victims.size() < CROWD || others.size() < SHOWN) return true;
  const Number* least = *std::ranges::min_element(others, {}, &Number::weight);  // of equal ones the oldest
  if (least->weight > weight) return false;
  least->text->object().setActive(false);
  m_Numbers.erase(m_Numbers.begin() + (least - m_Numbers.data()));
  return makeRoom(who, weight);  // when a fight becomes a crowd, more than one number may have to go
}

void EventControledSpawning::showNumber(EntityRef who, std::string_view text, Vector3 place, const NumberLook& look) {
  const double now = Time::now();
  std::erase_if(m_Numbers, [now](const Number& number) { return now >= number.end || !number.text; });
  if (!makeRoom(who, look.weight)) return;
  auto* shown = m_Pool->Rent<IngameText>();
  if (!shown) return;
  for (const Number& number : m_Numbers)
    if (number.who == who) number.text->fade(0.7f);
  shown->stayAt(place);
  const size_t way = freeWay(*shown);
  shown->ShowStart(text, place, look.color, look.scale, WAYS[way]);
  m_Numbers.push_back({who, shown, way, look.weight, now + IngameText::LENGTH});
}

// Whether the player's hero was hit, or the car that he drives: not something that he has summoned.
bool EventControledSpawning::isHimself(const Moment& moment, EntityRef hit) const {
  const EntityRef hero = moment.verified.Global().playerHolders[m_PlayerCamera->showedForPlayer].character;
  const auto* character = moment.verified.get<::PlayerCharacter>(hero);
  return hit == hero || (character && hit == character->mount);
}

void EventControledSpawning::OnDamageDealed(const Moment& moment, const EventDamageDealed& hit) {
  const Vector3 place = toWorld(hit.hitPosition, hit.hPos);
  if (!IsWithinViewLimit(place)) return;
  const bool isMe = IsLocalOrSpectated(hit.hitted), isMine = !isMe && IsLocalOrSpectated(hit.damageData.origin);
  const AttackCrit crit =
      isMine ? CalculateCrit(moment, m_PlayerCamera->showedFor, hit, m_Resources->critRatios()) : AttackCrit::Normal;
  const bool isImmune = int(hit.modifiers) & int(DamageModified::Undyinng);
  std::string text = isImmune ? m_Localization->Localize("ID_IMMUNE") : std::to_string(hit.damage);
  if (!isImmune && hit.damageData.sourceTypeCode == sourceCode::of(PlayerAbility::BioticField))
    text = (isMe ? "<color=#FF6565>" : "<color=#3FEEEF>") + ("<size=130%><i>" + text + "</i></size></color>");
  const Vector3 above = place + ABOVE_PLACE;
  const bool hasNumber = m_PlayerCamera->showedForPlayer.valid() && (hit.damage > 0 || isImmune);
  if (isMe && hasNumber && isHimself(moment, hit.hittedEntity)) {
    const Color color = IngameText::GetColorByType(isImmune ? IngameText::damage : IngameText::hurt);
    showNumber(hit.hittedEntity, text, above, {color, 0.75f, hit.damage});
  } else if (isMe && hasNumber) {
    const Color pale = IngameText::GetColorByType(IngameText::damage).withAlpha(0.6f);
    showNumber(hit.hittedEntity, text, above, {pale, 0.5f, 0});
  } else if (isMine && hasNumber) {
    const Look look = lookOf(crit, hit.hadKevlar);
    const Color color = isImmune ? Graphic::ColorPreset::get().hurt : look.color;
    showNumber(hit.hittedEntity, text, above, {color, look.scale, hit.damage});
  }
  const bool isBullet = hit.damageData.damageCategory == DamageType::Bullet;
  if (hit.particle == ParticleType::electricTrap)
    playParticle(isBullet ? "electricHit" : nameOf(hit.particle), place, {}, nullptr,
                 sideOf(moment, hit.damageData.origin));
  else PlayParticleIngame(hit.particle, place);
  if (hit.hadKevlar && !hit.haveKevlar)
    if (auto* view = dynamic_cast<DamageableEntity*>(m_View->GetByEntityRef(hit.hittedEntity)))
      view->ShowBrokenKevlar();

  if (const char* special = specialSound(hit)) return m_Resources->PlaySound(place, special);
  if (isMe) {
    if (hit.soundCode == DamageSound::Other) m_Resources->PlaySound(place, "HitByRest");
    if (hit.soundCode == DamageSound::ByPlayerBullet) m_Resources->PlaySound(place, "HitByEnemyBullet");
  } else if (isMine) {
    AudioListener::standOut();
    m_Resources->PlaySound(m_PlayerCamera->position(), hit.soundCode == DamageSound::Bash ? "LeonHit"
                                                       : crit != AttackCrit::Normal       ? "YouHitEnemyCrit"
                                                                                          : "YouHitEnemy");
  }
}

}  // namespace QV::Game
