#include "game/match/view/PlayerCamera.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/figures/Ragdoll.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/hub/Units.h"
#include "game/match/view/LayersAndMasks.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PlayerCamera)

namespace {
constexpr float SHAPE = 2.1666667f;  // height to width of the screen for which the camera's angle is meant
// Height to width, too. Wider windows don't change the camera's angle any more, or they would show less ahead.
constexpr float WIDEST_SHAPE = 4.f / 3;
// Seconds between shots. If a pair of guns fires as fast as this or faster, only the first gun's shots kick the camera.
constexpr float KICKS_ABOVE = 0.25f;

float towards(float from, float to, float step) {
  return from < to ? std::min(from + step, to) : std::max(from - step, to);
}

struct Kick {
  float aside, depth;
};
Kick kickOf(WeaponType weapon) {
  switch (weapon) {
    case WeaponType::SMG: return {1.5f, -0.075f};
    case WeaponType::SniperRifle: return {3, -0.15f};
    case WeaponType::RocketLauncher: return {5, -0.25f};
    case WeaponType::DualWield: return {1.25f, -0.0625f};
    case WeaponType::Minigun: return {1, -0.05f};
    default: return {2, -0.1f};
  }
}
}  // namespace

void PlayerCamera::Constructor() {
  m_BaseRotation = object().localRotation();
  m_Runner->gameStarted.add(this, [this](Session& session) {
    m_SimShootEvent = session.events.Subscribe<EventShoot>([this](const EventShoot& shot, int32_t) { OnShoot(shot); });
  });
  m_Runner->gameDestroyed.add(this, [this](Session&) { m_SimShootEvent.reset(); });
}

// --- Whom it shows

void PlayerCamera::ShowForPlayer(EntityRef entity, PlayerRef player, bool local, uint8_t team,
                                 bool canEnemyIndicators) {
  logInfo("#CAMERA# change to show for " + std::to_string(entity.index) + " (local " + (local ? "true)" : "false)"));
  showedFor = entity;
  showedForPlayer = player;
  showedForLocal = local;
  showedForTeam = team;
  const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  canShowEnemyInfo = canEnemyIndicators || !mode || mode->config.ShowEnemyHp;
  playerToSpectate = {};
  m_ShootForce = m_ShootFeedbackOffset = {};
}

void PlayerCamera::Reset() {
  logInfo("#CAMERA# reset");
  if (m_IsInKillAnim) return;
  SetParent(nullptr);
  moveEye(baseCameraDistance);
  ShowForPlayer({}, {}, true, NO_TEAM, false);
}

void PlayerCamera::SetPlayerAndActivate(PlayerRef player, bool rotated) {
  SetRotated(rotated);
  showedForPlayer = player;
  object().setActive(true);
}

void PlayerCamera::SetParent(Object* parent) {
  if (m_IsInKillAnim || object().parent() == parent) return;
  object().setParent(parent, Keep::Place);
  if (parent) object().setLocalPosition({});
}

PlayerRef PlayerCamera::GetLookingSafe(const Moment& moment) const {
  return showedForPlayer == PlayerRef() ? moment.local : showedForPlayer;
}

int PlayerCamera::GetShowedForTeam(const Moment& moment) const {
  return moment.now.Global().playerHolders[GetLookingSafe(moment)].team;
}

bool PlayerCamera::IsFriendly(const Moment& moment, PlayerRef toCheck) const {
  return CompareHelpers::IsInSameTeam(moment.now, GetLookingSafe(moment), toCheck);
}

bool PlayerCamera::isDisguised(const Moment& moment, EntityRef who) const {
  const auto* aim = moment.now.get<AimHelper>(who);
  const auto* ability = moment.now.get<PlayerAbilityManager>(who);
  if ((aim && aim->IsTransformed()) || (ability && ability->HaveActive(PlayerAbility::Clones))) return true;
  const auto* transform = moment.now.get<Transform2D>(who);
  const auto* vertical = moment.now.get<TransformVertical>(who);
  return transform && vertical &&
         AimHelper::IsInHideCloud(moment.now, transform->Position, vertical->Position, GetLookingSafe(moment));
}

bool PlayerCamera::isHidden(const Moment& moment, EntityRef who) const {
  const auto* aim = moment.now.get<AimHelper>(who);
  return (aim && aim->IsInvisible(moment.now)) || isDisguised(moment, who) || isCovered(moment, who);
}

