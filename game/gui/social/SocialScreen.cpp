/*
 * Frames the social tabs with a title and badges, and provides the bottom button for this screen.
 * The badges are asked from the managers at each refresh and not stored here. A change of tab
 * reaches the title through GuiTabHiddenEvent, which runs Initialize() again.
 */
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/widgets/BottomButtonGui.h"
#include "game/social/FriendsManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui::Social {

// The screen with the player's clan, events that run for some days, and the player's friends.
class SocialScreen : public GUIScreen {
 public:
  NEEDS(m_FriendsManager, m_ClanManager)
  void ShowFor(const Events::OpenSocial& wanted) {
    // The tab is opened before the screen, so that Initialize() can find the right title. The
    // value of wanted.tab serves as the index, so its order has to match the tabs.
    get<GUITabs>()->OpenTab(int(wanted.tab));
    ShowScreen();
  }
  void Initialize() override {
    // In the order of the tabs: index 1 gives the events' title. A further tab needs its title
    // here.
    constexpr const char* TITLES[] = {"ID_Clan", "ID_Events", "ID_Friends"};
    m_Title->setText(translated(TITLES[get<GUITabs>()->currentIndex()]));
    m_RequestsBadge->Set(m_FriendsManager->friendRequestsCount());
    m_ClanBadge->setActive(m_ClanManager->showRedBadge());
    m_EventsBadge->setActive(m_FriendsManager->showEventsRedBadge());
  }
  void ConnectEvents() override {
    refreshOn<GuiTabHiddenEvent, Events::ClanRequestsChanged, Events::MainScreenButtonsChanged>();
  }
  void OnBack() override { menu().open("MainScreen"); }
  FIELDS(m_Title, m_RequestsBadge, m_ClanBadge, m_EventsBadge)

 private:
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Label> m_Title;
  Ref<NumberBadgeGui> m_RequestsBadge;
  Ref<Object> m_ClanBadge, m_EventsBadge;
};
COMPONENT(SocialScreen)
OPENED_BY(SocialScreen, Events::OpenSocial)

// The button that opens the social screen.
class SocialNavButton : public BottomButtonGui {
 public:
  NEEDS(m_FriendsManager)
  void ConnectEvents() override {
    // The base class connects its own events here, and they would be lost without this call.
    BottomButtonGui::ConnectEvents();
    refreshOn<Events::MainScreenButtonsChanged, Events::ClanRequestsChanged>();
  }

 private:
  bool isUnlocked() const override { return m_FriendsManager->isSocialFeatureUnlocked(); }
  int news() const override { return m_FriendsManager->socialNumberRedBadge(); }
  Ref<Meta::FriendsManager> m_FriendsManager;
};
COMPONENT(SocialNavButton)

}  // namespace QV::Gui::Social
