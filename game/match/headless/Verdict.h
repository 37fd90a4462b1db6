#pragma once
#include "tools/names/Enum.h"

class Session;

// How a match should end for the first player: for programs that show what he is told then.
ENUM(Verdict, uint8_t, Open, Won, Drawn, Lost)

// Makes the match end with this verdict; call it before each tick. Where points count, it gives them and lets the time
// run out. Elsewhere the players who must not survive fall, one a second. Only two sides that have points can draw.
void bringAbout(Verdict verdict, Session& session);
