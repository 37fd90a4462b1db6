// The teacher of the first battle. Its rules know how far the player is; he says what each step means on the screen.
#include "game/gui/start/BaseTutorialManager.h"
#include "simulation/model/Events.h"

namespace QV::FTUE {

class TutorialManager : public BaseTutorialManager {
 public:
  void CheckAndActivate() override { hear(&TutorialManager::OnTutorialProgress); }

 private:
  void OnTutorialProgress(const EventTutorialProgress& event, int32_t) {
    if (event.newStep == TutorialProgress::SPAWN_STEP)
      delayedCall(this, 0.5f, [this] { m_Input->DoCommand(SpawnCommand{.doSpawn = true}); });
  }
};
COMPONENT(TutorialManager)

}  // namespace QV::FTUE
