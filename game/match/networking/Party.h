#pragma once
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

class GameModeSetting;

namespace QV::Networking {

// The player's party: friends who stay together, at home and in battles, until he leaves them. The game flow owns it,
// and the room in which they meet at home changes it, too.
struct Party {
  using Mate = Meta::DatabasePlayerInfo;
  using Mates = std::vector<Mate>;

  Events::TeamCreatingState state{};  // NoTeam: he is in none
  Mates mates;                        // the others
  int ownSeat = 0;                    // the player's; the leader has 0
  int number = 0;                     // changes with each party that he joins

  bool isOwn() const { return ownSeat == 0; }     // he leads it
  const Mate* find(const std::string& id) const;  // none: he isn't in it
  Mate* find(const std::string& id) { return const_cast<Mate*>(std::as_const(*this).find(id)); }
  const Mate* absent(const std::string& id) const;  // a mate who isn't there now; none: he is, or is no mate
  const Mate* leader() const;                       // none: it is the player, or nobody knows
  bool isAlone() const;                             // none of his mates is there, if he has any

  bool remove(const std::string& id);  // false: he wasn't in it
  void awaitReturn();                  // of all mates
  void countReady();                   // sets a leader's state: whether all are ready
  void clear() { *this = {.number = number + 1}; }

  static int placesIn(const GameModeSetting& mode);         // for a party, its leader among them
  Mates withoutPlaceIn(const GameModeSetting& mode) const;  // mates who would have to leave the party
  static std::string namesOf(const Mates& mates);           // "Ann, Ben", as far as they are known
};

}  // namespace QV::Networking
