/*
 * Hands the configured in-game events to the code for their kind, once at the start and then on
 * update. It keeps no state of its own.
 */
#include "simulation/rules/IngameEventSystem.h"

#include "simulation/ai/Ambush.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/ScavengeHunt.h"

void IngameEventSystem::OnInit(Frame& f) {
  for (const IngameEvent& event : f.Config().ingameEvents) {
    if (auto* ambush = event.as<AmbushEvent>()) Ambush::Initialize(f, *ambush);
    if (event.as<ScavengeHuntEvent>()) ScavengeHunt::Initialize(f);
  }
}

void IngameEventSystem::Update(Frame& f) {
  // Once the match has ended, neither ambushes nor the hunt move on.
  if (f.Global().gameEnded) return;
  for (const IngameEvent& event : f.Config().ingameEvents) {
    if (auto* ambush = event.as<AmbushEvent>()) Ambush::Update(f, *ambush);
    if (auto* hunt = event.as<ScavengeHuntEvent>()) ScavengeHunt::Update(f, *hunt);
  }
}
