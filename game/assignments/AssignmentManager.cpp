/*
 * Counts the player's deeds towards his assignments, reports a battle's gains to the server and
 * carries out claims and skips. A battle passes through OnGameStart, Count, BattleEnd,
 * ResultResponseFromserver and OnEnterMenu. m_Mode, set from the start of a battle to its end,
 * decides whether battle deeds count; m_IsConfirmed decides whether their progress survives the
 * return to the menu. Data from the server is handed on to the three groups, and events tell
 * listeners what has changed.
 */
#include "game/assignments/AssignmentManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/requests/ProgressRequests.h"

namespace QV::Meta {

COMPONENT(AssignmentManager)

void AssignmentManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/assignments"); }

engine::Task<> AssignmentManager::InitAsync() {
  hear<Events::GameStart>([this](const Events::GameStart& game) { OnGameStart(game.gameDefinition); });
  // A player who returns to his battle keeps his progress in it.
  hear<Events::GameReconnected>([this](auto&) { m_Mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr; });
  hear<Game::BattleEndDataCollector>([this](const Game::BattleEndDataCollector& end) { BattleEnd(end); });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) { ResultResponseFromserver(battle); });
  hear<Events::GameFlowEnterMenu>([this](auto&) { OnEnterMenu(); });
  co_return;
}

// Moves each group's data out of m_RawData, which is left empty, so the groups hold the only copy.
// The event follows when all three groups are loaded, so that no listener sees old and new groups
// mixed.
void AssignmentManager::OnLoaded() {
  dailyAssignments.LoadData(std::exchange(m_RawData.daily, {}));
  weeklyAssignments.LoadData(std::exchange(m_RawData.weekly, {}));
  monthlyAssignments.LoadData(std::exchange(m_RawData.monthly, {}));
  m_EventAggregator->Publish(Events::AssignmentsLoadedEvent());
}

int AssignmentManager::generalNumber(const char* name) const { return ::generalNumber(tables(), name); }
ConfigurationsModule& AssignmentManager::tables() const { return m_Tables->tables(); }

// Returns copies of the pointers. Callers publish events while they loop, and a listener may
// change a group's own list meanwhile; the copy keeps the loop and its assignments valid.
std::vector<AssignmentManager::Assignment> AssignmentManager::all() const {
  std::vector<Assignment> all;
  for (const AssignmentGroup* group : groups)
    all.insert(all.end(), group->assignments.begin(), group->assignments.end());
  return all;
}

bool AssignmentManager::isAssignmentsUnlocked() const {
  return m_PlayerManager->data.totalPlayedBattles() >= generalNumber("UnlockAssignmentsBattles");
}
// m_Mode is tested first, because it is null outside battles.
bool AssignmentManager::canProcessAssignments() const {
  return m_Mode && !m_Mode->isTutorial() && isAssignmentsUnlocked();
}
bool AssignmentManager::haveNewAssignments() const {
  return std::ranges::any_of(groups, &AssignmentGroup::haveNewAssignments);
}
bool AssignmentManager::needShowBadgeForAnything() const {
  return isAssignmentsUnlocked() && std::ranges::any_of(groups, &AssignmentGroup::needBadge);
}
// Without a season pass manager the pass counts as inactive.
bool AssignmentManager::legendaryPassActive() const {
  return m_SeasonPassManager && m_SeasonPassManager->legendaryPassActive();
}
int AssignmentManager::news() const {
  int sum = 0;
  for (const AssignmentGroup* group : groups) sum += isAssignmentsUnlocked() ? group->news() : 0;
  return sum;
}
// Asks only after battles: a server that has no assignments for the player would else be asked again and again.
bool AssignmentManager::needsNewData(bool isAfterBattle) const {
  return isAfterBattle && isAssignmentsUnlocked() && std::ranges::any_of(groups, &AssignmentGroup::isLocked);
}

// ---- What the player does

void AssignmentManager::Count(Deed deed, int64_t amount, std::string_view what) {
  // Zero is common here: PlayerHeroMoved reports 0 until a full metre is reached, and a battle may
  // bring no experience.
  if (amount <= 0) return;
  for (const Assignment& assignment : all()) {
    // The test for an empty slot must come first, before `kind` is followed.
    if (assignment->isEmpty() || assignment->kind->deed != deed || assignment->isCompleted()) continue;
    if (!canProgress(*assignment, what)) continue;
    const bool isCompleted = assignment->AddBattleProgress(amount);
    // A menu deed is announced at each step, a battle deed only when it completes the assignment.
    if (assignment->kind->isOfMenu()) m_EventAggregator->Publish(Events::AssignmentProgressed(assignment));
    else if (isCompleted) m_EventAggregator->Publish(AssignmentFinishedEvent{assignment});
  }
}

