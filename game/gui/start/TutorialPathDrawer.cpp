// Draws a path on the ground to the place where a tutorial wants the player to go.
#include "engine/core/Device.h"
#include "engine/world/Camera.h"
#include "engine/world/Visible.h"
#include "framework/gui/WindowKit.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/TutorialStage.h"

namespace QV::FTUE {
using namespace Gui;

class TutorialPathDrawer : public Visible {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &TutorialPathDrawer::OnUpdateGame, 5); }
  void show(Sight& sight, const Camera& camera) override;
  FIELDS(m_Color)

 private:
  void OnUpdateGame(const Game::MatchView& match);
  std::optional<Vec2> nearestCoin(const Game::MatchView& match, Vec2 from);
  std::optional<Vec2> unseenMercenary(const Game::MatchView& match, Vec2 from) const;
  bool isOnScreen(Vec2 place) const;

  Color m_Color;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  std::vector<Vector3> m_Way;  // the corners of the path, from the hero on
  EntityRef m_Coin;
  int m_LastCheckFrame = 0;
  TutorialProgress m_Step = TutorialProgress::STARTED;  // of the last frame; the second battle has none
  double m_NextPathTime = 0;  // until then no path is drawn: the player first looks for the way by himself
};
COMPONENT(TutorialPathDrawer)

// Seconds at the beginning of a step, until the path is drawn.
static double patienceIn(TutorialProgress step) {
  using enum TutorialProgress;
  switch (step) {
    case MOVE_STEP: return 2.5;
    case MOVE_ARENA_STEP:
    case DRIVE_CAR_ENTER_BRIDGE: return 0.5;
    case COLLECT_COINS_STEP:
    case WAIT_BEFORE_GRENADE_STEP:
    case DASH_GRENADE_STEP:
    case KILL_NPC_STEP:
    case DRIVE_CAR_CROSS_BRIDGE:
    case KILL_BOSS: return 0;  // the way just goes on
    default: return 1.5;
  }
}

void TutorialPathDrawer::OnUpdateGame(const Game::MatchView& match) {
  constexpr Fixed NEAR = 4;
  m_Way.clear();
  const auto* hero = match.get<Transform2D>();
  if (!hero || !match.isLocal) return;
  const bool isFirst = match.frame.Config().gameType == GameType::Tutorial;
  auto goal = isFirst ? TutorialStage::goal(match.frame) : nearestCoin(match, hero->Position);
  const auto* script = match.frame.Global().modeSpecific.get<TutorialSpecificData>();
  if (script && std::exchange(m_Step, script->progress) != script->progress)
    m_NextPathTime = Time::unscaledNow() + patienceIn(script->progress);
  if (!goal && isFirst) goal = unseenMercenary(match, hero->Position);
  if (!goal) return;
  if (Time::unscaledNow() < m_NextPathTime || sqrDistance(*goal, hero->Position) < NEAR) return;
  std::vector<Vec2> corners;
  const NavMesh& mesh = mapData(match.frame).GetMainNavmesh(match.frame);
  mesh.findPath(hero->Position, *goal, match.frame.Global().NavMeshRegions, corners);
  if (corners.empty()) return;
  m_Way.push_back(Game::toWorld(hero->Position));
  for (Vec2 corner : corners) m_Way.push_back(Game::toWorld(corner));
}

// In the arena, enemies may be anywhere. If none is on the screen, the path leads to the nearest one.
std::optional<Vec2> TutorialPathDrawer::unseenMercenary(const Game::MatchView& match, Vec2 from) const {
  const auto* script = match.frame.Global().modeSpecific.get<TutorialSpecificData>();
  if (!script || script->progress < TutorialProgress::WAIT_BEFORE_GRENADE_STEP ||
      script->progress > TutorialProgress::KILL_NPC_STEP)
    return {};
  std::optional<Vec2> nearest;
  for (auto [entity, npc, live, place] : match.frame.each<SimpleNPC, LiveData, Transform2D>()) {
    if (live.hp == 0) continue;
    if (isOnScreen(place.Position)) return {};
    if (!nearest || sqrDistance(place.Position, from) < sqrDistance(*nearest, from)) nearest = place.Position;
  }
  return nearest;
}

bool TutorialPathDrawer::isOnScreen(Vec2 place) const {
  constexpr float SIDE = 0.1f, BOTTOM = 0.05f, TOP = 0.13f;  // parts of the screen; the guide's words are at the top
  const Vector3 pixel = m_PlayerCamera->gameCamera().toPixel(Game::toWorld(place));
  const float x = pixel.x / float(Screen::get().width), y = pixel.y / float(Screen::get().height);
  return pixel.z > 0 && x > SIDE && x < 1 - SIDE && y > BOTTOM && y < 1 - TOP;
}

// The coin is looked for only now and then; in between, it may have been taken.
std::optional<Vec2> TutorialPathDrawer::nearestCoin(const Game::MatchView& match, Vec2 from) {
  constexpr int CHECK_EVERY = 15;  // frames of the match
  const Frame& f = match.frame;
  if (f.Number > m_LastCheckFrame + CHECK_EVERY) {
    m_LastCheckFrame = f.Number;
    m_Coin = {};
    Fixed least = fixed::LARGEST;
    for (auto [entity, item, data, place] : f.each<TakeableItem, TakeableItemData, Transform2D>()) {
      const bool isCoin = data.common() && *data.common() == CommonItemType::Coin;
      const Fixed distance = sqrDistance(place.Position, from);
      if (isCoin && item.canTake() && distance < least) {
        m_Coin = entity;
        least = distance;
      }
    }
  }
  const auto* place = f.get<Transform2D>(m_Coin);
  return place ? std::optional(place->Position) : std::nullopt;
}

// Draws arrows that move along the path.
void TutorialPathDrawer::show(Sight& sight, const Camera&) {
  constexpr float STEP = 1.9f, FIRST = 1.8f, LAST = 1.2f, SPEED = 3, LONGEST = 26;  // units; SPEED: units a second
  float next = FIRST + float(std::fmod(Time::unscaledNow() * SPEED, STEP)), behind = 0, whole = 0;
  for (size_t i = 1; i < m_Way.size(); i++) whole += (m_Way[i] - m_Way[i - 1]).length();
  const float end = std::min(whole - LAST, LONGEST);
  sight.flats.begin(0, true);
  for (size_t i = 1; i < m_Way.size(); i++) {
    const Vector3 part = m_Way[i] - m_Way[i - 1], ahead = normalized(part), right = cross(Vector3::up(), ahead);
    for (; next < std::min(behind + part.length(), end); next += STEP) {
      const float alpha = clamp01((next - FIRST) / STEP) * clamp01((end - next) / STEP);
      sight.flats.add(m_Way[i - 1] + ahead * (next - behind) + Vector3{0, 0.14f, 0}, right * 0.75f, ahead * 0.75f,
                      m_Color.withAlpha(m_Color.a * alpha), {Flat::Arrow, 0.2f, 1, 0});
    }
    behind += part.length();
  }
}

}  // namespace QV::FTUE
