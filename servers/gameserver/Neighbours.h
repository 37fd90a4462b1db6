#pragma once
// Neighbours are simulated players, for a player who knows nobody yet: sixty clans of people who become his friends,
// take him in, write to him and fight wars.
//
// A neighbour's name, heroes and strength follow from his id, his progress from the present hour. Only what others
// change is kept: his clan, and his rank in it. Whatever he does is a request like any player's, so the same rules hold
// for him.

#include "servers/gameserver/PlayerRecord.h"

constexpr int64_t HOUR = 3600;

// ---- Who they are. These functions also work on a server without neighbours.

bool isNeighbour(const std::string& playerId);
std::string presentIdOf(const std::string& playerId);  // replaces ids of older files, such as "neighbour-7"
json neighbourRecord(Database& database, const std::string& playerId, int64_t now);  // like any player's
void keepNeighbour(Database& database, const std::string& playerId, const json& record);
std::vector<std::string> neighboursOfRank(int64_t rank);  // of the season's ranks, 0 to 13 (the champions)
int64_t trophiesOfNeighbour(const std::string& playerId, int64_t now);
// The points that a neighbour's battles brought his clan between two times, each rounded down to the full hour.
int64_t clanPointsOf(const std::string& neighbour, int64_t from, int64_t until);

// ---- What they do, once they have settled

struct Deed {
  int64_t time;
  std::string neighbour;
  std::string request;  // empty: he writes the form's "text" to his clan, or to the form's "channel"
  Form form;
};
// The line that a deed without a request writes. None: it was meant for the neighbour's clan, which he has left, or for
// the global channel, where neighbours are silent while players talk.
std::optional<ChannelLine> lineOf(Database& database, const Deed& deed);

void settleNeighbours(Database& database);                // founds their clans, once
void letNeighboursPlay(Database& database, int64_t now);  // their clans get the points of the hours since the last call
void planNeighbours(Database& database, int64_t now);     // plans what they do today of their own accord
// The next deed whose time has come; it is removed from the plan. None: no deed is due.
std::optional<Deed> dueDeed(Database& database, int64_t now);
void tellNeighbours(Call& call);  // tells them of a player's request, which some of them answer a little later
void tellNeighbours(Database& database, const std::string& clan, const std::string& playerId, const json& line,
                    int64_t now);  // tells them what a player wrote to his clan
