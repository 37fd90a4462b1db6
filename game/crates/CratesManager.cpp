/*
 * Fills the player's crate slots with tokens, times and prices the unlocking of crates, and opens
 * them by server requests. The record m_RawData comes in through "playerData/crates", and
 * unlocking times are measured against the server's time. No field says which crate is unlocking
 * or queued: both are worked out from the slots' openTimestemp. Starting a crate or shortening its
 * time changes the record at once and tells listeners, while opening one takes the slots from the
 * server's answer. A start that the server refuses is taken back, and a data refresh is planned.
 */
#include "game/crates/CratesManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/tables/TablesModule.h"
#include "game/crates/CratesGui.h"
#include "game/heroes/BoostersManager.h"
#include "game/requests/PurchaseServices.h"
#include "game/requests/ShopRequests.h"

namespace QV::Meta {

COMPONENT(CratesManager)

void CratesManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/crates");
  playerManager.data.onReward(RewardType::CrateToken, this, [this](const RewardDataRaw& reward) { addTokens(reward); });
  playerManager.data.onReward(RewardType::Lootbox, this, [this](const RewardDataRaw& reward) {
    m_EventAggregator->Publish(Events::LootboxOpenedEvent{reward.param, reward.subRewards, reward.amount});
  });
}

void CratesManager::OnLoaded() { tellChange(false); }
void CratesManager::tellChange(bool fromClientAction) const {
  m_EventAggregator->Publish(Events::UnlockableCratesDataChanged(fromClientAction));
}

// A missing row isn't an error: the caller says what number stands in for it.
int CratesManager::number(const std::string& name, int otherwise) const {
  const auto* row = m_Tables->tables().need<GeneralNumbers>().GetRow(name);
  return row ? row->Value : otherwise;
}
int CratesManager::maxTokens() const { return generalNumber(m_Tables->tables(), "TokensForCrate"); }

// ---- Slots

int CratesManager::secondsToUnlock(int slot) const {
  // Rounds down, so 0.5 seconds left gives 0. The result -1 can mean a crate that isn't started,
  // or one whose time ended up to a second ago.
  return GetSlot(slot).isStarted() ? int(std::floor(double(GetSlot(slot).openTimestemp) - now())) : -1;
}
// The check of isStarted is needed because secondsToUnlock is also below 1 for an empty slot and
// for a crate that isn't started.
bool CratesManager::isReadyToOpen(int slot) const { return GetSlot(slot).isStarted() && secondsToUnlock(slot) < 1; }

// Goes through the slots in order, so the lowest index wins if several fit.
template <class Fits> int CratesManager::find(Fits fits) const {
  for (int slot = 0; slot < CratesDataRaw::SLOTS; slot++)
    if (fits(slot)) return slot;
  return NONE;
}
bool CratesManager::HaveFreeSlot() const {
  return find([this](int slot) { return !GetSlot(slot).haveCrate(); }) != NONE;
}
int CratesManager::GetReadyToOpenSlotIndex() const {
  return find([this](int slot) { return isReadyToOpen(slot); });
}
int CratesManager::GetFirstCrateSlotIndex() const {
  return find([this](int slot) { return GetSlot(slot).haveCrate(); });
}
// Several crates can have time left when one is queued. The one that ends first is unlocking; with
// equal times the lower slot is taken.
int CratesManager::GetUnlockingSlotIndex() const {
  int first = NONE;
  for (int slot = 0; slot < CratesDataRaw::SLOTS; slot++)
    if (secondsToUnlock(slot) > 0 && (first == NONE || secondsToUnlock(slot) < secondsToUnlock(first))) first = slot;
  return first;
}
// Takes the latest end among the crates that still have time left, leaving out the one that is
// unlocking. With ends in 600 and 7800 seconds, the second is the queued one.
int CratesManager::GetQueuedCrateIndex() const {
  int unlocking = GetUnlockingSlotIndex(), last = NONE;
  for (int slot = 0; slot < CratesDataRaw::SLOTS; slot++)
    if (slot != unlocking && secondsToUnlock(slot) > 0 &&
        (last == NONE || secondsToUnlock(slot) > secondsToUnlock(last)))
      last = slot;
  return last;
}
// A slot that already has tokens goes before an empty one, so that one crate is completed before
// another is begun. As 0 also stands for "all slots have crates", a caller that wants to add
// tokens must check haveCrate, as addTokens does.
int CratesManager::GetIndexSlotWithTokenProgress() const {
  int begun = find([this](int slot) { return !GetSlot(slot).haveCrate() && GetSlot(slot).tokens > 0; });
  int free = begun != NONE ? begun : find([this](int slot) { return !GetSlot(slot).haveCrate(); });
  return std::max(free, 0);
}
std::vector<int> CratesManager::GetNoticeMeAnimationShowFor() const {
  std::vector<int> waiting;
  const bool isNew = !m_PlayerManager->data.IsTutorialCompleted(TutorialId::FirstCrateStartUnlocking);
  if (isNew || GetUnlockingSlotIndex() != NONE) return waiting;  // a lesson shows a new player his first crate
  for (int slot = 0; slot < CratesDataRaw::SLOTS; slot++)
    if (GetSlot(slot).haveCrate()) waiting.push_back(slot);
  return waiting;
}

