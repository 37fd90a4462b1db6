// Parts of a player's profile: the clan that he belongs to, and what the leaders of that clan can do with him.
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/ProfilePartGui.h"

namespace QV::Gui::Clan {

// Shows the clan of the player whose profile is open, with his role in it, and opens that clan
// when pressed.
class ProfileClanGui : public ProfilePartGui {
 public:
  void show(const Meta::PlayerProfileData& profile) override {
    const auto clan = profile.clan.as<Meta::ClanDataRaw>();
    m_ClanId = clan.id;
    // An empty id means that the player has no clan.
    const bool isMember = !clan.id.empty();
    // Without a clan the button is off, so that press doesn't publish OpenClan with an empty id.
    get<Button>()->setInteractable(isMember);
    m_Emblem->object().setActive(isMember);
    if (isMember) m_Emblem->Initialize(clan.ico);
    m_Name->setText(isMember ? clan.name : translated("ID_NoClan"));
    m_Name->setColor(*paletteColor(isMember ? "white" : "dim"));
    m_Role->setText(
        isMember ? translated("ID_ClanXRole", ClansGui::GetRankName(profile.clanRole, *m_Localization, true)) : "");
  }
  void press() { m_EventAggregator->Publish(Events::OpenClan{m_ClanId}); }
  FIELDS(m_Emblem, m_Name, m_Role)

 private:
  std::string m_ClanId;
  Ref<ClanEmblemGui> m_Emblem;
  Ref<Label> m_Name, m_Role;
};
COMPONENT(ProfileClanGui)
OPERATION(ProfileClanGui, press)

// Buttons that promote, demote or remove a member of the player's own clan, if the player has a higher rank.
class ProfileClanOfficeGui : public ProfilePartGui {
 public:
  NEEDS(m_ClanManager, m_PlayerManager, m_Profiles)
  void show(const Meta::PlayerProfileData& profile) override {
    m_PlayerId = profile.playerId;
    m_Name = ClansGui::plainName(profile.playerName);
    m_Rank = profile.clanRole;
    // The part is meant for another member of the same clan. The player himself is left out, as he
    // can't promote or remove himself here.
    const bool isMate = m_ClanManager->isInClan() && m_PlayerId != m_PlayerManager->data.playerId() &&
                        profile.clan.as<Meta::ClanDataRaw>().id == m_ClanManager->localClanId();
    object().setActive(isMate && m_ClanManager->hasAnyManagementRights());
    // The ranks must differ: somebody of the same rank can't be changed or removed. The player may
    // still raise a member to his own rank: with rank 3 he can promote a 2 to 3.
    const bool isBelow = m_Rank < m_ClanManager->rank();
    fill(*m_Promote, m_Rank + 1, isBelow);
    fill(*m_Demote, m_Rank - 1, isBelow);
    m_Remove->setInteractable(isBelow);
  }
  // Neither promote nor demote checks the new rank, as fill has turned off the button if that rank
  // doesn't exist or isn't allowed.
  void promote() { askForRank(m_Rank + 1); }
  void demote() { askForRank(m_Rank - 1); }
  void remove() {
    auto question = ClanGenericSettings::CreateData();
    question.title = "ID_ClanGenericKickPlayer";
    question.text1 = translated("ID_ClanGenericKickPlayerDesc", m_Name);
    // The player may answer after this part has gone, so the reference is tested before it is
    // used.
    question.buttonAction = [self = Ref(this)] {
      if (self) (void)self->kick();
    };
    m_EventAggregator->Publish(question);
  }
  FIELDS(m_Promote, m_Demote, m_Remove)

 private:
  void fill(Button& button, int rank, bool isAllowed) {
    // The rank above the leader's and the one below a plain member's don't exist. Their buttons
    // show a dash and can't be pressed.
    const bool isRank = rank >= Meta::ClanManager::RANK_MEMBER && rank <= Meta::ClanManager::RANK_LEADER;
    button.get<Label>()->setText(isRank ? translated("ID_ToXRank", ClansGui::GetRankName(rank, *m_Localization, true))
                                        : "–");
    button.setInteractable(isRank && isAllowed);
  }
  void askForRank(int rank) {
    auto question = ClanGenericSettings::CreateData();
    question.positive = rank > m_Rank;
    // The leader's rank is tested first, because a promotion to it is positive as well and would
    // otherwise get the common title.
    question.title = rank == Meta::ClanManager::RANK_LEADER ? "ID_ClanGenericRankChangePromotionToLeader"
                     : question.positive                    ? "ID_ClanGenericRankChangePromotion"
                                                            : "ID_ClanGenericRankChangeDemotion";
    // Title and text share one key, with "Desc" added for the text. The new rank is named, not the
    // present one.
    question.text1 = translated(question.title + "Desc", m_Name, ClansGui::GetRankName(rank, *m_Localization, true));
    // A result of 0 leaves the second text out; any other number is named as the limit for that
    // rank.
    if (const int most = m_ClanManager->mostOfRank(rank)) question.text2 = translated("ID_ClanGenericRankLimit", most);
    question.buttonAction = [self = Ref(this), rank] {
      if (self) (void)self->changeRank(rank);
    };
    m_EventAggregator->Publish(question);
  }
  // After a change that failed, the profile is loaded again, too: somebody else may have been quicker.
  Task<> changeRank(int rank) {
    auto wait = Wait();
    // The id is copied because show may put another player into m_PlayerId during the wait. The
    // profile that is loaded afterwards must be that of the player whose rank was changed.
    const std::string player = m_PlayerId;
    co_await m_ClanManager->ChangeRank(player, rank);
    (void)m_Profiles->GetPlayerProfile(player, true);
  }
  Task<> kick() {
    auto wait = Wait();
    // Copied for the same reason as in changeRank. Here, too, the profile is loaded again whatever
    // the result.
    const std::string player = m_PlayerId;
    (void)co_await m_ClanManager->KickFromClan(player);
    (void)m_Profiles->GetPlayerProfile(player, true);
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::PlayerProfileCache> m_Profiles;
  std::string m_PlayerId, m_Name;
  // The rank of the player shown, as of the last show. The two rank buttons count one up or down
  // from it.
  int m_Rank = 0;
  Ref<Button> m_Promote, m_Demote, m_Remove;
};
COMPONENT(ProfileClanOfficeGui)
OPERATION(ProfileClanOfficeGui, promote)
OPERATION(ProfileClanOfficeGui, demote)
OPERATION(ProfileClanOfficeGui, remove)

}  // namespace QV::Gui::Clan
