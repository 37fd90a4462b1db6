// Tasks that battles have fulfilled.
#include "game/assignments/AssignmentManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static std::string progressOf(const QV::Meta::AssignmentManager& assignments) {
  std::string all;
  for (const QV::Meta::AssignmentGroup* group : assignments.groups)
    for (const auto& task : group->assignments)
      all += task->analyticAid + " " + std::to_string(task->progress) + "/" + std::to_string(task->target) + "\n";
  return all;
}

// Claims tasks that are done. Before that, the client and the server must have counted the same progress.
static bool claimTasks(Traveller& player) {
  engine::Container& services = Traveller::services();
  auto& assignments = services.get<QV::Meta::AssignmentManager>();
  const std::string counted = progressOf(assignments);
  auto refreshed = services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  while (!refreshed.isDone()) player.run.wait(0.1);
  if (const std::string known = progressOf(assignments); known != counted) {
    player.lost.push_back("tasks: counted " + counted + "but the server knows " + known);
    return false;
  }
  if (!player.press("BottomWidget/Buttons/Tasks") || !player.until("TasksScreen")) return false;
  player.run.wait(1);
  player.picture("tasks");
  constexpr const char* CLAIM = "TasksScreen/Page/Content/Claim";
  for (int claims = 0; claims < 4 && player.find(CLAIM); claims++) {
    if (!player.press(CLAIM)) return false;
    player.run.wait(1);
  }
  player.picture("claimed tasks");
  player.leave();
  return player.run.gone("TasksScreen");
}

static int tasksDone() {
  int count = 0;
  for (const QV::Meta::AssignmentGroup* group : Traveller::services().get<QV::Meta::AssignmentManager>().groups)
    if (!group->isLocked()) count += group->claimableAssignments() + group->canClaimAMilestone();
  return count;
}

// Claims the tasks of the day, the week and the month, and the milestones that they reach.
static bool claimAllTasks(Traveller& player) {
  constexpr int MOST = 6;  // tasks to claim in each category
  constexpr const char* TASK = "TasksScreen/Content/Claim";
  const auto& groups = Traveller::services().get<QV::Meta::AssignmentManager>().groups;
  std::vector<std::pair<std::string, const QV::Meta::AssignmentGroup*>> categories{
      {"Daily", groups[0]}, {"Weekly", groups[1]}, {"Monthly", groups[2]}};
  if (!player.press("BottomWidget/Buttons/Tasks") || !player.until("TasksScreen")) return false;
  // Begins with the category that is shown already: for each other one, the list has to be filled anew.
  std::ranges::stable_partition(categories, [&player](const auto& category) {
    return player.find("TasksScreen/Categories/" + category.first + "/Highlight") != nullptr;
  });
  for (const auto& [name, group] : categories) {
    if (!player.press("TasksScreen/Categories/" + name)) return false;
    player.run.wait(0.5);
    if (group->canClaimAnAssignment() && !player.find(TASK))
      player.lost.push_back(name + " tasks are done, but none can be claimed");
    for (const char* claim : {TASK, "TasksScreen/Milestones/Claim"})
      for (int i = 0; i < MOST && player.find(claim); i++) {
        if (!player.press(claim)) break;
        player.run.wait(1);
        player.takeAll();
      }
  }
  return player.goHome();
}

static const Habit ALL_TASKS{"tasks", Habit::Takes, tasksDone, claimAllTasks};
static const Step TASKS{"tasks", "all modes", Step::AllModes, claimTasks};
