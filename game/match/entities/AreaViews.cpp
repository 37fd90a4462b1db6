/*
 * Draws areas and devices that lie or stand on the ground: gas, fire, smoke, domes, walls and
 * traps, and also the jumps of a chain bullet. Most classes here build on AreaView, which asks the
 * derived lookOf for owner, size and effect, sets the ground shape, rents a looping effect and
 * colours both by whether the owner is friendly. UpdateItem asks again and recolours when the side
 * has changed, and Free gives up the effect. Derived methods call the AreaView version first and
 * then add their own parts. ElectryBump stands apart and spawns without a ground shape.
 */
#include "game/match/entities/AreaViews.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/RuntimeConfig.h"

using namespace engine;

namespace QV::Game {

COMPONENT(AreaView)
COMPONENT(DamageArea)
COMPONENT(HideCloud)
COMPONENT(BulletBarrier)
COMPONENT(BulletShield)
COMPONENT(Trap)
COMPONENT(ElectryBump)

void AreaView::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  const auto look = lookOf(moment);
  if (!look) return;
  m_Area->setSize(look->size);
  // Must be set before ink, which reads the side from this field and not from an argument.
  m_IsFriend = m_PlayerCamera->IsFriendly(moment, look->owner);
  recolor(m_IsFriend);
  // Walls and traps name no effect and are finished here.
  if (look->effect.empty()) return;
  m_Effect = m_GamePool->Rent<PooledParticle>(look->effect);
  // Without a free effect the area still shows its coloured shape; later steps test m_Effect for
  // that reason.
  if (!m_Effect) return;
  // Colours and extent are set before the effect plays, so that its first particles already have
  // them.
  ink(*look);
  for (auto* part : m_Effect->object().all<Particles>()) part->cover(look->size, look->isRound);
  m_Effect->PlayLooped(GetPosition(), m_Area->object().rotation(), nullptr, false);
  constexpr float AGE = 0.4f;  // seconds; the effect begins as if it were so old, as the area works at once
  for (auto* part : m_Effect->object().all<Particles>()) part->advance(AGE);
}

void AreaView::UpdateItem(const Moment& moment) {
  SimObjectPooled::UpdateItem(moment);
  // The rented effect is an object of its own, so it is moved along by hand.
  if (m_Effect) m_Effect->object().setPosition(GetPosition());
  const auto look = lookOf(moment);
  if (!look) return;
  const bool isFriend = m_PlayerCamera->IsFriendly(moment, look->owner);
  // Stores the new side and compares it with the old one in one step, so the colours are touched
  // just when the side changes. The store comes before ink, which needs the new value.
  if (std::exchange(m_IsFriend, isFriend) == isFriend) return;
  recolor(isFriend);
  ink(*look);
}

void AreaView::ink(const Look& look) const {
  const Gradient* inks = m_IsFriend ? look.ours : look.theirs;
  // A look without gradients leaves the effect in its own colours, as with fire, electricity and
  // domes.
  if (!m_Effect || !inks) return;
  for (auto* part : m_Effect->object().all<Particles>()) part->setColors(*inks);
}

void AreaView::recolor(bool isFriend) {
  const auto& colors = Graphic::ColorPreset::get();
  m_Area->setColor((isFriend ? colors.trapMy : colors.trapEnemy).withAlpha(0.5f));
}

void AreaView::Free() {
  if (m_Effect) m_Effect->StopPlay();
  // Forgetting the pointer matters: the effect goes its own way after StopPlay, and a later update
  // must not move or colour it.
  m_Effect = nullptr;
  SimObjectPooled::Free();
}

void DamageArea::Spawn(const Moment& moment) {
  AreaView::Spawn(moment);
  // The shape is chosen once, at spawning; AreaView's updates change colours but not the form or
  // size of the ground shape.
  if (const auto look = lookOf(moment)) m_Area->setShape(look->isRound ? Flat::Disc : Flat::Square);
}

// A cloud of gas begins below the ground, so that it also reaches players who stand lower. It is drawn at the middle of
// its height.
std::optional<Pose> DamageArea::poseIn(const Frame& frame) const {
  const auto* transform = frame.get<Transform2D>(entityRef);
  const auto* vertical = frame.get<TransformVertical>(entityRef);
  if (!transform || !vertical) return std::nullopt;
  return Pose{toWorld(transform->Position, vertical->Middle()), degreesOf(transform->Rotation)};
}