void PlayerCamera::SetHideArea(int building, bool isOpen) {
  if (isOpen) m_OpenBuildings.insert(building);
  else m_OpenBuildings.erase(building);
}

bool PlayerCamera::isCovered(const Moment& moment, EntityRef who) const {
  const GameMapData& map = mapData(moment.now);
  const auto* transform = map.buildings.empty() ? nullptr : moment.now.get<Transform2D>(who);
  const Building* house = transform ? map.buildingAt(transform->Position) : nullptr;
  if (!house || m_OpenBuildings.contains(int(house - map.buildings.data()))) return false;
  // During the kill animation, a house around the camera counts as open even before SetHideArea() says so.
  if (m_IsInKillAnim && house->box.IsInside(toGround(position()))) return false;
  const auto* live = moment.now.get<LiveData>(who);
  return !live || !IsFriendly(moment, live->myOwner);
}

// --- Where it looks from

void PlayerCamera::turnRig(float yaw) { object().setRotation(Quaternion::about(Vector3::up(), yaw) * m_BaseRotation); }

void PlayerCamera::moveEye(float distance, Vector2 aside) {
  m_Distance = distance;
  m_GameCamera->object().setLocalPosition({aside.x, aside.y, -distance});
}

void PlayerCamera::SetRotated(bool rotated) {
  const Session* session = m_Runner->running();
  const bool canTurn = session && session->hasFrames() &&
                       static_cast<Frame&>(session->predicted()).Config().gameType == GameType::Teambattle;
  ForceSetRotated(rotated && canTurn);
}

void PlayerCamera::ForceSetRotated(bool rotated) {
  auto text = [](bool is) { return is ? std::string("true") : std::string("false"); };
  logInfo("#CAMERA# setting rotated to " + text(rotated) + ", was " + text(m_IsRotated));
  m_IsRotated = rotated;
  turnRig(rotated ? 180 : 0);
  RotatedChanged();
}

void PlayerCamera::AdjustCameraFOV() {
  const float shape = float(Screen::get().height) / float(std::max(1, Screen::get().width));
  m_GameCamera->setFieldOfView(m_BaseFOV * std::sqrt(std::pow(std::max(shape, WIDEST_SHAPE) / SHAPE, 1.93f)));
}

void PlayerCamera::onEnabled() {
  m_BaseFOV = m_GameCamera->fieldOfView();
  m_BaseLift = m_GameCamera->lift();
  AdjustCameraFOV();
  Screen::get().resized.add(m_GameCamera, [this] {
    if (isActive()) AdjustCameraFOV();
  });
}

void PlayerCamera::onDisabled() {
  if (m_GameCamera) m_GameCamera->setFieldOfView(m_BaseFOV);
  if (m_IsInKillAnim) Time::setScale(1);
}

void PlayerCamera::onFrame() {
  updateShake();
  if (m_IsInKillAnim) return updateKillCam();
  glideAfterLeap();
  updateKick();
  constexpr float RETREAT = 16;  // units a second
  moveEye(towards(m_Distance, wantedDistance(), Time::delta() * RETREAT), m_ShootFeedbackOffset.xy());
}

// A hero who boards a car is in it at once, while the camera takes a moment to follow him. After a much longer leap,
// the camera jumps to him.
void PlayerCamera::glideAfterLeap() {
  // Whoever moves faster than FASTEST, in units a second, has leapt. If the camera is then more than CUT units behind
  // him, it jumps after him; else it follows smoothly. A higher CATCHES_UP makes it follow faster.
  constexpr float FASTEST = 30, CUT = 12, CATCHES_UP = 10;
  const Object* shown = object().parent();
  const Vector3 place = shown ? shown->position() : object().position();
  const Vector3 leap = place - std::exchange(m_Followed, place);
  if (!shown) return void(m_Behind = {});
  // On a quick display, one leap goes on for several frames.
  const bool isLeaping = leap.length() > FASTEST * Time::delta();
  if (isLeaping) m_Behind -= leap;
  m_HasJumped = isLeaping && (m_HasJumped || m_Behind.length() > CUT);
  m_Behind = m_HasJumped ? Vector3() : m_Behind * std::max(0.f, 1 - Time::delta() * CATCHES_UP);
  object().setLocalPosition(m_Behind);
}

float PlayerCamera::wantedDistance() const {
  if (m_IsFilming) return baseCameraDistance;  // films ignore the distance that the hero's weapon asks for
  const SimObjectPooled* view = showedFor ? m_View->GetByEntityRef(showedFor) : nullptr;
  const float wanted = view ? view->cameraDistance() : 0;
  return wanted > 0 ? wanted : baseCameraDistance;
}

