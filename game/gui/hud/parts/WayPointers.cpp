// Signs at the edge of the screen that point to important things beyond it, and grow as those come closer.
#include "engine/world/Camera.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/effects/AttackSigns.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

// One sign. Init() sets its looks and aim() its size, place and direction; the container calls
// both for each target in each update, as a sign may serve another target than before.
class WayPointerInfo : public Component {
 public:
  void Init(Color color, std::string_view sprite) {
    for (auto& item : m_TeamColoredItems) item->setColor(color);
    m_Status->setSprite(sprite);
  }
  // `way` leads over the ground, from the point that the camera looks at to the target.
  void aim(Vector2 way) {
    constexpr float FAR = 1000;
    const float length = way.length();
    // A target right at the camera's point has no direction; zero avoids a division by almost
    // nothing.
    const Vector2 direction = length > 0.00001f ? way / length : Vector2();
    // 0 at the near range and 1 at the far one. With the default values, a distance of 25 gives
    // 0.5 and a scale of 0.875.
    const float t = clamp01((length - m_MinRange) / (m_MaxRange - m_MinRange));
    object().setLocalScale(Vector3::one() * (m_MaxIconScale + (m_MinIconScale - m_MaxIconScale) * t));
    const Vector2 half = object().parent()->rect()->size() / 2;
    // Goes far out along the direction, then cuts each axis at the edge by itself. With a half
    // size of 960 by 540, the direction (0.6, 0.8) becomes (600, 800) and ends at (600, 540).
    Vector2 place{std::clamp(direction.x * FAR, -half.x, half.x), std::clamp(direction.y * FAR, -half.y, half.y)};
    if (place.y > 0) {               // keeps out of the upper corners, where the weapon's numbers and the friends are
      constexpr float CORNER = 356;  // units, along the upper edge
      // Pulls the sign towards the middle, onto a slanted line that cuts off the corner. With the
      // same half size, (800, 540) is scaled by 960 / 1156 to about (664, 448), while (600, 540)
      // stays.
      place *= std::min(1.f, half.x / (std::abs(place.x) + CORNER * place.y / half.y));
    }
    object().rect()->setAnchoredPosition(place);
    m_ArrowPosition->setLocalRotation(
        Quaternion::degrees({0, 0, toDegrees(std::atan2(direction.y, direction.x)) - 90}));
  }
  FIELDS(m_ArrowPosition, m_Status, m_TeamColoredItems, m_MinIconScale, m_MaxIconScale, m_MinRange, m_MaxRange)

 private:
  Ref<Object> m_ArrowPosition;
  Ref<Image> m_Status;
  std::vector<Ref<Image>> m_TeamColoredItems;
  float m_MinIconScale = 0.75f, m_MaxIconScale = 1, m_MinRange = 10, m_MaxRange = 40;
};
COMPONENT(WayPointerInfo)

