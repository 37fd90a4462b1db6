#pragma once
#include "tools/names/Enum.h"

class Session;

// How a match should end for the first player. Programs and tests choose it to show the screen of a victory, a draw or
// a defeat.
ENUM(Verdict, uint8_t, Open, Won, Drawn, Lost)

// Makes the match end with this verdict; call it before each tick. In modes with points, it gives the players points
// that suit the verdict, and lets the time run out. In other modes, it kills a player each second until the verdict
// holds. Drawn works only in modes with two sides and points.
void bringAbout(Verdict verdict, Session& session);
