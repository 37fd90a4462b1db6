#pragma once
// Tells how a match unfolds and what came of it: for people, or as one line for programs.
//
//   MatchReport report(match, false);
//   while (!match.isOver()) match.tick(), report.look();
//   report.finish();

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/MatchStatistics.h"

class MatchReport {
 public:
  MatchReport(HeadlessMatch& match, bool json);

  void look();  // after each tick
  void finish() const { m_Json ? writeJson() : writeTable(); }

 private:
  void hear(const RaisedEvent& event);
  void say(const std::string& text) const;
  void tellErrors() const;
  std::string nameOfPlayer(PlayerRef player) const;
  std::string state() const;  // how the match stands, in terms of its mode
  int placeOf(const PlayerHolder& holder) const;
  double ticksPerSecond() const;
  double slowestHundredth() const;  // milliseconds that 99 of 100 ticks stay below
  void writeJson() const;
  void writeTable() const;

  HeadlessMatch& m_Match;
  bool m_Json;
  MatchStatistics m_Statistics;
  int m_Ticks = 0;
  int64_t m_Clock;                   // CPU time at which the tick began
  std::vector<int64_t> m_TickTimes;  // in CPU time, which other programs don't lengthen
};
