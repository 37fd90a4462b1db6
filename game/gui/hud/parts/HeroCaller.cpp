// Against the horde, the player's other heroes come to his side as soon as they can.
#include "engine/core/ComponentClass.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

class HeroCaller : public engine::Component {
 public:
  NEEDS(m_LocalInput)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &HeroCaller::OnUpdateGame, EVERY); }

 private:
  static constexpr int EVERY = 60;  // ticks between two calls, so that the heroes come one after the other
  void OnUpdateGame(const Game::MatchView& match) {
    const bool isAnyReady =
        std::ranges::count(match.verified.players(), PlayerState::MissSpawnTime, &PlayerHolder::state) > 0;
    if (isAnyReady && match.frame.Config().gameType == GameType::Survival)
      m_LocalInput->DoCommand(SpawnFriendlyHeroCommand{});
  }
  engine::Ref<Game::LocalInput> m_LocalInput;
};
COMPONENT(HeroCaller)

}  // namespace QV::Gui
