/*
 * Shows one hero with his strength, gear, boosters, season and next upgrade, and leads to the
 * windows where these are changed. The hero to show is kept as a reference, and the whole screen
 * is filled from it in one go. Stepping to another hero or a change of the wallet simply fills it
 * again, so filling must be harmless to repeat. The buttons change nothing themselves: they
 * publish an event that carries the hero, and other windows take over from there.
 */
#include "game/gear/GearEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/heroes/HeroSelectButtonGui.h"
#include "game/gui/heroes/HotWLabelGui.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/FrenzyBadgeGui.h"
#include "game/gui/widgets/GearMiniEquipBoxGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/frenzy/FrenzyManager.h"

namespace QV::Gui {

// How far the hero's mastery has come in this season, and whether it has a reward to claim.
class MasteryPathInfoWindow : public GUIElement {
 public:
  NEEDS(m_MasteryManager)
  void Initialize(Meta::PlayerLegend& hero) {
    m_Hero = hero;
    // Activity is set on each call, so a line hidden for one hero comes back for the next. The
    // return below also keeps the rest from using a manager that isn't there.
    object().setActive(m_MasteryManager && m_MasteryManager->hasPath(hero));
    if (!isActive()) return;
    const auto& mastery = m_MasteryManager->GetDataForHero(hero.definitionName());
    // A need of 0 or less stands for the last level: with 30 points and a need of 100 the text is
    // 30/100, with a need of 0 it is the word for the maximum.
    const int needed = m_MasteryManager->season().GetXpForLevelUp(mastery.level);
    m_Level->setText(translated("ID_MasteryLevelX", mastery.level));
    m_Counted->setText(needed > 0 ? NumberFormatting::Format(mastery.xp) + "/" + NumberFormatting::Format(needed)
                                  : translated("ID_Max"));
    m_Progress->setAmount(m_MasteryManager->masteryProgress(hero));
    m_Claim->setActive(m_MasteryManager->isMasteryUnlockAvailable(hero));
  }
  void press() { m_EventAggregator->Publish(Events::OpenMasteryPath{m_Hero}); }
  using GUIElement::Initialize;
  FIELDS(m_Level, m_Counted, m_Progress, m_Claim)

 private:
  // Optional, as the line can do without it by hiding itself.
  OptionalRef<Meta::MasteryManager> m_MasteryManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<Label> m_Level, m_Counted;
  Ref<Bar> m_Progress;
  Ref<Object> m_Claim;
};
COMPONENT(MasteryPathInfoWindow)
OPERATION(MasteryPathInfoWindow, press)

class HeroDetailsScreen : public GUIScreen {
 public:
  NEEDS(m_LegendsManager, m_PlayerManager, m_TrophyManager, m_SeasonManager)
  void ShowFor(const Events::OpenHeroDetails& wanted) {
    // The hero and the new slot are stored before the screen is shown, because Initialize reads
    // both.
    m_Hero = wanted.hero;
    m_AnimateSelectBoosterSlot = wanted.newBoosterSlot;
    ShowScreen();
  }

