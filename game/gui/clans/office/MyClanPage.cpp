/*
 * Draws the page from what the managers hold at the moment, and fills in the members once the full
 * clan data has come. load() fetches that data, keeps the member ids in m_Members and runs
 * Initialize() again if the page is still active. Initialize() stops when the player has no clan,
 * so the helpers that it calls may rely on one. Events about the clan, its war and its shop lead
 * back to the same drawing code, while a change in the wallet redraws just the shop.
 */
#include "engine/world/MeshImage.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/social/clans/ClanShopManager.h"
#include "game/social/clans/ClanWarManager.h"

namespace QV::Gui::Clan {

// The page of the player's clan: its members, its war, its shop, and the members' chat.
class SocialClanTabMyClanPage : public GUIElement {
 public:
  NEEDS(m_ClanManager, m_Profiles, m_PlayerManager, m_LegendsManager, m_ClanWarManager, m_ClanShopManager)
  void Initialize() override {
    const Meta::ClanDataRaw* clan = m_ClanManager->clanData();
    if (!clan) return;  // the player has just left the clan
    get<ClanRecordCoreGui>()->Initialize(*clan);
    m_Topic->setText(clan->topic.empty() ? translated("ID_NoTopic") : clan->topic);
    m_Edit->setActive(m_ClanManager->rank() >= Meta::ClanManager::RANK_DEPUTY);
    showPeople();
    showWar(*clan);
    showShop();
    showMates();
  }
  void ConnectEvents() override {
    refreshOn<Events::ClanRequestsChanged, Events::ClanWarLeaderboardCached, Events::ClanShopSeen>();
    // Without the test of m_IsLoading, an update that load() itself causes would start another
    // load(), which could cause the next one, and so on. The page is redrawn in either case.
    hear<Events::ClanUpdated>([this](auto&) {
      Initialize();
      if (!m_IsLoading) (void)load();  // load() may publish this event itself
    });
    hear(m_PlayerManager->data.wallet.CurrencyChanged, [this](auto...) { showShop(); });
    (void)load();
  }
  void details() { m_EventAggregator->Publish(Events::OpenClan{}); }
  void edit() { m_EventAggregator->Publish(Events::OpenClan{"", Events::ClanTab::Manage}); }
  FIELDS(m_Topic, m_Edit, m_People, m_Requests, m_War, m_WarEnd, m_Shop, m_New, m_Mates)

 private:
  static Label& amountOf(Object& way) { return *way.find("Amount")->get<Label>(); }
  static Label& wordsOf(Object& way) { return *way.find("Words")->get<Label>(); }

  Task<> load() {
    m_IsLoading = true;
    const auto clan = co_await m_ClanManager->GetFullClanData();
    m_IsLoading = false;
    // If no clan data came, the list is emptied, so that showMates() doesn't go on showing the
    // members of an earlier answer.
    m_Members = clan ? clan->memberIds : std::vector<std::string>();
    if (isActive()) Initialize();
  }

  void showPeople() {
    const auto mates = m_ClanManager->GetLocalClanMatesOnlineCountInstant();
    wordsOf(*m_People).setText(mates.isKnown ? translated("ID_XOnline", NumberFormatting::Format(mates.online)) : "");
    m_Requests->Set(int(m_ClanManager->joinRequests().size()));
  }
  void showWar(const Meta::ClanDataRaw& clan) {
    const Meta::ClanLeaderboard* board = m_ClanWarManager->GetLeaderboard(clan.division).leaderboard;
    int place = 0;
    // The test of `board` stands in the loop's condition, so without a leaderboard the place stays
    // 0 and a dash is shown. Index 0 is place 1.
    for (size_t i = 0; board && i < board->clans.size(); i++)
      if (board->clans[i].itemId == clan.id) place = int(i) + 1;
    amountOf(*m_War).setText(place > 0 ? NumberFormatting::FormatOrdinal(place) : "–");
    const bool isFought = board && !board->rests();
    wordsOf(*m_War).setText(isFought ? ClansGui::GetPointsText(*m_Localization, clan.clanPoints)
                                     : translated(board ? "ID_ClanWarRests" : "ID_Loading"));
    // 0 means that there is nothing to count down to: the board is still loading, or the war
    // rests. The timer is then hidden and not started.
    const int64_t end = isFought ? board->endTimestamp : 0;
    m_WarEnd->object().setActive(end > 0);
    if (end > 0) m_WarEnd->Initialize([this, end] { return m_PlayerManager->serverTime.secondsUntil(end); });
  }
  void showShop() {
    amountOf(*m_Shop).setText(NumberFormatting::Format(m_ClanManager->diamonds()));
    m_New->setActive(m_ClanShopManager->haveNewShop());
  }

  // Beside the emblem stand some members, as the heroes that they play. `m_Mates` is filled from its end, as the
  // template's last figures stand next to the emblem.
  void showMates() {
    // `free` counts the figures that are still unused, and the next one to fill is at free - 1.
    // With five figures and three usable members, 4, 3 and 2 are filled, and then 1 and 0 are
    // hidden.
    size_t free = m_Mates.size();
    for (const std::string& id : m_Members) {
      if (free == 0) return;
      const Meta::PlayerProfileData* mate = m_Profiles->IsCached(id) ? m_Profiles->GetPlayerProfile(id) : nullptr;
      const Meta::PlayerLegend* hero = mate ? m_LegendsManager->GetPlayerLegend(mate->selectedHero) : nullptr;
      // A member whose profile isn't cached, or whose hero isn't known, is skipped without using
      // up a figure, so no gap appears between the others.
      if (!hero) continue;
      const auto look = mate->heroes.find(mate->selectedHero);
      free--;
      m_Mates[free]->object().setActive(true);
      m_Mates[free]->setMesh(hero->GetSkinNameForVariant(look == mate->heroes.end() ? 0 : look->second.skin));
    }
    while (free > 0) m_Mates[--free]->object().setActive(false);
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerProfileCache> m_Profiles;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ClanWarManager> m_ClanWarManager;
  Ref<Meta::ClanShopManager> m_ClanShopManager;
  bool m_IsLoading = false;
  std::vector<std::string> m_Members;
  Ref<Label> m_Topic;
  Ref<Object> m_Edit, m_People, m_War, m_Shop, m_New;
  Ref<NumberBadgeGui> m_Requests;
  Ref<TimeUpdater> m_WarEnd;
  std::vector<Ref<MeshImage>> m_Mates;
};
COMPONENT(SocialClanTabMyClanPage)
OPERATION(SocialClanTabMyClanPage, details)
OPERATION(SocialClanTabMyClanPage, edit)

}  // namespace QV::Gui::Clan
