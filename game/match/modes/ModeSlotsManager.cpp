/*
 * Turns the game modes from the tables and the slot data from the server into the mode of the next
 * battle. OnLoaded fills the mode lists, and later lookups go through them by name, so they give
 * nothing useful before it has run. Changes to the selection first write the player's data and
 * then tell the game flow, whose listeners may ask back for the selected mode. While the menu is
 * seen, a routine watches the server's clock, ends the event when its time is over, fetches coming
 * modes early and announces what has changed.
 */
#include "game/match/modes/ModeSlotsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseServices.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {
using engine::logError, engine::logInfo;

COMPONENT(ModeSlotsManager)

void ModeSlotsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "");
  // Unlocking a group of slots is a reward. The first function adds the group and announces it;
  // the second tells whether the player has that group, by the same test that ownedSlots uses.
  playerManager.data.onReward(
      RewardType::ModeSlot, this,
      [this](const RewardDataRaw& reward) {
        player().ownedGroups.insert(reward.param);
        if (reward.param == PlayerModeSlotsRaw::EVENT_GROUP)
          m_EventAggregator->Publish(Events::EventsFeatureUnlocked{});
        ModesChanged();
      },
      [this](const RewardDataRaw& reward) { return IsUnlocked(reward.param); });
}

engine::Task<> ModeSlotsManager::InitAsync() {
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    // The old routine stops before a new one starts, so two checks don't run side by side if the
    // menu is entered twice without being left in between.
    m_TimeCheck.stop();
    m_TimeCheck = start(TimeCheckRoutine());
  });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_TimeCheck.stop(); });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    // Battles without a reward for the event leave the event's slots as they are.
    if (battle.result.eventModeReward) PrecessEndBattle(*battle.result.eventModeReward);
  });
  co_return;
}

// ---- Modes

const ModeSlots& ModeSlotsManager::config() const { return m_Tables->tables().need<ModeSlots>(); }

void ModeSlotsManager::OnLoaded() {
  const auto& table = m_Tables->tables().need<GameModes>();
  // The tutorial must come first: GetTutorial returns the front of the list, and
  // GetSelectedGameMode takes index 1 as its last resort to avoid it.
  m_GameModes = {std::make_shared<GameModeSetting>(GameModeSetting::Tutorial(table))};
  m_TutorialModes.clear();
  // Without the reset, the mode of a past event would stay when the new data names none.
  m_EventMode = nullptr;
  for (const GameModesRow& row : table.rows) {
    auto mode = std::make_shared<GameModeSetting>(row);
    // Modes of type Tutorial2 go to a list of their own, so GetGameModeSettings doesn't find them
    // by name, and neither do the slots.
    mode->isFtue = mode->simulationModeType == GameType::Tutorial2;
    (mode->isFtue ? m_TutorialModes : m_GameModes).push_back(mode);
    if (m_RawData.eventModeSlot && m_RawData.eventModeSlot->gameMode == mode->modeName()) m_EventMode = mode;
  }
  if (m_RawData.eventModeSlot && !m_EventMode)
    logError("Event mode " + m_RawData.eventModeSlot->gameMode + " have not config");
  m_GameModes.push_back(std::make_shared<GameModeSetting>(GameModeSetting::Survival()));
  // These lists are looked up in m_GameModes, so they must wait until it is complete, Survival
  // included.
  m_FtueModesPvE = ftueModesOf("FTUEBattlesPvE");
  m_FtueModesPvP = ftueModesOf("FTUEBattlesPvP");
  // Needs m_EventMode from the loop above, because a selected event slot counts as unlocked only
  // with a running event. It comes before SelectTeamMode, which compares other slots with the
  // selected one.
  FixSelectedIfNeeded();
  if (isInParty()) SelectTeamMode();  // the slot that the server sent may have a mode for a lone player
}

