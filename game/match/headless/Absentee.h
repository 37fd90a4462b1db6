#pragma once
// Somebody who lands and doesn't play, or only runs away, for measurements: nobody may get far by it.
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
     High,      // on something that one has to climb; where there is nothing, as high as it gets
     Bush,      // and touches the stick now and then; when the zone closes, he goes on to the next one
     Running,   // from everybody, and never shoots
     Loud)      // so, too, but shoots into the air now and then

class Absentee {
 public:
  explicit Absentee(AbsentAt place) : m_Place(place) {}

  Absentee(const Absentee&) = delete;  // matches ask him

  OwnInputs::Poll input();
  void land(HeadlessMatch& match);  // when it has just begun

 private:
  std::vector<Vec2> landings(Frame& f) const;

  AbsentAt m_Place;
  HeadlessMatch* m_Match = nullptr;
};
