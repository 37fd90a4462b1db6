#pragma once

class Frame;

// What stands on the map at the start of each round.
void createBarrels(Frame& f);
void createJumpPads(Frame& f);
void createSmallCrates(Frame& f);
