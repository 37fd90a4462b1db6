#include "framework/gui/Window.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

class HeroLevelUpDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ShowFor(const Events::OpenLevelUp& wanted) {
    m_Hero = wanted.hero;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Title->setText(m_Hero->name());
    m_Model->show(HeroLook::of(*m_Hero));
    m_From->setText(NumberFormatting::Format(m_Hero->level()));
    m_To->setText(NumberFormatting::Format(m_Hero->level() + 1));
    m_Opens->setText(Text("ID_LevelUpOpensX", upgradesOf(m_Hero->level() + 1)));
    m_Cards->setText(m_Hero->cardsProgressText() + " " + Text("ID_HeroCards"));
    m_LevelUp->get<Button>()->setInteractable(m_Hero->canLevelUp());
  }
  void levelUp() {
    HideDialog();
    m_EventAggregator->Publish(Events::ActivateHero{m_Hero});
  }
  FIELDS(m_Title, m_Model, m_From, m_To, m_Opens, m_Cards, m_LevelUp)

 private:
  int upgradesOf(int level) const {
    int count = 0;
    m_Hero->heroPathDefinition().eachNode([&](int of, int, int, const HeroUpgradeNode&) { count += of == level; });
    return count;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<HeroImage> m_Model;
  Ref<Label> m_Title, m_From, m_To, m_Opens, m_Cards;
  Ref<Object> m_LevelUp;
};
COMPONENT(HeroLevelUpDialog)
OPERATION(HeroLevelUpDialog, levelUp)
OPENED_BY(HeroLevelUpDialog, Events::OpenLevelUp)

}  // namespace QV::Gui
