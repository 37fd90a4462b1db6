#pragma once
#include <string>

class Assets;

// How large everything on the field is, the guns of turrets and drones, and how summons move: what stands in
// content/Definitions/FieldObjects.json. Mistakes are reported, and the object concerned has its usual values.
void addFieldObjects(Assets& assets, const std::string& definitions);
