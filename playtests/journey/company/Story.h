#pragma once
// The script of `./run company`, chapter by chapter: two test players, Ann and Ben, play together, each in a game that
// is controlled by touches alone.

#include <functional>
#include <vector>

class Traveller;

struct Chapter {
  enum Who { Ann = 1, Ben = 2, Both = 3 };
  const Who who;  // while one plays, the other looks on
  const char* const name;
  const std::function<bool(Traveller&)> play;  // returns whether the player reached what he wanted
  const bool isAlone = false;                  // the player meets nobody, so his time may pass faster than the clock
  const int seconds = 0;                       // seconds that pass before the chapter, while the phones lie aside
  const bool isDaily = false;                  // played on each of the days that --days asks for
};

const std::vector<Chapter>& story();
