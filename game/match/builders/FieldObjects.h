#pragma once
#include <string>

class Assets;

// Adds what stands in content/Definitions/FieldObjects.json: how large everything on the field is, the guns of turrets
// and drones, and how summons move. A mistake is reported, and its object has default values.
void addFieldObjects(Assets& assets, const std::string& definitions);