// The server tells a battle's experience after its end: so GainXp also counts when no battle is running.
bool AssignmentManager::canProgress(const AssignmentBase& assignment, std::string_view what) const {
  const bool isLater = assignment.kind->isOfMenu() || assignment.kind->deed == Deed::GainXp;
  // The first test also protects isMet, which follows m_Mode for the options Mode, Place and
  // Deaths. Menu deeds and GainXp may arrive while m_Mode is null, so their rows in KINDS must not
  // use these options.
  return (isLater ? isAssignmentsUnlocked() : canProcessAssignments()) && isMet(assignment, what);
}

bool AssignmentManager::isMet(const AssignmentBase& assignment, std::string_view what) const {
  const auto& [name, limit] = assignment.condition;
  const PlayerLegend* hero = m_LegendsManager->selected;
  switch (assignment.kind->option) {
    case AssignmentOption::None: return true;
    // A variant of a mode also counts for its parent mode; Place below compares the mode's own
    // name only.
    case AssignmentOption::Mode: return m_Mode->modeName() == name || m_Mode->config.ParentMode == name;
    case AssignmentOption::Hero: return hero && hero->definitionName() == name;
    case AssignmentOption::Class: return hero && int(hero->heroClass()) == limit;
    case AssignmentOption::Rarity: return hero && int(hero->rarity()) == limit;
    case AssignmentOption::Place: {
      // If the mode gives a result for this place, only a win counts and the limit plays no part.
      // Otherwise the place decides: with limit 3, place 2 counts and place 4 doesn't. Place 0,
      // the value before the battle's end, doesn't count either.
      const auto result = m_Mode->GetResultOfSides(m_Place);
      return (name.empty() || m_Mode->modeName() == name) &&
             (result ? result == GameMatchResult::Win : m_Place >= 1 && m_Place <= limit);
    }
    // The limit itself is still allowed: with limit 3, three deaths count and four don't.
    case AssignmentOption::Deaths: return m_Mode->simulationModeType == GameType::Plunder && m_Deaths <= limit;
    case AssignmentOption::Gadget:
    case AssignmentOption::Item:
    case AssignmentOption::XpHero:
    case AssignmentOption::CardRarity: return what == name;
  }
  return false;
}

// Counts full metres and carries the rest over: moves of 0.6 and 0.7 make 1.3, so 1 is counted and
// 0.3 stays in m_Way.
void AssignmentManager::PlayerHeroMoved(Fixed moveDistance) {
  m_Way += moveDistance;
  const int metres = m_Way.floor();
  m_Way -= metres;
  Count(Deed::RunMeter, metres);
}

// ---- Battles

void AssignmentManager::OnGameStart(std::shared_ptr<const GameModeSetting> mode) {
  m_Mode = std::move(mode);
  m_IsConfirmed = false;
  // Left-over deaths or metres of the previous battle would otherwise count in this one. A
  // reconnect sets only m_Mode and so keeps them.
  m_Place = m_Deaths = 0;
  m_Way = 0;
  for (const Assignment& assignment : all()) assignment->ClearBattleProgress(true);
}

void AssignmentManager::BattleEnd(const Game::BattleEndDataCollector& end) {
  // The place must be known before FinishBattle is counted, as Place assignments read it; m_Mode
  // must still be set then, too. Clearing it afterwards stops further battle deeds from counting.
  m_Place = end.endEvent->playerPosition;
  if (m_Mode) Count(Deed::FinishBattle);
  m_Mode = nullptr;
  for (const Assignment& assignment : all()) {
    assignment->ProcessBattleEnd();
    // The key is made of group code, slot and suffix: slot 2 of the daily group is sent as
    // "Dassignment2gain". Experience isn't known yet and is counted in ResultResponseFromserver.
    if (assignment->CanSendToServer())
      end.action->postData.set(assignment->group.groupCode + "assignment" + std::to_string(assignment->index) + "gain",
                               assignment->battleProgress);
  }
}

void AssignmentManager::ResultResponseFromserver(const Events::BattleRewarded& battle) {
  m_IsConfirmed = true;
  Count(Deed::GainXp, battle.result.xpFromPool + battle.result.doubledXp, battle.heroId);
  for (const Assignment& assignment : all())
    if (assignment->IsFinishedThisBattle()) m_EventAggregator->Publish(AssignmentFinishedEvent{assignment, true});
}

// Takes back progress that the server hasn't confirmed. If the battle's report couldn't be delivered, it is sent again
// later, and the download after that brings the progress.
void AssignmentManager::OnEnterMenu() {
  // Also covers a battle that was left without a BattleEnd.
  m_Mode = nullptr;
  for (const Assignment& assignment : all()) assignment->ClearBattleProgress(m_IsConfirmed);
}

