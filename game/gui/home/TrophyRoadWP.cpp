#include "framework/gui/Window.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// The player's trophies, and what the next ones bring him.
class TrophyRoadWP : public GUIElement {
 public:
  void Construct(Meta::TrophyManager& trophies, Meta::TrophyRoadManager& road) {
    m_TrophyManager = trophies, m_TrophyRoadManager = road;
  }

  void Initialize() override {
    m_Content->setActive(m_TrophyRoadManager->isUnlocked());
    m_Total->setText(NumberFormatting::Format(m_TrophyRoadManager->currentTrophies()));
    m_Next->setActive(!m_TrophyRoadManager->isMaxedOut());
    if (m_TrophyRoadManager->isMaxedOut()) return;
    m_Bar->setAmount(m_TrophyRoadManager->stepProgressToNextTrophyLevel());
    m_Goal->setText(m_TrophyRoadManager->stepProgressToNextTrophyGuiText());
    m_Reward->show(m_TrophyRoadManager->GetRoadReward(m_TrophyRoadManager->currentLevelReached()));
  }
  void ConnectEvents() override {
    m_TrophyManager->Subscribe(this, [this](auto&) { Initialize(); }).AddTo(disposables);
  }
  FIELDS(m_Content, m_Total, m_Next, m_Bar, m_Goal, m_Reward)

 private:
  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::TrophyRoadManager> m_TrophyRoadManager;
  Ref<Object> m_Content, m_Next;
  Ref<Label> m_Total, m_Goal;
  Ref<Bar> m_Bar;
  Ref<RewardGui> m_Reward;
};
COMPONENT(TrophyRoadWP)

}  // namespace QV::Gui
