#include "game/gui/widgets/PopupElementGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// Shows how far experience that was just earned leads in the season's pass.
class PassPopup : public PopupElementGui {
 public:
  NEEDS(m_SeasonPassManager, m_Elements)
  void ShowFor(const Events::SeasonPassXpSeen& seen) {
    if (!m_SeasonPassManager->isSeasonPassButtonUnlocked()) return;
    ShowPopup();
    makeWay();
    if (seen.xp > 0) m_Elements->ShowFlyingIcon(*this, seen.from, *m_Level, seen.xp, FlyingIcon::Xp);
  }
  FIELDS(m_Level)

 private:
  // In a dialog, the note stands over the title: elsewhere it would hide the mode that has just been revealed.
  void makeWay() {
    const auto& dialogs = m_GuiModule->visibleDialogs;
    const GUIDialog* dialog = dialogs.empty() ? nullptr : dialogs.back().get();  // null: just destroyed
    const Object* title = dialog ? dialog->object().find("Title", Search::ActiveOnly) : nullptr;
    Rect& all = *object().rect();
    all.setAnchoredPosition({});
    if (!title) return;
    const auto middle = [](const Object& part) {
      const auto corners = part.rect()->worldCorners();
      return (corners[0].y + corners[1].y) / 2;
    };
    all.setAnchoredPosition({0, (middle(*title) - middle(*m_Level)) / object().scale().y});
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Object> m_Level;
};
COMPONENT(PassPopup)
OPENED_BY(PassPopup, Events::SeasonPassXpSeen)

}  // namespace QV::Gui