// Names without a mode are skipped, which moves the later ones forward. If the second of three
// names is unknown, the third mode becomes the second battle, as GetSelectedGameMode uses the
// number of played battles as the index.
std::vector<ModeSlotsManager::Mode> ModeSlotsManager::ftueModesOf(std::string_view constant) const {
  std::vector<Mode> modes;
  for (const std::string& name : namesIn(stringConstant(m_Tables->tables(), constant)))
    if (Mode mode = GetGameModeSettings(name)) {
      modes.push_back(std::make_shared<GameModeSetting>(*mode));  // a copy: later, the same mode is no first battle
      modes.back()->isFtue = true;
    }
  return modes;
}

ModeSlotsManager::Mode ModeSlotsManager::GetGameModeSettings(std::string_view modeName) const {
  auto found = std::find_if(m_GameModes.begin(), m_GameModes.end(),
                            [&](const Mode& mode) { return mode->modeName() == modeName; });
  return found == m_GameModes.end() ? nullptr : *found;
}
// Without a map name the result is the shared object of m_GameModes itself, so a change made
// through it would reach everyone who uses that mode.
ModeSlotsManager::Mode ModeSlotsManager::modeOf(const ModeSlotDataRaw& entry) const {
  const Mode known = GetGameModeSettings(entry.modeName);
  if (!known || entry.mapName.empty()) return known;
  auto mode = std::make_shared<GameModeSetting>(*known);  // a copy: an event may have the same mode on another map
  mode->pickedMapName = entry.mapName;
  return mode;
}
ModeSlotsManager::Mode ModeSlotsManager::GetModeForSlot(int slot) const {
  // The event's slot isn't part of modeSlots, so GetSlot isn't asked for it. An event that is over
  // or still locked gives no mode.
  if (slot == EVENT_MODE_SLOT) return HaveEventModeSlot(true) ? m_EventMode : nullptr;
  const ModeSlotDataRaw* entry = GetSlot(slot);
  return entry ? modeOf(*entry) : nullptr;
}

// The first rule that fits wins: the missing second tutorial, then the first battles, then the
// selected slot. Until the first battles are over, the selected slot has no influence on the
// result.
ModeSlotsManager::Mode ModeSlotsManager::GetSelectedGameMode() {
  const PlayerData& data = m_PlayerManager->data;
  if (data.missingSecondTutorial() && !m_TutorialModes.empty()) return m_TutorialModes.front();
  auto played = size_t(data.totalPlayedBattles());
  // The count of finished battles is the index of the next one: with 2 played and a list of 3, the
  // third mode is next; with 3 played, the slot decides.
  if (played < ftueModes().size()) return ftueModes()[played];
  if (Mode mode = GetModeForSlot(selectedSlot())) return mode;
  // Reached when the slot has no entry for now or its mode isn't in the tables. The scheduled
  // entry is taken without a look at its times.
  auto next = m_RawData.modeSlots.scheduled.find(selectedSlot());
  Mode mode = next == m_RawData.modeSlots.scheduled.end() ? nullptr : modeOf(next->second);
  return mode ? mode : m_GameModes.at(1);  // all modes that the server sent have ended: better any mode than none
}

std::vector<ModeSlotsManager::Mode> ModeSlotsManager::GetModesOf(const ModeSlotsRow& slot) const {
  std::vector<Mode> modes;
  for (const std::string& name : slot.modes())
    if (Mode mode = GetGameModeSettings(name); mode && mode->config.ParentMode.empty()) modes.push_back(mode);
  return modes;
}

// A mode without a record of its own gets the default difficulty.
int ModeSlotsManager::mmDifficulty(const GameModeSetting& mode) const {
  const GameModesRaw& known = m_PlayerManager->data.gameModes();
  auto found = known.modes.find(mode.analyticName());
  return found == known.modes.end() ? known.GetDefaultMMDifficulty() : found->second.matchmakingValue;
}

