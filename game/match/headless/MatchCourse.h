#pragma once
// How a match felt to its players: whether its end was open, how long they were dead, and how long nothing happened.
//
//   MatchCourse course;
//   match.onEvent = [&](const RaisedEvent& event) { course.hear(match.frame(), event); };
//   while (!match.isOver()) match.tick(), course.look(match.frame());

#include "simulation/model/Frame.h"

class MatchCourse {
 public:
  void hear(Frame& f, const RaisedEvent& event);
  void look(Frame& f);  // once for each tick

  std::vector<int> firstLives;        // ticks from each player's landing to his first death; whoever never died: to now
  int livingTicks = 0, offTicks = 0;  // alive and dead: summed up over all players, since each first landed
  int aloneTicks = 0;                 // of livingTicks: with no enemy in sight, though some are left
  int longestLull = 0;                // the most ticks in a row in which nobody hurt another player
  int hits = 0, hitsAcrossLevels = 0;
  std::array<int, 2> kills{};  // by team
  int halfTimeLeader() const;  // a team, or a slot where everybody plays alone; -1: a draw

 private:
  static std::vector<int> scores(Frame& f);
  std::array<int, MAX_PLAYERS> m_Landed{}, m_Died{};
  std::vector<std::vector<int>> m_Scores;  // of each second
  int m_LastHit = 0;
};
