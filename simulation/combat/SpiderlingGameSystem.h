#pragma once

#include "simulation/combat/HeroConfig.h"
#include "simulation/model/System.h"

struct NewSpiderling {
  Fixed rotation;
  int32_t dieFrame = 0;
  int8_t quality = 0;
  uint16_t damage = 0;
  uint16_t hp = 0;
  Fixed speed;
  uint16_t startDelayms = 0;
  bool isGadget = false;  // else a hero's ability made it
};

// Spiderlings wait for a moment, run after their prey and explode on it.
class SpiderlingGameSystem : public System {
 public:
  void Update(Frame& f) override;

  static EntityRef CreateSpiderling(Frame& f, const Hero& hero, const NewSpiderling& spiderling);
};
