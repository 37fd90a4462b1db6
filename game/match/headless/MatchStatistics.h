#pragma once
// How each player played: counted from the events of a match and a look at every frame.
//
//   MatchStatistics statistics;
//   match.onEvent = [&](const RaisedEvent& event) { statistics.hear(match.frame(), event); };
//   while (!match.isOver()) match.tick(), statistics.look(match.frame());

#include "simulation/model/Frame.h"

inline bool isPlayer(PlayerRef who) { return who.valid() && who.slot() < MAX_PLAYERS; }

struct PlayerStatistics {
  int kills = 0, assists = 0;  // of other players
  int deaths = 0, deathsByZone = 0, deathsByNpcs = 0;
  int bullets = 0, hits = 0;  // hits: bullets that hit a player
  int damage = 0;             // to other players
  int abilities = 0, gadgets = 0, items = 0, dashes = 0, revives = 0;
  int aliveTicks = 0, standingTicks = 0;
  int longestStay = 0;  // the longest time, in ticks, that the player stayed within 1 unit of a point

  PlayerStatistics& operator+=(const PlayerStatistics& other);

 private:
  friend class MatchStatistics;
  Vec2 m_Last, m_StayedAt;
  int m_Stay = 0;
};

class MatchStatistics {
 public:
  void hear(Frame& f, const RaisedEvent& event);
  void look(Frame& f);  // once for each tick

  std::array<PlayerStatistics, MAX_PLAYERS> players;
  std::vector<int> fights;  // ticks from a killer's first hit to the kill

 private:
  std::array<std::array<int, MAX_PLAYERS>, MAX_PLAYERS> m_FirstHit{};  // ticks, by victim and attacker; 0: no hit yet
  std::array<std::array<int, MAX_PLAYERS>, MAX_PLAYERS> m_LastHit{};
};