// --- Kick and shake

void PlayerCamera::OnShoot(const EventShoot& shot) {
  if (!showedFor || shot.shootSource != showedFor || m_IsInKillAnim) return;
  const Session* session = m_Runner->running();
  if (!session) return;
  const auto& weapons = assetOf<WeaponDefinition>(static_cast<Frame&>(session->predicted()));
  const float seconds = real(weapons.GetWeaponAttack(shot.weaponIndex).timeToShoot);
  if (!shot.primary && seconds <= KICKS_ABOVE) return;
  // Shots of other players are reported again when their tick is simulated again.
  if (!showedForLocal && Time::now() < m_LastKick + seconds / 2) return;
  m_LastKick = Time::now();
  const Kick kick = kickOf(shot.weaponType);
  const float aside = m_IsRotated ? -kick.aside : kick.aside;
  m_ShootForce += {real(shot.direction.x) * aside, real(shot.direction.y) * aside, kick.depth};
}

void PlayerCamera::updateKick() {
  constexpr float LEAST_FORCE = 0.5f, BACK = 7;  // units a second
  constexpr float FADING = 15, FARTHEST = 0.2f;  // FADING: decay rate of the force, per second; FARTHEST: units
  const float seconds = Time::delta(), back = seconds * BACK;
  const auto isFelt = [this] { return m_ShootForce.squaredLength() > LEAST_FORCE * LEAST_FORCE; };
  if (isFelt()) {
    m_ShootFeedbackOffset += m_ShootForce * seconds;
    m_ShootForce = m_ShootForce * (1 - clamp01(seconds * FADING));
    if (!isFelt()) m_ShootForce = {};
    const float length = m_ShootFeedbackOffset.length();
    if (length > FARTHEST) m_ShootFeedbackOffset = m_ShootFeedbackOffset * (FARTHEST / length);
  } else {
    const float length = m_ShootFeedbackOffset.length();
    m_ShootFeedbackOffset = length > back ? m_ShootFeedbackOffset * (1 - back / length) : Vector3();
  }
}

void PlayerCamera::shake(float duration) {
  constexpr float LARGEST = 0.3f;  // scales the random angles below; in degrees for each second of `duration`
  auto draw = [&] { return (Random::between(0.1f, 2.f) * float(Random::between(0, 2)) - 0.5f) * LARGEST * duration; };
  m_ShakeTargetAngles = {draw(), 0, draw()};
  m_ShakeDuration = duration;
}

void PlayerCamera::updateShake() {
  // SPEED: degrees a second; FASTER: degrees a second that are added for each second that the shake still lasts.
  constexpr float SPEED = 15, FASTER = 20;
  constexpr float REACHED = 0.05f;  // degrees
  Object& eye = m_GameCamera->object();
  const float seconds = Time::delta();
  if (m_ShakeDuration <= 0) return eye.setLocalRotation(turnToward(eye.localRotation(), {}, seconds * SPEED));
  m_ShakeDuration -= seconds;
  const Quaternion target = Quaternion::degrees(m_ShakeTargetAngles);
  eye.setLocalRotation(turnToward(eye.localRotation(), target, seconds * (m_ShakeDuration * FASTER + SPEED)));
  if (angleBetween(target, eye.localRotation()) >= REACHED) return;
  // The next target angles change their sign in x (flips is 1), in z (2) or, in half of the cases, in both (3).
  const int flips = std::min(Random::between(1, 5), 3);
  const float x = (m_ShakeTargetAngles.x >= 0) == ((flips & 1) != 0) ? -1.f : 1.f;
  const float z = (m_ShakeTargetAngles.z >= 0) == ((flips & 2) != 0) ? -1.f : 1.f;
  const float size = clamp01(m_ShakeDuration) * 0.25f + 0.05f;
  m_ShakeTargetAngles = {x * Random::unit() * size, 0, z * Random::unit() * size};
}

bool PlayerCamera::mayGlare(Vector3 place) {
  // More than three flashes a second can bring on a fit in people with photosensitive epilepsy.
  constexpr double EACH_GLARE = 0.35;  // seconds
  constexpr float RADIUS = 3;          // units
  const double now = Time::unscaledNow();
  if (!m_GameCamera->sees(place, RADIUS) || now == m_LastGlare) return true;  // blasts of one moment are one flash
  if (now < m_LastGlare + EACH_GLARE) return false;
  m_LastGlare = now;
  return true;
}

