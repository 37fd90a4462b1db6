#pragma once
// How a match felt to its players: whether the winner was still uncertain at half time, how long players were dead, and
// how long nothing happened.
//
//   MatchCourse course;
//   match.onEvent = [&](const RaisedEvent& event) { course.hear(match.frame(), event); };
//   while (!match.isOver()) match.tick(), course.look(match.frame());

#include "simulation/model/Frame.h"

class MatchCourse {
 public:
  void hear(Frame& f, const RaisedEvent& event);
  void look(Frame& f);  // once for each tick

  std::vector<int> firstLives;  // ticks from each player's landing to his first death, or until now if he never died
  int livingTicks = 0, offTicks = 0;  // ticks that players were alive, and dead: the sum of all players
  int aloneTicks = 0;                 // of livingTicks: with no enemy in sight, though some are left
  int longestLull = 0;                // the most ticks in a row in which nobody hurt another player
  int hits = 0, hitsAcrossLevels = 0;
  std::array<int, 2> kills{};  // by team
  int halfTimeLeader() const;  // a team, or a slot where everybody plays alone; -1: a draw

 private:
  static std::vector<int> scores(Frame& f);
  std::array<int, MAX_PLAYERS> m_Landed{}, m_Died{};
  std::vector<std::vector<int>> m_Scores;  // the scores in each second
  int m_LastHit = 0;
};
