/*
 * Shows the summoned things of a match: their bodies, growth, ground sprites, rays, sounds and
 * ends. SummonView does the common part, and the other classes extend its virtual methods. Its
 * Spawn() itself calls FriendlyToCameraChanged() and UpdateItem(), so the overrides of a subclass
 * run before the rest of that subclass's own Spawn(). Views come from a pool and are used again,
 * so whatever KillNow() switches off or an earlier use has changed must be set anew when the view
 * spawns or updates.
 */
#include "game/match/entities/SummonViews.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "game/match/view/Wreck.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Sarah.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"

using namespace engine;

namespace QV::Game {

COMPONENT(SummonView)
COMPONENT(Drone)
COMPONENT(WraithDrone)
COMPONENT(Turret)
COMPONENT(Spiderling)
COMPONENT(PoleView)

// --- What all of them share

void SummonView::Spawn(const Moment& moment) {
  // Read once, while the body still has its own scale. grow() changes the scale later, so reading
  // it again at the next use of this view could take a shrunken body for the full size.
  if (m_BodyScale == Vector3()) m_BodyScale = m_Body->object().localScale();
  DamageableEntity::Spawn(moment);
  // Set both ways, because KillNow() disables the body and the ring, and this view may be used
  // again afterwards.
  m_Body->setEnabled(!m_IsDead);
  if (m_Ring) m_Ring->setEnabled(!m_IsDead);
  // Colours the view for its present owner. The call is virtual, so the sprites of subclasses get
  // their colours here too.
  if (const auto* live = its<LiveData>(moment)) FriendlyToCameraChanged(moment, live->myOwner);
  UpdateItem(moment);
}

void SummonView::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  DamageableEntity::FriendlyToCameraChanged(moment, owner);
  const auto& colors = Graphic::ColorPreset::get();
  m_Body->setOutline(m_IsFriendlyToCamera ? colors.meOutline : colors.enemyPlayerOutline);
  if (m_Ring) m_Ring->setColor(m_IsFriendlyToCamera ? colors.friendly : colors.enemy);
}

void SummonView::UpdateItem(const Moment& moment) {
  DamageableEntity::UpdateItem(moment);
  m_Body->setCover(flashOr());
}

void SummonView::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  // The wreck is made from the body, so this comes before the body is hidden.
  Wreck::Leave(*m_GamePool, *m_Body);
  m_Body->setEnabled(false);
  if (m_Ring) m_Ring->setEnabled(false);
}

// --- Drones

void Drone::Spawn(const Moment& moment) {
  SummonView::Spawn(moment);
  const auto* hiding = its<HideFriendly>(moment);
  // The sprites take a width, hence twice the radius: a radius of 3 gives 6. A drone that hides
  // nobody, or is dead, gets 0, which also switches off discs left on by an earlier use.
  const float size = hiding && !m_IsDead ? 2 * real(hiding->radius) : 0;
  for (GroundSprite* sprite : {m_Area.get(), m_Border.get()}) {
    sprite->setEnabled(size > 0);
    sprite->setSize({size, size});
  }
}

void Drone::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  SummonView::FriendlyToCameraChanged(moment, owner);
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = m_IsFriendlyToCamera ? colors.friendlyHealingPole : colors.enemyHealingPole;
  m_Area->setColor(color.withAlpha(0.25f));
  m_Border->setColor(color);
}

void Drone::UpdateItem(const Moment& moment) {
  SummonView::UpdateItem(moment);
  m_MoveSound->setOn(!m_IsDead);
}

// Renews a ray to each hero in reach, then ends the rays that were not renewed. A dead drone
// returns at once, since KillNow() has already ended its rays.
void Drone::UpdateRays(const Moment& moment) {
  if (m_IsDead) return;
  const Frame& frame = moment.now;
  const bool heals = its<HealingArea>(moment), armours = its<AddKevlarArea>(moment);
  const auto* live = its<LiveData>(moment);
  const auto* vertical = its<TransformVertical>(moment);
  if ((!heals && !armours) || !live || !vertical) return m_Rays.end();
  const Vec2 place = its<Transform2D>(moment)->Position;
  // The reach comes from the hero's configuration, which has a separate choice for drones that
  // belong to the boss.
  const Fixed radius = assetOf<HeroConfigs>(frame).of<SarahConfig>(live->myOwner == owner::HERO_BOSS).effectArea;
  // Inside this loop `its` is the LiveData of the hero being looked at, and hides the method of
  // the same name.
  for (auto [hero, transform, height, its] : frame.each<Transform2D, TransformVertical, LiveData>()) {
    if (!frame.has<::PlayerCharacter>(hero) && !frame.has<::HeroBoss>(hero)) continue;
    // Without teams, only heroes with the same owner as the drone are meant.
    const bool isMeant = frame.Config().IsTeamGame() ? CompareHelpers::IsInSameTeam(frame, live->myOwner, its.myOwner)
                                                     : its.myOwner == live->myOwner;
    // Height is compared apart from the distance on the ground: a hero exactly 2 units higher or
    // lower is still reached, one further up or down is not.
    if (!isMeant || its.hp == 0 || fixed::abs(height.Position - vertical->Position) > 2) continue;
    if ((transform.Position - place).length() > radius) continue;
    // Each hero gets one ray. A drone that both heals and gives armour shows the healing one.
    m_Rays.to(hero, m_View->middleOf(moment, entityRef), m_View->middleOf(moment, hero),
              heals ? RayEffect::DRONE_HEALING : RayEffect::DRONE_KEVLAR, *m_GamePool);
  }
  m_Rays.endOthers();
}

