#pragma once
// The player's assignments: what he may do in battles and menus for a reward.
//
//   for (AssignmentGroup* group : m_Assignments->groups)
//     for (auto& assignment : group->assignments) show(assignment->GetFormatedText(),
//     assignment->percentageProgress());
//
// The client counts progress and reports it after each battle. The server's record is the truth: progress that the
// server hasn't confirmed is taken back when the player enters the menu.

#include <array>

#include "game/assignments/AssignmentGroup.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"
#include "lockstep/numbers/Fixed.h"

class GameModeSetting;
namespace QV {
class IGameFlow;
}
namespace QV::Game {
struct BattleEndDataCollector;
}

namespace QV::Events {
// Any change of assignments; the events below say which.
struct AssignmentsChanged : MainScreenButtonsChanged {};
struct AssignmentsLoadedEvent : AssignmentsChanged {};
struct AssignmentsSeen : AssignmentsChanged {};
struct AssignmentChanged : AssignmentsChanged {
  explicit AssignmentChanged(std::shared_ptr<Meta::AssignmentBase> assignment) : assignment(std::move(assignment)) {}
  std::shared_ptr<Meta::AssignmentBase> assignment;
};
struct AssignmentProgressed : AssignmentChanged {  // a deed in a menu has brought progress
  using AssignmentChanged::AssignmentChanged;
};
struct AssignmentClaimed : AssignmentChanged {
  using AssignmentChanged::AssignmentChanged;
};
struct AssignmentSkipped : AssignmentChanged {  // another assignment has taken its place
  using AssignmentChanged::AssignmentChanged;
};
struct AssignmentMilestoneProgressed : AssignmentsChanged {
  explicit AssignmentMilestoneProgressed(Meta::AssignmentGroup& group) : group(&group) {}
  Meta::AssignmentGroup* group;
};
struct AssignmentMilestoneClaimed : AssignmentsChanged {
  AssignmentMilestoneClaimed(Meta::AssignmentGroup& group, int index, std::vector<Server::RewardDataRaw> rewards)
      : group(&group), index(index), rewards(std::move(rewards)) {}
  Meta::AssignmentGroup* group;
  int index;
  std::vector<Server::RewardDataRaw> rewards;
};
}  // namespace QV::Events

namespace QV::Meta {
class AdsManager;
class LegendsManager;
class SeasonPassManager;

struct AssignmentFinishedEvent {  // a battle has completed an assignment; published again when the server confirms it
  std::shared_ptr<AssignmentBase> assignment;
  bool sendToServer = false;  // despite the name: true when the server has confirmed the assignment
};

class AssignmentManager : public GameManager,
                          public PlayerPart<AssignmentManager, AssignmentsDataRaw>,
                          public IRefreshReason {
 public:
  using Assignment = AssignmentGroup::Assignment;
  NEEDS(m_ServerModule, m_Tables, m_Localization, m_AdsManager, m_LegendsManager, m_SeasonPassManager, m_GameFlow)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  bool needsNewData(bool isAfterBattle) const override;

  AssignmentGroup dailyAssignments{*this, AssignmentGroup::DAILY}, weeklyAssignments{*this, AssignmentGroup::WEEKLY},
      monthlyAssignments{*this, AssignmentGroup::MONTHLY};
  const std::array<AssignmentGroup*, 3> groups{&dailyAssignments, &weeklyAssignments, &monthlyAssignments};

  bool isAssignmentsUnlocked() const;  // unlocked after the player's first battles
  bool canProcessAssignments() const;  // a battle is running that counts for assignments
  bool haveNewAssignments() const;     // there are assignments that the player hasn't seen
  bool needShowBadgeForAnything() const;
  // How many rewards can be claimed. A group without a claimable reward adds 1 if it has new assignments.
  int news() const;
  bool legendaryPassActive() const;

  // ---- What the player does
  void Count(Deed deed, int64_t amount = 1, std::string_view what = "");  // what: see the comments of Deed
  void PlayerHeroMoved(Fixed moveDistance);
  void playerDied() { m_Deaths++; }

  void ClaimAssignment(const Assignment& assignment);
  // Returns nothing if no milestone can be claimed, or if the claim failed. When it returns, the player has already
  // seen what a crate among the rewards held.
  engine::Task<std::optional<PlayerData::Rewards>> ClaimMilestone(AssignmentGroup& group);
  engine::Task<bool> SkipAssignmentAsync(Assignment assignment, bool isAdSkip);  // false: the assignment is still there
  void SetAssignmentShown(AssignmentGroup& group);
  engine::Task<> RefreshAsignments();

  // ---- For the assignments themselves
  std::string GetFormatedText(const AssignmentBase& assignment) const;
  int generalNumber(const char* name) const;
  ConfigurationsModule& tables() const;
  const Server::ServerTime& serverTime() const { return m_PlayerManager->serverTime; }

 protected:
  void OnLoaded() override;

 private:
  void OnGameStart(std::shared_ptr<const GameModeSetting> mode);
  void BattleEnd(const Game::BattleEndDataCollector& end);
  void ResultResponseFromserver(const Events::BattleRewarded& battle);
  void OnEnterMenu();
  std::vector<Assignment> all() const;
  bool canProgress(const AssignmentBase& assignment, std::string_view what) const;
  bool isMet(const AssignmentBase& assignment, std::string_view what) const;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<AdsManager> m_AdsManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::OptionalRef<SeasonPassManager> m_SeasonPassManager;
  engine::OptionalRef<IGameFlow> m_GameFlow;

  // ---- The present battle
  std::shared_ptr<const GameModeSetting> m_Mode;  // null: no battle is running that counts for assignments
  bool m_IsConfirmed = false;                     // the server has answered the battle's report
  int m_Place = 0, m_Deaths = 0;
  Fixed m_Way;  // metres that the hero has run since the last full metre was counted
};

}  // namespace QV::Meta
