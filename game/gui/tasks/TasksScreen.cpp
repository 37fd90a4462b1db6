/*
 * Shows one group of tasks at a time, with a tab for each group, the group's milestones and a list
 * of its tasks. m_ShownGroup holds the choice: choose sets it when the screen opens, pressing a
 * tab changes it, and fill draws everything from it. fillAnew wraps fill in a fade, for changes
 * that come while the screen is open. Progress in a task just refreshes the rows, while claimed or
 * newly loaded tasks build the list again. During a fade, m_ListedGroup still names the group
 * whose rows are visible.
 */
#include "engine/interface/Group.h"
#include "framework/device/SoundsManager.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/gui/tasks/MilestoneGui.h"
#include "game/gui/tasks/TaskRecordGui.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {
using Meta::AssignmentGroup;

// Any code other than DAILY and WEEKLY gets the monthly name, so a further kind of group needs a
// case here.
static const char* nameOf(const AssignmentGroup& group) {
  return group.groupCode == AssignmentGroup::DAILY    ? "ID_Daily"
         : group.groupCode == AssignmentGroup::WEEKLY ? "ID_Weekly"
                                                      : "ID_Monthly";
}

// A tab that stands for one group. It doesn't know the screen: `clicked` must be set before the
// first press, which TasksScreen does in FirstInitialize.
class TaskCategoryGui : public GUIElement {
 public:
  void show(AssignmentGroup& group, bool isChosen) {
    m_Title->setText(translated(nameOf(group)));
    m_Title->setColor(*paletteColor(isChosen ? "friend" : "dim"));
    m_Title->setSize(isChosen ? 44 : 37);
    m_Highlight->setActive(isChosen);
    m_Lock->setActive(group.isLocked());
    get<Button>()->setInteractable(!group.isLocked());
    m_News->Set(group.news());
  }
  std::function<void()> clicked;
  void press() { clicked(); }
  FIELDS(m_Title, m_Highlight, m_Lock, m_News)

 private:
  Ref<Label> m_Title;
  Ref<Object> m_Highlight, m_Lock;
  Ref<NumberBadgeGui> m_News;
};
COMPONENT(TaskCategoryGui)
OPERATION(TaskCategoryGui, press)

class TasksScreen : public GUIScreen {
 public:
  using Task = AssignmentGroup::Assignment;
  NEEDS(m_Assignments, m_SeasonPassManager, m_PlayerManager, m_Elements)

  void FirstInitialize() override {
    // Tabs and groups are paired by index, here and in showHead, so the template must list the
    // tabs in the order of the manager's groups.
    for (size_t i = 0; i < m_Categories.size(); i++)
      m_Categories[i]->clicked = [this, group = m_Assignments->groups.at(i)] {
        // A press on the tab that is already chosen does nothing. Otherwise the heading and
        // milestones change at once, and only the list waits for the fade.
        if (std::exchange(m_ShownGroup, group) == group) return;
        showHead();
        m_Milestones->show(*group);
        fillAnew();
      };
  }
  void Initialize() override {
    // The screen may have been left in the middle of a fade. Without this reset the content could
    // stay transparent and blocked, and fillAnew would return early from then on.
    m_Fade.kill();
    m_Content->setAlpha(1);
    m_Content->setInteractable(true);
    fill();
  }
  void ConnectEvents() override {
    hear<Events::AssignmentProgressed>([this](auto&) { m_Tasks->refresh(); });
    hear<Events::AssignmentClaimed>([this](auto&) { fillAnew(0.3f); });
    hear<Events::AssignmentsLoadedEvent>([this](auto&) { fillAnew(); });
    hear<Events::AssignmentsChanged>([this](auto&) { showHead(); });
    hear<Events::SeasonPassXpUpdated>([this](const Events::SeasonPassXpUpdated& pass) {
      showHead();
      // Whether a row is locked by the pass decides its kind, so the list is built again only when
      // the pass was gained or lost, not at every gain of experience.
      if (pass.legendaryActive != m_HasPass) fillAnew();
    });
  }
  void OnBack() override { menu().open("MainScreen"); }
  void openPass() { m_EventAggregator->Publish(Events::OpenSeasonPass()); }
  FIELDS(m_Pass, m_Due, m_Title, m_ResetText, m_Milestones, m_Content, m_Tasks, m_Task, m_OfPass, m_Rest, m_Categories,
         m_ClaimSound)

