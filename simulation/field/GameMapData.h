#pragma once
// Everything about a map that never changes: where one can play and spawn, how high the ground is, which navigation
// mesh serves which part. The base class holds the map's colliders.
//
// The ground is flat but for height areas: turned rectangles whose top one can stand on. One can also walk under those
// that float, so the ground at a place depends on how high one stands already.

#include <map>

#include "lockstep/navigation/NavMesh.h"
#include "lockstep/physics/Physics.h"
#include "simulation/field/MapAreas.h"

class Frame;
struct Payload;
struct Transform2D;

struct BarrelData {
  Vec2 barrelPosition;
  Fixed hPos;
  int32_t regionIndex = -1;  // region of the navigation that stays closed until the barrel explodes
  bool isBig = false;
  FIELDS(barrelPosition, hPos, regionIndex, isBig)
};

// A platform, or a ramp whose height changes along its own x axis.
struct HeightArea {
  Shape2D box;  // half extents
  Vec2 center;
  Fixed rotation;
  Fixed fromHeight;    // the underside; characters whose feet are lower walk below the area
  Fixed sideHeigh;     // height of the top's highest point
  Fixed middleHeigh;   // height of the top's lowest point; on a platform, the same as sideHeigh
  Fixed fractOffset;   // share of a ramp's length that is level: at its higher end, or in the middle if !isFlat
  bool isFlat = true;  // of a ramp. true: one slope from end to end; false: two slopes, from the middle up to each end
  FIELDS(box, center, rotation, fromHeight, sideHeigh, middleHeigh, fractOffset, isFlat)

  bool isRamp() const { return middleHeigh != sideHeigh; }
};

// A raised part of the map: where walkers come up, which navigation mesh serves it, and over which edges they get off.
struct NavMeshArea {
  struct Edge {
    Vec2 point, direction;  // from the point to point + direction
    bool inMain = true;     // walkers who get off over this edge land on the main mesh
    FIELDS(point, direction, inMain)
  };
  Vec2 center, halfSize;
  Fixed rotation;
  Fixed h;  // walkers lower than this are below the area, not on it
  AssetRef navmesh;
  std::vector<Vec2> enterPoints;
  std::vector<Edge> border;
  FIELDS(center, halfSize, rotation, h, navmesh, enterPoints, border)

  bool IsInside(Vec2 position) const;
  // The nearest place on this area that is `margin` away from its edge.
  Vec2 awayFromEdge(Vec2 position, Fixed margin) const;
  Vec2 ComputeNearLeavePoint(Vec2 from) const;
  Vec2 ComputeCrossLeavePoint(Vec2 from, Vec2 to) const;
};

// A house that one can enter. Its walls are colliders like all others. This record tells who is inside, for aiming and
// for what falls from the sky, and how to draw the house.
struct Building {
  struct Door {
    // `place` is the doorway's middle on the wall's outer face, `outward` the direction out of the house.
    Vec2 place, outward;
    Fixed width;
    FIELDS(place, outward, width)
  };
  std::string name;  // of the map's piece, such as "hall"
  Spawnpoint box;    // the floor with the walls around it; box.height is the floor's vertical position
  Fixed high;        // height of the house above its floor
  std::vector<Door> doors;
  FIELDS(name, box, high, doors)
};

// How a part of the ground looks. No rule reads it.
struct GroundPatch {
  std::string name;
  Shape2D shape;
  Vec2 center;
  Fixed rotation;
};

// A spot on a ladder. A character that touches this spot is lifted from the height downH up to topH.
struct TeleportEdge {
  Vec2 position;
  Fixed topH, downH;
  FIELDS(position, topH, downH)
};

// The path along which teams push the mech, from the middle of the map to each team's end.
struct PayloadPath {
  struct PathCheckpoint {
    Vec2 position;
    Fixed distanceFromPrevious;
    FIELDS(position, distanceFromPrevious)
  };
  struct TeamPath {
    Fixed totalPath;
    std::vector<PathCheckpoint> checkpoints;
    FIELDS(totalPath, checkpoints)
  };
  Vec2 middlePoint;
  std::array<TeamPath, 2> paths;
  FIELDS(middlePoint, paths)

  // How much of its side's path the mech has walked, from 0 to 1.
  Fixed ComputePathPercent(const Payload& mech, const Transform2D& transform) const;
  Vec2 GetCheckpoint(int team, int part) const;                                       // beyond the end, the last one
  Vec2 GetTargetPoint(const Payload& mech) const { return pointAhead(mech, 0); }      // where it walks now
  Vec2 GetNextTargetPoint(const Payload& mech) const { return pointAhead(mech, 1); }  // the one after that

