/*
 * Lets the player browse all heroes: a row of models, a list of cards, and the details of the hero
 * in the middle. m_Hero is the state that the three share, and m_Heroes gives the row and the
 * cards the same order. A tap on a card goes to choose(), while a move of the row goes through
 * pass(), which scrolls the cards first. Both end in fill(), which redraws the row and the
 * details. Initialize has to build m_Heroes before any of this, as places are looked up in it.
 */
#include "game/flow/events/IMenuTutorials.h"
#include "game/gui/heroes/HeroCardGui.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/heroes/HeroSelectButtonGui.h"
#include "game/gui/heroes/HotWLabelGui.h"
#include "game/gui/models/HeroRow.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/FrenzyBadgeGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

class LegendsScreen : public GUIScreen {
 public:
  NEEDS(m_LegendsManager, m_Lessons)
  void ShowFor(const Events::OpenHeroes& wanted) {
    m_Hero = wanted.hero;
    ShowScreen();
  }

  void Initialize() override {
    // The hero to begin with, by priority: the one asked for, the tutorial's, one who can be
    // activated, and at last the selected one.
    if (!m_Hero && m_Lessons) m_Hero = m_Lessons->hero();
    if (!m_Hero) m_Hero = m_LegendsManager->canActivateAnyHero();
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Heroes = m_LegendsManager->sortedForGui();
    // For example "3 / 12": owned heroes, then all in the list.
    m_Count->setText(std::to_string(m_LegendsManager->ownedLegendsCount()) + " / " + std::to_string(m_Heroes.size()));
    m_Cards->show(int(m_Heroes.size()), [this](int i, Object& row) {
      // Heroes are compared by address, so m_Hero has to refer to the same object as the entry in
      // m_Heroes.
      row.get<HeroCardGui>()->show(*m_Heroes[size_t(i)], m_Heroes[size_t(i)] == &*m_Hero,
                                   [this](Meta::PlayerLegend& hero) { choose(hero); });
    });
    fill();
  }
  void ConnectEvents() override {
    refreshOn<Meta::LegendsManager, Events::HeroDataChanged, Events::HeroWeaponsChanged, Events::LiveEventsChanged>();
  }
  void OnBack() override { menu().open("MainScreen"); }
  void onEnabled() override {
    GUIScreen::onEnabled();
    m_Cards->scrollTo(placeOfHero());
  }
  void onDisabled() override {
    GUIScreen::onDisabled();
    // Forgets the hero, so that the next opening goes through the choice in Initialize again
    // unless an event names one.
    m_Hero = nullptr;
  }

  void choose(Meta::PlayerLegend& hero) {
    // Must come before m_Hero changes: a tap on the hero who is already in the middle makes no
    // sound.
    if (m_SoundsManager && &hero != &*m_Hero) m_SoundsManager->PlayMenuSound(m_SwitchSound, true);
    m_Hero = hero;
    // Redraws the cards, so that the highlight moves from the former hero to the new one.
    m_Cards->refresh();
    fill();
  }
  void pass(int hero) {  // the player has moved the row of m_Model to `hero`: the cards follow
    m_Cards->scrollTo(hero);
    choose(*m_Heroes[size_t(hero)]);
  }
  void openDetails() {
    m_EventAggregator->Publish(Events::HeroDetailConcreteShown(*m_Hero));
    m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero});
  }
  FIELDS(m_Aura, m_Model, m_Name, m_Kind, m_HotW, m_Frenzy, m_Active, m_Passive, m_Weapon, m_Count, m_News, m_Select,
         m_Cards, m_SwitchSound)

 private:
  int placeOfHero() const { return int(std::ranges::find(m_Heroes, &*m_Hero) - m_Heroes.begin()); }
  void fill() {
    std::vector<HeroLook> looks;
    for (const Meta::PlayerLegend* hero : m_Heroes) {
      looks.push_back(HeroLook::of(*hero));
      // Replaces what HeroLook::of has set: in this row, a hero who is ready to be activated
      // counts as owned, too.
      looks.back().isOwned = hero->IsActiveOrReadyToActivate();
    }
    m_Model->show(std::move(looks), placeOfHero());
    m_Name->setText(m_Hero->name());
    m_Kind->setText(translated(DataPresets::preset<DataPresets::RarityPreset>(m_Hero->rarity()).nameLocalization) +
                    " · " + m_Hero->heroClassName());
    m_Kind->get<Image>()->setColor(RaritiesGui::GetUiColor(int(m_Hero->rarity())));
    m_Aura->setShadowColor(RaritiesGui::GetUiColor(int(m_Hero->rarity())).withAlpha(0.6f));
    m_HotW->show(*m_Hero);
    m_Frenzy->Initialize(*m_Hero);
    m_Active->Initialize(translated("ID_ActiveAbility"), abilityText(*m_Hero));
    m_Passive->Initialize(translated("ID_PassiveAbility"), passiveText(*m_Hero, m_Hero->unlockedPassives()));
    m_Weapon->Initialize(m_Hero->usedWeapon());
    // A badge alone isn't enough; the news mark is kept for heroes whom the player owns.
    m_News->setActive(m_Hero->CanShowBadge(false) && m_Hero->isOwned());
    m_Select->SetLook(*m_Hero);
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<IMenuTutorials> m_Lessons;
  Ref<SoundEntryBase> m_SwitchSound;
  Ref<Meta::PlayerLegend> m_Hero;  // the hero in the middle of the row
  // In the order of the row and the cards; the screen doesn't own these heroes.
  std::vector<Meta::PlayerLegend*> m_Heroes;
  Ref<Image> m_Aura;  // light behind the hero in the middle
  Ref<HeroRow> m_Model;
  Ref<Label> m_Name, m_Kind, m_Count;
  Ref<HeroAbilityGui> m_Active, m_Passive;
  Ref<HeroWeaponGui> m_Weapon;
  Ref<HotWLabelGui> m_HotW;
  Ref<Frenzy::HeroFrenzyBadgeHeadGui> m_Frenzy;
  Ref<Object> m_News;
  Ref<HeroSelectButtonGui> m_Select;
  Ref<RowList> m_Cards;
};
COMPONENT(LegendsScreen)
OPERATION(LegendsScreen, openDetails)
OPERATION(LegendsScreen, pass)
OPENED_BY(LegendsScreen, Events::OpenHeroes)

}  // namespace QV::Gui