// The completed tutorials contain this name if the player followed his party's leader into a mode that was new to him,
// and so got no explanation of it.
static std::string followed(const GameModeSetting& mode) { return "FollowedInto" + mode.analyticName(); }
// Must run before the battle is counted, while the count is still 0. The marker then outlives the
// battle; without it, takeExplanation would see one battle played and treat the mode as known.
void ModeSlotsManager::followInto(const GameModeSetting& mode) {
  PlayerData& data = m_PlayerManager->data;
  if (data.battleAnalytics().GetPlayerBattles(mode.analyticName()) == 0) data.completeTutorial(followed(mode));
}
// Asking has an effect: an owed explanation is marked as given. After following into a mode and
// playing 1 battle, the first call returns true and the second false. With 0 battles it returns
// true at each call. A mode without a text returns early and leaves the marker for later.
bool ModeSlotsManager::takeExplanation(const GameModeSetting& mode) {
  if (mode.config.HowToPlayData.text.empty()) return false;
  PlayerData& data = m_PlayerManager->data;
  const std::string explained = "Explained" + mode.analyticName();
  const bool isOwed = data.IsTutorialCompleted(followed(mode)) && !data.IsTutorialCompleted(explained);
  if (isOwed) data.completeTutorial(explained);
  return isOwed || data.battleAnalytics().GetPlayerBattles(mode.analyticName()) == 0;
}

// ---- Slots

std::vector<int> ModeSlotsManager::ownedSlots() const {
  // The slots keep the order of the table's rows, and FixSelectedIfNeeded falls back to the first.
  // EVENT_MODE_SLOT isn't added here; it is handled by those who need it.
  std::vector<int> slots;
  for (const ModeSlotsRow& row : config().rows)
    if (IsUnlocked(row.UnlockGroup)) slots.push_back(row.SlotID);
  return slots;
}
bool ModeSlotsManager::IsSlotUnlocked(int slot) const {
  if (slot == EVENT_MODE_SLOT) return HaveEventModeSlot(true);
  std::vector<int> slots = ownedSlots();
  return std::find(slots.begin(), slots.end(), slot) != slots.end();
}

// Changes the local selection only, without telling the game flow or the server; where listeners
// must know, the caller follows up with changeMode. If the player owns no slot, the selection
// stays as it is and the result is false.
bool ModeSlotsManager::FixSelectedIfNeeded() {
  std::vector<int> slots = ownedSlots();
  int before = selectedSlot();
  if (!IsSlotUnlocked(before) && !slots.empty()) player().selectedSlot = slots.front();
  logInfo("#ModeManager# Fix selected: " + std::to_string(before) + " => " + std::to_string(selectedSlot()));
  return selectedSlot() != before;
}