void Drone::KillNow(Vec2 hitPosition, Vec2 direction) {
  SummonView::KillNow(hitPosition, direction);
  m_Rays.end();
  m_MoveSound->setOn(false);
  m_Area->setEnabled(false);
  m_Border->setEnabled(false);
}

void Drone::Free() {
  // Ends the rays here as well, so that none stays behind if the view is freed without KillNow().
  m_Rays.end();
  SummonView::Free();
}

void WraithDrone::Spawn(const Moment& moment) {
  // Must come before SummonView::Spawn(), which already calls UpdateItem(). With the time of an
  // earlier use, the drone would show at full size for a moment before it grows.
  m_SpawnTime = Time::now();
  SummonView::Spawn(moment);
  if (auto* smoke = m_IsDead ? nullptr : m_GamePool->Rent<PooledParticle>("npc-spawn"))
    smoke->PlayOnPosition(GetPosition());
}

void WraithDrone::UpdateItem(const Moment& moment) {
  constexpr double GROWS = 0.75;  // seconds
  SummonView::UpdateItem(moment);
  // Growth follows the clock and not the ticks: 0.3 seconds after the spawn the body has 0.3 /
  // 0.75 = 0.4 of its size.
  grow(clamp01(float((Time::now() - m_SpawnTime) / GROWS)));
  m_MoveSound->setOn(!m_IsDead);
  const auto* drone = its<::WraithDrone>(moment);
  const auto* item = its<PlayerAbilityItem>(moment);
  const auto* live = its<LiveData>(moment);
  if (m_IsDead || !drone || !live) return;
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = m_IsFriendlyToCamera ? colors.playerFriendly : colors.playerEnemy;
  const auto& config = assetOf<HeroConfigs>(moment.now).of<ZoeConfig>(live->myOwner == owner::HERO_BOSS);
  // A drone that was shot down has a blast with only a third of the usual radius.
  const float radius = real(config.explosionRadius) * (drone->wasKilled ? 0.33f : 1);
  // Both rings are as wide as the blast: a configured radius of 3 gives a width of 6, or 1.98
  // after the drone was shot down. m_Area is left to the countdown.
  for (GroundSprite* sprite : {m_Border.get(), m_UnderBorder.get()}) {
    sprite->setEnabled(true);
    sprite->setSize({2 * radius, 2 * radius});
  }
  m_UnderBorder->setColor(color.withAlpha(0.25f));
  m_Border->setColor(color.withAlpha(0.8f));
  const auto* ability = item ? moment.now.get<PlayerAbilityManager>(item->owner) : nullptr;
  // The time left is that of the owner's ability. Without it the ring keeps its last amount.
  if (ability) m_Border->setAmount(partOf(ability->playerAbilityRemainingDuration, ability->playerAbilityDuration));
  // Read before show(), which may start the countdown. Comparing the two states below makes the
  // owner's flash appear once, in the update where the countdown begins.
  const bool wasRunning = m_Countdown.isRunning();
  if (m_Countdown.show(drone->framesToExplode, radius, color, *m_Area, *m_Border, *m_Body))
    m_Resources->PlaySound(GetPosition(), "Beep");
  // When the countdown begins, the owner vanishes, to appear again where the drone bursts.
  const auto* owner = item ? moment.now.get<Transform2D>(item->owner) : nullptr;
  if (owner && !wasRunning && m_Countdown.isRunning())
    if (auto* flash = m_GamePool->Rent<PooledParticle>("npc-spawn"))
      flash->PlayOnPosition(toWorld(owner->Position, moment.now.need<TransformVertical>(item->owner).Position));
}

void WraithDrone::KillNow(Vec2 hitPosition, Vec2 direction) {
  SummonView::KillNow(hitPosition, direction);
  m_MoveSound->setOn(false);
  // UpdateItem() returns early for a dead drone, so it does not switch these sprites on again.
  for (GroundSprite* sprite : {m_Area.get(), m_Border.get(), m_UnderBorder.get()}) sprite->setEnabled(false);
}

// --- Turrets and spiders

void Turret::UpdateItem(const Moment& moment) {
  SummonView::UpdateItem(moment);
  if (const auto* turret = its<::Turret>(moment))  // it rises within a quarter of a second
    grow(clamp01(float(moment.now.Number - turret->spawnFrame) * 4 / float(moment.now.updateRate())));
  const auto* aim = its<AimData>(moment);
  Object* head = m_Body->joint("Head");
  // A missing or very short aim leaves the head as it stands. Otherwise it turns by at most 720
  // degrees a second, which is 12 degrees in a sixtieth of a second.
  if (aim && head && aim->aimDirection.length() > 0.7_fp)
    head->setRotation(
        turnToward(head->rotation(), Quaternion::looking(toWorld(aim->aimDirection)), Time::delta() * 720));
}

