/*
 * Tells the asset system how to create, write and read the classes of assets that a match uses.
 * nameAssetForms sets up a form for each class, and the form calls the serialize function that
 * fits the class. The overloads here serve classes that need more than a plain pass over their
 * fields. The same function writes and reads: it takes the values out of the object, passes them
 * through the serializer, and puts them back or rebuilds the object only after a successful read.
 */
#include "simulation/match/MatchAssets.h"

#include <mutex>

#include "lockstep/machines/Machine.h"
#include "lockstep/navigation/Agents.h"
#include "lockstep/state/AssetForms.h"
#include "lockstep/state/WireForms.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponAttachments.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/LimitedCollider.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/SimulationConfig.h"

static void serialize(decltype(MerceneryDefinition::kind)& kind, FrameSerializer& s) {
  serializeKind<0, uint8_t>(kind, s);
}

static void serialize(GameMapData& map, FrameSerializer& s) {
  // The explicit template argument picks the general template; a plain call would choose this very
  // overload and recurse without end.
  serialize<GameMapData>(map, s);
  std::vector<StaticCollider> colliders = map.colliders();
  std::vector<HeightArea> heights = map.heightAreas();
  serialize(colliders, s);
  serialize(heights, s);
  s.value(map.hash);
  if (colliders.size() > StaticColliders::MOST_COLLIDERS || heights.size() > CellGrid::MOST_BOXES)
    return s.fail("more things than a map can have");
  // When writing, the map already has these values. After a failed read, the lists must not reach
  // it.
  if (!s.reading() || s.failed()) return;
  map.setColliders(std::move(colliders));
  map.setHeightAreas(std::move(heights));
}

static void serialize(NavPolygon& polygon, FrameSerializer& s) {
  constexpr Fixed FARTHEST = 10000;  // meters from the middle of the map; real maps don't reach a hundredth of it
  const auto isNear = [&](Fixed place) { return place > -FARTHEST && place < FARTHEST; };
  serialize(polygon.corners, s);
  s.value(polygon.region);
  const bool isHere =
      std::ranges::all_of(polygon.corners, [&](Vec2 corner) { return isNear(corner.x) && isNear(corner.y); });
  // An area needs at least 3 corners, and regions run from 0 to 63.
  if (polygon.corners.size() < 3 || polygon.region >= 64 || !isHere) s.fail("a navigation polygon that is none");
}

static void serialize(NavMesh& mesh, FrameSerializer& s) {
  // The largest number of corners that a mesh may have. Each edge is compared with all edges near it: with more,
  // loading would take too long.
  constexpr size_t MOST = 8000;
  std::vector<NavPolygon> polygons;
  for (int i = 0; i < mesh.size(); i++)
    polygons.push_back({{mesh.corners(i).begin(), mesh.corners(i).end()}, mesh.region(i)});
  serialize(polygons, s);
  size_t corners = 0;
  for (const NavPolygon& polygon : polygons) corners += polygon.corners.size();
  // This has to fail before the mesh is built, since building it is the slow part. 2000 polygons
  // with 4 corners each make 8000 and still pass.
  if (corners > MOST) s.fail("more ground than a map can have");
  if (s.reading() && !s.failed()) mesh = NavMesh(polygons);
}

static void serialize(Machine& machine, FrameSerializer& s) {
  // Only the text is stored; reading builds the machine from it anew.
  serialize(machine.text, s);
  std::vector<std::string> mistakes;
  if (s.reading() && !s.failed()) machine = std::move(*Behaviour::read("replay", std::string(machine.text), mistakes));
  if (!mistakes.empty()) s.fail("a behaviour graph that this version of the game can't run");
}

template <class T, class... Parameters> static AssetForm form(const char* name, Parameters... parameters) {
  // The parameters are captured by value because the function that creates the asset is called
  // after form has returned.
  return {name, typeid(T), [=] { return std::make_unique<T>(parameters...); },
          [](Asset& asset, FrameSerializer& s) { serialize(static_cast<T&>(asset), s); }};
}

void nameAssetForms() {
  // Each MatchSimulation calls this function from its constructor. The flag lets only the first
  // call register the forms, and calls from other threads wait until that is done.
  static std::once_flag once;
  std::call_once(once, [] {
    setAssetForms({
        form<AgentConfig>("AgentConfig"),
        form<AttackDefinition>("AttackDefinition"),
        form<BattleEffectsConfig>("BattleEffectsConfig"),
        form<BoosterConfigs>("BoosterConfigs"),
        form<BotDifficulties>("BotDifficulties"),
        form<DynamicGameobjectDefinition>("DynamicGameobjectDefinition"),
        form<GadgetConfigs>("GadgetConfigs"),
        form<GameMapData>("GameMapData"),
        form<HeroConfigs>("HeroConfigs"),
        form<Machine>("Machine"),
        form<NavMesh>("NavMesh", std::span<const NavPolygon>()),
        form<NpcDefinitions>("NpcDefinitions"),
        form<SimulationConfig>("SimulationConfig"),
        form<SwipeIgnoreCollider>("SwipeIgnoreCollider"),
        form<TutorialLimitedCollider>("TutorialLimitedCollider"),
        form<WeaponAttachments>("WeaponAttachments"),
        form<WeaponDefinition>("WeaponDefinition"),
        form<WeaponUpgradeDefinition>("WeaponUpgradeDefinition"),
    });
  });
}
