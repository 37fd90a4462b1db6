/*
 * Fills the tab that lists a clan's members and offers the way in or out of the clan. Initialize
 * copies the clan out of the ClanDetailsDialog above into m_Clan and notes whether it is the
 * player's own; the other methods read those two fields, so it has to run first. From there
 * showMembers builds the rows and showWays picks the button. The join operation talks to the clan
 * manager itself and then calls showWays again, while leave just publishes a question whose button
 * does the work.
 */
#include "framework/presets/ColorPreset.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/clans/details/ClanDetailsDialog.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerRowGui.h"

namespace QV::Gui::Clan {

// A row for a member of a clan. In the player's own clan, it also tells when the member was last active, and his points
// in the clan's war.
class ClanMemberGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(const ClanMember& member, bool isOwnClan) {
    const bool isYou = member.id == m_PlayerManager->data.playerId();
    // The time until a past moment is negative, so the sign is turned: somebody last active 300
    // seconds ago gives -300, and away becomes 300.
    const int64_t away = -m_PlayerManager->serverTime.secondsUntil(member.lastActive);
    auto& row = *get<PlayerRowGui>();
    row.show({member.id, member.name, member.ico, member.level, member.flag, member.title});
    m_Name->setColor(Graphic::ColorPreset::get().GetClanRankColor(member.rank));
    // The player's own row says so even in his own clan, where the others show their activity. In
    // another clan the status is emptied, since activity isn't told there.
    if (isYou) row.showStatus(translated("ID_You"), *paletteColor("friend"));
    else if (isOwnClan) row.showActivity(away);
    else row.showStatus("", {});
    // The player counts as present whatever his lastActive says. ClanDetailsMembersTab::online
    // uses the same rule, and the two must stay alike, or the number in the head won't match the
    // rows shown in white.
    const bool isHere = isYou || away < Meta::FriendDataBase::ONLINE_WITHIN;
    m_Status->setColor(isHere ? *paletteColor("white") : Graphic::ColorPreset::get().lightGrey.withAlpha(0.8f));
    constexpr Vector2 BESIDE_ACTIVITY{420, -34}, IN_PLACE_OF_POINTS{650, 0};
    m_Rank->Initialize(member.rank);
    // Points are hidden for another clan, so the rank moves from x 420 to x 650 and takes their
    // place.
    m_Rank->object().rect()->setAnchoredPosition(isOwnClan ? BESIDE_ACTIVITY : IN_PLACE_OF_POINTS);
    m_Points->object().setActive(isOwnClan);
    m_Points->setText(NumberFormatting::Format(member.points));
    m_Own->setActive(isYou);
  }
  FIELDS(m_Name, m_Status, m_Rank, m_Points, m_Own)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_Name, m_Status, m_Points;
  Ref<ClanRankGui> m_Rank;
  Ref<Object> m_Own;
};
COMPONENT(ClanMemberGui)

