#pragma once
#include "tools/names/Enum.h"

class Session;

// How a match ends for the first player: for those who want to see what he is told then.
ENUM(Verdict, uint8_t, Open, Won, Drawn, Lost)

// To be called before each tick. Where points count, it gives them and lets the time run out; elsewhere whoever stands
// in the way falls, one a second. Only two sides that count can draw.
void bringAbout(Verdict verdict, Session& session);
