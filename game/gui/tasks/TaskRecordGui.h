#pragma once
#include "framework/gui/WindowKit.h"
#include "game/assignments/AssignmentManager.h"

namespace QV::Gui {

struct OpenSkipTask {  // the player would rather have another task
  Meta::AssignmentGroup::Assignment task;
};

// A task: what it asks for, how far it is, and what it brings. In a window's template, `Task task-record` adds one that
// is named Task.
class TaskRecordGui : public GUIElement {
 public:
  using Task = Meta::AssignmentGroup::Assignment;
  using Claim = std::function<void(TaskRecordGui&, const Task&)>;

  void show(Task task, Claim claim = nullptr);  // without `claim`, the task can't be claimed here
  void ShowClaimedAnim();
  const Object& rewardPlace() const { return m_Amount->object(); }
  void press();
  void skip() { m_EventAggregator->Publish(OpenSkipTask{m_Task}); }
  void onDisabled() override;
  FIELDS(m_Amount, m_Sign, m_Text, m_Middle, m_Filled, m_BarText, m_Claim, m_Skip, m_PassGround, m_Pass, m_Glow,
         m_White)

 private:
  void showWay();

  Task m_Task;
  Claim m_OnClaim;
  Tween m_Flash;
  Ref<Label> m_Amount, m_Text, m_BarText;
  Ref<Image> m_Sign, m_Filled, m_White;  // m_Sign: of the class of heroes that the task is for
  Ref<Object> m_Middle, m_Claim, m_Skip, m_PassGround, m_Pass, m_Glow;
};

}  // namespace QV::Gui