// On equal rarity the crate in the lower slot stays. The test for an empty `finest` comes first,
// so that no rarity is looked up for an empty id.
std::string CratesManager::GetHighestUnlockableCrateVisualRarity() const {
  std::string finest;
  for (const UnlockableCrateDataRaw& slot : m_RawData.slots)
    if (slot.haveCrate() &&
        (finest.empty() || Gui::CratesGui::GetVisualRarity(slot.crateId) > Gui::CratesGui::GetVisualRarity(finest)))
      finest = slot.crateId;
  return finest;
}
std::vector<CrateRewardChances> CratesManager::GetCrateRewardsChances(const std::string& crateId) const {
  const bool isBoostersUnlocked = m_BoostersManager && m_BoostersManager->isBoostersUnlocked();
  return CrateRewardChances::of(crateId, *m_LegendsManager, isBoostersUnlocked);
}

// ---- Tokens

// If the server has already granted the tokens, `param` holds its whole record of crates; otherwise the reward has only
// an amount.
void CratesManager::addTokens(const RewardDataRaw& reward) {
  // The change is made on a copy, so that the gain of each slot can be found by comparing the two
  // records, whichever way the tokens came.
  CratesDataRaw before = m_RawData, after = m_RawData;
  if (!reward.param.empty()) readJsonText(reward.param, after);
  else if (UnlockableCrateDataRaw& slot = after.slots[size_t(GetIndexSlotWithTokenProgress())]; !slot.haveCrate())
    slot.tokens = std::min(slot.tokens + reward.amount, maxTokens());

  std::vector<UnlockCrateTokenProgress> gains;
  // With 8 tokens, a reward of 5 and a maximum of 10, the slot is capped at 10: the gain is 2 and
  // the slot counts as complete. Slots that held a crate before are left out.
  for (int i = 0; i < CratesDataRaw::SLOTS; i++) {
    const UnlockableCrateDataRaw &was = before.slots[size_t(i)], &is = after.slots[size_t(i)];
    int gained = is.tokens - was.tokens;
    if (!was.haveCrate() && gained > 0) gains.push_back({i, gained, is.tokens >= maxTokens()});
  }
  // A reward without any gain leaves the progress of an earlier one in place, for the menu to
  // show.
  if (!gains.empty()) newTokensProgress = std::move(gains);
  Load(after);
}

// ---- Unlocking

int CratesManager::GetFullUnlockMinutes(int slot) const {
  constexpr int TWO_HOURS = 120;
  // The row is named after the crate's id; a crate without a row takes 120 minutes.
  return number("UnlockTime-" + GetSlot(slot).crateId, TWO_HOURS);
}
int CratesManager::GenUnlockCost(int minutes) const {
  const auto& table = m_Tables->tables().need<DecimalNumbers>();
  auto value = [&](const char* name) { return table.GetRow(name) ? table.GetRow(name)->Value : 0; };
  return Server::OpenCrateAction::GenUnlockCost(minutes, value("GoldCoefficient"), value("GoldExpCoefficient"));
}

