#pragma once
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

class GameModeSetting;

namespace QV::Networking {

// The player's party: friends who stay together, in the menu and in battles, until he leaves them. The game flow owns
// it, and the room in which they meet between battles changes it, too.
struct Party {
  using Mate = Meta::DatabasePlayerInfo;
  using Mates = std::vector<Mate>;

  Events::TeamCreatingState state{};  // NoTeam: the player is in no party
  Mates mates;                        // the other members
  int ownSeat = 0;                    // the player's; the leader has 0
  int number = 0;                     // changes with each party that he joins
  bool isReturning = false;           // he is on the way back into the party's room, or waits until it opens
  double matesFightUntil = 0;         // unscaled time: by then, mates are back from a battle that he left early

  bool isOwn() const { return ownSeat == 0; }     // he leads it
  const Mate* find(const std::string& id) const;  // null: no mate has this id
  Mate* find(const std::string& id) { return const_cast<Mate*>(std::as_const(*this).find(id)); }
  const Mate* absent(const std::string& id) const;  // the mate, if he isn't there now; else null
  const Mate* leader() const;                       // null: the player leads, or the leader isn't known
  bool isAlone() const;                             // none of his mates is there, if he has any
  bool isJoining() const;                           // he has used the party's code, but isn't let in yet

  bool remove(const std::string& id);  // false: he wasn't in it
  void awaitReturn();                  // marks all mates as away, but coming back
  void countReady();                   // if the player leads: sets `state` to AllReady or WaitingTillAllReady
  void clear() { *this = {.number = number + 1}; }

  static int placesIn(const GameModeSetting& mode);         // the most members of a party, its leader included
  Mates withoutPlaceIn(const GameModeSetting& mode) const;  // mates who would have to leave the party
  static std::string namesOf(const Mates& mates);           // "Ann, Ben", as far as they are known
};

}  // namespace QV::Networking