class ClanDetailsMembersTab : public GUITab {
 public:
  NEEDS(m_ClanManager, m_PlayerManager)
  void Initialize() override {
    const auto& dialog = *object().above<ClanDetailsDialog>();
    // Without a clan the tab stays as it was, and m_Clan keeps its former value.
    if (!dialog.clan()) return;
    // This is a copy, so leave, join and showWays can use it later without going back to the
    // dialog.
    m_Clan = *dialog.clan();
    m_IsOwnClan = dialog.isOwnClan();
    m_Head->Initialize(m_Clan);
    m_Message->setText(m_Clan.recruitMessage);
    constexpr float BELOW_HEAD = 240, BELOW_MESSAGE = 326;
    // The list starts lower when there is a message to make room for: 326 below the top instead of
    // 240.
    const float top = m_Clan.recruitMessage.empty() ? BELOW_HEAD : BELOW_MESSAGE;
    // Just the upper edge moves, and the other three keep their offsets. The minus sign is there
    // because the distance is counted downwards from the top.
    m_View->setOffsets(m_View->offsetMin(), {m_View->offsetMax().x, -top});
    m_Message->setColor(*paletteColor(m_IsOwnClan ? "friend" : "white"));
    // The text is set for the own clan alone, as the next line hides the label for any other.
    if (m_IsOwnClan) m_Online->setText(translated("ID_XofYOnline", online(dialog.members()), dialog.members().size()));
    m_Online->object().setActive(m_IsOwnClan);
    m_Points->setText(m_IsOwnClan ? ClansGui::GetPointsText(*m_Localization, m_Clan.clanPoints) : "");
    if (m_IsOwnClan) m_Needs->setActive(false);
    showMembers(dialog.members());
    showWays();
  }
  // There are three cases. A member who isn't the leader is asked whether he wants to leave; a
  // leader who is alone is asked whether to delete the clan; a leader with others in the clan gets
  // a question without a buttonAction, which merely tells him that he can't leave.
  void leave() {
    using Meta::ClanManager;
    const bool isLeader = m_ClanManager->rank() == ClanManager::RANK_LEADER, isAlone = m_Clan.memberCount <= 1;
    auto question = ClanGenericSettings::CreateData();
    question.title = !isLeader ? "ID_ClanGenericLeaveConfirmation"
                     : isAlone ? "ID_ClanGenericDeleteClan"
                               : "ID_ClanGenericLeaveLeaderCannot";
    // The key of the text is the key of the title with "Desc" behind it, as in
    // ID_ClanGenericDeleteClanDesc. A new title therefore needs a translation under both keys. The
    // leader's texts take no clan name.
    question.text1 = isLeader ? translated(question.title + "Desc")
                              : translated(question.title + "Desc", ClansGui::plainName(m_Clan.name));
    if (!isLeader) question.text2 = "ID_ClanGenericLeaveConfirmationDesc2";
    // The action holds the clan manager and not this tab, so it doesn't depend on the tab when the
    // player presses the button.
    if (!isLeader) question.buttonAction = [clans = m_ClanManager] { (void)clans->LeaveClan(); };
    else if (isAlone) question.buttonAction = [clans = m_ClanManager] { (void)clans->DeleteClan(); };
    m_EventAggregator->Publish(question);
  }
  Task<> join() {
    auto wait = Wait();
    // Whether the way in is direct, and the clan's name, are read before the request is sent.
    // Initialize may replace m_Clan while the answer is awaited, and the welcome has to fit the
    // clan that was asked.
    const bool isDirect = canAutoJoin();
    const std::string name = m_Clan.name;
    const bool isDone =
        isDirect ? co_await m_ClanManager->JoinClan(m_Clan.id) : co_await m_ClanManager->AskForJoin(m_Clan.id);
    // A request that was merely sent gets no welcome, since the player isn't in the clan yet. In
    // that case, and after a failure, the buttons alone are refreshed.
    if (isDone && isDirect) {
      auto welcome = ClanGenericSettings::CreateData();
      welcome.positive = true;
      welcome.title = "ID_ClanGenericYouJoinedAClan";
      welcome.text1 = translated("ID_ClanGenericYouJoinedAClanDesc", ClansGui::plainName(name));
      welcome.text2 = "ID_ClanGenericYouJoinedAClanDesc2";
      m_EventAggregator->Publish(welcome);
    }
    // The tab may have been closed during the wait, and then there is nothing to redraw.
    if (isActive()) showWays();
  }
  FIELDS(m_Head, m_Message, m_Online, m_Needs, m_Points, m_View, m_Rows, m_Member, m_Free, m_Leave, m_Join, m_Closed)

