#pragma once
// People for a player who knows nobody yet: sixty clans of them, who become friends, take him in, write to him and
// fight wars.
//
// Who one of them is follows from his id, and how far he has come from the hour. Only what others change is kept: his
// clan, and his rank in it. Whatever he does is a request like any player's, so the same rules hold for him.

#include "outside/gameserver/PlayerRecord.h"

constexpr int64_t HOUR = 3600;

// ---- Who they are. These are answered whether or not they live on this server.

bool isNeighbour(const std::string& playerId);
std::string presentIdOf(const std::string& playerId);  // older files and chats have "neighbour-7"; others keep theirs
json neighbourRecord(Database& database, const std::string& playerId, int64_t now);  // like any player's
void keepNeighbour(Database& database, const std::string& playerId, const json& record);
std::vector<std::string> neighboursOfRank(int64_t rank);  // of the season's ranks, 0 to 13 (the champions)
int64_t trophiesOfNeighbour(const std::string& playerId, int64_t now);
// What his battles brought his clan between two times, in whole hours.
int64_t clanPointsOf(const std::string& neighbour, int64_t from, int64_t until);

// ---- What they do, once they have settled

struct Deed {
  int64_t time;
  std::string neighbour;
  std::string request;  // empty: he writes the form's "text" to his clan, or to the channel that is in it
  Form form;
};
std::optional<ChannelLine> lineOf(Database& database, const Deed& deed);  // none: he is in no clan any more

void settleNeighbours(Database& database);                // founds their clans, once
void letNeighboursPlay(Database& database, int64_t now);  // their clans get the points of the hours since the last time
void planNeighbours(Database& database, int64_t now);     // what they do today of their own accord
std::optional<Deed> dueDeed(Database& database, int64_t now);  // the next one, which nobody gets again
void tellNeighbours(Call& call);  // what a player's request did, which some of them answer a little later
void tellNeighbours(Database& database, const std::string& clan, const std::string& playerId, const json& line,
                    int64_t now);  // what he wrote to his clan