// The checks come before the first change, so a refused selection leaves everything as it was.
bool ModeSlotsManager::SelectModeSlot(int slot) {
  auto refuse = [&](const std::string& why) {
    logError("#ModeManager# " + why);
    return false;
  };
  if (!IsSlotUnlocked(slot)) return refuse("can not switch to " + std::to_string(slot) + " because is locked");
  Mode mode = GetModeForSlot(slot);
  if (!mode) return refuse("can not switch to " + std::to_string(slot) + " because not exist");
  if (isInParty() && !mode->isForFriends()) return refuse("Can not select solo mode while in party.");
  // Set before the announcements, so that a listener asking for the selected mode gets the new
  // one. Unlike FixSelectedIfNeeded and SelectTeamMode, this function also reports the choice to
  // the server.
  player().selectedSlot = slot;
  if (m_GameFlow) m_GameFlow->ModeChanged();
  ModesChanged();
  m_ServerModule->BufferAction(Server::SelectGameModeCommand(slot));
  return true;
}
// If the selected mode has too few places for the party, selects the one with the most: further friends may come.
bool ModeSlotsManager::SelectTeamMode() {
  // A mode for lone players counts as 0 places, so it loses against any mode for friends that has
  // places.
  const auto places = [](const Mode& mode) { return mode && mode->isForFriends() ? mode->config.TeamSize : 0; };
  const auto placesIn = [&](int slot) { return places(GetModeForSlot(slot)); };
  // The player himself is the + 1. Without a game flow he is alone.
  const int together = m_GameFlow ? m_GameFlow->othersInParty() + 1 : 1, selected = places(GetSelectedGameMode());
  const std::vector<int> slots = ownedSlots();
  const auto most = std::ranges::max_element(slots, {}, placesIn);
  // Switches only for a real gain. A party of 3 in a mode for 2, with slots for 2, 3 and 5, gets
  // the 5; if 2 were the most, the selection would stay. The event's slot isn't among the
  // candidates.
  if (selected >= together || most == slots.end() || placesIn(*most) <= selected) return false;
  player().selectedSlot = *most;
  return true;
}
// If no slot has the mode any longer, selects another one for parties.
void ModeSlotsManager::SelectModeOfParty(std::string_view modeName) {
  std::vector<int> slots = ownedSlots();
  // The event's slot goes last, so an ordinary slot with the same mode is preferred.
  slots.push_back(EVENT_MODE_SLOT);
  const auto slot = std::ranges::find_if(slots, [&](int each) {
    const Mode mode = GetModeForSlot(each);
    return mode && mode->modeName() == modeName;
  });
  if (slot != slots.end()) player().selectedSlot = *slot;
  // Runs after a match too, but then changes nothing unless the mode found is too small for the
  // party.
  SelectTeamMode();
}
// The slot is corrected for the party first, so that listeners of ModeChanged see the final mode.
// ModesChanged is left to the callers.
void ModeSlotsManager::changeMode() {
  if (isInParty()) SelectTeamMode();
  if (m_GameFlow) m_GameFlow->ModeChanged();
}
bool ModeSlotsManager::isPartyModeAvailable() const {
  std::vector<int> slots = ownedSlots();
  return std::any_of(slots.begin(), slots.end(), [&](int slot) {
    Mode mode = GetModeForSlot(slot);
    return mode && mode->isForFriends();
  });
}

bool ModeSlotsManager::IsReadyToUnlock(const std::string& group) const {
  // A value below 1 means that no trophies unlock the group. "Ready" is the state between reaching
  // the trophies and receiving the reward that Construct handles.
  int wanted = m_Tables->tables().need<TrophyRoad>().GetModeUnlockTrophies(group);
  return !IsUnlocked(group) && wanted > 0 && m_TrophyManager->totalTrophies() >= wanted;
}
std::string ModeSlotsManager::GetLockDescription(const std::string& group) const {
  if (IsUnlocked(group)) return "";
  int wanted = m_Tables->tables().need<TrophyRoad>().GetModeUnlockTrophies(group);
  if (wanted < 1) return m_Localization->Localize("ID_MODE_LOCK_NOTIMPLEMENTED");
  if (IsReadyToUnlock(group)) return m_Localization->Localize("ID_MODE_LOCK_CLAIM_TROPHY_ROAD");
  // The checks above leave only players below the wanted number, so the difference is at least 1:
  // with 300 wanted and 260 owned, the text gets 40.
  return m_Localization->LocalizeFormat("ID_MODE_LOCK_TROPHIES", wanted - m_TrophyManager->totalTrophies());
}
int64_t ModeSlotsManager::ClosestSlotExpireTime(int64_t later) const {
  // -1 stands for "none found yet", so the first entry replaces it. Slots without an entry at the
  // asked time are passed over.
  int64_t closest = -1;
  for (int slot : ownedSlots())
    if (const auto* entry = m_RawData.modeSlots.GetModeData(slot, now() + later);
        entry && (closest < 0 || entry->modeExpire < closest))
      closest = entry->modeExpire;
  return closest;
}

// ---- New modes

