// What a new player reads before anything leaves his device. He can go on only by pressing the button of each dialog.
#include "framework/gui/WindowKit.h"
#include "game/consent/ATTDisplayer.h"
#include "game/consent/LocalConsentForm.h"
#include "game/gui/widgets/HeroBustGui.h"

namespace QV::Gui {

class TermsDialog : public GUIDialog {
 public:
  NEEDS(m_Form)
  void ShowFor(const ShowTerms&) { ShowDialog(); }
  void Initialize() override { m_Who->show("Tommy"); }
  void OnBack() override {}
  void confirm() {
    HideDialog();
    if (m_Form) m_Form->agree();
  }
  FIELDS(m_Who)

 private:
  OptionalRef<LocalConsentForm> m_Form;
  Ref<HeroBustGui> m_Who;
};
COMPONENT(TermsDialog)
OPERATION(TermsDialog, confirm)
OPENED_BY(TermsDialog, ShowTerms, IS_SYSTEM)

class ATTDialog : public GUIDialog {
 public:
  NEEDS(m_Tracking)
  void ShowFor(const ShowTrackingQuestion&) { ShowDialog(); }
  void OnBack() override {}
  void confirm() {
    HideDialog();
    if (m_Tracking) m_Tracking->ATTDone();
  }

 private:
  OptionalRef<ATTDisplayer> m_Tracking;
};
COMPONENT(ATTDialog)
OPERATION(ATTDialog, confirm)
OPENED_BY(ATTDialog, ShowTrackingQuestion, IS_SYSTEM)

}  // namespace QV::Gui
