// Draws the way to where a tutorial wants the player to go.
#include "engine/world/Camera.h"
#include "engine/world/Visible.h"
#include "framework/gui/WindowKit.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/TutorialStage.h"

namespace QV::FTUE {
using namespace Gui;

class TutorialPathDrawer : public Visible {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &TutorialPathDrawer::OnUpdateGame, 5); }
  void show(Sight& sight, const Camera& camera) override;
  FIELDS(m_Color)

 private:
  void OnUpdateGame(const Game::MatchView& match);
  std::optional<Vec2> nearestCoin(const Game::MatchView& match, Vec2 from);

  Color m_Color;
  std::vector<Vector3> m_Way;  // its corners, from the hero on
  EntityRef m_Coin;
  int m_LastCheckFrame = 0;
  std::optional<Vec2> m_Goal;
  double m_NextPathTime = 0;  // a new goal is first to be found by the player's own eyes
};
COMPONENT(TutorialPathDrawer)

void TutorialPathDrawer::OnUpdateGame(const Game::MatchView& match) {
  constexpr double PATIENCE = 1.5;  // seconds
  constexpr Fixed NEAR = 4;
  m_Way.clear();
  const auto* hero = match.get<Transform2D>();
  if (!hero || !match.isLocal) return;
  const bool isFirst = match.frame.Config().gameType == GameType::Tutorial;
  const auto goal = isFirst ? TutorialStage::goal(match.frame) : nearestCoin(match, hero->Position);
  if (!goal) return m_Goal.reset();
  if (std::exchange(m_Goal, goal) != goal && isFirst) m_NextPathTime = Time::unscaledNow() + PATIENCE;
  if (Time::unscaledNow() < m_NextPathTime || sqrDistance(*goal, hero->Position) < NEAR) return;
  std::vector<Vec2> corners;
  const NavMesh& mesh = mapData(match.frame).GetMainNavmesh(match.frame);
  mesh.findPath(hero->Position, *goal, match.frame.Global().NavMeshRegions, corners);
  if (corners.empty()) return;
  m_Way.push_back(Game::toWorld(hero->Position));
  for (Vec2 corner : corners) m_Way.push_back(Game::toWorld(corner));
}

// Looked for now and then; meanwhile it may have been taken.
std::optional<Vec2> TutorialPathDrawer::nearestCoin(const Game::MatchView& match, Vec2 from) {
  constexpr int CHECK_EVERY = 15;  // frames of the match
  Frame& f = match.frame;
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

// Arrows that wander along it.
void TutorialPathDrawer::show(Sight& sight, const Camera&) {
  constexpr float STEP = 1.9f, FIRST = 1.8f, LAST = 1.2f, SPEED = 3, LONGEST = 26;  // units, and units a second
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
