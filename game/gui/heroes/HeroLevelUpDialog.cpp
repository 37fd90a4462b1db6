/*
 * Shows what a chosen level brings a hero and, if it is his next one and he is ready, lets the
 * player take it. The same layout serves for levels already reached, for the next one and for
 * later ones; which buttons and texts appear follows from comparing the chosen level with the
 * hero's. Taking the level fills the dialog again with the same chosen level, which now counts as
 * reached, and then the celebration runs on top of that.
 */
#include "engine/effects/Particles.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/device/SoundEntry.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

class HeroLevelUpDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager, m_ShopManager, m_Elements)
  void ShowFor(const Events::OpenLevelUp& wanted) {
    m_Hero = wanted.hero;
    m_Level = wanted.level;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    // A level below 1 means the hero's next one. The number is then kept, so after a level-up from
    // 4 to 5 the dialog still shows 5, now as reached, and doesn't move on to 6.
    if (m_Level < 1) m_Level = m_Hero->level() + 1;
    const bool isReached = m_Level <= m_Hero->level();
    // Levels can't be skipped: for a hero at level 4, only level 5 can offer the button.
    const bool canLevelUp = m_Level == m_Hero->level() + 1 && m_Hero->canLevelUp();
    m_Name->setText(m_Hero->name());
    m_Model->show(HeroLook::of(*m_Hero));
    m_From->setText(NumberFormatting::Format(m_Level - 1));
    m_To->setText(NumberFormatting::Format(m_Level));
    m_MaxGearLevel->SetText(translated("ID_LevelXToY", maxGearLevel(m_Level - 1), gain(maxGearLevel(m_Level))));
    m_Upgrades->SetText(NumberFormatting::Format(upgradesUpTo(m_Level - 1)) + " → " + gain(upgradesUpTo(m_Level)));
    m_Bar->object().setActive(!isReached);
    m_Bar->setAmount(cardsInBar(*m_Hero));
    m_Cards->setText(m_Hero->cardsProgressText() + " " + translated("ID_HeroCards"));
    m_LevelUp->setActive(canLevelUp);
    // The reason is shown exactly when the level is neither reached nor to be had now. The text
    // below blames the cards first, and the path only if there are enough cards.
    m_Missing->object().setActive(!isReached && !canLevelUp);
    m_Missing->setText(translated(m_Hero->enoughCardsForLevelUp() ? "ID_UnlockPreviousUpgradesToLevelUp"
                                                                  : "ID_CollectMoreHeroCardsToLevelUp"));
    // The way to the shop is offered if cards are what is missing: the path must already allow the
    // next level, and the shop must be open to the player.
    m_Shop->setActive(!isReached && !m_Hero->enoughCardsForLevelUp() &&
                      m_Hero->HaveHeroPathForLevelUp(m_Hero->level() + 1) && m_ShopManager->shopUnlocked());
    m_Claimed->setActive(isReached);
  }
  void onDisabled() override {
    // Clears the celebration, so that the next opening doesn't begin with old particles or an old
    // win.
    m_Burst->clear();
    m_Won->setText("");
    GUIDialog::onDisabled();
  }

  void levelUp() {
    // The place is read first, because Initialize hides the button once the level is taken. The
    // icon flies from here.
    const Vector3 button = m_LevelUp->position();
    const std::optional<int> xp = m_Hero->ClaimOrLevelUp();
    if (!xp) return;
    // This must come before the animations, as it switches on m_Claimed, which pops up below.
    Initialize();
    PlaySound(SoundEntryBase::named("HeroLevelUp"));
    m_Model->cheer();
    m_Burst->play();
    for (auto* stat : {&m_MaxGearLevel, &m_Upgrades}) (*stat)->Animate();
    pop(m_To->object(), 0);
    pop(*m_Claimed, 0.25f);
    m_Won->setText(translated("ID_XPlayerPoints", NumberFormatting::Format(*xp)));
    pop(m_Won->object(), 0.9f);
    m_Elements->ShowFlyingIcon(*this, button, m_Won->object(), *xp, FlyingIcon::PlayerXp);
  }
  void findCards() {  // opens the day's deals, where cards are sold
    HideDialog();
    m_EventAggregator->Publish(Events::OpenShop{ShopSection::DailyDeals});
  }
  FIELDS(m_Name, m_Model, m_From, m_To, m_MaxGearLevel, m_Upgrades, m_Bar, m_Cards, m_LevelUp, m_Missing, m_Shop,
         m_Claimed, m_Won, m_Burst)

 private:
  static void pop(Object& object, float after) {
    // The object shrinks to nothing at once and not when the delay ends, so it stays unseen until
    // its turn.
    object.setLocalScale({0, 0, 1});
    scaleTo(object, 1, 0.45f).ease(Ease::OutBack, 4).delay(after).unscaled();
  }
  static std::string gain(int value) {
    return Graphic::ColorPreset::ColorText(NumberFormatting::Format(value), Graphic::ColorPreset::get().strongGreen);
  }
  int maxGearLevel(int level) const {
    const auto& rows = m_LegendsManager->tables().need<LevelSettings>().rows;
    // Level 1 is row 0. A level outside the table gives 0, which also serves the level before the
    // first: for level 1 the dialog shows a rise from 0.
    return level < 1 || size_t(level) > rows.size() ? 0 : rows[size_t(level) - 1].MaxAttachmentLevel;
  }
  int upgradesUpTo(int level) const {
    int count = 0;
    // Adds 1 for each node whose level isn't above the given one: nodes at levels 1, 1, 2 and 3
    // give 3 for level 2.
    m_Hero->heroPathDefinition().eachNode([&](int of, int, int, const HeroUpgradeNode&) { count += of <= level; });
    return count;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ShopManager> m_ShopManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Meta::PlayerLegend> m_Hero;
  // 0 stands for no chosen level, which Initialize turns into the next one.
  int m_Level = 0;
  Ref<HeroImage> m_Model;
  Ref<Label> m_Name, m_From, m_To, m_Cards, m_Missing, m_Won;
  Ref<HeroUpgradeStatGui> m_MaxGearLevel, m_Upgrades;
  Ref<Bar> m_Bar;
  Ref<Object> m_LevelUp, m_Shop, m_Claimed;
  Ref<Particles> m_Burst;
};
COMPONENT(HeroLevelUpDialog)
OPERATION(HeroLevelUpDialog, levelUp)
OPERATION(HeroLevelUpDialog, findCards)
OPENED_BY(HeroLevelUpDialog, Events::OpenLevelUp)

}  // namespace QV::Gui
