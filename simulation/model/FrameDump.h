#pragma once

#include <string>

class Frame;

// The whole state as text, for people who look for the reason of something.
std::string dumpFrame(Frame& f);

// Where two frames differ, one value a line: "entity 12 LiveData.hp: 50 / 49". Empty when they are alike.
std::string difference(Frame& a, Frame& b, int mostLines = 100);
