/*
 * Gathers what a session offers for drawing; the frames are referred to, not copied.
 */
#include "game/match/hub/Moment.h"

namespace QV::Game {

static const Frame& frame(const FrameBase& base) { return static_cast<const Frame&>(base); }

// The interpolation is a fixed-point number with 16 binary places: raw 32768 becomes 0.5.
Moment::Moment(Session& session)
    : game(session),
      verified(frame(session.verified())),
      now(frame(session.predicted())),
      before(frame(session.previous())),
      revised(static_cast<const Frame*>(session.revised())),
      part(float(session.interpolation().raw) / 65536),
      local(session.localSlot(0)) {}

}  // namespace QV::Game
