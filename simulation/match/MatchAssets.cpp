#include "simulation/match/MatchAssets.h"

#include <stdexcept>
#include <typeinfo>

#include "lockstep/machines/Machine.h"
#include "lockstep/navigation/Agents.h"
#include "lockstep/state/WireForms.h"
#include "simulation/ai/Behaviour.h"
#include "simulation/ai/BotDifficulties.h"
#include "simulation/ai/NpcDefinitions.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponAttachments.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/rules/GameMapData.h"
#include "simulation/rules/LimitedCollider.h"

static void serialize(decltype(MerceneryDefinition::kind)& kind, FrameSerializer& s) { serializeKind<0, uint8_t>(kind, s); }

static void serialize(GameMapData& map, FrameSerializer& s) {
  serialize<GameMapData>(map, s);
  std::vector<StaticCollider> colliders = map.colliders();
  std::vector<HeightArea> heights = map.heightAreas();
  serialize(colliders, s);
  serialize(heights, s);
  s.value(map.hash);
  if (!s.reading() || s.failed()) return;
  map.setColliders(std::move(colliders));
  map.setHeightAreas(std::move(heights));
}

static void serialize(NavPolygon& polygon, FrameSerializer& s) {
  serialize(polygon.corners, s);
  s.value(polygon.region);
  if (polygon.corners.size() < 3 || polygon.region >= 64) s.fail("a navigation polygon that is none");
}

static void serialize(NavMesh& mesh, FrameSerializer& s) {
  std::vector<NavPolygon> polygons;
  for (int i = 0; i < mesh.size(); i++) polygons.push_back({{mesh.corners(i).begin(), mesh.corners(i).end()}, mesh.region(i)});
  serialize(polygons, s);
  if (s.reading() && !s.failed()) mesh = NavMesh(polygons);
}

static void serialize(Machine& machine, FrameSerializer& s) {
  serialize(machine.text, s);
  std::vector<std::string> mistakes;
  if (s.reading() && !s.failed()) machine = std::move(*Behaviour::read("replay", std::string(machine.text), mistakes));
  if (!mistakes.empty()) s.fail("a behaviour graph that this version of the game can't run");
}

namespace {
struct Kind {
  std::string name;
  const std::type_info& type;
  std::function<std::unique_ptr<Asset>()> make;
  void (*serialize)(Asset& asset, FrameSerializer& s);
};

template <class T, class... Parameters> Kind kind(const char* name, Parameters... parameters) {
  return {name, typeid(T), [=] { return std::make_unique<T>(parameters...); }, [](Asset& asset, FrameSerializer& s) { serialize(static_cast<T&>(asset), s); }};
}

const std::vector<Kind>& kinds() {
  static const std::vector<Kind> all{
      kind<AgentConfig>("AgentConfig"),
      kind<AttackDefinition>("AttackDefinition"),
      kind<BattleEffectsConfig>("BattleEffectsConfig"),
      kind<BoosterConfigs>("BoosterConfigs"),
      kind<BotDifficulties>("BotDifficulties"),
      kind<DynamicGameobjectDefinition>("DynamicGameobjectDefinition"),
      kind<GadgetConfigs>("GadgetConfigs"),
      kind<GameMapData>("GameMapData"),
      kind<HeroConfigs>("HeroConfigs"),
      kind<Machine>("Machine"),
      kind<NavMesh>("NavMesh", std::span<const NavPolygon>()),
      kind<NpcDefinitions>("NpcDefinitions"),
      kind<SimulationConfig>("SimulationConfig"),
      kind<SwipeIgnoreCollider>("SwipeIgnoreCollider"),
      kind<TutorialLimitedCollider>("TutorialLimitedCollider"),
      kind<WeaponAttachments>("WeaponAttachments"),
      kind<WeaponDefinition>("WeaponDefinition"),
      kind<WeaponUpgradeDefinition>("WeaponUpgradeDefinition"),
  };
  return all;
}

const Kind& kindOf(const Asset& asset) {
  for (const Kind& kind : kinds())
    if (kind.type == typeid(asset)) return kind;
  throw std::runtime_error("The asset " + asset.Path + " has a class without a form for replays.");
}
}  // namespace

std::vector<uint8_t> saveAssets(const Assets& assets) {
  return written([&](FrameSerializer& s) {
    auto count = int32_t(assets.all().size());
    s.value(count);
    for (auto& [id, asset] : assets.all()) {
      const Kind& kind = kindOf(*asset);
      std::string name = kind.name;
      serialize(name, s);
      serialize(asset->Id, s);
      serialize(asset->Path, s);
      kind.serialize(*asset, s);
    }
  });
}

std::string loadAssets(Assets& assets, std::span<const uint8_t> data) {
  return readFrom(data, [&](FrameSerializer& s) {
    int32_t count = 0;
    s.value(count);
    for (int32_t i = 0; i < count && !s.failed(); i++) {
      std::string name, path;
      AssetRef id;
      serialize(name, s);
      serialize(id, s);
      serialize(path, s);
      auto kind = std::find_if(kinds().begin(), kinds().end(), [&](const Kind& kind) { return kind.name == name; });
      if (kind == kinds().end()) return s.fail("an asset of an unknown class");
      std::unique_ptr<Asset> asset = kind->make();
      kind->serialize(*asset, s);
      asset->Id = id;
      asset->Path = path;
      if (!s.failed()) assets.add(std::move(asset));
    }
  });
}
