#pragma once
// When a round and a match end. A slot that hasn't spawned yet counts as alive.
//
// Between two rounds everything rests: after a while the old round is cleaned up, later the next one starts. A match
// that has ended stays so, since no next round is planned.

#include "lockstep/numbers/Vec2.h"

class Frame;

namespace EndGame {
// To be called after a character's death, with its place. Returns how many players or teams are still alive; 0 when
// this game type doesn't end by deaths.
int CheckGameEnded(Frame& f, Vec2 lastDeathPosition, Fixed h);

// With `force` the time is up: the team or player with the most kills wins, even with fewer than the mode asks for.
void CheckEndHeadhunters(Frame& f, Vec2 lastDeathPosition, Fixed h, bool force);

void SetGameEnded(Frame& f);
void PreinitGame(Frame& f);       // clean-up before the next round
void SetGameRestarted(Frame& f);  // the next round starts
}  // namespace EndGame