// Minutes that are left, but at most the crate's own unlocking time: the time of a queued crate includes that of the
// crate before it.
static int minutesLeft(int full, int seconds) { return seconds > 0 ? std::min(full, (seconds + 59) / 60) : full; }
// A crate that isn't started has -1 seconds left, and minutesLeft turns that into its full time.
// Begun minutes count as whole ones: 61 seconds give (61 + 59) / 60 = 2 minutes.
int CratesManager::GetUnlockNowCost(int slot) const {
  return GenUnlockCost(minutesLeft(GetFullUnlockMinutes(slot), secondsToUnlock(slot)));
}

bool CratesManager::canQueue() const { return m_VipManager && m_VipManager->haveActiveVip(); }

engine::Task<> CratesManager::StartUnlockingCrate(int slot, bool addToQueue) {
  UnlockableCrateDataRaw& crate = m_RawData.slots.at(size_t(slot));
  // A crate that is already started must not get here twice, as its end would be set anew.
  if (!crate.haveCrate() || crate.isStarted() || (addToQueue && !canQueue())) co_return;
  int unlocking = GetUnlockingSlotIndex();
  // A queued crate begins when the present one ends. If that is at 5000 and the queued crate takes
  // 120 minutes, its own end is 5000 + 7200 = 12200.
  int64_t start = addToQueue && unlocking != NONE ? GetSlot(unlocking).openTimestemp : int64_t(now());
  // The start is shown before the server agrees. This mark tells the code after the request
  // whether the end set here is still the local one.
  crate.waitingToServer = true;
  crate.openTimestemp = start + int64_t(GetFullUnlockMinutes(slot)) * 60;
  tellChange(true);

  // Copied, as the slot may hold another record once the request has ended.
  std::string id = crate.crateId;
  auto request = std::make_shared<Server::StartUnlockingCrateAction>(slot, addToQueue);
  co_await m_ServerModule->LoadRequest(request);
  UnlockableCrateDataRaw& after = m_RawData.slots.at(size_t(slot));
  if (request->isSuccess()) after = request->serverResult->crateSlot.as<UnlockableCrateDataRaw>();
  else {
    // If waitingToServer isn't set any more, a newer record was downloaded meanwhile, and its openTimestemp is right.
    if (after.waitingToServer) after.openTimestemp = UnlockableCrateDataRaw::NOT_STARTED;
    after.waitingToServer = false;
    m_PlayerManager->PlanDataRefresh();  // the server may have another crate in this slot, for example
  }
  if (request->isSuccess()) {
    rememberFirst();
    // Published after the server's slot was taken over, so the time in the event follows the
    // server's end and not the local estimate.
    m_EventAggregator->Publish(Events::UnlockableCrateUnlockStarted{id, secondsToUnlock(slot), addToQueue, slot});
  }
  tellChange(true);
}

// Completes the lesson about the first crate. Only after that can the player invite friends (inviteButtonEnabled).
void CratesManager::rememberFirst() { m_PlayerManager->data.completeTutorial(TutorialId::FirstCrateStartUnlocking); }

// Sets the price of opening a crate before its time is over.
Events::UnlockableCrateUnlockSkipped CratesManager::hurry(int slot, Server::OpenCrateAction& open) const {
  // A crate that isn't started or is queued costs its full time. Behind a crate with 30 minutes
  // left, a queued 120-minute crate has 9000 seconds to go, but only its own 7200 are counted.
  const bool isAnother = !GetSlot(slot).isStarted() || GetQueuedCrateIndex() == slot;
  const int full = GetFullUnlockMinutes(slot), seconds = isAnother ? full * 60 : secondsToUnlock(slot);
  const int minutes = minutesLeft(full, seconds), price = isFirstUnlockableCrateFree() ? 0 : GenUnlockCost(minutes);
  open.Spend(price, minutes);
  return {GetSlot(slot).crateId, seconds, isAnother, price};
}

