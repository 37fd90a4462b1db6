// The teacher of the second battle.
#include "game/gui/start/BaseTutorialManager.h"

namespace QV::FTUE {

class Tutorial2Manager : public BaseTutorialManager {
 public:
  void CheckAndActivate() override {}
};
COMPONENT(Tutorial2Manager)

}  // namespace QV::FTUE