class WayPointersContainer : public Component {
 public:
  NEEDS(m_PlayerCamera, m_Resources, m_Attacks)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &WayPointersContainer::OnUpdateGame); }

  // Gathers every target first, then drops those that need no sign, and only then shows the rest,
  // so the add methods needn't care about the view. Attackers differ: their arrows over the head
  // are shown from within addAttackers.
  void OnUpdateGame(const Game::MatchView& match) {
    m_Targets.clear();
    addDownedTeammates(match);
    addCrates(match);
    addNearest<Treasure>(match, "pointer-gift", false);
    addNearest<HeroBoss>(match, "effect-HeroBosses", true);
    addLeader(match);
    addPayload(match);
    addPlaces(match);
    addAttackers(match);
    // What can be seen needs no sign, except an attacker low on the screen, whom the player's
    // thumbs may cover.
    std::erase_if(m_Targets, [&](const Target& target) {
      return isInView(target.at) && !(target.isAttacker && isUnderThumbs(target.at));
    });
    m_Pointers->show(int(m_Targets.size()), [&](int i, Object& pointer) {
      const Target& target = m_Targets[size_t(i)];
      auto& info = *pointer.get<WayPointerInfo>();
      info.Init(target.color, target.sprite);
      const Vector3 way = target.at - m_PlayerCamera->position();
      // The same turn as for the rotated camera's picture: left and right swap, and so do near and
      // far.
      info.aim(Vector2{way.x, way.z} * (m_PlayerCamera->isRotated() ? -1.0f : 1.0f));
    });
  }
  FIELDS(m_Pointers, m_Culprits)

 private:
  struct Target {
    Vector3 at;
    const char* sprite;
    Color color;
    bool isAttacker = false;
  };
  void add(const Vec2& at, const char* sprite, bool isCrowned = false) {
    const auto& colors = Graphic::ColorPreset::get();
    m_Targets.push_back({Game::toWorld(at), sprite, isCrowned ? colors.waypointerCrown : colors.crateTakingProgress});
  }

  // View coordinates run from 0 to 1 across the screen. The depth is tested too, as a point
  // outside its range could still have fitting x and y.
  bool isInView(Vector3 at) const {
    const Vector3 view = m_PlayerCamera->gameCamera().toView(at);
    return view.z > -1 && view.z < 1 && view.x >= 0 && view.x <= 1 && view.y >= 0 && view.y <= 1;
  }

  // The height counts from the lower edge, so this is the bottom 35 percent of the screen.
  bool isUnderThumbs(Vector3 at) const { return m_PlayerCamera->gameCamera().toView(at).y < 0.35f; }

  void addDownedTeammates(const Game::MatchView& match) {
    if (!match.local.valid() || !match.frame.Config().CanRevive()) return;
    const uint8_t team = match.frame.Global().playerHolders[match.local].team;
    for (const PlayerHolder& holder : match.frame.players())
      if (holder.team == team && holder.state == PlayerState::Dead) add(holder.diePosition, "pointer-down");
  }

  void addCrates(const Game::MatchView& match) {
    // A crate counts once its fall timer has run out and while it still has health.
    for (auto [entity, crate, live, place] : match.frame.each<BonusCrate, LiveData, Transform2D>())
      if (live.hp > 0 && crate.toFallTimer <= Fixed()) add(place.Position, "package-variant");
  }

  // Adds at most one target of the kind: the living one closest to the point that the camera looks
  // at, which needn't be the player's own hero.
  template <class Kind> void addNearest(const Game::MatchView& match, const char* sprite, bool isCrowned) {
    const Vec2 eye = Game::toGround(m_PlayerCamera->position());
    const Vec2* nearest = nullptr;
    Fixed least;
    for (auto [entity, kind, live, place] : match.frame.each<Kind, LiveData, Transform2D>()) {
      // Squared distances sort in the same order as real ones, without a root for each entity.
      const Fixed distance = sqrDistance(place.Position, eye);
      if (live.hp > 0 && (!nearest || distance < least)) {
        nearest = &place.Position;
        least = distance;
      }
    }
    if (nearest) add(*nearest, sprite, isCrowned);
  }

  // Points to the player with the most coins, whom all others hunt.
  void addLeader(const Game::MatchView& match) {
    // Null in modes that keep no such data, which ends the search here.
    const auto* plunder = match.frame.Global().modeSpecific.get<PlunderSpecificData>();
    if (!plunder || !match.frame.Config().canShootOtherPlayers) return;
    const PlayerRef leader = plunder->leaderboard[0];
    const auto* shown = match.get<LiveData>();
    // No crown for the hero who is on the screen, whether he is the player's own or one being
    // watched.
    if (!leader.valid() || (shown && shown->myOwner == leader)) return;
    const PlayerHolder& holder = match.frame.Global().playerHolders[leader];
    const auto* place = match.frame.get<Transform2D>(holder.character);
    if (holder.state == PlayerState::Live && place) add(place->Position, "crown", true);
  }

  void addPayload(const Game::MatchView& match) {
    const auto* game = match.frame.Global().modeSpecific.get<PayloadGame>();
    // Without the mode's data or the entity's place, nothing is added.
    const auto* place = game ? match.frame.get<Transform2D>(game->mechRef) : nullptr;
    if (place) add(place->Position, "engine");
  }

  // Points to the places that teams can hold, each in the colour of the team that holds it.
  void addPlaces(const Game::MatchView& match) {
    if (match.frame.Config().gameType != GameType::TeamDominance) return;
    const auto& places = mapData(match.frame).dominancePlaces;
    for (size_t i = 0; i < places.size(); i++)
      m_Targets.push_back({Game::toWorld(places[i].center), "flag", m_Resources->GetPlaceColor(match, i)});
  }

  // Enemies who hit the player have an arrow over their heads; if they are out of view, a sign points to where they
  // stood. Those close beside him have no arrow: a heap of arrows would hide them.
  void addAttackers(const Game::MatchView& match) {
    constexpr float HEAD = 3.15f;  // units above the ground: the attacker's bars begin there
    constexpr int BESIDE = 3;      // units
    const auto* hurt = match.frame.get<Transform2D>(m_PlayerCamera->showedFor);
    std::vector<Vector3> seen;
    for (const auto& attack : m_Attacks->recent(match)) {
      const auto* place = match.frame.get<Transform2D>(attack.attacker);
      const auto* vertical = match.frame.get<TransformVertical>(attack.attacker);
      // Follows the attacker while he is in the frame, at his real height; afterwards, the place
      // of the attack stands in for him.
      const Vector3 at = place ? Game::toWorld(place->Position, vertical ? vertical->Position : Fixed()) : attack.from;
      const bool isHere = place && isInView(at);
      // While he is in view, the target is where he is now, so the filter in OnUpdateGame drops it
      // unless he is under the thumbs. Otherwise it is where he struck from, and that too is
      // dropped if it can be seen.
      m_Targets.push_back({isHere ? at : attack.from, "crosshairs", Graphic::ColorPreset::get().enemy, true});
      // Measured over the ground from the hero whom the camera shows; without that hero, nobody
      // counts as beside him.
      const bool isBeside = hurt && place && (place->Position - hurt->Position).length() < BESIDE;
      if (isHere && !isBeside) seen.push_back(at + Vector3{0, HEAD, 0});
    }
    m_Culprits->show(int(seen.size()), [&](int i, Object& mark) {
      // Raises `mark` above the attacker's bars and name; in units of the canvas.
      constexpr float BARS_HEIGHT = 84;
      const Vector3 view = m_PlayerCamera->gameCamera().toView(seen[size_t(i)]);
      const Vector2 whole = m_Culprits->object().rect()->size();
      // Turns view coordinates into an offset from the middle of the canvas: 0.75 across a width
      // of 1920 gives 480 to the right.
      mark.rect()->setAnchoredPosition({(view.x - 0.5f) * whole.x, (view.y - 0.5f) * whole.y + BARS_HEIGHT});
    });
  }

  Ref<Tiles> m_Pointers, m_Culprits;
  Ref<Game::AttackSigns> m_Attacks;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<Game::GameResourceManager> m_Resources;
  std::vector<Target> m_Targets;
};
COMPONENT(WayPointersContainer)

}  // namespace QV::Gui