engine::Task<> CratesManager::OpenUnlockableCrate(int slot) {
  const std::string id = GetSlot(slot).crateId;
  if (id.empty()) co_return;
  auto open = std::make_shared<Server::OpenCrateAction>(slot);
  Events::UnlockableCrateUnlockSkipped skipped{};
  // The price must be set before the request is claimed, and before openedUnlockable is raised,
  // which ends the free first crate.
  if (!isReadyToOpen(slot)) skipped = hurry(slot, *open);
  // Refers to locals of this coroutine, so it may run only while the Claim below is awaited.
  auto keep = [&](const PlayerData::Rewards&) {
    m_RawData.slots = open->serverResult->slots.as<CratesDataRaw::Slots>();
    m_RawData.openedUnlockable++;
    rememberFirst();
    // The cost is still 0 if the crate was ready or free, and then no skipping is reported.
    if (skipped.cost > 0) m_EventAggregator->Publish(skipped);
    tellChange(true);
    const RewardDataRaw* crate = open->GetRewardOfType(RewardType::Lootbox);
    return Events::UnlockableCrateOpened{id, crate ? crate->subRewards : PlayerData::Rewards()};
  };
  const RewardDataRaw crate{.type = RewardType::Lootbox, .param = id};
  co_await m_PlayerManager->Claim(crate, open, keep, &Server::RewardResponseObject::rewards, skipped.cost);
}

// ---- Advertisements

bool CratesManager::CanAdForSlot(int slot) const {
  // Both limits must leave room: the one for all crates together and the one for this crate.
  return m_RawData.adsUsed < generalNumber(m_Tables->tables(), "UnlockTimeAdDayLimit") &&
         GetSlot(slot).adsWatched < generalNumber(m_Tables->tables(), "UnlockTimeAdCrateLimit");
}
// The table has minutes, the result is in seconds. An empty slot or a crate without a row gives 0.
int CratesManager::GetAdReduceTimeInSec(int slot) const {
  return GetSlot(slot).haveCrate() ? number("UnlockTimeReduceAd-" + GetSlot(slot).crateId, 0) * 60 : 0;
}
int CratesManager::minTimeToShowShortenAd() const { return generalNumber(m_Tables->tables(), "UnlockTimeShowAd"); }

void CratesManager::shortenByAd(int slot) {
  UnlockableCrateDataRaw& crate = m_RawData.slots.at(size_t(slot));
  m_RawData.adsUsed++;
  if (crate.isStarted()) {
    int before = secondsToUnlock(slot), less = GetAdReduceTimeInSec(slot);
    // Kept in a variable because the loop changes this crate's end as well. With ends at 5000 and
    // 12200 and 600 seconds less, they become 4400 and 11600. Slots that aren't started hold a
    // lower value and stay as they are.
    int64_t end = crate.openTimestemp;
    for (UnlockableCrateDataRaw& other : m_RawData.slots)
      if (other.openTimestemp >= end) other.openTimestemp -= less;  // crates queued behind it are ready earlier, too
    crate.adsWatched++;
    m_EventAggregator->Publish(Events::ShortenUnlockableCrateProgress{crate.crateId, before, secondsToUnlock(slot)});
  }
  m_ServerModule->BufferAction(Server::CrateReduceUnlockingCommand(slot));
  tellChange(true);
}

// ---- What the player is told

std::vector<LocalNotificationDefinition> CratesManager::ScheduleNotifications(bool allowed) {
  const int unlocking = GetUnlockingSlotIndex();
  if (!allowed || unlocking == NONE) return {};
  // Only the crate that is ready first gets a notification.
  return {LocalNotificationDefinition::in(secondsToUnlock(unlocking), "CrateUnlocked")};
}

bool CratesManager::isReminderAllowed() const { return now() >= double(m_RawData.reminderIgnoreUntil); }
void CratesManager::IgnoreReminderUntilMidnight() {
  int64_t until = m_PlayerManager->serverTime.midnight();
  // If the reminder is already off until then, the server isn't told again.
  if (m_RawData.reminderIgnoreUntil >= until) return;
  m_RawData.reminderIgnoreUntil = until;
  m_ServerModule->BufferAction(Server::CrateReminderIgnoreCommand(until));
}

}  // namespace QV::Meta
