/*
 * Draws the fighters that no player steers: mercenaries, hero bosses, clones of heroes and
 * zombies. BaseNPC sets the common course: BeforeFullySpawn prepares the body, UpdateItem decides
 * on bar, name and level before the base class updates, and SetAnimator then poses the figure. The
 * other classes add their mesh, weapons and effects to these steps. Bosses and clones must set
 * m_ForceBarsHide before BaseNPC's update, which reads it, and set the cover again after it, once
 * m_Glow has found its tint. What they start in an update they end both in KillNow and in Free.
 */
#include "game/match/entities/NpcViews.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"

using namespace engine;

namespace QV::Game {

COMPONENT(BaseNPC)
COMPONENT(SimpleNPC)
COMPONENT(StupidZombie)
COMPONENT(HeroBoss)
COMPONENT(PlayerClone)

Color BaseNPC::OutlineColor(PlayerRef owner) const {
  const auto& colors = Graphic::ColorPreset::get();
  if (!owner.valid()) return colors.zombieOutline;
  return m_IsFriendlyToCamera ? colors.meOutline : colors.enemyPlayerOutline;
}

void BaseNPC::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  // The pooled body may still lie as it fell in its last use.
  m_Ragdoll->reset();
  FriendlyToCameraChanged(moment, live.myOwner);
}

void BaseNPC::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  DamageableEntity::FriendlyToCameraChanged(moment, owner);
  // The scale is set before CleanUp, so that the new bars can pick it up.
  m_HealthBarScale = m_IsFriendlyToCamera ? 0.5f : 0.8f;
  CleanUp();  // the bars come again in their new size
  m_Body->setOutline(OutlineColor(owner));
  m_TeamMateIndicator->setEnabled(owner.valid() && !m_IsDead);
  m_TeamMateIndicator->setColor(m_Resources->GetTeamPlayerColor(m_IsFriendlyToCamera, moment, owner));
}

void BaseNPC::Spawn(const Moment& moment) {
  DamageableEntity::Spawn(moment);
  m_Body->object().setActive(m_LastHp != 0);  // an NPC without health hasn't appeared yet, or is dead
  UpdateItem(moment);
}

void BaseNPC::UpdateItem(const Moment& moment) {
  if (const auto* live = its<LiveData>(moment)) {
    // An enemy without a scratch needs no bar.
    const bool isDamaged = live->hp < live->maxHP || live->kevlar < live->maxKevlar;
    const auto* aim = its<AimHelper>(moment);
    const bool isHidden = aim && aim->IsInvisibilityActive();
    // A friend's bar shows even when he is unhurt, an enemy's only after damage to health or
    // armour: 100 of 100 health with 20 of 50 armour is enough. Invisibility and m_ForceBarsHide
    // overrule both.
    m_CanShowHealthBar = live->hp != 0 && !isHidden && !m_ForceBarsHide && (isDamaged || m_IsFriendlyToCamera);
    // This only turns the body on, for an NPC that spawned without health and has some now. It
    // never turns it off, so a fallen body stays in sight.
    if (live->hp != 0 && !m_IsDead) m_Body->object().setActive(true);
    SetName(live->hp != 0 && !m_IsDead && CanShowName(moment, *live), moment, live->myOwner);
    SetLevel(live->hp != 0 && !m_IsDead && !isHidden ? levelOf(moment) : 0);
  }
  DamageableEntity::UpdateItem(moment);
  m_Body->setCover(flashOr());
  SetAnimator(moment);
}

bool BaseNPC::CanShowName(const Moment& moment, const LiveData& live) const {
  // The local player's own NPCs carry no name, nor do those without an owner.
  return live.myOwner.valid() && live.myOwner != moment.local;
}

void BaseNPC::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  m_TeamMateIndicator->setEnabled(false);
  m_Ragdoll->fall(fallVelocity(GetPosition(), hitPosition, direction));
  // A kind of NPC without a sound of dying returns null here.
  if (dieSound()) m_Resources->PlaySound(GetPosition(), dieSound());
}

void BaseNPC::AfterGameEndUpdate() {
  m_Animator->set("speedSqr", 0);
  m_Animator->set("shooting", 0);
  m_Animator->set("attacking", 0);
  // An opacity of 0 takes away a flash that was under way when the game ended.
  m_Body->setCover({1, 1, 1, 0});
}