// ---- Claims. A claim that is only sent together with the next request (BufferAction) takes effect at once; if the
// server refuses it, the next download corrects that.

void AssignmentManager::ClaimAssignment(const Assignment& assignment) {
  AssignmentGroup& group = assignment->group;
  // The caller may hold an assignment that has been claimed or replaced by a download since. Only
  // the one that is still in its slot may be claimed, or the command would name a slot that now
  // holds something else.
  if (!assignment->canBeClaimed() || group.assignments.at(size_t(assignment->index)) != assignment) return;
  assignment->isClaimed = true;
  for (const RewardDataRaw& reward : assignment->rewards) m_PlayerManager->data.AddReward(reward, true);
  m_ServerModule->BufferAction(Server::ClaimAssignmentCommand(group.groupCode, assignment->index, assignment->rewards));
  group.clear(assignment->index);
  m_EventAggregator->Publish(Events::AssignmentClaimed(assignment));
  m_EventAggregator->Publish(Events::AssignmentMilestoneProgressed(group));
}

engine::Task<std::optional<PlayerData::Rewards>> AssignmentManager::ClaimMilestone(AssignmentGroup& group) {
  const int index = group.milestoneIndexToClaim();
  if (index < 0) co_return std::nullopt;
  const RewardDataRaw* crate = group.milestones()[size_t(index)].GetCrateReward();
  // Copied, because GetCrateReward points into the milestones, which the callback below replaces.
  // Without a crate an empty reward is passed.
  const RewardDataRaw wanted = crate ? *crate : RewardDataRaw();
  auto claim = std::make_shared<Server::ClaimAssignmentMilestoneServerAction>(group.groupCode, index);
  co_return co_await m_PlayerManager->Claim(wanted, claim, [&](const PlayerData::Rewards& rewards) {
    // The server's milestones are stored before the event is made, so its listeners already see
    // the new state.
    group.m_GroupRawData.milestones = claim->serverResult->assignmentsMilestones.as<AssignmentsMilestonesDataRaw>();
    return Events::AssignmentMilestoneClaimed(group, index, rewards);
  });
}

// Takes the pointer by value: the skipped assignment must outlive the waits below, even when new
// data replaces it in its group.
engine::Task<bool> AssignmentManager::SkipAssignmentAsync(Assignment assignment, bool isAdSkip) {
  const AssignmentGroup& group = assignment->group;
  // Midnight has renewed this group, but the download of all data hasn't come yet. Whoever paid now would pay for a
  // task of yesterday, though the first skip of the new day is free.
  if (group.secondsTillRefresh() == 0) {
    co_await RefreshAsignments();
    co_return false;
  }
  if (isAdSkip) {
    if (!assignment->canSkipByAd()) co_return false;
    const std::string place = "skip_" + group.groupCode + "_assignment";
    const bool isWatched = co_await m_AdsManager->ShowRewardedAd(place);
    // An ad that wasn't watched to its reward ends the skip before anything is sent.
    if (!isWatched) co_return false;
  }
  const int price = isAdSkip ? 0 : group.skipCost();
  auto skip = std::make_shared<Server::SkipAssignmentServerAction>(group.groupCode, assignment->index, price, isAdSkip);
  const bool isSkipped = co_await m_PlayerManager->buy(price, Wallet::Currency::Gold, skip);
  if (!isSkipped) co_return false;
  // The answer holds the data of all groups, not just the new assignment. The event below still
  // carries the skipped one.
  Load(skip->serverResult->assignmentsData.as<AssignmentsDataRaw>());
  m_EventAggregator->Publish(Events::AssignmentSkipped(assignment));
  co_return true;
}

void AssignmentManager::SetAssignmentShown(AssignmentGroup& group) {
  // Keeps the command from being sent again: setting wasShown below makes haveNewAssignments false
  // until new data comes. Locked groups are left out as well.
  if (!group.haveNewAssignments()) return;
  m_ServerModule->BufferAction(Server::SetAssignmentsShownCommand(group.groupCode));
  group.m_GroupRawData.wasShown = true;
  m_EventAggregator->Publish(Events::AssignmentsSeen());
}

engine::Task<> AssignmentManager::RefreshAsignments() {
  auto refresh = std::make_shared<Server::RefreshAssignmentsServerAction>();
  co_await m_ServerModule->LoadRequest(refresh);
  // After a failure the old data stays, and the caller isn't told.
  if (refresh->isSuccess()) Load(refresh->serverResult->assignmentsData.as<AssignmentsDataRaw>());
}

}  // namespace QV::Meta