  void Initialize() override {
    // Opened without a hero, the screen falls back to the selected one and keeps him in m_Hero,
    // which the buttons and step use later.
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    Meta::PlayerLegend& hero = *m_Hero;
    showWho(hero);
    showStrength(hero);
    m_BoosterSlots->show(Meta::BoostersManager::SLOTS, [&](int i, Object& object) {
      auto* slot = object.get<BoosterSlotGui>();
      slot->show(hero, i);
      // Just the slot that was filled a moment ago plays its animation.
      if (i == m_AnimateSelectBoosterSlot) slot->AnimateEquipped();
    });
    // Forgets the slot once it has been animated. Otherwise any later refill, such as one after a
    // change of the wallet, would play the animation again.
    m_AnimateSelectBoosterSlot = NONE;
    m_Select->SetLook(hero);
    const bool canGoOn = hero.canTakeNextStep();
    // A hero who can be activated has no upgrade button; m_Select is set up for him in any case.
    m_Upgrade->setActive(!hero.canBeActivated());
    m_Upgrade->get<Image>()->setColor(*paletteColor(canGoOn ? "action" : "raised"));
    // The text colour must change together with the button's colour: ink goes with the action
    // colour, white with the raised one.
    for (auto* text : {&m_UpgradeText, &m_NextStep}) (*text)->setColor(*paletteColor(canGoOn ? "ink" : "white"));
    // The singular is for an owned hero below the highest level. In the other cases the button
    // speaks of upgrades in general.
    m_UpgradeText->setText(translated(hero.isOwned() && !hero.isMaxHeroLevel() ? "ID_Upgrade" : "ID_Upgrades"));
    // An owned hero gets the text of his next step, another one the number of upgrades that his
    // whole path has.
    m_NextStep->setText(hero.isOwned() ? nextStepText(hero)
                                       : translated("ID_XUpgrades", hero.heroPathDefinition().GetTotalUpgrades()));
    const auto next = hero.nextHeroPathNode();
    // The badge is hidden only if there is a next step and it is free. The test for a missing step
    // comes first, as priceOf needs a node.
    m_Frenzy->object().setActive(!next || !hero.priceOf(*next).cost.isFree());
    m_Ready->setActive(hero.isOwned() && hero.enoughCardsForLevelUp());
    // Showing the hero counts as seeing his level-up. As this is part of filling the screen, it
    // also holds for heroes reached with step.
    hero.SetLevelUpAsSeen();
  }
  void ConnectEvents() override {
    // These are the events after which something on the screen may be out of date. A new part that
    // shows other data needs its event added here.
    refreshOn<Events::HeroDataChanged, Events::HeroWeaponsChanged, Events::HeroPathUpdatedEvent,
              Events::BoosterEquipped, Events::BoosterDeckChanged, Events::MasteryPathDataChanged,
              Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp, Events::LiveEventsChanged,
              Events::FrenzyChangedEvent, Meta::LegendsManager::LegendOrSkinChanged>();
    // The wallet has a signal of its own instead of an event, so it is connected separately. Its
    // arguments are ignored, since the whole screen is filled again.
    hear(m_PlayerManager->data.wallet.CurrencyChanged, [this](auto...) { Initialize(); });
  }
  // Going back opens the list of heroes with the hero shown last, who may be another than the one
  // the screen was opened for.
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroes{m_Hero}); }

  void step(int by) {  // shows another hero
    const auto all = m_LegendsManager->sortedForGui();
    // The hero is found by his address in the sorted list, so his place follows the current order.
    const int at = int(std::find(all.begin(), all.end(), &*m_Hero) - all.begin()), count = int(all.size());
    // Adding count keeps the number from going below 0 before the remainder is taken. With 5
    // heroes, a step of -1 from place 0 gives 4 % 5 = 4, and a step of 1 from place 4 gives 10 % 5
    // = 0. So the list goes round in both directions, as long as a step isn't longer than the
    // list.
    m_Hero = *all[size_t((at + by + count) % count)];
    Initialize();
  }
  void upgrade() { m_EventAggregator->Publish(Events::OpenHeroPath{m_Hero}); }
  void openWeapons() { m_EventAggregator->Publish(Events::OpenWeapons{m_Hero}); }
  void customize() { m_EventAggregator->Publish(Events::OpenCustomize{m_Hero}); }
  FIELDS(m_Model, m_Name, m_Rarity, m_Class, m_Season, m_Mastery, m_Gear, m_HotW, m_Frenzy, m_RotatingPerk, m_Active,
         m_Passive, m_Weapon, m_Level, m_Cards, m_Counted, m_Health, m_Power, m_Path, m_BoosterSlots, m_Select,
         m_Upgrade, m_UpgradeText, m_NextStep, m_Ready)

 private:
  // Lies outside the slot numbers, which count from 0, so it matches no slot.
  static constexpr int NONE = -1;
  void showWho(Meta::PlayerLegend& hero) {
    m_Model->show(HeroLook::of(hero));
    reveal(*m_Name, hero.name(), 0.06f, 0.1f);
    m_Rarity->setText(hero.rarityName());
    m_Rarity->get<Image>()->setColor(RaritiesGui::GetUiColor(int(hero.rarity())));
    m_Class->Initialize(hero);
    m_Season->setText(seasonText(hero));
    m_Mastery->Initialize(hero);
    m_RotatingPerk->InitSmart(hero);
    m_Active->Initialize(translated("ID_ActiveAbility"), abilityText(hero));
    m_Passive->Initialize(translated("ID_PassiveAbility"), passiveText(hero, hero.unlockedPassives()));
    m_Weapon->Initialize(hero.usedWeapon());
    m_Gear->DoInit(hero);
    m_HotW->show(hero);
    m_Frenzy->Initialize(hero);
  }
  std::string seasonText(const Meta::PlayerLegend& hero) const {
    // Both managers are optional, and there may be no season; in these cases the label is left
    // empty.
    if (!m_TrophyManager || !m_SeasonManager || !m_SeasonManager->hasSeason()) return "";
    const int trophies = m_TrophyManager->GetHeroTrophies(hero.definitionName(), true);
    return "<icon=trophy> " + NumberFormatting::Format(trophies) + " · " +
           translated("ID_SeasonEndsInX",
                      NumberFormatting::FormatTime(m_SeasonManager->secondsToEnd(), *m_Localization));
  }
  // A hero who isn't found yet may have cards already.
  std::string lockedText(const Meta::PlayerLegend& hero) const {
    // Without cards the word for locked is enough; with 12 cards, their number follows it.
    if (hero.heroCards() == 0) return translated("ID_Locked");
    return translated("ID_Locked") + " · " + translated("ID_HeroCards") + ": " +
           NumberFormatting::Format(hero.heroCards());
  }
  void showStrength(const Meta::PlayerLegend& hero) {
    m_Level->setText(translated("ID_LevelX", hero.levelClampedGui()));
    m_Level->get<Image>()->setColor(*paletteColor(hero.isOwned() ? "action" : "dim"));
    // The bar stays empty for a hero who isn't found, even if he has cards, which the text then
    // counts.
    m_Cards->setAmount(hero.isFound() ? cardsInBar(hero) : 0);
    // The order of the cases matters: a hero who isn't found is dealt with before level and
    // ownership are asked. The last case is an owned hero who can still rise, so at level 4 the
    // text names level 5.
    m_Counted->setText(!hero.isFound()         ? lockedText(hero)
                       : hero.isMaxHeroLevel() ? translated("ID_MaxLevel")
                       : !hero.isOwned()
                           ? translated("ID_XHeroCardsToActivate", hero.cardsProgressText())
                           : translated("ID_XHeroCardsToLevelY", hero.cardsProgressText(), hero.level() + 1));
    // Health and power are measured against the highest values that the manager gives, so the
    // lines of different heroes can be compared. The path is measured against its own length.
    m_Health->Initialize(hero.currentHealth(), hero.maxHealth(), m_LegendsManager->maxHealth());
    m_Power->Initialize(hero.currentFirePower(), hero.maxFirePower(), m_LegendsManager->maxFirePower());
    m_Path->Initialize(hero.UnlockedHeroPathNodes(), hero.heroPathDefinition().GetTotalUpgrades());
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::TrophyManager> m_TrophyManager;
  OptionalRef<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::PlayerLegend> m_Hero;
  // Set by ShowFor and used up by the next Initialize.
  int m_AnimateSelectBoosterSlot = NONE;
  Ref<HeroImage> m_Model;
  Ref<HeroDetailsHeroClass> m_Class;
  Ref<MasteryPathInfoWindow> m_Mastery;
  Ref<HeroDetailsRotatingPerkGui> m_RotatingPerk;
  Ref<HeroAbilityGui> m_Active, m_Passive;
  Ref<HeroWeaponGui> m_Weapon;
  Ref<GearMiniEquipBoxGui> m_Gear;
  Ref<HotWLabelGui> m_HotW;
  Ref<Frenzy::HeroFrenzyBadgeHeadGui> m_Frenzy;
  Ref<Label> m_Name, m_Rarity, m_Season, m_Level, m_Counted, m_UpgradeText, m_NextStep;
  Ref<Bar> m_Cards;
  Ref<UpgradeLineGui> m_Health, m_Power, m_Path;
  Ref<Tiles> m_BoosterSlots;
  Ref<HeroSelectButtonGui> m_Select;
  Ref<Object> m_Upgrade, m_Ready;
};
COMPONENT(HeroDetailsScreen)
OPERATION(HeroDetailsScreen, step)
OPERATION(HeroDetailsScreen, upgrade)
OPERATION(HeroDetailsScreen, openWeapons)
OPERATION(HeroDetailsScreen, customize)
OPENED_BY(HeroDetailsScreen, Events::OpenHeroDetails)

}  // namespace QV::Gui
