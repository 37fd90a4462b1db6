#pragma once
// A player who lands and doesn't play, or only runs away. Matches with him measure whether that pays: it mustn't.
//
//   Absentee absentee(AbsentAt::Bush);
//   choice.person = absentee.input();
//   HeadlessMatch match(choice);
//   absentee.land(match);

#include "game/match/headless/HeadlessMatch.h"
#include "tools/names/Enum.h"

ENUM(AbsentAt, uint8_t,
     Nowhere,   // he isn't absent, but plays
     Anywhere,  // where chance makes him land
     High,      // on something that one has to climb; on maps without that, on the highest ground
     Bush,      // in a bush; touches the stick now and then, and goes to another bush when the zone closes
     Running,   // away from everybody, and never shoots
     Loud)      // runs away, too, but shoots into the air now and then

class Absentee {
 public:
  explicit Absentee(AbsentAt place) : m_Place(place) {}

  Absentee(const Absentee&) = delete;  // what input() returns refers to this object

  OwnInputs::Poll input();
  void land(HeadlessMatch& match);  // chooses where the player lands; call it before the match's first tick

 private:
  std::vector<Vec2> landings(Frame& f) const;

  AbsentAt m_Place;
  HeadlessMatch* m_Match = nullptr;
};
