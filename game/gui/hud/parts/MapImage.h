#pragma once
// A match's map as a drawing, as large as its rectangle allows. Objects below it are placed by points of the map:
//
//   marker.setAnchoredPosition(m_Map->pointOf(holder.spawnPosition));

#include "engine/interface/Graphic.h"
#include "lockstep/numbers/Vec2.h"

class GameMapData;

namespace QV::Gui {

class MapImage : public engine::Graphic {
 public:
  void show(const GameMapData& map, bool isRotated);  // isRotated: the other end of the map is up
  engine::Vector2 pointOf(Vec2 place) const;          // from the middle of the rectangle
  Vec2 placeOf(engine::Vector2 point) const;
  float unit() const;  // how long one unit of the map is in the drawing
  // Fills its parent with the part of the map around `place`, which is `across` units wide. Nothing beyond the field is
  // seen.
  void lookAt(Vec2 place, float across);
  // Makes the map's frame as large as its parent allows, but leaves the heights `above` and `below` free.
  static void fitFrame(engine::Rect& frame, const GameMapData& map, float above, float below);

 protected:
  void draw(engine::Drawing& drawing, const engine::Plane& plane) override;

 private:
  static engine::Vector2 halfOf(const GameMapData& map);  // half of the field's size, in units of the map
  const GameMapData* m_Map = nullptr;                     // an asset of the match that is shown
  bool m_IsRotated = false;
};

}  // namespace QV::Gui