bool ModeSlotsManager::IsSlotRevealed(int slot) const {
  // The event's slot counts as seen, so it neither shows as new nor gives a reward.
  if (slot == EVENT_MODE_SLOT) return true;
  const ModeSlotDataRaw* entry = GetSlot(slot);
  auto seen = player().revealTimes.find(slot);
  // revealTimes holds the end of the last seen mode plus 1. A mode that ends at 5000 stores 5001
  // and counts as seen, as 5000 < 5001; its successor, ending at 8000, is new again.
  return entry && seen != player().revealTimes.end() && entry->modeExpire < seen->second;
}
bool ModeSlotsManager::IsAnySlotUnrevealed(bool onlyPartyModes) const {
  std::vector<int> slots = ownedSlots();
  return std::any_of(slots.begin(), slots.end(), [&](int slot) {
    Mode mode = GetModeForSlot(slot);
    return mode && !IsSlotRevealed(slot) && (!onlyPartyModes || mode->isForFriends());
  });
}
std::optional<RewardDataRaw> ModeSlotsManager::RevealSlot(int slot) {
  const ModeSlotDataRaw* entry = slot == EVENT_MODE_SLOT ? nullptr : GetSlot(slot);
  if (!entry || IsSlotRevealed(slot)) return std::nullopt;
  // Stored before the request and the reward, so a second call for the same mode returns nothing
  // and the reward isn't given twice. The server's answer isn't awaited.
  player().revealTimes[slot] = entry->modeExpire + 1;
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::RevealModeSlotAction>(slot, entry->modeExpire));
  const RewardDataRaw reward = Server::rewardIn(stringConstant(m_Tables->tables(), "RevealModeReward"));
  m_PlayerManager->data.AddReward(reward, true);
  ModeRevealed();
  return reward;
}
// Marks the slot of the chosen start style as seen, as the first battles have already shown it. No
// reward is given and no request is sent.
void ModeSlotsManager::RevealAfterFtueBattleFinished() {
  const int slot = startedPvP() ? ModeSlots::AGAINST_PLAYERS : ModeSlots::AGAINST_THE_GAME;
  if (const ModeSlotDataRaw* entry = GetSlot(slot)) player().revealTimes[slot] = entry->modeExpire + 1;
}

std::vector<LocalNotificationDefinition> ModeSlotsManager::ScheduleNotifications(bool allowed) {
  constexpr int NEWCOMER = 3, MOMENT = 10;  // NEWCOMER: battles; MOMENT: seconds until the server has the next mode
  // Example: a mode that ends in 6 seconds is passed over, and the slot's following mode counts.
  // If the closest end is then 3600 seconds away, the notification comes after 3610.
  const int64_t next = ClosestSlotExpireTime(MOMENT);  // not of a mode that ends while the player puts the game away
  if (!allowed || next < 0 || m_PlayerManager->data.totalPlayedBattles() <= NEWCOMER) return {};
  return {LocalNotificationDefinition::in(m_PlayerManager->serverTime.secondsUntil(next) + MOMENT, "NewMode")};
}

// ---- The first battles

bool ModeSlotsManager::isStartModePicked() const {
  // After a second battle the choice counts as made even if startMode is empty; startedPvP is
  // false then, and ftueModes gives the PvE list.
  return !player().startMode.empty() || m_PlayerManager->data.totalPlayedBattles() > 1;
}
engine::Task<> ModeSlotsManager::SetStartStyle(bool pvp) {
  m_EventAggregator->Publish(Events::StartLoading{Events::StartLoading::LoadingType::StartGame});
  // The player's data is written before StartModeSelected goes out, so that listeners already find
  // the new style and slot. The request comes last, and the menu needn't wait for it.
  player().startMode = pvp ? "pvp" : "pve";
  player().selectedSlot = pvp ? ModeSlots::AGAINST_PLAYERS : ModeSlots::AGAINST_THE_GAME;
  m_EventAggregator->Publish(Events::StartModeSelected{pvp});
  auto request = std::make_shared<Server::SetStartModeAction>(pvp);
  co_await m_ServerModule->LoadRequest(request);
}

