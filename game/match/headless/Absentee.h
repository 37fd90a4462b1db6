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
     Nowhere,   // he plays
     Anywhere,  // where chance has him land
     High,      // on something that one has to climb; on maps without that, on the highest ground
     Bush,      // in one; touches the stick now and then, and goes on to another bush when the zone closes
     Running,   // away from everybody, and never shoots
     Loud)      // runs away, too, but shoots into the air now and then

class Absentee {
 public:
  explicit Absentee(AbsentAt place) : m_Place(place) {}

  Absentee(const Absentee&) = delete;  // what input() returns refers to this object

  OwnInputs::Poll input();
  void land(HeadlessMatch& match);  // when it has just begun

 private:
  std::vector<Vec2> landings(Frame& f) const;

  AbsentAt m_Place;
  HeadlessMatch* m_Match = nullptr;
};
