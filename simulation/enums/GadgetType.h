#pragma once
#include "tools/names/Enum.h"

ENUM(GadgetType, uint8_t, Grenade, Spiderling, Turret, ElectricTrap, Mine, HealingPole, BulletShield, InvisibilityPole,
     Medkit, Kevlar,
     NOABILITY)  // an empty gadget slot

inline constexpr int GADGET_TYPES = int(GadgetType::NOABILITY);  // without the empty slot
