#include "game/flow/player/Wallet.h"
#include "game/gui/tasks/TaskRecordGui.h"
#include "game/gui/widgets/WatchAdIconGui.h"
#include "game/progression/AdsManager.h"

namespace QV::Gui {

// Replaces a task by another one: free, for gold or for a video.
class SkipTaskDialog : public GUIDialog, public Meta::IEndsAtMidnight {
 public:
  NEEDS(m_Assignments, m_AdsManager)
  void ShowFor(const OpenSkipTask& wanted) {
    m_Assignment = wanted.task;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Assignment) return;
    const Meta::AssignmentGroup& group = m_Assignment->group;
    const int cost = group.skipCost();
    m_Task->show(m_Assignment);
    m_Free->setActive(cost < 1);
    m_Buy->object().setActive(cost > 0);
    m_Buy->setText(Meta::Wallet::textOf({Meta::Wallet::Currency::Gold, cost}));
    m_Next->object().setActive(cost > 0);
    m_Next->Initialize([&group] { return group.secondsTillFreeSkip(); });
    m_Watch->object().setActive(m_AdsManager->haveRewardedAd() && m_Assignment->canSkipByAd());
    m_Watch->setText(translated(WatchAdIconGui::word(m_AdsManager.get())));
  }
  void ConnectEvents() override {
    refreshOn<Events::AdRewardedStateChanged, Events::SkipAdsReceived>();
    hear<Events::AssignmentsLoadedEvent>([this](auto&) { HideDialog(); });  // the task is gone, or was loaded anew
  }
  void skip() { (void)skipAsync(false); }
  void watch() { (void)skipAsync(true); }
  FIELDS(m_Task, m_Free, m_Buy, m_Next, m_Watch)

 private:
  Task<> skipAsync(bool isAdSkip) {
    const auto wait = Wait();
    (void)co_await m_Assignments->SkipAssignmentAsync(m_Assignment, isAdSkip);
  }

  Ref<Meta::AssignmentManager> m_Assignments;
  Ref<Meta::AdsManager> m_AdsManager;
  Meta::AssignmentGroup::Assignment m_Assignment;
  Ref<TaskRecordGui> m_Task;
  Ref<Label> m_Buy, m_Watch;
  Ref<TimeUpdater> m_Next;
  Ref<Object> m_Free;
};
COMPONENT(SkipTaskDialog)
OPERATION(SkipTaskDialog, skip)
OPERATION(SkipTaskDialog, watch)
OPENED_BY(SkipTaskDialog, OpenSkipTask)

}  // namespace QV::Gui
