#pragma once
// Victims of damage areas: how often they are hurt, and by which of the areas that they stand in.

#include "simulation/model/AreaComponents.h"

class Frame;

namespace DamageAreas {
void StartFrame(Frame& f);                                          // once a frame, before the calls of BeInArea
void BeInArea(Frame& f, EntityRef victim, const DamageArea& area);  // once a frame for each area that he stands in
void ProcessAll(Frame& f);
bool HaveAnyActive(Frame& f, EntityRef victim);  // whether a damage area hurts the victim now
}  // namespace DamageAreas

namespace DamagePath {
void DoUpdate(Frame& f, EntityRef carrier);  // leaves damage areas behind the carrier as it moves
}
