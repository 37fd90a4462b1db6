#pragma once
// Victims of damage areas: how often they are hurt, and by which of the areas that they stand in.

#include "simulation/model/AreaComponents.h"

class Frame;

namespace DamageAreas {
void StartFrame(Frame& f);                                          // before the physics tells who stands where
void BeInArea(Frame& f, EntityRef victim, const DamageArea& area);  // once for each area and frame
void ProcessAll(Frame& f);
bool HaveAnyActive(Frame& f, EntityRef victim);  // does the ground hurt it now?
}  // namespace DamageAreas

namespace DamagePath {
void DoUpdate(Frame& f, EntityRef carrier);  // leaves damage areas on the carrier's way
}
