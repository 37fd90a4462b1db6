/*
 * Loads one clan and holds its data for the tabs. ShowFor notes which clan is wanted and brings
 * the dialog up, load() fetches the clan and its members, and then Initialize() and the tabs draw
 * them. Clan events start load() again or close the dialog, and closing empties what was held.
 */
#include "game/gui/clans/details/ClanDetailsDialog.h"

#include "framework/gui/Uncover.h"
#include "game/gui/widgets/NumberBadgeGui.h"

namespace QV::Gui::Clan {

COMPONENT(ClanDetailsDialog)
OPENED_BY(ClanDetailsDialog, Events::OpenClan)

void ClanDetailsDialog::ShowFor(const Events::OpenClan& wanted) {
  m_FetchClanId = wanted.id;
  m_Clan.reset();
  tabs().OpenTab(int(wanted.tab));
  // A dialog that is merely uncovered has to be loaded from here; one that is newly shown loads in
  // ConnectEvents.
  if (uncover(*m_GuiModule, *this)) (void)load();
  else ShowDialog();
}

void ClanDetailsDialog::Initialize() {
  constexpr float BELOW_TITLE = 160, BELOW_BUTTONS = 276;
  m_Title->setText(titleOf(tabs().currentIndex()));
  m_TabButtons->setActive(isOwnClan());
  m_Page->setOffsets(m_Page->offsetMin(), {m_Page->offsetMax().x, isOwnClan() ? -BELOW_BUTTONS : -BELOW_TITLE});
  m_Page->object().setActive(m_Clan.has_value());
  m_Hint->object().setActive(!m_Clan);
  // An empty id asks for the player's own clan, so only then can the reason be that he is in none.
  const bool isInNone = m_FetchClanId.empty() && !m_ClanManager->isInClan();
  m_Hint->setText(translated(m_IsLoading ? "ID_Loading" : isInNone ? "ID_Clan_Not_In" : "ID_ClanNotLoaded"));
  m_Manage->setActive(m_ClanManager->rank() >= Meta::ClanManager::RANK_DEPUTY);
  m_Requests->setActive(m_ClanManager->hasAnyManagementRights());
  m_RequestsBadge->Set(int(m_ClanManager->joinRequests().size()));
}

std::string ClanDetailsDialog::titleOf(int tab) const {
  // The order must match that of the tabs, and each tab needs an entry, as the index isn't
  // checked.
  constexpr const char* TITLES[] = {"ID_ClanDetails", "ID_ClanLevels", "ID_ManageClan", "ID_JoinRequests"};
  const bool isForeign = m_Clan && !isOwnClan();
  return translated(isForeign ? "ID_ClanMembers" : TITLES[size_t(tab)]);
}

void ClanDetailsDialog::ConnectEvents() {
  hear<ClanStateChanged>([this](auto& change) {
    // Until the clan is loaded, the wanted id stands in for it. If the player leaves his clan, the
    // dialog closes when it shows that clan or was asked for his own; another clan is just loaded
    // again.
    const std::string& shown = m_Clan ? m_Clan->id : m_FetchClanId;
    if (!change.isInClan && (shown.empty() || shown == change.clanId)) HideDialog();
    else (void)load();
  });
  hear<Events::ClanUpdated>([this](auto&) {
    if (isOwnClan() && !m_IsLoading) (void)load();  // load() may publish this event itself
  });
  refreshOn<Events::ClanRequestsChanged, GuiTabHiddenEvent>();  // the title changes with the tab
  (void)load();
}
void ClanDetailsDialog::DisconnectEvents() {
  m_FetchClanId.clear();
  m_Clan.reset();
  m_Members.clear();
}

Task<> ClanDetailsDialog::load() {
  // A copy, as ShowFor can change m_FetchClanId while the answer is awaited.
  const std::string wanted = m_FetchClanId;
  m_IsLoading = true;
  // Shows the loading hint. On a reload, the old data stay on view until the new ones come.
  if (!m_Clan) Initialize();
  const auto found = co_await m_ClanManager->GetFullClanData(wanted);
  if (!isActive() || wanted != m_FetchClanId) co_return;  // the dialog is closed, or shows another clan
  m_IsLoading = false;
  // If nothing was found, a clan loaded earlier stays, and without one the hint says that it
  // wasn't loaded.
  if (found) {
    m_Clan = found->clanData;
    m_Members.clear();
    // Members whose profiles aren't in the cache are left out, so the list can be shorter than
    // memberIds.
    for (const std::string& id : found->memberIds)
      if (m_Profiles->IsCached(id)) m_Members.push_back(memberOf(*m_Profiles->GetPlayerProfile(id)));
    // Stable, so members with equal points keep the order of memberIds.
    std::ranges::stable_sort(m_Members, std::greater(), &ClanMember::points);
  }
  Initialize();
  tabs().Initialize();
}

ClanMember ClanDetailsDialog::memberOf(const Meta::PlayerProfileData& profile) {
  return {.id = profile.playerId,
          .name = profile.playerName,
          .ico = profile.ico,
          .title = profile.title,
          .flag = profile.flag,
          .level = profile.playerLevel,
          .rank = profile.clanRole,
          .points = profile.clanPoints,
          .lastActive = profile.lastActiveTime};
}

}  // namespace QV::Gui::Clan