void BaseNPC::Free() {
  m_Ragdoll->reset();
  DamageableEntity::Free();
}

// --- Mercenaries

void SimpleNPC::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  BaseNPC::BeforeFullySpawn(moment, live);
  // A pooled body may still hold the weapons of its last use. They go before the mesh changes, and
  // SetAnimator arms it again to suit the new owner.
  m_Armament.drop(*m_Body);
  if (const auto* npc = its<::SimpleNPC>(moment)) m_Body->setMesh(m_Resources->GetNPCSetting(npc->skin).skinName);
}

int SimpleNPC::levelOf(const Moment& moment) const {
  const auto* npc = its<::SimpleNPC>(moment);
  return npc && m_Resources->hasBadges(false) ? assetOf<NpcDefinitions>(moment.now).definitions.at(npc->skin).level : 0;
}

void SimpleNPC::SetAnimator(const Moment& moment) {
  setWalk(*m_Animator, moment.now, entityRef);
  // The dead are not armed again.
  if (m_IsDead) return;
  Stance stance = Stance::of(*m_Resources, its<::Weapon>(moment), its<Shooter>(moment), nullptr);
  // While he aims a mortar, its stance replaces that of the weapon he carries.
  if (its<MortarAimer>(moment)) stance.weaponType = Stance::MORTAR;
  m_Armament.take(*m_Body, *m_Animator, stance);
}

// --- Hero bosses and clones

void HeroBoss::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  BaseNPC::BeforeFullySpawn(moment, live);
  m_Armament.drop(*m_Body);
  // The skin is looked up under the fixed owner HERO_BOSS, not under `live.myOwner` as for a
  // clone.
  m_Body->setMesh(m_Resources->GetPlayerSkinName(moment, owner::HERO_BOSS));
}

void HeroBoss::SetAnimator(const Moment& moment) {
  setWalk(*m_Animator, moment.now, entityRef);
  turnLaunchers(*m_Animator, moment.now, entityRef);
  if (!m_IsDead) m_Armament.take(*m_Body, *m_Animator, Stance::ofHero(*m_Resources, moment, entityRef));
}

// A hero boss is seen and hidden just as a hero is.
void HeroBoss::UpdateItem(const Moment& moment) {
  const auto* aim = its<AimHelper>(moment);
  // Must come before BaseNPC::UpdateItem, which decides on the health bar by this flag.
  m_ForceBarsHide = (aim && aim->IsInvisibilityActive()) || m_PlayerCamera->isDisguised(moment, entityRef);
  BaseNPC::UpdateItem(moment);
  const auto* live = its<LiveData>(moment);
  if (!live) return;
  const bool isAlive = live->hp != 0 && !m_IsDead, isHidden = isAlive && aim && aim->IsInvisibilityActive();
  const bool isTransformed = isAlive && aim && aim->IsTransformed();
  // `isHidden` is true only if `aim` isn't null, so it may be dereferenced here. The boss may fade
  // to nothing, while a friend's clone keeps an opacity of 0.1.
  const float alpha = isHidden ? alphaOfHidden(moment.now, *aim, 0) : 1;
  m_Glow.dress(*m_Body, *m_TransformTo, alpha, isTransformed);
  m_Aura->setActive(isAlive && !m_ForceBarsHide);  // his clones have none
  m_Glow.show(moment, entityRef, *m_Body, *m_GamePool, m_IsFriendlyToCamera, isAlive && !isHidden && !isTransformed);
  // BaseNPC::UpdateItem has set a cover without the tint. This one must follow `show`, which works
  // the tint out.
  m_Body->setCover(flashOr(m_Glow.tint));
  m_TransformTo->setCover(flashOr());
  m_FastTrail.show(isAlive && m_Body->enabled() && SpeedTrail::isFast(moment, entityRef), object(),
                   moment.now.GetPlayerOrBotDataWithCheck(live->myOwner), *m_GamePool, *m_Resources);
  showHammer(*m_RectArea, moment, entityRef, *live);
  // The indicators need the health bar's place, and are dropped as soon as the bar is gone or the
  // boss is out of the camera's sight.
  if (hasHealthBar() && m_PlayerCamera->gameCamera().sees(GetPosition(), 1))
    m_EffectIndicators.Process(EffectBarsController::effectsOf(moment, entityRef, false), *m_HealthBarPosition,
                               m_HudAligner, *m_GamePool, *m_Resources);
  else m_EffectIndicators.Cleenup(m_HudAligner);
}

