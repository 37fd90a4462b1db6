// What characters run into and pick up.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/LimitedCollider.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/HeroMotion.h"
#include "simulation/rules/PlayerCharacterSystem.h"

// A HeroBoss counts as an NPC here, so the NPC flags of the ignore rules cover it too.
static bool isNpc(const Frame& f, EntityRef entity) {
  return f.has<Zombie>(entity) || f.has<SimpleNPC>(entity) || f.has<HeroBoss>(entity);
}

// Returns true when the two bodies should pass through each other. Static geometry asks its
// LimitedCollider asset, and a static collider without one stays solid. For moving bodies the
// answer comes from RuntimeConfig flags, and a side without LiveData keeps the collision.
// endCharge() asks this too, so a change here also changes what stops a charge.
bool PlayerCharacterSystem::CheckIgnoreCollision(Frame& f, const CollisionInfo2D& info) {
  if (info.isStatic()) {
    auto* limited = f.assets.find<LimitedCollider>(f.Physics().staticAt(info.staticIndex).asset);
    return limited && limited->Ignore(f, info.entity);
  }
  const LiveData* me = f.get<LiveData>(info.entity);
  const LiveData* other = f.get<LiveData>(info.other);
  if (!me || !other) return false;

  const RuntimeConfig& rules = f.Config();
  bool npc = isNpc(f, info.other), owned = other->myOwner.valid(), ignored = false;
  if (f.has<PlayerCharacter>(info.entity)) {
    bool hero = f.has<PlayerCharacter>(info.other);
    if (CompareHelpers::IsInSameTeam(f, me->myOwner, other->myOwner))
      ignored = hero ? rules.ignoreHeroFriendlyHero : rules.ignoreHeroFriendlyOther;
    else
      ignored = (hero && rules.ignoreHeroEnemyHero) || (owned && rules.ignoreHeroEnemyOther) ||
                (!owned && !npc && rules.ignoreHeroEnv);
    // An ownerless NPC that isn't in the hero's team matches none of the enemy rules above, so
    // this flag alone decides about it.
    ignored |= npc && rules.ignoreHeroNPC;
  }
  // The two NPC flags count only when neither side has an owner and the moving entity is an NPC.
  // In other cases the hero result stands, which is false for an entity that isn't a
  // PlayerCharacter.
  if (me->myOwner.valid() || owned || !isNpc(f, info.entity)) return ignored;
  return npc ? rules.ignoreNpcNpc : rules.ignoreNpcEnv;
}

// A dash hurts each enemy that it runs into, but not the same one twice in a row.
static void ram(Frame& f, const CollisionInfo2D& info) {
  DashRamData* data = f.get<DashRamData>(info.entity);
  const PlayerCharacter* character = f.get<PlayerCharacter>(info.entity);
  const LiveData* me = f.get<LiveData>(info.entity);
  const LiveData* other = f.get<LiveData>(info.other);
  if (!data || data->lastHitted == info.other || !character || f.Number >= character->dashEndFrame) return;
  if (!me || !me->hp || !other || !other->hp || !CompareHelpers::IsShootableEnemy(f, me->myOwner, other->myOwner))
    return;
  // Set only after the checks above have passed, so touching a teammate or a dead body doesn't
  // replace the remembered target.
  data->lastHitted = info.other;
  const TransformVertical* vertical = f.get<TransformVertical>(info.entity);
  // The damage is a percentage of the target's maxHP, not of the hero's: maxHP 3000 and power 20
  // give 600. The cap keeps the value within 16 bits.
  DamageDealer::DealDamage(f, {.damage = uint16_t(std::min(other->maxHP * data->power / 100, 0xffff)),
                               .position = info.point,
                               .h = vertical ? vertical->Middle() : Fixed(1),
                               .force = rotate(Vec2::up(), character->dashAngle),
                               .target = info.other,
                               .source = me->myOwner,
                               .sourceEntity = info.entity,
                               .type = DamageType::DashRam,
                               .forceSource = sourceCode::DASH_RAM});
}

// A hero's charge ends at the first thing or person that he can't run through.
static void endCharge(Frame& f, const CollisionInfo2D& info) {
  std::optional<Hero> hero = Hero::of(f, info.entity);
  // A charge that is already about to stop is skipped, so a further contact doesn't call
  // onRunInto() again.
  if (!hero || !hero->manager.HaveActive(PlayerAbility::Charge) || hero->manager.stopsSoon()) return;
  if (PlayerCharacterSystem::CheckIgnoreCollision(f, info)) return;
  assetOf<HeroConfigs>(f).GetHeroConfig(hero->player).onRunInto(f, *hero);
  hero->manager.stopSoon();
}

// A charge also ends at an enemy who touched the hero before it began: else the hero would only push the enemy along.
static bool pushesEnemy(const Frame& f, const CollisionInfo2D& info) {
  const auto* manager = info.isStatic() ? nullptr : f.get<PlayerAbilityManager>(info.entity);
  if (!manager || !manager->HaveActive(PlayerAbility::Charge)) return false;
  const LiveData *me = f.get<LiveData>(info.entity), *other = f.get<LiveData>(info.other);
  const Transform2D *from = f.get<Transform2D>(info.entity), *to = f.get<Transform2D>(info.other);
  if (!me || !other || !other->hp || !from || !to) return false;
  // During a charge the special value serves as its angle. The dot product is positive only for an
  // enemy ahead: with way (0, 1), an offset of (1, 2) gives 2 and one of (1, -1) gives -1.
  Vec2 way = rotate(Vec2::up(), manager->playerAbilitySpecialValue);
  return dot(way, to->Position - from->Position) > 0 &&
         CompareHelpers::IsShootableEnemy(f, me->myOwner, other->myOwner);
}

void PlayerCharacterSystem::OnCollision2D(Frame& f, CollisionInfo2D& info) {
  // Uses |= so that an ignore set before this call is kept.
  info.ignore |= CheckIgnoreCollision(f, info);
  if (pushesEnemy(f, info)) endCharge(f, info);
}

// AddBodyAndColliderToCharacter() asks for COLLISION_ENTER only if HurtsByRunning() is true, so a
// new effect here needs its condition added there.
void PlayerCharacterSystem::OnCollisionEnter2D(Frame& f, CollisionInfo2D& info) {
  ram(f, info);
  endCharge(f, info);
}

// A jumper touches the pad for some more frames on his way up: it is still the same jump.
static bool isJumping(const Frame& f, EntityRef entity, const PlayerCharacter& character) {
  // A negative fallSpeed means upward movement, the opposite sign to a crate's ySpeed.
  const FallData* fall = f.get<FallData>(entity);
  return character.jumpTimer > 0 && fall && fall->fallSpeed < 0;
}

void PlayerCharacterSystem::OnTrigger2D(Frame& f, CollisionInfo2D& info) {
  JumpPad* pad = f.get<JumpPad>(info.other);
  const PlayerCharacter* character = f.get<PlayerCharacter>(info.entity);
  if (!pad || pad->usage == 0 || !character) return;
  // Read before DoJump(), which acts on the same character and could make a fresh jump look like
  // an old one. A repeated touch still calls DoJump() but costs no usage.
  const bool isSameJump = isJumping(f, info.entity, *character);
  DoJump(f, info.entity);
  if (isSameJump) return;
  pad->usage--;
  f.raise(EventJumppadUsed{.character = info.entity, .jumpPadId = pad->id, .lastTime = pad->usage == 0});
  // Destroyed last, because the event above still reads the pad's id and usage.
  if (pad->usage == 0) f.destroy(info.other);
}
