#pragma once

#include "lockstep/state/Record.h"

class Frame;
struct RuntimePlayer;

// What the heroes of a team give to all its members.
struct TeamBoosts {
  int32_t craftingScrapsBoost = 0;
  Fixed dashCooldownBoost = 1;
  Fixed electricTrapDamageBoost = 1;
  Fixed explosionBonus = 1;
  Fixed healingBoost = 1;
  Fixed kevlarBoost = 1;
  Fixed mechanicalBonus = 1;
  Fixed poleItemsBoost = 1;
  Fixed reloadBoost = 1;
  Fixed scrappingTimeBonus = 1;
  FIELDS(craftingScrapsBoost, dashCooldownBoost, electricTrapDamageBoost, explosionBonus, healingBoost, kevlarBoost,
         mechanicalBonus, poleItemsBoost, reloadBoost, scrappingTimeBonus)

  void Reset() { *this = {}; }
  void AddForPlayer(const RuntimePlayer& data);
  void Refill(Frame& f, uint8_t team);  // from the living members
};