// A spiderling that a gadget releases looks like that gadget.
void Spiderling::BeforeFullySpawn(const Moment& moment, const LiveData&) {
  const auto* gadget = its<GadgetIngameItem>(moment);
  // The plain mesh is set too, because a reused view may still wear that of a gadget.
  m_Body->setMesh(gadget ? nameOf(gadget->gadgetType) : "spiderling");
}

void Spiderling::UpdateItem(const Moment& moment) {
  SummonView::UpdateItem(moment);
  // setWalk() moves the legs and returns the square of the speed, so 0.04 means 0.2 units a
  // second.
  const bool isMoving = setWalk(*m_Animator, moment.now, entityRef) > 0.04f;
  m_MoveSound->setOn(isMoving && !m_IsDead && m_LastHp != 0);
}

// Stops the legs, which would otherwise keep the last speed that setWalk() gave them.
void Spiderling::AfterGameEndUpdate() { m_Animator->set("speedSqr", 0); }

// --- Posts

std::optional<PoleView::Work> PoleView::workOf(const Moment& moment) const {
  if (const auto* pole = its<::HealingPole>(moment))
    return Work{real(pole->radius), pole->startWorkFrame, pole->duration};
  if (const auto* pole = its<::TauntStationPole>(moment))
    return Work{real(pole->radius), pole->startWorkFrame, pole->duration};
  if (const auto* pole = its<::InvisibilityPole>(moment))
    return Work{real(moment.now.Config().invisibilityPoleRadius), pole->startWorkFrame, pole->duration};
  return std::nullopt;
}

void PoleView::Spawn(const Moment& moment) {
  SummonView::Spawn(moment);
  // An entity that is none of the three posts gets radius 0, and so no disc or ring.
  const float size = m_IsDead ? 0 : 2 * workOf(moment).value_or(Work{}).radius;
  for (GroundSprite* sprite : {m_Area.get(), m_ProgressIndicator.get()}) {
    sprite->setEnabled(size > 0);
    sprite->setSize({size, size});
  }
  if (!m_HealAreaParticles) return;
  m_HealAreaParticles->clear();  // particles of the post that this view showed before
  m_HealAreaParticles->cover({size, size}, true);
}

void PoleView::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  SummonView::FriendlyToCameraChanged(moment, owner);
  const auto& colors = Graphic::ColorPreset::get();
  const bool heals = its<::HealingPole>(moment);
  // Posts that don't heal share the invisibility colours, taunting stations included.
  const Color ours = heals ? colors.friendlyHealingPole : colors.friendlyInvisibilityPole;
  const Color theirs = heals ? colors.enemyHealingPole : colors.enemyInvisibilityPole;
  const Color color = m_IsFriendlyToCamera ? ours : theirs;
  m_Area->setColor(color.withAlpha(0.22f));
  m_ProgressIndicator->setColor(color);
  if (m_HealAreaParticles) m_HealAreaParticles->setColor(color);
}

void PoleView::UpdateItem(const Moment& moment) {
  SummonView::UpdateItem(moment);
  const auto work = workOf(moment);
  const auto* live = its<LiveData>(moment);
  if (!work || !live) return;
  // It rises in the quarter of a second before it works.
  const float quarter = float(moment.now.updateRate()) / 4;
  // At 60 ticks a second a quarter is 15 ticks, so 6 ticks before the start the post has 1 - 6 /
  // 15 = 0.6 of its size. Earlier than 15 ticks before, the part is 0, which grow() raises to
  // 0.01.
  grow(clamp01(1 - float(work->startFrame - moment.now.Number) / quarter));
  if (moment.now.Number < work->startFrame) return;
  // DestroyTimer is compared with tick numbers: 150 ticks left of 600 fill a quarter of the ring.
  // The lower bound of 1 avoids a division by zero.
  m_ProgressIndicator->setAmount(
      clamp01(float(live->DestroyTimer - moment.now.Number) / float(std::max(work->duration, 1))));
  // Started only when not yet playing, as this runs at every update. A post without health must
  // not start them again.
  if (m_HealAreaParticles && live->hp != 0 && !m_HealAreaParticles->isPlaying()) m_HealAreaParticles->play();
}

void PoleView::KillNow(Vec2 hitPosition, Vec2 direction) {
  SummonView::KillNow(hitPosition, direction);
  if (m_HealAreaParticles) m_HealAreaParticles->clear();
  m_Area->setEnabled(false);
  m_ProgressIndicator->setEnabled(false);
  // The events of a taunting station's end don't tell that it was one, or where it stood. Those of other posts do, and
  // EventControledSpawning shows them.
  if (myId != PooledItem::TauntStationPole) return;
  if (auto* flash = m_GamePool->Rent<PooledParticle>("itemExplosion"))
    flash->PlayOnPosition(GetPosition() + Vector3{0, 0.5f, 0});
  m_Resources->PlaySound(GetPosition(), "TauntStationPoleDie");
}

}  // namespace QV::Game