// --- As in a film

// Hides what only a player needs, such as rings and arrows on the ground.
void PlayerCamera::chooseLayers() {
  const uint32_t hidden = m_IsInKillAnim ? LayersAndMasks::HideInKillCamMask
                          : m_IsFilming  ? LayersAndMasks::HideInCinematicMask
                                         : 0;
  m_GameCamera->setLayers((m_GameCamera->layers() | LayersAndMasks::HideInKillCamMask) & ~hidden);
}

void PlayerCamera::setFilming(bool isFilming) {
  m_IsFilming = isFilming;
  chooseLayers();
  if (!m_IsInKillAnim) m_GameCamera->setDepths(isFilming ? NEAREST_IN_FILMS : m_NearestDepth, m_FarthestDepth);
}

// --- Around the place where a hero has fallen

void PlayerCamera::StartKillCam(Vector3 position, bool isShorter, bool timescale) {
  SetParent(nullptr);
  object().setPosition(position);
  constexpr float DOWN = 30, SLOW = 0.15f;  // DOWN in degrees; SLOW: part of the usual speed of time
  object().setRotation(Quaternion::degrees({DOWN, START_KILL_CAM + (m_IsRotated ? 180.f : 0), 0}));
  m_IsInKillAnim = true;
  chooseLayers();
  m_GameCamera->setLift(0);
  m_GameCamera->setDepths(NEAREST_IN_FILMS, m_FarthestDepth);
  if (timescale) Time::setScale(SLOW);
  m_KillCamSpeed = isShorter ? 1.5f : 1;
  m_Fallen = nullptr;
  m_IsFallenSought = true;
}

// The body that falls nearest to this place; none, if all are on their feet there, or lie still.
static Ragdoll* fallingNear(Vector3 place) {
  float nearest = 2;  // units
  Ragdoll* found = nullptr;
  for (const Visible* visible : Visible::all()) {
    auto* body = visible->get<Ragdoll>();
    const float distance = body && body->isFalling() ? (*body->fallen() - place).length() : nearest;
    if (distance >= nearest) continue;
    nearest = distance;
    found = body;
  }
  return found;
}

// The blow throws the fallen hero aside: the camera goes along with him.
void PlayerCamera::followFallen(float seconds) {
  constexpr float CATCHES_UP = 3;  // how much of the way is left after a second: e^-CATCHES_UP
  // A hero's death is told just after the end that it brings about, so his body is sought only now.
  if (std::exchange(m_IsFallenSought, false)) m_Fallen = fallingNear(position());
  const auto place = m_Fallen ? m_Fallen->fallen() : std::nullopt;
  if (!place) return void(m_Fallen = nullptr);
  const Vector3 way{place->x - position().x, 0, place->z - position().z};
  object().setPosition(position() + way * (1 - std::exp(-CATCHES_UP * seconds)));
}

void PlayerCamera::updateKillCam() {
  // TURN in degrees a second, RETREAT in units a second, FARTHEST in units.
  constexpr float TURN = -5, RETREAT = 25, FARTHEST = 30;
  constexpr float QUICKENING = 0.4f;  // by how much the time scale grows in a second of the match, until it is 1 again
  const float seconds = Time::unscaledDelta() * m_KillCamSpeed;
  const float end = m_IsRotated ? 160 : END_KILL_CAM - 360;
  const float yaw = object().rotation().degrees().y;
  if ((m_IsRotated || yaw <= 180 ? yaw : yaw - 360) > end)
    object().setRotation(Quaternion::about(Vector3::up(), TURN * seconds) * object().rotation());
  followFallen(seconds);
  Time::setScale(clamp01(Time::scale() + Time::delta() * QUICKENING));
  constexpr float ABOVE = 2;  // units: the hero is seen below the words in the middle of the screen
  moveEye(towards(m_Distance, FARTHEST, seconds * RETREAT), {0, ABOVE});
}

void PlayerCamera::ResetKillCam() {
  m_IsInKillAnim = false;
  m_GameCamera->setLift(m_BaseLift);
  moveEye(baseCameraDistance);
  turnRig(m_IsRotated ? 180 : 0);
  m_GameCamera->setDepths(m_NearestDepth, m_FarthestDepth);
  chooseLayers();
  Time::setScale(1);
}

}  // namespace QV::Game