 protected:
  void Show() override {
    // Menu closes all screens while new data are downloaded, as at midnight, and then shows the last one again. If that
    // is this screen, the player still sees the tasks that he had chosen.
    const bool isHereAgain = m_ShownGroup && !m_GuiModule->currentScreen;
    if (!isHereAgain) choose();
    GUIScreen::Show();
  }

 private:
  void choose();
  void fill();
  void fillAnew(float delay = 0);
  void showHead();
  void showTasks();
  void claim(TaskRecordGui& row, const Task& task);

  Ref<Meta::AssignmentManager> m_Assignments;
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  // Null until choose or fill sets it. It points to a group of m_Assignments and isn't owned here.
  AssignmentGroup* m_ShownGroup = nullptr;
  AssignmentGroup* m_ListedGroup = nullptr;  // the group in m_Tasks: still the old one while its tasks fade out
  bool m_HasPass = false;                    // whether the player had the pass when the tasks were shown
  Tween m_Fade;
  Ref<Object> m_Pass, m_Due;  // the pass, to which experience flies; the mark that a reward waits there
  Ref<Label> m_Title;
  Ref<TimeUpdater> m_ResetText;
  Ref<MilestoneGui> m_Milestones;
  Ref<Group> m_Content;  // fades when other tasks come
  Ref<RowList> m_Tasks;
  Ref<Object> m_Task, m_OfPass, m_Rest;  // rows that m_Tasks copies: a task, one that needs the pass, a text at the end
  std::vector<Ref<TaskCategoryGui>> m_Categories;
  Ref<SoundEntryBase> m_ClaimSound;
};
COMPONENT(TasksScreen)
OPERATION(TasksScreen, openPass)

// Chooses which tasks are shown first: those with something to claim before new ones, and in both cases the month's
// before the day's.
void TasksScreen::choose() {
  const auto groups = m_Assignments->groups;
  // The groups are pointers, so a search without a match can answer with null.
  const auto find = [](auto from, auto to, auto is) {
    const auto found = std::find_if(from, to, is);
    return found == to ? nullptr : *found;
  };
  const auto last = [&](auto is) { return find(groups.rbegin(), groups.rend(), is); };
  m_ShownGroup = groups.front();
  constexpr auto FIRST_TIME = Meta::TutorialId::TasksScreenOpenedFirstTime;
  // On the very first visit the first group stays chosen, whatever the others have to offer.
  if (!m_PlayerManager->data.IsTutorialCompleted(FIRST_TIME)) return m_PlayerManager->data.completeTutorial(FIRST_TIME);
  // If there is nothing to claim and nothing new, the last search runs forwards, so the earliest
  // group with unclaimed tasks wins. If that fails too, the first group stays.
  if (auto* due = last([](auto* group) { return group->canClaimAMilestone() || group->canClaimAnAssignment(); }))
    m_ShownGroup = due;
  else if (auto* unseen = last([](auto* group) { return group->haveNewAssignments(); })) m_ShownGroup = unseen;
  else if (auto* open =
               find(groups.begin(), groups.end(), [](auto* group) { return group->hasAnyUnclaimedAssignments(); }))
    m_ShownGroup = open;
}

void TasksScreen::fill() {
  // Covers a call that comes before any group was chosen.
  if (!m_ShownGroup) m_ShownGroup = &m_Assignments->dailyAssignments;
  m_Assignments->SetAssignmentShown(*m_ShownGroup);
  showHead();
  m_Milestones->show(*m_ShownGroup);
  showTasks();
}