// ---- The event's slot

bool ModeSlotsManager::HaveEventModeSlot(bool lockCheck) const {
  // OnLoaded sets m_EventMode only if eventModeSlot has a value, so the first test protects the
  // access in the second. At expireTime itself the event is already over.
  if (!m_EventMode || now() >= m_RawData.eventModeSlot->expireTime || !player().eventSlot) return false;
  // The clock asks with lockCheck false, so that an event also ends for players who haven't
  // unlocked it.
  return !lockCheck || IsUnlocked(PlayerModeSlotsRaw::EVENT_GROUP);
}
// The pointer leads into the player's data and mustn't be kept: FinishEventMode resets eventSlot,
// and a claim replaces it.
const EventModeSlotPlayerRaw* ModeSlotsManager::GetEventPlayerdata() const {
  return HaveEventModeSlot(true) ? &*player().eventSlot : nullptr;
}
int64_t ModeSlotsManager::GetEventModeExpireTime() const {
  return m_RawData.eventModeSlot ? m_RawData.eventModeSlot->expireTime : -1;
}
// Compares names, because a party plays a copy of the mode: the copy has the map that the leader chose.
bool ModeSlotsManager::WasItEventGame(const GameModeSetting& playedMode) const {
  return m_EventMode && m_EventMode->modeName() == playedMode.modeName();
}

void ModeSlotsManager::PrecessEndBattle(const Server::BattleEndEventSlotReward& filled) {
  // Without event data, as after FinishEventMode, the result is dropped. The index counts from 0:
  // with 3 slots, 0 to 2 are accepted.
  if (!player().eventSlot || filled.slotIndex < 0 || size_t(filled.slotIndex) >= player().eventSlot->slots.size())
    return;
  player().eventSlot->slots[size_t(filled.slotIndex)] = filled.rewardData.as<EventModeSlotRewardRaw>();
}

engine::Task<bool> ModeSlotsManager::ClaimModeSlot() {
  const EventModeSlotPlayerRaw* event = GetEventPlayerdata();
  if (!event || !event->allRewardsSlotComplete()) co_return false;
  const auto crate = std::find_if(event->slots.begin(), event->slots.end(), [](const auto& slot) {
    return slot.reward && slot.reward->type == RewardType::Lootbox;
  });
  // Copied before the wait, because the claim replaces eventSlot and with it the slots that
  // `crate` points into. Without a lootbox among the rewards, an empty one is passed.
  const RewardDataRaw wanted = crate == event->slots.end() ? RewardDataRaw() : *crate->reward;
  auto claim = std::make_shared<Server::ClaimEventModeSlotAction>();
  const auto rewards = co_await m_PlayerManager->Claim(wanted, claim, [&](const PlayerData::Rewards& granted) {
    // The server's answer brings the slots as they are after the claim, and they replace the
    // filled ones before the event is announced.
    player().eventSlot = claim->serverResult->modeSlot.as<EventModeSlotPlayerRaw>();
    return Events::EventModeSlotChanged{.rewardsChanged = true, .rewards = granted};
  });
  if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards});
  ModeEventClaimed();
  co_return true;
}

engine::Task<> ModeSlotsManager::FinishEventMode() {
  // The reset comes first: TimeCheckRoutine begins this only while eventSlot is set, so it doesn't
  // begin again while the request is under way. It also makes the event's slot count as locked, so
  // that FixSelectedIfNeeded moves the selection away from it.
  player().eventSlot.reset();
  m_EventAggregator->Publish(Events::EventModeSlotChanged{.slotExpired = true});
  if (FixSelectedIfNeeded()) changeMode();
  ModesChanged();
  auto finish = std::make_shared<Server::FinishEventModeAction>();
  co_await m_ServerModule->LoadRequest(finish);
  if (finish->isSuccess() && finish->serverResult->message)
    m_EventAggregator->Publish(Events::InboxMessageArrived{*finish->serverResult->message});
  m_PlayerManager->planQuietRefresh();  // it brings the next event's mode
}

