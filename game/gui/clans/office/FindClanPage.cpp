#include "engine/interface/TextField.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/clans/office/EmblemChangeDialog.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"

namespace QV::Gui::Clan {

// A row for a clan that the search has found. A press opens the clan's window.
class FindClanRecordGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(const Meta::ClanDataRaw& clan) {
    m_Id = clan.id;
    get<ClanRecordCoreGui>()->Initialize(clan);
    m_Message->setText(clan.recruitMessage);
    const bool isFull = clan.isFull(),
               isDirect = !isFull && clan.autoJoin && m_PlayerManager->data.playerLevel() >= clan.autoJoinThreshold;
    m_Join->setText(translated(isFull ? "ID_ClanIsFull" : isDirect ? "ID_Join" : "ID_RequestJoin"));
    m_Join->get<Image>()->setColor(*paletteColor(isDirect ? "friend" : "raised"));
    m_Join->setColor(*paletteColor(isDirect ? "ink" : "white"));
  }
  void press() { m_EventAggregator->Publish(Events::OpenClan{m_Id}); }
  FIELDS(m_Message, m_Join)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::string m_Id;
  Ref<Label> m_Message, m_Join;
};
COMPONENT(FindClanRecordGui)
OPERATION(FindClanRecordGui, press)

// The page for players without a clan: they search for one, or create their own. If the page is opened again within
// five minutes, it still shows the clans that the last search found.
class SocialClanTabFindClanPage : public GUIElement {
 public:
  NEEDS(m_ClanManager, m_Emblems)
  void Initialize() override {
    constexpr const char* TYPES[] = {"ID_Join", "ID_Requests", "ID_Any"};
    m_Type->setText(translated(TYPES[m_Wish.joinType - JOIN_TYPE_MIN]));
    m_Fewer->setActive(m_Wish.joinType > JOIN_TYPE_MIN);
    m_More->setActive(m_Wish.joinType < JOIN_TYPE_MAX);
    m_Flag->Initialize(m_Wish.flag);
    m_AnyFlag->setActive(m_Wish.flag < 0);
    m_ByFlag->setText(translated(m_Wish.flag < 0 ? "ID_AllFlags" : "ID_ClanFlag"));
    m_Clans->show<FindClanRecordGui>(m_SearchedClans);
    m_Empty->object().setActive(m_SearchedClans.empty());
    m_Empty->setText(translated(m_Searches > 0 ? "ID_Loading" : "ID_NoClansFound"));
  }
  void ConnectEvents() override {
    m_Name->setText("");
    if (isOld()) {
      m_Wish = {};
      (void)searchAsync();
    }
  }
  void search() {
    m_Wish.name = m_Name->text();
    // The last search found nothing or failed, and none runs now: so it is tried again.
    const bool isInVain = m_SearchedClans.empty() && m_Searches == 0;
    if (isOld() || isInVain || m_Wish != m_LastWish) (void)searchAsync();
  }
  void changeType(int by) {
    m_Wish.joinType = std::clamp(m_Wish.joinType + by, JOIN_TYPE_MIN, JOIN_TYPE_MAX);
    Initialize();
  }
  void chooseFlag() {
    m_Emblems->ShowSpecialFlagFilterVariant(m_Wish.flag, [this](const ClanLook& look) {
      m_Wish.flag = look.flag;
      Initialize();
    });
  }
  FIELDS(m_Name, m_Type, m_Fewer, m_More, m_ByFlag, m_Flag, m_AnyFlag, m_Clans, m_Empty)

 private:
  static constexpr int JOIN_TYPE_MIN = 1, JOIN_TYPE_MAX = 3;  // 1: joined directly, 2: by request, 3: any
  static constexpr double SEARCH_CONSIREDED_OLD = 300;        // seconds
  struct Wish {
    std::string name;
    int joinType = JOIN_TYPE_MAX, flag = ClanLook::ANY_FLAG;
    bool operator==(const Wish&) const = default;
  };
  bool isOld() const { return Time::unscaledNow() > m_LastSearchTime + SEARCH_CONSIREDED_OLD; }
  // An answer that comes while the page is closed is kept, too.
  Task<> searchAsync() {
    m_LastWish = m_Wish;
    m_LastSearchTime = Time::unscaledNow();
    m_SearchedClans.clear();
    m_Searches++;
    Initialize();
    auto found = co_await m_ClanManager->Search(m_LastWish.name, m_LastWish.joinType, m_LastWish.flag);
    std::ranges::stable_sort(found, std::less(),
                             [](const Meta::ClanDataRaw& clan) { return std::pair(clan.division, -clan.memberCount); });
    m_Searches--;
    m_SearchedClans = std::move(found);
    if (isActive()) Initialize();
  }

  Ref<Meta::ClanManager> m_ClanManager;
  GUIReference<EmblemChangeDialog> m_Emblems;
  Wish m_Wish, m_LastWish;
  double m_LastSearchTime = -SEARCH_CONSIREDED_OLD - 1;
  int m_Searches = 0;  // searches that the server hasn't answered yet
  std::vector<Meta::ClanDataRaw> m_SearchedClans;
  Ref<TextField> m_Name;
  Ref<Label> m_Type, m_ByFlag, m_Empty;
  Ref<Object> m_Fewer, m_More, m_AnyFlag;
  Ref<FlagGui> m_Flag;
  Ref<RowList> m_Clans;
};
COMPONENT(SocialClanTabFindClanPage)
OPERATION(SocialClanTabFindClanPage, search)
OPERATION(SocialClanTabFindClanPage, changeType)
OPERATION(SocialClanTabFindClanPage, chooseFlag)

}  // namespace QV::Gui::Clan
