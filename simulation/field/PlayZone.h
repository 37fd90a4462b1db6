#pragma once
// The safe circle of a match, which shrinks in steps, moves its centre and closes in the end. Its numbers come from the
// configuration, its state lies in the frame. A match without a zone answers as if everything were safe.

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/MapState.h"

class Frame;
class GameMapData;
struct ReducingSettings;

class PlayZone {
 public:
  explicit PlayZone(Frame& f);

  void InitMap();    // at the start of each round
  void UpdateMap();  // each frame

  // Rounds of a tournament.
  static int GetTotalRounds(const Frame& f);
  static int GetRoundPlayers(const Frame& f);
  static int GetRoundEndPlayers(const Frame& f);
  static bool IsRoundEnd(const Frame& f, int alivePlayers);

  bool IsInSafeGround(Vec2 position) const;
  bool IsInNextSafeArea(Vec2 position, Fixed moreInsize = 0) const;
  // Like IsInNextSafeArea. When the zone is about to close completely, the present safe area counts instead.
  bool IsInValidSafeArea(Vec2 position) const;
  bool IsInMapCircle(Vec2 position, Fixed moreInsize, bool tolerate = false) const;  // tolerate: also 8 units outside
  Fixed GetMapTotalProgress() const;  // 0 at the start, 1 at the smallest circle

  bool SafeSpawnPoint(Vec2& position) const;
  Vec2 ToSafeDirectionNormalized(Vec2 position) const;
  Vec2 GetRandomPointInPlayArea(Fixed safeRadius, RandomSession& rng) const;
  Vec2 GetRandomPointInNextPlayArea(Fixed safeRadius, RandomSession& rng) const;
  Vec2 GetFarthestPointInPlayArea(Vec2 self, Vec2 danger) const;

 private:
  static size_t round(const Frame& f);
  Fixed hurry(Fixed seconds) const;
  void SetNextCenter();
  Vec2 randomPointAround(Vec2 center, Fixed radius, RandomSession& rng) const;

  Frame& f;
  const GameMapData& m_Map;
  MapAndEnviroment& m_Zone;
  const ReducingSettings* m_Settings = nullptr;  // null, like m_Circle, if the match has no circle
  ReducingData* m_Circle = nullptr;
  Fixed m_MinRadius;
  Fixed m_AreaSize = 1;  // the first circle's radius, as part of the largest possible
};
