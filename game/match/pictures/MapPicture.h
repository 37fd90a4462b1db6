#pragma once
// Pictures of a map from above.

#include "simulation/field/GameMapData.h"
#include "tools/picture/Picture.h"

inline double real(Fixed value) { return double(value.raw) / 65536; }
inline Picture::Point point(Vec2 place) { return {real(place.x), real(place.y)}; }

Picture mapPicture(const GameMapData& map, double pixelsPerUnit, int margin = 0);  // draws the map into a new picture
void drawPlaces(Picture& picture, const GameMapData& map);  // where teams, items and the rest appear
void drawMesh(Picture& picture, const NavMesh& mesh);