 private:
  Vec2 pointAhead(const Payload& mech, int further) const;
};

class GameMapData final : public StaticColliders {
 public:
  MapArea mapAreaDefinition;
  std::vector<Spawnpoint> playerSpawnAreasByTeam, weaponSpawnPoints, bonusSpawnPoints, zombieSpawnPoints,
      smallCratePositions;
  std::vector<Spawnpoint> offMapAreas;  // holes in the playable area
  std::vector<Building> buildings;
  std::vector<BarrelData> barrels;
  std::vector<Circle> jumpPads, dominancePlaces;
  std::vector<int32_t> modeSpecificColliders;  // indexes in colliders(); despite the name, every mode switches them on
  std::vector<TeleportEdge> teleportHAreas;
  std::vector<NavMeshArea> navmeshAreas;
  AssetRef mainNavMesh, giantNavMesh;  // giantNavMesh is for cars
  PayloadPath payloadPath;
  std::vector<GroundPatch> ground;          // later ones lie on top
  std::map<std::string, uint32_t> colours;  // 0xRRGGBB, by the name of a patch or collider
  uint64_t hash = 0;                        // computed from all that rules read; must be equal for all participants
  FIELDS(mapAreaDefinition, playerSpawnAreasByTeam, weaponSpawnPoints, bonusSpawnPoints, zombieSpawnPoints,
         smallCratePositions, offMapAreas, buildings, barrels, jumpPads, dominancePlaces, modeSpecificColliders,
         teleportHAreas, navmeshAreas, mainNavMesh, giantNavMesh, payloadPath)

  void setHeightAreas(std::vector<HeightArea> areas);
  const std::vector<HeightArea>& heightAreas() const { return m_HeightAreas; }

  // Height of the ground for feet at the height `expectedHeigh`: the highest top of a height area within `radius`.
  // Areas whose `fromHeight` is above the feet don't count: they are too high a step, or a bridge overhead. 0 without
  // any area.
  Fixed GetHeightForPosition(Vec2 position, Fixed expectedHeigh, Fixed radius) const;
  // How high the feet of a character of this height can get before its head touches what is above.
  Fixed GetMaxYForPosition(Vec2 position, Fixed expectedH, Fixed height, Fixed radius) const;
  // Whether a roof's edge is near enough for a grappling hook.
  bool IsNearUpperRoof(Vec2 position, Fixed h, Fixed characterRadius, Fixed characterHeight) const;
  Fixed GetTeleportH(Vec2 position, Fixed checkH) const;  // top of the TeleportEdge there; -1: none

  const NavMesh& GetMainNavmesh(const Frame& f) const { return mesh(f, mainNavMesh); }
  const NavMesh& GetGiantNavmesh(const Frame& f) const { return mesh(f, giantNavMesh); }
  const NavMesh& GetNavmesh(const Frame& f, Vec2 position, Fixed h) const;
  const NavMeshArea* GetNavmeshArea(Vec2 position, Fixed h) const;  // null: on the main mesh
  // Where to get off the raised part at this position, on the way to the target. The target itself, if nothing is
  // raised there.
  Vec2 GetPointOnEdgeOfNavmesh(Vec2 position, Fixed h, Vec2 target) const;

  bool IsInside(Vec2 pos) const { return mapAreaDefinition.IsInside(pos); }
  bool IsInsideOffmapPart(Vec2 pos) const;
  const Building* buildingAt(Vec2 pos) const;  // null: open ground
  bool IsInsideHideableBuilding(Vec2 pos) const { return buildingAt(pos); }
  // Whether something, or somebody, may come down from the sky there.
  bool isOpenToSky(Vec2 pos) const { return !IsInsideOffmapPart(pos) && !IsInsideHideableBuilding(pos); }
  bool IsValidPointInside(Vec2 pos) const { return IsInside(pos) && isOpenToSky(pos); }
  bool IsInsidePlayerSpawnarea(Vec2 position, int areaIndex) const;
  Vec2 GetRandomPointForPlayer(Frame& f, int areaIndex, const MapAndEnviroment* zone) const;
  bool GetRandomPointOnMainNavmesh(Frame& f, Vec2& position) const;

 private:
  const NavMesh& mesh(const Frame& f, AssetRef id) const;

  std::vector<HeightArea> m_HeightAreas;
  std::vector<PlacedShape> m_Placed;
  CellGrid m_HeightGrid;
};

const GameMapData& mapData(const Frame& f);
