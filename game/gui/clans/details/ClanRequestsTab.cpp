/*
 * Shows who has asked to join the player's clan, and lets him accept or decline. ConnectEvents
 * subscribes to changes of the requests and starts load, which fetches them and then redraws the
 * tab. Initialize draws whatever list the clan manager holds at that moment. The rows pass an
 * answer on to the manager and don't remove themselves: they go when ClanRequestsChanged causes a
 * redraw.
 */
#include "game/gui/clans/details/ClanDetailsDialog.h"
#include "game/gui/widgets/PlayerRowGui.h"
#include "game/gui/widgets/RanksGui.h"

namespace QV::Gui::Clan {

// A row for somebody who wants to join the player's clan.
class ClanRequestGui : public GUIElement {
 public:
  NEEDS(m_ClanManager)
  void show(const Meta::FriendRequestData& player) {
    // The id is kept because accept and decline run later, when the request itself is no longer at
    // hand.
    m_PlayerId = player.playerId;
    auto& row = *get<PlayerRowGui>();
    row.show({player.playerId, player.playerName, player.icon, player.level, player.flag, player.title});
    m_Rank->Initialize(player.rank);
    row.showStatus(translated("ID_XTrophies", NumberFormatting::Format(player.trophies)), *paletteColor("reward"));
  }
  Task<> accept() {
    auto wait = Wait();
    co_await m_ClanManager->AcceptRequest(m_PlayerId);
  }
  Task<> decline() {
    auto wait = Wait();
    co_await m_ClanManager->DeclineRequest(m_PlayerId);
  }
  FIELDS(m_Rank)

 private:
  Ref<Meta::ClanManager> m_ClanManager;
  Ref<RankGui> m_Rank;
  std::string m_PlayerId;
};
COMPONENT(ClanRequestGui)
OPERATION(ClanRequestGui, accept)
OPERATION(ClanRequestGui, decline)

class ClanDetailsRequestsTab : public GUITab {
 public:
  NEEDS(m_ClanManager)
  void Initialize() override {
    const std::vector<Meta::FriendRequestData>& requests = m_ClanManager->joinRequests();
    m_Requests->show<ClanRequestGui>(requests);
    // The label appears just for an empty list, so requests that are already known stay visible
    // while newer ones are loaded.
    m_Nobody->object().setActive(requests.empty());
    m_Nobody->setText(translated(m_IsLoading ? "ID_Loading" : "ID_NobodyAsksToJoin"));
  }
  void ConnectEvents() override {
    // Listening starts before loading, so a change that is announced during the load isn't missed.
    refreshOn<Events::ClanRequestsChanged>();
    (void)load();
  }
  FIELDS(m_Requests, m_Nobody)

 private:
  Task<> load() {
    m_IsLoading = true;
    co_await m_ClanManager->GetJoinRequestsAsync();
    // The flag is cleared before the redraw, or an empty list would go on saying ID_Loading.
    m_IsLoading = false;
    if (isActive()) Initialize();
  }
  Ref<Meta::ClanManager> m_ClanManager;
  bool m_IsLoading = false;
  Ref<RowList> m_Requests;
  Ref<Label> m_Nobody;
};
COMPONENT(ClanDetailsRequestsTab)

}  // namespace QV::Gui::Clan
