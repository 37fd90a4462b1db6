/*
 * Shows the friends and keeps their rows current, with the requests for friendship in a dialog of
 * their own. Initialize() fills the counters and calls UpdateFriends(), which sorts a copy of the
 * friends and fills the rows. FriendsChanged refreshes the whole tab, while a change of the game's
 * status or the passing of time redraws only the rows.
 */
#include "game/flow/events/PartyEvents.h"
#include "game/gui/social/FriendRecordGui.h"
#include "game/gui/widgets/NumberBadgeGui.h"

namespace QV::Gui::Social {

// The player's friends. Those who are online come first.
class SocialFriendsTab : public GUITab {
 public:
  NEEDS(m_FriendsManager)
  void Initialize() override {
    const int count = m_FriendsManager->totalFriendsCount();
    m_Subtitle->setText(translated("ID_XOutOfYClose", NumberFormatting::Format(count),
                                   NumberFormatting::Format(m_FriendsManager->socialFriendListSize())));
    m_NoFriends->setActive(count == 0);
    m_RequestsBadge->Set(m_FriendsManager->friendRequestsCount());
    m_Requests->setColor(*paletteColor(m_FriendsManager->friendRequestsCount() > 0 ? "action" : "raised"));
    m_Requests->get<Label>()->setColor(*paletteColor(m_FriendsManager->friendRequestsCount() > 0 ? "ink" : "white"));
    UpdateFriends();
  }
  void ConnectEvents() override {
    refreshOn<Events::FriendsChanged>();
    // Whether a friend can be invited depends on the game's status, so the rows have to be drawn
    // again.
    hear<Events::GameStatusChangedEvent>([this](auto&) { UpdateFriends(); });
    start(refresh());
  }
  FIELDS(m_Subtitle, m_OnlineCount, m_NoFriends, m_Loading, m_Requests, m_RequestsBadge, m_Friends)

 private:
  void UpdateFriends() {
    const int64_t now = m_FriendsManager->now();  // the same time for all friends
    const auto* known = m_FriendsManager->GetFriends();
    std::vector<Meta::FriendData> friends = known ? *known : std::vector<Meta::FriendData>();
    // The comparison must be strict, since the sort requires that equal friends give false. A
    // clock that moved on during the sort could make the order contradict itself.
    std::ranges::sort(friends, [now](const auto& one, const auto& other) { return one.CustomCompare(other, now) > 0; });
    const auto online = std::ranges::count_if(friends, [now](const auto& one) { return one.IsOnline(now); });
    m_OnlineCount->setText(known && !friends.empty() ? translated("ID_XOnline", NumberFormatting::Format(int(online)))
                                                     : "");
    // The number of friends can be known before the list is. Loading is shown only in that case,
    // and a player without friends sees m_NoFriends instead.
    m_Loading->setActive(!known && m_FriendsManager->totalFriendsCount() > 0);
    // The lambda owns a copy of the friends, so it can still fill rows after this method has
    // returned.
    m_Friends->show(int(friends.size()),
                    [friends, now](int i, Object& row) { row.get<FriendRecordGui>()->show(friends[size_t(i)], now); });
  }
  // Keeps the list up to date: a friend who has just come can be invited at once, and one who goes offline is shown so,
  // also when the server has nothing new.
  Routine refresh() {
    constexpr float GLANCE = 0.5f, INTERVAL = 30;  // seconds
    co_await seconds(GLANCE);                      // players who only leaf through the tabs load nothing
    (void)m_FriendsManager->DoRefresh(true, false);
    while (true) {
      co_await seconds(INTERVAL);
      const bool isAsked = m_FriendsManager->RefreshFriendsIfNeeded(false);
      // Without a request there is no reply that could redraw the rows, but the time has moved on
      // and IsOnline() may answer differently.
      if (!isAsked) UpdateFriends();
    }
  }

  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Label> m_Subtitle, m_OnlineCount;
  Ref<Object> m_NoFriends, m_Loading;
  Ref<Image> m_Requests;
  Ref<NumberBadgeGui> m_RequestsBadge;
  Ref<RowList> m_Friends;
};
COMPONENT(SocialFriendsTab)

class FriendRequestsDialog : public GUIDialog {
 public:
  NEEDS(m_FriendsManager)
  void Initialize() override {
    const std::vector<Meta::FriendRequestData> requests = m_FriendsManager->GetFriendRequests();
    // The type of the elements selects the show() of FriendRecordGui that offers accept and
    // decline.
    m_Requests->show<FriendRecordGui>(requests);
    m_NoRequests->setActive(requests.empty());
  }
  void ConnectEvents() override { refreshOn<Events::FriendsChanged>(); }
  FIELDS(m_Requests, m_NoRequests)

 private:
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<RowList> m_Requests;
  Ref<Object> m_NoRequests;
};
COMPONENT(FriendRequestsDialog)

}  // namespace QV::Gui::Social
