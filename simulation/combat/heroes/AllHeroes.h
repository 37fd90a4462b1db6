#pragma once
// For the few files that need each hero's own class; all others include HeroConfigs.h.

#include "simulation/combat/heroes/Akira.h"
#include "simulation/combat/heroes/Apex.h"
#include "simulation/combat/heroes/Ares.h"
#include "simulation/combat/heroes/BigBob.h"
#include "simulation/combat/heroes/Breach.h"
#include "simulation/combat/heroes/Dolph.h"
#include "simulation/combat/heroes/Dutch.h"
#include "simulation/combat/heroes/Fitz.h"
#include "simulation/combat/heroes/Goro.h"
#include "simulation/combat/heroes/JackO.h"
#include "simulation/combat/heroes/Jenn.h"
#include "simulation/combat/heroes/Leon.h"
#include "simulation/combat/heroes/Lily.h"
#include "simulation/combat/heroes/Lockheart.h"
#include "simulation/combat/heroes/Maverick.h"
#include "simulation/combat/heroes/Murphy.h"
#include "simulation/combat/heroes/Riko.h"
#include "simulation/combat/heroes/Sarah.h"
#include "simulation/combat/heroes/Smoke.h"
#include "simulation/combat/heroes/Tommy.h"
#include "simulation/combat/heroes/Zoe.h"

// In the order of their abilities (PlayerAbility): EACH_HERO(ITS) is ITS(BigBob), ITS(Akira) and so on.
#define EACH_HERO(ITS)                                                                                              \
  ITS(BigBob), ITS(Akira), ITS(Dolph), ITS(Lily), ITS(Fitz), ITS(Sarah), ITS(Murphy), ITS(Goro), ITS(JackO),        \
      ITS(Tommy), ITS(Dutch), ITS(Smoke), ITS(Lockheart), ITS(Ares), ITS(Jenn), ITS(Maverick), ITS(Riko), ITS(Zoe), \
      ITS(Leon), ITS(Breach), ITS(Apex)