std::optional<AreaView::Look> DamageArea::lookOf(const Moment& moment) const {
  const auto* area = its<::DamageArea>(moment);
  const auto* collider = its<Collider2D>(moment);
  if (!area || !collider) return std::nullopt;
  // Any damage type other than poison and electricity is shown as fire.
  const std::string_view effect = area->damageType == DamageType::Poison     ? "AreaPoison"
                                  : area->damageType == DamageType::Electryc ? "AreaElectryc"
                                                                             : "AreaBurning";
  const Shape2D& shape = collider->shape;
  const bool isRound = shape.kind == Shape2D::CIRCLE;
  const Vector2 half =
      isRound ? Vector2{1, 1} * real(shape.radius()) : Vector2{real(shape.extents.x), real(shape.extents.y)};
  // Colliders hold half sizes, the look whole ones: a circle of radius 3 gives 6 by 6, a box with
  // extents 2 and 1 gives 4 by 2.
  Look look{.owner = area->owner, .size = half * 2.f, .isRound = isRound, .effect = effect};
  if (area->damageType == DamageType::Poison) {
    look.ours = &Graphic::ColorPreset::get().friendlyPoison;
    look.theirs = &Graphic::ColorPreset::get().enemyPoison;
  }
  return look;
}

std::optional<Pose> HideCloud::poseIn(const Frame& frame) const {
  const auto* cloud = frame.get<HideingCloud>(entityRef);
  if (!cloud) return std::nullopt;
  return Pose{toWorld(cloud->position, cloud->hPos - 1)};
}

std::optional<AreaView::Look> HideCloud::lookOf(const Moment& moment) const {
  const auto* cloud = its<HideingCloud>(moment);
  if (!cloud) return std::nullopt;
  const auto& colors = Graphic::ColorPreset::get();
  return Look{.owner = cloud->owner,
              .size = Vector2{1, 1} * (2 * real(cloud->radius)),
              .effect = "AreaHide",
              .ours = &colors.friendlySmoke,
              .theirs = &colors.enemySmoke};
}

// Energy flows over each dome and each wall a little differently.
static Material::Values flowOf(EntityRef entity) { return {{"_FlowOffset", float(entity.index * 7 % 10)}}; }

void BulletBarrier::Spawn(const Moment& moment) {
  AreaView::Spawn(moment);
  // The offset comes from the entity's index and so stays the same for its whole life: index 3
  // gives 1 and index 4 gives 8, while 13 gives 1 again.
  m_Dome->setValues(flowOf(entityRef));
}

std::optional<Pose> BulletBarrier::poseIn(const Frame& frame) const {
  const auto* dome = frame.get<ShieldSphere>(entityRef);
  if (!dome) return std::nullopt;
  // Lowered by toGround, so that the dome is drawn from the ground and not from the height of its
  // centre.
  return Pose{toWorld(dome->position, dome->hPos - dome->toGround)};
}

std::optional<AreaView::Look> BulletBarrier::lookOf(const Moment& moment) const {
  const auto* dome = its<ShieldSphere>(moment);
  if (!dome) return std::nullopt;
  const float radius = real(moment.now.Config().abilityShieldSphereRadius);
  // Asking for the look also scales the dome, so Spawn and each update keep it at the configured
  // radius. The scale is the radius, while the ground shape below takes the diameter.
  m_Dome->object().setLocalScale(Vector3::one() * radius);
  return Look{.owner = dome->owner, .size = {2 * radius, 2 * radius}, .effect = "AreaShield"};
}

void BulletBarrier::recolor(bool isFriend) {
  AreaView::recolor(isFriend);
  const auto& colors = Graphic::ColorPreset::get();
  m_Dome->setColor(isFriend ? colors.friendlyShield : colors.enemyShield);
}

void BulletShield::Spawn(const Moment& moment) {
  AreaView::Spawn(moment);
  m_Wall->setValues(flowOf(entityRef));
}

std::optional<AreaView::Look> BulletShield::lookOf(const Moment& moment) const {
  const auto* shield = its<::BulletShield>(moment);
  if (!shield) return std::nullopt;
  return Look{.owner = shield->owner, .size = {2 * real(shield->halfSize), 0.4f}, .isRound = false};
}

// In its last two thirds of a second the wall goes out twice for a moment, then for good.
static bool isLit(int framesLeft) {
  // Dark from 40 to 34 frames before the end, from 20 to 10, and from 0 on. These are counts of
  // frames and don't follow the update rate, unlike the flash and the sinking in UpdateItem.
  return framesLeft > 40 || (framesLeft >= 21 && framesLeft <= 33) || (framesLeft >= 1 && framesLeft <= 9);
}

