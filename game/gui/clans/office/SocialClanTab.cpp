#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/RoadGoalGui.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui::Clan {

// The clan tab of the social screen: the player's clan, or a search for one. While clans are locked, it tells at which
// step of the trophy road they are unlocked.
class SocialClanTab : public GUITab {
 public:
  NEEDS(m_ClanManager, m_Road)
  void Initialize() override {
    const bool isUnlocked = m_ClanManager->isUnlocked(), isInClan = m_ClanManager->isInClan();
    m_MyClan->setActive(isInClan);
    m_FindClan->setActive(!isInClan && isUnlocked);
    m_Locked->setActive(!isInClan && !isUnlocked);
    if (!isInClan && !isUnlocked) showWay();
  }
  void ConnectEvents() override { refreshOn<ClanStateChanged, Events::ClanFeatureUnlocked>(); }
  FIELDS(m_MyClan, m_FindClan, m_Locked, m_What, m_Hint, m_UntilOpen)

 private:
  // Shows where on the trophy road clans are unlocked.
  void showWay() {
    int level = 0;
    while (m_Road && level < m_Road->totalLevels() &&
           m_Road->GetRoadReward(level).type != Server::RewardType::ClanFeature)
      level++;
    const int needed = m_Road ? m_Road->TrophiesForLevel(level) : -1;
    m_What->setText(needed > 0 ? translated("ID_ClansOpenAtX", NumberFormatting::Format(needed))
                               : translated("ID_ClansAreClosed"));
    m_UntilOpen->show(level);
    m_Hint->setText(
        translated(m_Road && m_Road->IsReached(level) ? "ID_MODE_LOCK_CLAIM_TROPHY_ROAD" : "ID_ClansClosedHint"));
  }

  Ref<Meta::ClanManager> m_ClanManager;
  OptionalRef<Meta::TrophyRoadManager> m_Road;
  Ref<Object> m_MyClan, m_FindClan, m_Locked;
  Ref<Label> m_What, m_Hint;
  Ref<RoadGoalGui> m_UntilOpen;
};
COMPONENT(SocialClanTab)

}  // namespace QV::Gui::Clan
