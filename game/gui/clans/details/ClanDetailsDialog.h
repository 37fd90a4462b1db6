#pragma once
// The window of one clan, the player's own or another. It shows the members, and in the player's own clan also its
// levels, its settings and who wants to join. The tabs show what the dialog has loaded.

#include "framework/gui/WindowKit.h"
#include "game/flow/events/SocialEvents.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui {
class NumberBadgeGui;
}

namespace QV::Gui::Clan {

struct ClanMember {
  std::string id, name;
  int ico = 0, title = 0, flag = 0, level = 1, rank = 0;
  int64_t points = 0, lastActive = 0;
};

class ClanDetailsDialog : public GUIDialog {
 public:
  NEEDS(m_ClanManager, m_Profiles)
  void ShowFor(const Events::OpenClan& wanted);
  void Initialize() override;
  void ConnectEvents() override;
  void DisconnectEvents() override;
  FIELDS(m_Title, m_TabButtons, m_Manage, m_Requests, m_RequestsBadge, m_Page, m_Hint)

  const std::optional<Meta::ClanDataRaw>& clan() const { return m_Clan; }  // none: not loaded yet
  const std::vector<ClanMember>& members() const { return m_Members; }     // the one with the most points first
  bool isOwnClan() const { return m_Clan && m_Clan->id == m_ClanManager->localClanId(); }

 private:
  GUITabs& tabs() const { return *get<GUITabs>(); }
  Task<> load();
  static ClanMember memberOf(const Meta::PlayerProfileData& profile);
  std::string titleOf(int tab) const;

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerProfileCache> m_Profiles;
  std::string m_FetchClanId;  // whose details are to be seen; empty: the player's own clan
  bool m_IsLoading = false;
  std::optional<Meta::ClanDataRaw> m_Clan;
  std::vector<ClanMember> m_Members;

  Ref<Label> m_Title, m_Hint;
  Ref<Object> m_TabButtons, m_Manage, m_Requests;
  Ref<NumberBadgeGui> m_RequestsBadge;
  Ref<Rect> m_Page;
};

}  // namespace QV::Gui::Clan
