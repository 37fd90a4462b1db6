#pragma once
// What is needed to draw a running match at one moment.

#include "lockstep/session/Session.h"
#include "simulation/model/Frame.h"

namespace QV::Game {

struct Moment {
  explicit Moment(Session& session);

  Session& game;
  const Frame& verified;  // certain, but older; use it for scores, places, and which entities have a view
  const Frame& now;       // predicted: what a player sees
  const Frame& before;    // a tick earlier
  const Frame* revised;   // the tick that was drawn last, simulated again with newer inputs; null: it wasn't
  float part;             // of the way from `before` to `now`
  PlayerRef local;
};

// The match through the eyes of one hero, usually one's own.
struct MatchView : Moment {
  MatchView(const Moment& moment, EntityRef shown, bool isLocal)
      : Moment(moment), frame(moment.now), shown(shown), isLocal(isLocal) {}

  const Frame& frame;  // `now`
  EntityRef shown;     // the hero; none while he is dead or not there yet
  bool isLocal;

  template <class T> const T* get() const { return frame.get<T>(shown); }  // of the hero
};

}  // namespace QV::Game
