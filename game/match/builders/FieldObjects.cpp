/*
 * Fills the assets with sizes, guns and agent settings from one JSON file, in which each section
 * maps an asset's path to its values. addFieldObjects parses the file and hands its sections to
 * addAll, which makes one object per entry, picks the read overload by the object's type and moves
 * the object into the assets. The readers throw on a mistake, and these two functions turn that
 * into a report.
 */
#include "game/match/builders/FieldObjects.h"

#include <fstream>

#include "framework/content/config/Cells.h"
#include "framework/content/config/ContentLog.h"
#include "lockstep/navigation/Agents.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/GameObjects.h"
#include "tools/json/json.h"

using nlohmann::json;

// Converts a number from its decimal text. As a double, it could have different values on different devices.
static Fixed number(const json& from) {
  Fixed value;
  // dump() writes a double with the shortest digits that read back the same, so 2.35 in the file
  // arrives here as "2.35".
  if (!readCell(from.dump(), value)) throw std::runtime_error(from.dump() + " is no number");
  return value;
}
static Vec2 vector(const json& from) { return {number(from.at(0)), number(from.at(1))}; }

static void read(const json& from, DynamicGameobjectDefinition& object) {
  const json& size = from.at("halfSize");
  object.shape = size.is_array() ? Shape2D::box(vector(size)) : Shape2D::circle(number(size));
  object.height = number(from.at("height"));
}

static void read(const json& from, AttackDefinition& gun) {
  std::string type = from.at("weaponType");
  std::optional<WeaponType> known = named<WeaponType>(type);
  if (!known) throw std::runtime_error("there is no weapon type " + type);
  gun.weaponType = *known;
  gun.shootHeight = number(from.at("shootHeight"));
  gun.bulletSpawnOffset = vector(from.at("bulletSpawnOffset"));
}

static void read(const json& from, AgentConfig& agent) {
  agent.radius = number(from.at("radius"));
  agent.acceleration = number(from.at("acceleration"));
  agent.distanceLimit = number(from.at("distanceLimit"));
}

template <class Object> static void addAll(Assets& assets, const json& objects, const std::string& file) {
  for (const auto& [path, values] : objects.items()) {
    auto object = std::make_unique<Object>();
    object->path = path;
    // Caught per entry, so that one mistake leaves the other entries to load. Fields read before
    // the mistake keep their values.
    try {
      read(values, *object);
    } catch (const std::exception& e) {
      contentlog::error(file + ": " + path + ": " + e.what());
    }
    assets.add(std::move(object));
  }
}

void addFieldObjects(Assets& assets, const std::string& definitions) {
  const std::string path = definitions + "/FieldObjects.json";
  try {
    json file = json::parse(std::ifstream(path));
    // A missing section ends the loading here: without "guns", the sizes are added but the agents
    // are not.
    addAll<DynamicGameobjectDefinition>(assets, file.at("sizes"), path);
    addAll<AttackDefinition>(assets, file.at("guns"), path);
    addAll<AgentConfig>(assets, file.at("agents"), path);
  } catch (const std::exception& e) {
    contentlog::error(path + ": " + e.what());
  }
}
