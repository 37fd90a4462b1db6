#include "game/match/hub/Moment.h"

namespace QV::Game {

static Frame& frame(FrameBase& base) { return static_cast<Frame&>(base); }

Moment::Moment(Session& session)
    : game(session),
      verified(frame(session.verified())),
      now(frame(session.predicted())),
      before(frame(session.previous())),
      revised(static_cast<Frame*>(session.revised())),
      part(float(session.interpolation().raw) / 65536),
      local(session.localSlot(0)) {}

}  // namespace QV::Game