 private:
  bool canAutoJoin() const {
    // The threshold itself is enough: with a threshold of 10, level 10 joins directly, while level
    // 9 has to ask.
    return m_Clan.autoJoin && m_PlayerManager->data.playerLevel() >= m_Clan.autoJoinThreshold;
  }
  int online(const std::vector<ClanMember>& members) const {
    return int(std::ranges::count_if(members, [this](const ClanMember& member) {
      return member.id == m_PlayerManager->data.playerId() ||
             -m_PlayerManager->serverTime.secondsUntil(member.lastActive) < Meta::FriendDataBase::ONLINE_WITHIN;
    }));
  }
  // Members, then free places, and at the end the level at which the clan gets more places.
  void showMembers(const std::vector<ClanMember>& members) {
    // If the list holds more members than maxMembers, the difference would be negative, so free
    // stops at 0.
    const int known = int(members.size()), free = std::max(m_Clan.maxMembers - known, 0);
    const bool canGrow = m_IsOwnClan && m_Clan.maxMembers < m_ClanManager->GetMaxClanPossibleMemberSlots();
    // canGrow counts as one more row. With 18 members, 20 places and room to grow there are 18 + 2
    // + 1 = 21 rows: 0 to 17 are members, 18 and 19 are free, and 20 is the hint.
    const int rows = known + free + canGrow;
    // The first function fills a row, and the second tells which template and height it has. Both
    // split the rows at the number of members, and they have to agree: a row made from m_Free
    // isn't meant to be filled as a ClanMemberGui. The members are copied into the first function,
    // so it doesn't depend on the dialog's list.
    m_Rows->show(
        rows,
        [this, members, last = rows - 1, canGrow](int i, Object& row) {
          if (size_t(i) < members.size()) return row.get<ClanMemberGui>()->show(members[size_t(i)], m_IsOwnClan);
          const bool isHint = canGrow && i == last;
          row.get<Label>()->setText(
              isHint ? translated("ID_UnlockMoreClanSlotsAtX", m_ClanManager->GetNextSlotsUnlockLevel())
                     : translated("ID_EmptySlot"));
        },
        [this, known](int i) {
          // The hint at the end uses the same template as a free place and differs in its text
          // alone.
          Object& kind = i < known ? *m_Member : *m_Free;
          return RowList::Kind{kind, kind.rect()->size().y};
        });
  }
  void showWays() {
    // A way in is offered if clans are unlocked for the player and he isn't in a clan. Otherwise
    // both m_Join and m_Closed stay hidden.
    const bool isOffered = m_ClanManager->isUnlocked() && !m_IsOwnClan && !m_ClanManager->isInClan();
    // A request already sent, or none left, matters just to a player who has to ask. If he can
    // join directly, neither stands in his way.
    const bool isAsked = !canAutoJoin() && m_ClanManager->isRequestLocked(m_Clan.id),
               isTooMuch = !canAutoJoin() && !m_ClanManager->hasRequestsLeft();
    // A full clan is closed to both ways of joining.
    const bool isOpen = !m_Clan.isFull() && !isAsked && !isTooMuch;
    m_Leave->setActive(m_IsOwnClan);
    m_Join->setActive(isOffered && isOpen);
    m_Join->get<Label>()->setText(translated(canAutoJoin() ? "ID_Join" : "ID_RequestJoin"));
    m_Closed->setActive(isOffered && !isOpen);
    // The first reason that applies is shown, so a full clan that the player has already asked
    // says ID_RequestSent. The last text is also set when the clan is open, but then m_Closed is
    // hidden.
    m_Closed->get<Label>()->setText(translated(isAsked           ? "ID_RequestSent"
                                               : m_Clan.isFull() ? "ID_ClanIsFull"
                                                                 : "ID_NoMoreRequestsToday"));
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Meta::ClanDataRaw m_Clan;
  bool m_IsOwnClan = false;
  Ref<ClanRecordCoreGui> m_Head;
  Ref<Label> m_Message, m_Online, m_Points;
  Ref<Rect> m_View;
  Ref<RowList> m_Rows;
  Ref<Object> m_Needs, m_Member, m_Free, m_Leave, m_Join, m_Closed;
};
COMPONENT(ClanDetailsMembersTab)
OPERATION(ClanDetailsMembersTab, leave)
OPERATION(ClanDetailsMembersTab, join)

}  // namespace QV::Gui::Clan