void BulletShield::UpdateItem(const Moment& moment) {
  AreaView::UpdateItem(moment);
  const auto* shield = its<::BulletShield>(moment);
  if (!shield) return;
  constexpr float SINK = 7;  // units a second
  const float rate = float(moment.now.updateRate()), half = real(shield->halfSize);
  // Negative once the wall has stopped; the posts use that to sink.
  const int left = shield->stopFrame - moment.now.Number;
  // 1 at the moment of a hit, 0 a second later; a hittedFrame of 0 means that there was no hit. At
  // 60 frames a second, 30 frames after a hit give 0.5, and the cover's alpha becomes 0.7 * 0.25 =
  // 0.175.
  const float hit = shield->hittedFrame > 0 ? clamp01(1 - float(moment.now.Number - shield->hittedFrame) / rate) : 0;
  m_Wall->setEnabled(isLit(left));
  m_Wall->object().setLocalScale({2 * half, 1.7f, 1});
  m_Wall->setCover({1, 1, 1, 0.7f * hit * hit});
  // The posts stand just outside the wall's ends and stay at height 0 until the stop frame. After
  // it they sink: 15 frames later, at 60 a second, they are 1.75 units down.
  for (float side : {-1.f, 1.f})
    (side < 0 ? m_Left : m_Right)
        ->object()
        .setLocalPosition({side * (half + 0.05f), SINK * std::min(left / rate, 0.f), 0});
}

void BulletShield::recolor(bool isFriend) {
  AreaView::recolor(isFriend);
  const auto& colors = Graphic::ColorPreset::get();
  m_Wall->setColor(isFriend ? colors.friendlyShield : colors.enemyShield);
  for (Model* pillar : {m_Left.get(), m_Right.get()}) {
    pillar->setMesh(isFriend ? "shieldpost-friend" : "shieldpost-enemy");
    pillar->setOutline(isFriend ? colors.meOutline : colors.enemyPlayerOutline);
  }
}

const ::Trap* Trap::trapOf(const Moment& moment) const {
  const auto* part = its<AdditionalTrap>(moment);
  // An additional part takes owner and start from its master trap, so all parts change side and
  // arm together. The result is null if the master is gone, and callers must test it.
  return part ? moment.now.get<::Trap>(part->masterTrap) : its<::Trap>(moment);
}

std::optional<AreaView::Look> Trap::lookOf(const Moment& moment) const {
  const auto* trap = trapOf(moment);
  if (!trap) return std::nullopt;
  return Look{.owner = trap->myOwner, .size = {2.4f, 2.4f}};
}

void Trap::recolor(bool isFriend) {
  AreaView::recolor(isFriend);
  const auto& colors = Graphic::ColorPreset::get();
  m_Body->setMesh(isFriend ? m_Ours : m_Theirs);
  m_Light->setColor(isFriend ? colors.trapMy : colors.trapEnemy);
  if (m_Sparks) m_Sparks->setColor(isFriend ? colors.trapMy : colors.trapEnemy);
}

void Trap::UpdateItem(const Moment& moment) {
  AreaView::UpdateItem(moment);
  const auto* trap = trapOf(moment);
  if (!trap) return;
  // The start time in frames: 1500 ms at 60 frames a second give 90. At least 1 ms is assumed, as
  // a time of 0 would divide by zero in the next line.
  const float whole = float(moment.now.updateRate() * std::max<int>(moment.now.Config().mineStartTime, 1)) / 1000;
  const float pending = clamp01(float(trap->startFrame - moment.now.Number) / whole);
  // The trap sinks while it arms: with a third of the time left it is two thirds of m_Depth down,
  // and at the start frame it has reached the full depth.
  m_Body->object().setLocalPosition({0, -m_Depth * (1 - pending), 0});
  const bool isArmed = pending == 0;
  // An armed trap changes between bright and dim every 20 frames; one that isn't armed yet glows
  // steadily and weaker.
  m_Light->setAlpha(isArmed ? moment.now.Number / 20 % 2 == 0 ? 1 : 0.4f : 0.3f);
  // Acts just when the sparks don't match the trap's state, so that running sparks aren't started
  // again on each update.
  if (m_Sparks && isArmed != m_Sparks->isPlaying()) isArmed ? m_Sparks->play() : m_Sparks->clear();
}

void ElectryBump::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  const auto* chain = its<::ChainBullet>(moment);
  const auto& colors = Graphic::ColorPreset::get();
  // Without a chain bullet the colours are those of an enemy.
  const bool isFriend = chain && m_PlayerCamera->IsFriendly(moment, chain->owner);
  const Color color = isFriend ? colors.rikoAbilityFriendlyColor : colors.rikoAbilityEnemyColor;
  m_Way->setColors(Gradient({{0, Color()}, {0.6f, color}, {1, color.withAlpha(0)}}));
  m_Spark->setColor(color);
}

std::optional<Pose> ElectryBump::poseIn(const Frame& frame) const {
  const auto* chain = frame.get<::ChainBullet>(entityRef);
  if (!chain) return std::nullopt;
  // The pose comes from the chain bullet's own lastPosition, height and rotation, not from a
  // transform.
  return Pose{toWorld(chain->lastPosition, chain->h), degreesOf(chain->rotation)};
}

}  // namespace QV::Game
