#pragma once
// Everything about a map that lies still: where play and spawns are, how high the ground is, which navigation mesh
// serves which part. Its colliders are the base class.
//
// The ground is flat but for height areas: turned rectangles whose top one can stand on. Under a floating one there is
// room, so the ground of a place depends on how high one is already.

#include "lockstep/navigation/NavMesh.h"
#include "lockstep/physics/Physics.h"
#include "simulation/rules/MapAreas.h"

class Frame;

struct BarrelData {
  Vec2 barrelPosition;
  Fixed hPos;
  int32_t regionIndex = -1;  // of the navigation, closed until the barrel explodes
  bool isBig = false;
};

// A platform, or a ramp whose height changes along its own x axis.
struct HeightArea {
  Shape2D box;  // half extents
  Vec2 center;
  Fixed rotation;
  Fixed fromHeight;  // the underside: lower feet walk below it
  Fixed sideHeigh;   // the top; of a ramp, that of its higher end
  Fixed middleHeigh;
  Fixed fractOffset;  // share of the width that stays at middleHeigh
  bool isFlat = true;  // rises from one end to the other, not from the middle to both

  bool isRamp() const { return middleHeigh != sideHeigh; }
};

// A part of the map with a navigation mesh of its own, such as a roof.
struct NavMeshArea {
  Vec2 center, halfSize;
  Fixed rotation;
  Fixed h;  // lowest height that it serves
  AssetRef navmesh;
};

// An edge that lifts characters up.
struct TeleportEdge {
  Vec2 position;
  Fixed topH, downH;
};

// From the middle of the map to each team's end.
struct PayloadPath {
  struct PathCheckpoint {
    Vec2 position;
    Fixed distanceFromPrevious;
  };
  struct TeamPath {
    Fixed totalPath;
    std::vector<PathCheckpoint> checkpoints;
  };
  Vec2 middlePoint;
  std::array<TeamPath, 2> paths;
};

class GameMapData final : public StaticColliders {
 public:
  MapArea mapAreaDefinition;
  std::vector<Spawnpoint> playerSpawnAreasByTeam, weaponSpawnPoints, bonusSpawnPoints, zombieSpawnPoints, smallCratePositions;
  std::vector<Spawnpoint> offMapAreas;  // holes in the area
  std::vector<BarrelData> barrels;
  std::vector<Circle> jumpPads, dominancePlaces;
  std::vector<int32_t> modeSpecificColliders;  // switched on when a match starts
  std::vector<TeleportEdge> teleportHAreas;
  std::vector<NavMeshArea> navmeshAreas;
  AssetRef mainNavMesh, giantNavMesh;  // the second is for cars
  PayloadPath payloadPath;

  void setHeightAreas(std::vector<HeightArea> areas);
  const std::vector<HeightArea>& heightAreas() const { return m_HeightAreas; }

  // The highest surface that a footprint touches and whose underside isn't above `expectedHeigh`, the feet. 0 if none.
  Fixed GetHeightForPosition(Vec2 position, Fixed expectedHeigh, Fixed radius) const;
  // How high the feet may come under the lowest underside above.
  Fixed GetMaxYForPosition(Vec2 position, Fixed expectedH, Fixed height, Fixed radius) const;
  // Whether an edge is near that a hook could reach.
  bool IsNearUpperRoof(Vec2 position, Fixed h, Fixed characterRadius, Fixed characterHeight) const;
  Fixed GetTeleportH(Vec2 position, Fixed checkH) const;  // -1: no such edge

  const NavMesh& GetMainNavmesh(const Frame& f) const { return mesh(f, mainNavMesh); }
  const NavMesh& GetGiantNavmesh(const Frame& f) const { return mesh(f, giantNavMesh); }
  const NavMesh& GetNavmesh(const Frame& f, Vec2 position, Fixed h) const;

  bool IsInside(Vec2 pos) const { return mapAreaDefinition.IsInside(pos); }
  bool IsInsideOffmapPart(Vec2 pos) const;
  bool IsValidPointInside(Vec2 pos) const { return IsInside(pos) && !IsInsideOffmapPart(pos); }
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
