#include "game/match/field/TriggeredHide.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/AutoaimSystem.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(TriggeredHide)

namespace {
constexpr double STAYS_OPEN = 0.6;  // seconds at least: it mustn't flicker while somebody passes a door
constexpr float OPENING = 5;        // a house opens or closes in 1 / OPENING seconds
constexpr float LOW = 0.25f;        // height of an open house's walls, as a part of their full height
constexpr float GLASSY = 0.55f;     // opacity of a roof that hides the hero behind it, or a friend below it

ConeArea coneOf(const Building& house, const Building::Door& door) {
  constexpr float RADIUS = 5, COS_ANGLE = 0.5f, HEIGHT = 4;
  constexpr Fixed STEP = 0.5_fp;  // the ground in front of a door may be lower
  return {toWorld(door.place, house.box.height - STEP), toWorld(door.outward), RADIUS, COS_ANGLE, HEIGHT};
}

float towards(float from, float to, float step) {
  return from < to ? std::min(from + step, to) : std::max(from - step, to);
}
}  // namespace

bool ConeArea::ContainPoin(Vector3 position) const {
  Vector3 way = position - apex;
  if (way.y < 0 || way.y > height) return false;
  way.y = 0;
  const float distance = way.length();
  return distance < radius && cosAngle < (distance > 1e-5f ? dot(forward, way * (1 / distance)) : 0);
}

void TriggeredHide::setUp(PlayerCamera& playerCamera, int building) {
  m_PlayerCamera = &playerCamera;
  m_Building = building;
  m_Walls = object().find("Walls");
  m_Shell = object().find("Shell");
  m_Dark = object().find("Dark");
  for (const auto& part : m_Shell->children())
    if (auto* model = part->get<Model>()) m_Parts.push_back({model, model->material()});
}

// --- When the house is open

void TriggeredHide::look(const Moment& moment) {
  const Building& house = mapData(moment.now).buildings.at(size_t(m_Building));
  if (CrossPlayerCamera(moment, house)) m_OpenUntil = Time::now() + STAYS_OPEN;
  m_IsOpen = Time::now() < m_OpenUntil;
  m_PlayerCamera->SetHideArea(m_Building, m_IsOpen || m_Open > 0);  // heroes inside are seen until it has closed
  m_HasFriend = hasFriend(moment, house);
}

// Whether a living friend is in the house. The player sees him through the roof (GLASSY).
bool TriggeredHide::hasFriend(const Moment& moment, const Building& house) const {
  for (auto [entity, hero, live, place] : moment.now.each<::PlayerCharacter, LiveData, Transform2D>())
    if (live.hp > 0 && house.box.IsInside(place.Position) && m_PlayerCamera->IsFriendly(moment, live.myOwner))
      return true;
  return false;
}

bool TriggeredHide::CrossPlayerCamera(const Moment& moment, const Building& house) const {
  const Vector3 shown = m_PlayerCamera->position();
  return house.box.IsInside(toGround(shown)) ||
         std::ranges::any_of(house.doors, [&](auto& door) { return coneOf(house, door).ContainPoin(shown); }) ||
         isInSight(moment, house);
}

// The shown hero sees an enemy inside if they could hit each other. An invisible enemy doesn't open the house, or that
// would give him away.
bool TriggeredHide::isInSight(const Moment& moment, const Building& house) const {
  // In units. FARTHEST: no shot flies farther. BREAST: the height at which shots start.
  constexpr Fixed FARTHEST = 15, BREAST = 1;
  const auto* own = moment.now.get<Transform2D>(m_PlayerCamera->showedFor);
  const auto* height = moment.now.get<TransformVertical>(m_PlayerCamera->showedFor);
  if (!own || !height) return false;
  for (auto [entity, live, place] : moment.now.each<LiveData, Transform2D>())
    if (AimHelper::IsTargetable(moment.now, moment.now.get<AimHelper>(entity), live) &&
        house.box.IsInside(place.Position) && distance(own->Position, place.Position) < FARTHEST &&
        CompareHelpers::IsShootableEnemy(moment.now, m_PlayerCamera->showedForPlayer, live.myOwner) &&
        AutoaimSystem::CheckLineOfSight(moment.now, own->Position, place.Position, height->Position + BREAST))
      return true;
  return false;
}

// --- What it looks like

bool TriggeredHide::isInTheWay() const {
  const Vector3 eye = m_PlayerCamera->gameCamera().object().position();
  const Vector3 way = m_PlayerCamera->position() + Vector3{0, 1.3f, 0} - eye;
  return std::ranges::any_of(m_Parts, [&](const Part& part) {
    const auto distance = part.model->meets({eye, normalized(way)});
    return distance && *distance < way.length();
  });
}

void TriggeredHide::showShell(float opacity) {
  m_Opacity = opacity;
  m_Shell->setActive(opacity > 0);
  for (const Part& part : m_Parts) {
    part.model->setColor(Color{1, 1, 1, opacity});
    if (opacity < 1) part.model->setMaterial("SeeThrough");
    else part.model->setMaterial(part.material);
  }
}

void TriggeredHide::onLateFrame() {
  if (!m_PlayerCamera->isActive()) return;
  const float step = OPENING * Time::unscaledDelta();
  // While the camera shows the hero's death, a house in the way opens; at other times its roof gets see-through.
  const bool hasFallen = m_PlayerCamera->isInKillAnim(), isInWay = isInTheWay();
  const float open = towards(m_Open, m_IsOpen || (hasFallen && isInWay) ? 1.f : 0.f, step);
  if (open != m_Open) m_Walls->setLocalScale({1, mix(1, LOW, open), 1});
  m_Open = open;
  m_Dark->setActive(open == 0);  // the darkness inside tells the player that he doesn't see enemies there
  const float opacity =
      std::min(1 - open, towards(m_Opacity, (m_HasFriend || isInWay) && !hasFallen ? GLASSY : 1, step));
  if (opacity != m_Opacity) showShell(opacity);
}

}  // namespace QV::Game