void HeroBoss::UpdateRays(const Moment& moment) { m_ApexField->UpdateApexVisuals(moment, entityRef, false); }

void HeroBoss::AfterGameEndUpdate() {
  m_FastTrail.end();
  BaseNPC::AfterGameEndUpdate();
}

void HeroBoss::KillNow(Vec2 hitPosition, Vec2 direction) {
  BaseNPC::KillNow(hitPosition, direction);
  // SetAnimator doesn't arm a dead boss, so his hands stay empty while he falls.
  m_Armament.drop(*m_Body);
  m_Glow.end();
  m_FastTrail.end();
  m_ApexField->Free();
  m_EffectIndicators.Cleenup(m_HudAligner);
}

void HeroBoss::Free() {
  // The same clearing as in KillNow, because a boss can go back to the pool without having been
  // killed. Each of these calls must therefore bear being made twice.
  m_Glow.end();
  m_FastTrail.end();
  m_ApexField->Free();
  m_EffectIndicators.Cleenup(m_HudAligner);
  BaseNPC::Free();
}

void PlayerClone::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  BaseNPC::BeforeFullySpawn(moment, live);
  m_Armament.drop(*m_Body);
  m_Body->setMesh(m_Resources->GetPlayerSkinName(moment, live.myOwner));
  // The scale is set in both cases, as a pooled clone may still have the size of a boss.
  object().setLocalScale(Vector3::one() * (live.myOwner == owner::HERO_BOSS ? 1.28f : 1));  // as large as its hero
}

void PlayerClone::Spawn(const Moment& moment) {
  BaseNPC::Spawn(moment);
  // A clone that is already dead when its view spawns gets no puff of smoke, and its disguise is
  // put away.
  if (m_IsDead) return m_TransformTo->setEnabled(false);
  if (auto* smoke = m_GamePool->Rent<PooledParticle>("smokeDecent")) smoke->PlayOnPosition(GetPosition());
}

void PlayerClone::SetAnimator(const Moment& moment) {
  setWalk(*m_Animator, moment.now, entityRef);
  m_Armament.take(*m_Body, *m_Animator, Stance::of(*m_Resources, its<::Weapon>(moment), its<Shooter>(moment), nullptr));
}

void PlayerClone::UpdateItem(const Moment& moment) {
  // With BaseNPC's rule this leaves a bar only to friendly clones, which show it even unhurt.
  m_ForceBarsHide = !m_IsFriendlyToCamera;
  BaseNPC::UpdateItem(moment);
  const auto* live = its<LiveData>(moment);
  const auto* aim = its<AimHelper>(moment);
  // KillNow has put away the body, the disguise and the glow; going on after death would bring
  // them back.
  if (!live || m_IsDead) return;
  // The clone hides and glows as its hero does.
  const bool isTransformed = aim && aim->IsTransformed();
  const bool isHidden = live->hp != 0 && aim && aim->IsInvisibilityActive();
  const float alpha = isHidden ? alphaOfHidden(moment.now, *aim, m_IsFriendlyToCamera ? 0.1f : 0) : 1;
  m_Glow.dress(*m_Body, *m_TransformTo, alpha, isTransformed);
  // An enemy's indicator would give the clone away, so it goes out when he has faded to 0 or is
  // disguised. A friend's stays on in both cases, as his opacity doesn't fall below 0.1.
  m_TeamMateIndicator->setEnabled(live->myOwner.valid() && alpha > 0 && (!isTransformed || m_IsFriendlyToCamera));
  // The effects are read from the hero who was copied, not from the clone's own entity.
  if (const auto* clone = its<::PlayerClone>(moment))
    m_Glow.show(moment, clone->sourceCharacter, *m_Body, *m_GamePool, m_IsFriendlyToCamera,
                !isHidden && !isTransformed);
  m_Body->setCover(flashOr(m_Glow.tint));
  m_TransformTo->setCover(flashOr());
}

