#include "game/assignments/AssignmentManager.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/widgets/BottomButtonGui.h"

namespace QV::Gui {

// The button that opens the tasks. It tells how many of them are done, or new.
class TasksNavButton : public BottomButtonGui {
 public:
  NEEDS(m_Assignments)
  void ConnectEvents() override {
    BottomButtonGui::ConnectEvents();
    refreshOn<Events::AssignmentsChanged>();
  }

 private:
  bool isUnlocked() const override { return m_Assignments->isAssignmentsUnlocked(); }
  int news() const override { return m_Assignments->news(); }
  Ref<Meta::AssignmentManager> m_Assignments;
};
COMPONENT(TasksNavButton)

}  // namespace QV::Gui
