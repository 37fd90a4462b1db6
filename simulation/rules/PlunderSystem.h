#pragma once
// Plunder: whoever holds most coins when the time is up wins. Coins lie on the map and come back; whoever dies loses
// some.

#include "lockstep/numbers/RandomSession.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct PlunderingGameModeConstants;

class PlunderSystem : public System, public ISignalOnPlayerCharacterDie {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;

  static void DoInit(Frame& f, int32_t endFrame);
  static void ProcessTakenCoin(Frame& f, PlayerRef player, int value, EntityRef coin);
  static void KillCoin(Frame& f, EntityRef coin);  // the coin goes away; its place may get a new one later
  static void DropCoins(Frame& f, const PlunderingGameModeConstants& settings, RandomSession& rng, Vec2 position,
                        Fixed h, Vec2 forceVector, int toDrop);
};