// ---- The clock

std::map<int, ModeSlotDataRaw> ModeSlotsManager::shown() const {
  // A slot between two modes gets an empty entry instead of being left out, so the gap shows up as
  // a change and can be recognised by the empty name.
  std::map<int, ModeSlotDataRaw> entries;
  for (const auto& [slot, last] : m_RawData.modeSlots.current)
    if (const ModeSlotDataRaw* entry = GetSlot(slot)) entries[slot] = *entry;
    else entries[slot] = {};
  return entries;
}

// Runs while the menu is seen. A change is announced once all slots have a mode again.
engine::Routine ModeSlotsManager::TimeCheckRoutine() {
  auto before = shown();
  co_await engine::unscaledSeconds(0.25);
  for (bool isChangeOwed = false;; co_await engine::unscaledSeconds(untilNextLook())) {
    if (m_EventMode && player().eventSlot && !HaveEventModeSlot(false)) (void)FinishEventMode();
    auto after = shown();
    const int selected = selectedSlot();  // may be EVENT_MODE_SLOT, which `after` doesn't contain
    // A change of the selected slot is passed on at once, even while another slot has no mode;
    // ModesChanged waits for that one.
    if (after.contains(selected) && after[selected] != before[selected]) changeMode();
    // Kept over several looks: when a mode ends without a successor, the change is noted but not
    // announced; the look that finds the new mode announces both steps as one.
    isChangeOwed |= after != before;
    before = after;
    bool isAnyMissing =
        std::any_of(after.begin(), after.end(), [](auto& slot) { return slot.second.modeName.empty(); });
    if (isChangeOwed && !isAnyMissing) {
      isChangeOwed = false;
      ModesChanged();
    }
  }
}

double ModeSlotsManager::untilNextLook() {
  // SOON: seconds before a mode's end from which its successor must be loaded. AFTER: a small
  // delay, so that the look comes just after the end and not just before it.
  constexpr double SOON = 600, AFTER = 0.05;
  // Keeps a second request from starting while the first is under way.
  if (m_IsLoadingModes) return 1;
  const double time = m_PlayerManager->serverTime.currentTimeStamp();
  double wait = 10;
  if (HaveEventModeSlot(false)) wait = std::min(wait, double(GetEventModeExpireTime()) - time + AFTER);
  for (const ModeSlotsRow& row : config().rows) {
    const ModeSlotDataRaw* entry = GetSlot(row.SlotID);
    // A slot without a mode counts as ending now, so it too needs a prepared successor.
    const double left = entry ? double(entry->modeExpire) - time : 0;
    if (left >= SOON) continue;
    if (!m_RawData.modeSlots.HaveNextPrepared(row.SlotID, now())) {
      (void)LoadPreparedModes();
      return 0.5;
    }
    // Example: ends in 4.2 and 300 seconds give a wait of 4.25; with nothing near, it stays 10.
    // Slots without time left are skipped, or they would force a look every 0.05 seconds.
    if (left > 0) wait = std::min(wait, left + AFTER);
  }
  return wait;
}

engine::Task<> ModeSlotsManager::LoadPreparedModes() {
  m_IsLoadingModes = true;
  auto update = std::make_shared<Server::UpdateModeSlotsAction>();
  co_await m_ServerModule->LoadRequest(update);
  // Cleared before the result is checked, so that after a failure untilNextLook can ask again.
  m_IsLoadingModes = false;
  if (!update->isSuccess()) co_return;
  // Replaces the whole schedule, so pointers from GetSlot mustn't be kept across this.
  m_RawData.modeSlots = update->serverResult->slots.as<ModeSlotsRaw>();
  if (FixSelectedIfNeeded()) changeMode();
}

}  // namespace QV::Meta
