#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/crates/CrateContentGui.h"

namespace QV::Gui {

// Shows what may be in a crate that the player doesn't have yet.
class CrateSimpleDialog : public GUIDialog {
 public:
  void ShowFor(const Events::OpenCrateContent& wanted) {
    m_Wanted = wanted;
    ShowDialog();
  }
  void Initialize() override {
    m_Title->setText(CratesGui::GetName(m_Wanted.crateId, true, *m_Localization));
    m_Content->show(m_Wanted);
    constexpr float AROUND = 210;
    m_Content->fit(*m_Window, AROUND);
  }
  FIELDS(m_Window, m_Title, m_Content)

 private:
  Events::OpenCrateContent m_Wanted{"crate-wood"};
  Ref<Label> m_Title;
  Ref<Rect> m_Window;
  Ref<CrateContentGui> m_Content;
};
COMPONENT(CrateSimpleDialog)
OPENED_BY(CrateSimpleDialog, Events::OpenCrateContent)

}  // namespace QV::Gui
