/*
 * Fills one row of a social list in three forms: a friend with his status, a request with two
 * answers, or a party invitation with a join button. Each show() first calls UpdateLook(), which
 * sets the parts that the forms share, and then adds what belongs to its own form. That order
 * matters, because the same row can be filled again for another player. The buttons work from what
 * the last show() left in the fields, such as the playerId in m_Friend or the code in m_PartyCode.
 */
#include "game/gui/social/FriendRecordGui.h"

#include "framework/presets/ColorPreset.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

namespace QV::Gui::Social {
using namespace Meta;

COMPONENT(FriendRecordGui)
OPERATION(FriendRecordGui, invite)
OPERATION(FriendRecordGui, answer)
OPERATION(FriendRecordGui, join)

void FriendRecordGui::UpdateLook(const FriendDataBase& player, FriendVariant variant) {
  m_Friend = {player};
  get<PlayerRowGui>()->show({player.playerId, player.playerName, player.icon, player.level, player.flag, player.title});
  m_Trophies->setText(variant == FriendVariant::Main ? "<icon=trophy> " + NumberFormatting::Format(player.trophies)
                                                     : "");  // buttons stand in the place of the trophies
  // In a friend's row the rank lies 80 units further left than in the two forms with buttons.
  constexpr Vector2 BESIDE_TROPHIES{-330, 0}, BESIDE_BUTTONS{-250, 0};
  m_Rank->Initialize(player.rank);
  m_Rank->object().rect()->setAnchoredPosition(variant == FriendVariant::Main ? BESIDE_TROPHIES : BESIDE_BUTTONS);
  // Only the friend's form dims m_Look, so a row that showed somebody offline has to be brought
  // back to full opacity here.
  m_Look->setAlpha(1);
  m_Accept->object().setActive(variant == FriendVariant::FriendRequest);
  m_Decline->object().setActive(variant == FriendVariant::FriendRequest);
  m_Join->object().setActive(variant == FriendVariant::JoinParty);
  // These three start switched off. Only the friend's show() turns them on, and it does so after
  // this call.
  m_Invite->setActive(false);
  m_Sent->setActive(false);
  m_InParty->setActive(false);
}

void FriendRecordGui::show(const FriendData& player, int64_t now) {
  constexpr float OFFLINE_ALPHA = 0.6f;
  UpdateLook(player, FriendVariant::Main);
  m_SortTime = now;
  const DatabasePlayerInfo* member = mate(player.playerId);
  // Until a member is back from the party's battle, `member->isOnline` is false, and he is shown like any other friend.
  const bool isOnline = player.IsOnline(now), isSent = m_FriendsManager->HaveSendInvite(player.playerId),
             isInParty = member && member->isOnline;
  // A player who is left alone in somebody else's party (mayJoin) can invite its absent members again.
  const bool canInvite = m_GameFlowManager && (m_GameFlowManager->isFree() || m_GameFlowManager->inTeamIndex() == 0 ||
                                               (member && m_GameFlowManager->mayJoin()));
  auto& row = *get<PlayerRowGui>();
  const auto& colors = Graphic::ColorPreset::get();
  // A member who is in the party doesn't count as fighting, so his row is green even while
  // inBattle is set.
  const bool isFighting = player.inBattle && !isInParty;
  const Color color = isFighting ? colors.friendListOrange : colors.friendListGreen;
  if (isInParty) row.showStatus(translated("ID_InYourParty"), color);
  else if (isOnline && isSent)
    row.showStatus(translated(isFighting ? "ID_InBattle" : "ID_Online") + " · " + translated("ID_InviteSent"), color);
  else row.showActivity(now - player.lastOnline, player.inBattle);
  // The colour above was chosen without asking whether he is online. A friend who is offline and
  // not in the party gets white, and the row is dimmed to 0.6.
  m_Status->setColor(isOnline || isInParty ? color : colors.white);
  m_Look->setAlpha(isOnline || isInParty ? 1 : OFFLINE_ALPHA);
  // At most one of these three is on. A friend who is online, in battle and already invited gets
  // orange text, the sent mark and no invite button.
  m_InParty->setActive(isInParty);
  m_Sent->setActive(isSent && !isInParty);
  m_Invite->setActive(isOnline && !isSent && !isInParty && canInvite);
}

const DatabasePlayerInfo* FriendRecordGui::mate(const std::string& playerId) const {
  // The loop ends at the first slot without a mate, so it counts on the mates lying without gaps.
  // Without a party it doesn't start, and the result is null.
  for (int i = 0; m_Party && m_Party->GetTeamMate(i); i++)
    if (m_Party->GetTeamMate(i)->playerId == playerId) return m_Party->GetTeamMate(i);
  return nullptr;
}

void FriendRecordGui::showTrophies(const FriendDataBase& player) {
  get<PlayerRowGui>()->showStatus(translated("ID_XTrophies", NumberFormatting::Format(player.trophies)),
                                  *paletteColor("reward"));
}
void FriendRecordGui::show(const FriendRequestData& player) {
  UpdateLook(player, FriendVariant::FriendRequest);
  showTrophies(player);
  // An earlier answer() may have turned the buttons off in this same row.
  setAnswerable(true);
}

void FriendRecordGui::show(const FriendPartyInviteData& player) {
  UpdateLook(player, FriendVariant::JoinParty);
  m_PartyCode = player.partyCode;
  // The button stays visible, but can't be pressed while mayJoin() refuses or there is no game
  // flow manager.
  m_Join->setInteractable(m_GameFlowManager && m_GameFlowManager->mayJoin());
  showTrophies(player);
}

void FriendRecordGui::invite() {
  if (m_Party && m_Party->tellIfFull(m_Friend.playerId)) return;
  (void)m_FriendsManager->PartyInvite(m_Friend.playerId);
  const FriendData player = m_Friend;
  show(player, m_SortTime);
}

// The server's reply brings a new list. Until then the buttons are off, so that nothing is pressed twice.
Task<> FriendRecordGui::answer(bool isFriend) {
  // Copied before the wait, because the row may be given to another player meanwhile. His own
  // show() has then set the buttons, and this answer must leave them alone.
  const std::string playerId = m_Friend.playerId;
  setAnswerable(false);
  if (isFriend) co_await m_FriendsManager->SendAcceptFriendRequest(playerId);
  else co_await m_FriendsManager->SendDenyFriendRequest(playerId);
  if (m_Friend.playerId == playerId) setAnswerable(true);  // the request may stay, as when a list of friends is full
}
void FriendRecordGui::setAnswerable(bool isAnswerable) {
  m_Accept->setInteractable(isAnswerable);
  m_Decline->setInteractable(isAnswerable);
}

void FriendRecordGui::join() { m_EventAggregator->Publish(Events::OpenJoinParty{m_PartyCode}); }

}  // namespace QV::Gui::Social
