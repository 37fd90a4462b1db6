#pragma once
#include <cstdint>

enum class GadgetType : uint8_t {
  Grenade, Spiderling, Turret, ElectricTrap, Mine, HealingPole, BulletShield, InvisibilityPole, Medkit, Kevlar,
  NOABILITY,  // an empty gadget slot
};
