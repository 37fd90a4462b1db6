#include "game/gui/heroes/HeroParts.h"
#include "game/gui/heroes/HeroSelectButtonGui.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

class HeroDetailsScreen : public GUIScreen {
 public:
  void Construct(Meta::LegendsManager& legends, Meta::TrophyManager* trophies, Meta::MasteryManager* mastery) {
    m_LegendsManager = legends, m_TrophyManager = trophies, m_MasteryManager = mastery;
  }
  void ShowFor(const Events::OpenHeroDetails& wanted) {
    m_Hero = wanted.hero;
    ShowScreen();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    Meta::PlayerLegend& hero = *m_Hero;
    m_Model->show(HeroLook::of(hero));
    m_Name->setText(hero.name());
    m_Kind->setText(hero.rarityName() + " · " + hero.heroClassName());
    m_Kind->get<Image>()->setColor(RaritiesGui::GetUiColor(int(hero.rarity())));
    m_SeasonText->setText(seasonText());
    m_Active->Initialize(Text("ID_SpecialAbility"), abilityText(hero));
    m_Passive->Initialize(Text("ID_PassiveAbility"), passiveText(hero, hero.UnlockedPassives()));
    m_Weapon->Initialize(hero.usedWeapon());
    m_Level->setText(NumberFormatting::Format(hero.levelClampedGui()));
    m_Cards->setAmount(hero.heroCardsProgress());
    m_Counted->setText(hero.cardsProgressText());
    m_Health->Initialize(hero.currentHealth(), hero.maxHealth(), m_LegendsManager->maxHealth());
    m_Power->Initialize(hero.currentFirePower(), hero.maxFirePower(), m_LegendsManager->maxFirePower());
    const int nodes = hero.heroPathDefinition().GetTotalUpgrades();
    m_Path->Initialize(hero.UnlockedHeroPathNodes(), nodes, nodes);
    m_BoosterSlots->show(Meta::BoostersManager::SLOTS,
                         [&](int i, Object& slot) { slot.get<BoosterSlotGui>()->show(hero, i); });
    m_Select->SetLook(hero);
    m_Ready->setActive(hero.isOwned() && hero.canLevelUp());
    hero.SetLevelUpAsSeen();
  }
  void ConnectEvents() override {
    RefreshOn<Events::HeroDataChanged, Events::HeroWeaponsChanged, Events::HeroPathUpdatedEvent,
              Events::BoosterEquipped, Events::BoosterDeckChanged, Meta::LegendsManager::LegendOrSkinChanged>();
  }
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroes{m_Hero}); }

  void step(int by) {  // to another hero
    const auto all = m_LegendsManager->sortedForGui();
    const int at = int(std::find(all.begin(), all.end(), &*m_Hero) - all.begin()), count = int(all.size());
    m_Hero = *all[size_t((at + by + count) % count)];
    Initialize();
  }
  void upgrade() { m_EventAggregator->Publish(Events::OpenHeroPath{m_Hero}); }
  void openWeapons() { m_EventAggregator->Publish(Events::OpenWeapons{m_Hero}); }
  FIELDS(m_Model, m_Name, m_Kind, m_SeasonText, m_Active, m_Passive, m_Weapon, m_Level, m_Cards, m_Counted, m_Health,
         m_Power, m_Path, m_BoosterSlots, m_Select, m_Ready)

 private:
  // What the player has won with him in this season.
  std::string seasonText() const {
    const std::string& id = m_Hero->definitionName();
    std::string text;
    if (m_TrophyManager) text = "<icon=trophy> " + NumberFormatting::Format(m_TrophyManager->GetHeroTrophies(id, true));
    if (m_MasteryManager) text += "   " + Text("ID_MasteryLevelX", m_MasteryManager->GetDataForHero(id).level);
    return text;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::MasteryManager> m_MasteryManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<HeroImage> m_Model;
  Ref<HeroAbilityGui> m_Active, m_Passive;
  Ref<HeroWeaponGui> m_Weapon;
  Ref<Label> m_Name, m_Kind, m_SeasonText, m_Level, m_Counted;
  Ref<Bar> m_Cards;
  Ref<UpgradeLineGui> m_Health, m_Power, m_Path;
  Ref<Tiles> m_BoosterSlots;
  Ref<HeroSelectButtonGui> m_Select;
  Ref<Object> m_Ready;
};
COMPONENT(HeroDetailsScreen)
OPERATION(HeroDetailsScreen, step)
OPERATION(HeroDetailsScreen, upgrade)
OPERATION(HeroDetailsScreen, openWeapons)
OPENED_BY(HeroDetailsScreen, Events::OpenHeroDetails)

}  // namespace QV::Gui
