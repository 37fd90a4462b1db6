#include "framework/gui/WindowKit.h"
#include "game/flow/events/SocialEvents.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// Tells that the trophy road has unlocked clans. The button leads to them.
class ClanUnlockedDialog : public GUIDialog {
 public:
  void ShowFor(const Events::TrophyRoadClaimed& step) {
    if (!step.rewards.empty() && step.rewards.front().type == Server::RewardType::ClanFeature) ShowDialog();
  }
  void go() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenSocial{Events::SocialTab::Clan});
  }
};
COMPONENT(ClanUnlockedDialog)
OPERATION(ClanUnlockedDialog, go)
OPENED_BY(ClanUnlockedDialog, Events::TrophyRoadClaimed)

}  // namespace QV::Gui
