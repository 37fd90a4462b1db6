/*
 * Merges the player's own inbox and the archive of letters to all players into one list, sorted by
 * creation time. Loaded player data comes in through OnLoaded and later answers through
 * SetMessageResult, and both end by starting a routine that looks at the clock each second. That
 * routine drops expired letters, and calls askServer when the time set by the server or by a
 * failed request has passed. Reading or claiming changes the shared letter itself, so a window
 * that holds it sees the change too.
 */
#include "game/social/InboxManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/requests/RewardRecord.h"
#include "game/requests/SocialRequests.h"
#include "game/social/FriendsManager.h"

namespace QV::Meta {
using Server::DatabaseMessage, Server::InboxDataRaw;

JSON_RECORD(MessageArchiveDataRaw)
COMPONENT(InboxManager)

void InboxManager::Construct(PlayerManager& playerManager) {
  playerManager.AddDataObject<MessageArchiveDataRaw>(m_Archive, "playerData/messageArchive");
  receive(playerManager, "inbox");  // after the archive: OnLoaded makes one list of both
}

engine::Task<> InboxManager::InitAsync() {
  hear<Events::InboxMessageArrived>([this](const auto& arrived) { AddMessage(arrived.message); });
  co_return;
}

// ---- What there is

bool InboxManager::isInboxUnlocked() const {
  return m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles() >=
         generalNumber(m_Tables->tables(), "UnlockInboxBattles");
}

// A read letter still counts while its rewards are unclaimed, and an unread one with rewards
// counts once.
static bool isWaiting(const InboxManager::Letter& letter) {
  return !letter->read || (letter->haveRewards() && !letter->isClaimed());
}
int InboxManager::unreadMessagesOrRewardsAmountSlow() const {
  return int(std::ranges::count_if(m_Messages, isWaiting));
}

static bool isUrgent(const InboxManager::Letter& letter) { return letter->important && !letter->read; }
bool InboxManager::canShowUnreadImportantMessage() const {
  return isInboxUnlocked() && std::ranges::any_of(m_Messages, isUrgent);
}
engine::Task<bool> InboxManager::Show() {
  // Show needs isDue() to be true when it is called, because this search has to find a letter.
  const Letter letter = *std::ranges::find_if(m_Messages, isUrgent);
  m_EventAggregator->Publish(Events::OpenInbox{letter->messageId});
  // Looked up after the event, so the result is true only if the letter was marked as read by
  // then.
  co_return letter->read;
}

// ---- New letters

void InboxManager::OnLoaded() {
  // add() leaves known letters as they are, so without this the old copies would win over the
  // loaded ones.
  m_Messages.clear();
  merge(m_Archive.data(), m_RawData);
  m_EventAggregator->Publish(Events::InboxChangedEvent{.removed = true, .added = true});
  check();
}

void InboxManager::SetMessageResult(const InboxDataRaw& inbox, const JsonPart& archive) {
  const bool isNew = merge(archive.as<MessageArchiveDataRaw>(), inbox);
  m_EventAggregator->Publish(Events::InboxChangedEvent{.added = isNew});
  // The running routine waits for the nearest expiration it knew of, and a new letter may expire
  // sooner.
  check();
}

void InboxManager::AddMessage(const DatabaseMessage& message) {
  if (add(message)) m_EventAggregator->Publish(Events::InboxChangedEvent{.added = true});
}

// Messages that only signal something to other features are skipped: they aren't letters.
bool InboxManager::merge(const MessageArchiveDataRaw& archive, const InboxDataRaw& inbox) {
  m_NextGlobalMessageTime = archive.nextGlobalMessageCheck;
  bool isNew = false;
  // The |= evaluates its right side even when isNew is already true. With || the letters after the
  // first new one wouldn't be added.
  for (const auto& [id, message] : archive.messages) isNew |= message.isForInbox() && add(message);
  for (const DatabaseMessage& message : inbox.messages) isNew |= message.isForInbox() && add(message);
  return isNew;
}

// A letter that is known stays as it is: the server may not have heard yet that it was read.
bool InboxManager::add(const DatabaseMessage& message) {
  const auto isSame = [&](const Letter& letter) { return letter->messageId == message.messageId; };
  if (std::ranges::any_of(m_Messages, isSame)) return false;
  // The place is before the first older letter: with creation times 50, 30 and 10, a new 30 goes
  // between 30 and 10.
  const auto place = std::ranges::find_if(m_Messages, [&](auto& letter) { return letter->created < message.created; });
  m_Messages.insert(place, std::make_shared<DatabaseMessage>(message));
  return true;
}

// One request at a time. Its answer may hold notices, such as invitations to parties, which the game deletes on the
// server once it has read them: a request before that would bring them a second time.
engine::Task<> InboxManager::askServer() {
  // However many calls come during a request, they lead to one more request after it succeeds. The
  // assignment also clears the flag when that one starts.
  m_IsNewsWaiting = m_ServerModule->isAsked("getallmessages");
  if (m_IsNewsWaiting) co_return;
  // Stops the routine until the answer, successful or not, starts it again through check().
  stopRoutines();
  m_NextGlobalMessageTime = 0;
  auto request = std::make_shared<Server::GetAllMessagesAction>(*this, *m_FriendsManager, *m_ClanManager,
                                                                m_FriendsManager->needRefreshFriends(),
                                                                m_FriendsManager->needRefreshRequests());
  co_await m_ServerModule->LoadRequest(request);
  if (request->isSuccess()) {
    SetMessageResult(request->serverResult->inbox.value_or(InboxDataRaw{}), request->serverResult->archive);
    if (m_IsNewsWaiting) GetAllMessages();
  } else {
    constexpr int64_t PAUSE = 300;  // seconds until the server is asked again
    // A failure at 1000 makes the routine ask again at 1301, since it waits until this time has
    // passed.
    m_NextGlobalMessageTime = now() + PAUSE;
    check();
  }
}

// ---- Time

void InboxManager::check() {
  stopRoutines();
  start(CheckInMenuRoutine());
}

engine::Routine InboxManager::CheckInMenuRoutine() {
  co_await engine::nextFrame();
  // The list is searched only when the nearest expiration has passed. With letters that expire at
  // 500 and 800, the first goes at 501 and nextCheck becomes 800.
  for (int64_t nextCheck = CheckExpired();; co_await engine::seconds(1)) {
    if (now() > nextCheck) nextCheck = CheckExpired();
    if (m_NextGlobalMessageTime > 0 && now() > m_NextGlobalMessageTime) GetAllMessages();
  }
}

// Removes letters that have expired, and returns when the next one will.
int64_t InboxManager::CheckExpired() {
  const auto removed = std::erase_if(m_Messages, [time = now()](auto& letter) { return time > letter->expiration; });
  if (removed > 0) m_EventAggregator->Publish(Events::InboxChangedEvent{.removed = true});
  // Stays so if there are no letters, and then the routine has no expiration to wait for.
  int64_t next = INT64_MAX;
  for (const Letter& letter : m_Messages) next = std::min(next, letter->expiration);
  return next;
}

// Counts from now, not from the old expiration: 7 days at time 1000000 give 1604800. Without a
// row, or with a value of 0 or less, the letter keeps the expiration it has.
void InboxManager::keepFor(DatabaseMessage& message, MessagesConfigIds days) const {
  constexpr int64_t DAY = 86400;
  const MessagesConfigRow* row = m_Tables->tables().need<MessagesConfig>().GetRow(days);
  if (row && row->Value > 0) message.expiration = now() + row->Value * DAY;
}

// ---- What the player does

void InboxManager::ReadMessage(DatabaseMessage& message) {
  using enum MessagesConfigIds;
  // Reading a letter again must not prolong its life through keepFor.
  if (message.read) return;
  message.read = true;
  keepFor(message, !message.haveRewards() ? messageExpiration
                   : message.isClaimed()  ? claimedRewardsExpiration
                                          : unclaimedRewardsExpiration);
  m_ServerModule->BufferAction(Server::ReadMessageCommand(message.messageId));
  m_EventAggregator->Publish(Events::InboxChangedEvent{.onlyReaded = true});
}

engine::Task<bool> InboxManager::ClaimMessageRewardsAsync(Letter message) {
  // One claim at a time, whichever letter it is for. The letter is held by value, so it outlives
  // the wait even if it expires from the list meanwhile.
  if (message->isClaimed() || !message->haveRewards() || m_ServerModule->isAsked("claimmessage")) co_return false;
  auto claim = std::make_shared<Server::ClaimMessageAction>(message->messageId);
  co_await m_ServerModule->LoadRequest(claim);
  if (!claim->isSuccess()) co_return false;
  // Changed only after the server agreed, so a letter whose claim failed can be claimed again.
  message->read = true;
  message->claimed = now();
  keepFor(*message, MessagesConfigIds::claimedRewardsExpiration);
  for (const RewardDataRaw& reward : claim->serverResult->rewards) m_PlayerManager->data.AddReward(reward, false);
  m_EventAggregator->Publish(Events::InboxChangedEvent{.onlyReaded = true});
  co_return true;
}

void InboxManager::DeleteMessage(const std::string& messageId) {
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::DeleteMessageAction>(messageId));
}

}  // namespace QV::Meta