void PlayerClone::KillNow(Vec2 hitPosition, Vec2 direction) {
  // Calls DamageableEntity directly and so passes over BaseNPC's fall and sound of dying: a clone
  // vanishes in smoke instead.
  DamageableEntity::KillNow(hitPosition, direction);
  m_TeamMateIndicator->setEnabled(false);
  m_Body->object().setActive(false);  // with the guns in its hands
  m_TransformTo->setEnabled(false);
  m_Glow.end();
  if (auto* smoke = m_GamePool->Rent<PooledParticle>("smokeDecent")) smoke->PlayOnPosition(GetPosition());
}

void PlayerClone::Free() {
  m_Glow.end();
  BaseNPC::Free();
}

// --- Zombies

void StupidZombie::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  BaseNPC::BeforeFullySpawn(moment, live);
  const auto* zombie = its<::Zombie>(moment);
  if (!zombie) return;
  const auto& look = m_Resources->GetZombieSettings(zombie->skin);
  m_Body->setMesh(look.skinName);
  const bool isBoss = assetOf<NpcDefinitions>(moment.now).zombies.at(zombie->skin).isBoss;
  // While the armoured zombies are in effect, their helm also replaces that of a boss.
  m_Body->hold("Head", moment.now.Config().IsBattleEffectActive(BattleEffect::ArmoredZombies) ? "Zombie_HelmOnly"
                       : isBoss                                                               ? "Zombie_BossHelm"
                                                                                              : "");
  object().setLocalScale(Vector3::one() * look.mainScale);
}

// A zombie climbs out of the ground, and can't be hit until it stands. In the tutorial a marker points at the first
// ones.
void StupidZombie::Spawn(const Moment& moment) {
  BaseNPC::Spawn(moment);
  // BaseNPC::Spawn has hidden the body if the zombie has no health yet, so it is turned on only
  // after that call, to be seen climbing out.
  if (const auto* zombie = its<::Zombie>(moment); zombie && zombie->toSpawn > 0) {
    m_Body->object().setActive(true);
    m_Animator->trigger("start");
  }
  const auto* live = its<LiveData>(moment);
  const auto* lesson = moment.now.Global().modeSpecific.get<TutorialSpecificData>();
  // `lesson` is null outside the tutorial. The marker comes only after MOVE_STEP, up to and
  // including KILL_1ST_ZOMBIE_STEP, and not for a zombie whose `DestroyTimer` runs.
  if (!live || live->DestroyTimer > 0 || !lesson || lesson->progress <= TutorialProgress::MOVE_STEP ||
      lesson->progress > TutorialProgress::KILL_1ST_ZOMBIE_STEP)
    return;
  m_TutorialMarker = m_GamePool->Rent<Gui::BootcampMarkerGui>();
  if (m_TutorialMarker) m_TutorialMarker->Show(*m_HealthBarPosition, {0, 40}, 1);
}

void StupidZombie::KillNow(Vec2 hitPosition, Vec2 direction) {
  CleanMarker();
  BaseNPC::KillNow(hitPosition, direction);
}

void StupidZombie::AfterGameEndUpdate() {
  CleanMarker();
  BaseNPC::AfterGameEndUpdate();
}

void StupidZombie::Free() {
  CleanMarker();
  BaseNPC::Free();
}

// Death, the end of the game and Free all call this, in turn if need be: once the pointer is
// cleared, a further call does nothing.
void StupidZombie::CleanMarker() {
  if (m_TutorialMarker) m_TutorialMarker->Free();
  m_TutorialMarker = nullptr;
}

int StupidZombie::levelOf(const Moment& moment) const {
  const auto* zombie = its<::Zombie>(moment);
  // Zombies and mercenaries have separate switches for badges, `true` and `false` here. Without
  // badges the level is 0, the same value that BaseNPC passes for the dead and the hidden.
  return zombie && m_Resources->hasBadges(true) ? assetOf<NpcDefinitions>(moment.now).zombies.at(zombie->skin).level
                                                : 0;
}

void StupidZombie::SetAnimator(const Moment& moment) {
  setWalk(*m_Animator, moment.now, entityRef);
  if (const auto* shooter = its<Shooter>(moment)) m_Animator->set("attacking", shooter->shooting());
}

}  // namespace QV::Game
