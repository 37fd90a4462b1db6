#include "framework/gui/Window.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

class HeroLevelUpDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ShowFor(const Events::OpenLevelUp& wanted) {
    m_Hero = wanted.hero, m_Level = wanted.level;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    if (m_Level < 1) m_Level = m_Hero->level() + 1;
    const bool isReached = m_Level <= m_Hero->level();
    const bool canLevelUp = m_Level == m_Hero->level() + 1 && m_Hero->canLevelUp();
    m_Title->setText(m_Hero->name());
    m_Model->show(HeroLook::of(*m_Hero));
    m_From->setText(NumberFormatting::Format(m_Level - 1));
    m_To->setText(NumberFormatting::Format(m_Level));
    m_Opens->setText(Text("ID_LevelUpOpensX", upgradesOf(m_Level)));
    m_Cards->setText(isReached ? "" : m_Hero->cardsProgressText() + " " + Text("ID_HeroCards"));
    m_LevelUp->setActive(canLevelUp);
    m_Missing->object().setActive(!isReached && !canLevelUp);
    m_Missing->setText(Text(m_Hero->enoughCardsForLevelUp() ? "ID_UnlockPreviousUpgradesToLevelUp"
                                                            : "ID_CollectMoreHeroCardsToLevelUp"));
    m_Claimed->setActive(isReached);
  }
  void levelUp() {
    HideDialog();
    m_EventAggregator->Publish(Events::ActivateHero{m_Hero});
  }
  FIELDS(m_Title, m_Model, m_From, m_To, m_Opens, m_Cards, m_LevelUp, m_Missing, m_Claimed)

 private:
  int upgradesOf(int level) const {
    int count = 0;
    m_Hero->heroPathDefinition().eachNode([&](int of, int, int, const HeroUpgradeNode&) { count += of == level; });
    return count;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Level = 0;
  Ref<HeroImage> m_Model;
  Ref<Label> m_Title, m_From, m_To, m_Opens, m_Cards, m_Missing;
  Ref<Object> m_LevelUp, m_Claimed;
};
COMPONENT(HeroLevelUpDialog)
OPERATION(HeroLevelUpDialog, levelUp)
OPENED_BY(HeroLevelUpDialog, Events::OpenLevelUp)

}  // namespace QV::Gui