// The old tasks fade out, and nothing can be pressed meanwhile.
void TasksScreen::fillAnew(float delay) {
  constexpr float SECONDS = 0.15f;
  // A fade out is already on its way. Its fill reads m_ShownGroup only when it runs, so a tab
  // pressed meanwhile is still honoured and no second fade is needed.
  if (!m_Content->isInteractable()) return;
  m_Content->setInteractable(false);
  m_Fade.kill();
  // With a delay of 0.3, the tasks fade out from 0.3 to 0.45 seconds, are replaced, and are back
  // in full at 0.6. Presses count again from the moment of the replacement.
  m_Fade = Sequence(this)
               .insert(delay, fadeTo(*m_Content, 0, SECONDS))
               .call([this] {
                 m_Content->setInteractable(true);
                 fill();
               })
               .append(fadeTo(*m_Content, 1, SECONDS))
               .unscaled();
}

void TasksScreen::showHead() {
  m_Due->setActive(m_SeasonPassManager->isAnythingToClaim());
  m_Title->setText(translated("ID_XTasks", translated(nameOf(*m_ShownGroup))));
  // The group is captured as it is now, so showHead has to run again whenever m_ShownGroup
  // changes.
  m_ResetText->Initialize([group = m_ShownGroup] { return group->secondsTillRefresh(); });
  for (size_t i = 0; i < m_Categories.size(); i++)
    m_Categories[i]->show(*m_Assignments->groups.at(i), m_Assignments->groups[i] == m_ShownGroup);
}

void TasksScreen::showTasks() {
  m_HasPass = m_SeasonPassManager->legendaryPassActive();
  // A copy, because the list is cut and sorted below while the group keeps its own order.
  std::vector<Task> tasks = m_ShownGroup->assignments;
  const auto isEmpty = [](const Task& task) { return task->isEmpty(); };
  // An empty slot is no task, but its text becomes the last row. It must be read before erase_if
  // removes the slot.
  const auto slot = std::ranges::find_if(tasks, isEmpty);
  const std::string next = slot == tasks.end() ? "" : (*slot)->GetFormatedText();
  std::erase_if(tasks, isEmpty);
  // The highest sortValue comes first; equal ones keep the group's order.
  std::ranges::stable_sort(tasks, std::greater(), &Meta::AssignmentBase::sortValue);
  const int count = int(tasks.size());
  const auto kindOf = [&](int i) {
    const Ref<Object>& row = i == count ? m_Rest : tasks[size_t(i)]->isLockedByPass() ? m_OfPass : m_Task;
    return RowList::Kind{row, row->rect()->size().y};
  };
  // Holds its own copies of the tasks and the text, so that it doesn't depend on the locals of
  // this method.
  const auto show = [this, tasks, next](int i, Object& row) {
    if (i == int(tasks.size()))
      return row.below<Label>()->setText(translated(tasks.empty() ? "ID_AllTasksDone" : "ID_OtherTasksDone") + "\n" +
                                         next);
    row.get<TaskRecordGui>()->show(tasks[size_t(i)],
                                   [this](TaskRecordGui& record, const Task& task) { claim(record, task); });
  };
  // With 4 tasks and a text there are 5 rows, and row 4 is the text. Without an empty slot's text
  // that row is left out.
  m_Tasks->show(count + !next.empty(), show, kindOf);
  // Only another group starts at the top; after a claim the list keeps its place.
  if (std::exchange(m_ListedGroup, m_ShownGroup) != m_ShownGroup) m_Tasks->scrollTo(0);
}

// The effects start from the row before the task is claimed. The handler of AssignmentClaimed then
// waits 0.3 seconds before the fade, which leaves the row's animation time to be seen.
void TasksScreen::claim(TaskRecordGui& row, const Task& task) {
  const auto* reward = task->rewards.empty() ? nullptr : &task->rewards.front();
  if (reward) m_Elements->ShowFlyingIcon(*this, row.rewardPlace().position(), *m_Pass, reward->amount, FlyingIcon::Xp);
  row.ShowClaimedAnim();
  PlaySound(m_ClaimSound);
  m_Assignments->ClaimAssignment(task);
}

}  // namespace QV::Gui
