/*
 * Lets the player view, equip and buy a hero's weapons, inside a dialog whose tabs share that
 * hero. WeaponsDialog hands the hero to its tabs; the weapon tab collects his possible weapons and
 * those in running offers into m_All, and draws a card for each. m_Chosen names the weapon being
 * viewed, which needn't be the one he holds, and fill() shows its details and decides which
 * buttons appear. equip() and buy() act on m_Chosen. Events about weapons and the shop then lead
 * back to Initialize, which rebuilds the list.
 */
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/heroes/HeroTab.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/gui/widgets/WeaponStats.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// A card in the list of weapons. It marks two different things: the weapon that the hero holds,
// and the one that is being viewed.
class WeaponCardGui : public GUIElement {
 public:
  void show(const Meta::WeaponForGui& weapon, bool isChosen, std::function<void()> pressed) {
    m_Pressed = std::move(pressed);
    m_Gun->setMesh(weapon.weapon->skinName);
    // Weapons that the player doesn't own look paler.
    m_Gun->setAlpha(weapon.isOwned ? 1 : 0.6f);
    m_Name->setText(translated("ID_Weapon_" + weapon.weapon->skinName));
    m_Held->setActive(weapon.isSelected);
    m_Chosen->setActive(isChosen);
  }
  void press() { m_Pressed(); }
  FIELDS(m_Gun, m_Name, m_Held, m_Chosen)

 private:
  std::function<void()> m_Pressed;
  Ref<MeshImage> m_Gun;
  Ref<Label> m_Name;
  Ref<Object> m_Held, m_Chosen;
};
COMPONENT(WeaponCardGui)
OPERATION(WeaponCardGui, press)

COMPONENT(HeroTab)

class WeaponDialogSelectTab : public HeroTab {
 public:
  NEEDS(m_LegendsManager, m_ShopManager, m_Offers, m_Elements)
  void setHero(Meta::PlayerLegend& hero) override {
    HeroTab::setHero(hero);
    // Another hero has other weapons, so the view starts with the one he holds.
    m_Chosen = hero.selectedWeapon();
  }

  void Initialize() override {
    m_All = m_Hero->GetPossibleWeapons();
    // Must come before the cards are drawn, as it can lengthen m_All.
    addOffered();
    // Falls back to the held weapon if the catalogue doesn't know the chosen name.
    if (!m_LegendsManager->weapons().GetWeaponTierByName(m_Chosen)) m_Chosen = m_Hero->selectedWeapon();
    m_Weapons->show(int(m_All.size()), [this](int i, Object& row) {
      const std::string id = m_All[size_t(i)].weapon->skinName;
      // The id is copied into the callback, because m_All is rebuilt while a card may still hold
      // it.
      row.get<WeaponCardGui>()->show(m_All[size_t(i)], id == m_Chosen, [this, id] { choose(id); });
    });
    fill();
  }
  void ConnectEvents() override { refreshOn<Events::HeroWeaponsChanged, Events::ShopUpdated, Events::ShopTimePass>(); }

  void choose(const std::string& weapon) {
    m_Chosen = weapon;
    // Moves the mark of the viewed weapon to its new card; fill() alone changes just the details.
    m_Weapons->refresh();
    fill();
  }
  void tell() { m_Elements->ShowTooltip(*m_Info, translated("ID_Weapon_" + m_Chosen + "_Desc")); }
  void look() {  // shows the weapon from all sides
    m_EventAggregator->Publish(Events::OpenPreview{reward(m_Chosen)});
  }
  void equip() { m_Hero->SelectWeapon(m_Chosen); }
  void buy() {
    // A weapon from an offer is bought with the whole offer, so the offer opens instead of a
    // purchase.
    if (!m_Offered.empty()) return m_EventAggregator->Publish(Events::OpenOffer{m_Offered});
    // The answer may come late: the weapon is copied, so that another choice in the meantime
    // doesn't change what is bought, and the tab is tested in case it is gone.
    auto confirm = [self = Ref(this), weapon = m_Chosen] {
      if (self) (void)self->buyAsync(weapon);
    };
    // Only a price from the wallet is confirmed in a separate window; others go straight to the
    // purchase.
    if (!m_Buy->cost().isForWallet()) return confirm();
    m_EventAggregator->Publish(Events::OpenPurchase{reward(m_Chosen), m_Buy->cost(), confirm});
  }
  FIELDS(m_Gun, m_Kind, m_Info, m_Stats, m_BattleUpgrades, m_Weapons, m_Equip, m_Equipped, m_Buy)

 private:
  Task<> buyAsync(std::string weapon) {
    const auto wait = Wait();
    const bool isBought = co_await m_ShopManager->PurchaseWeapon(*m_Hero, weapon);
    // A purchase that failed or was called off grants nothing, so no reward is shown.
    if (isBought) m_EventAggregator->Publish(Events::RewardsGranted{{reward(weapon)}, ""});
  }

  // Adds the weapons of the special offers that run now, as some weapons can't be had in any other way.
  void addOffered() {
    // Offers that have ended since the last refresh must not stay.
    m_InOffers.clear();
    for (const Meta::SpecialOfferClient& offer : m_Offers->GetActiveSpecialOffers())
      for (int i = 0; i < offer.count(); i++)
        for (const Server::RewardDataRaw& reward : offer.rewards(i)) {
          if (reward.type != Server::RewardType::HeroWeapon) continue;
          const auto [heroId, id] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
          const WeaponConcreteTier* weapon = m_LegendsManager->weapons().GetWeaponTierByName(id);
          // Passes over weapons for other heroes, ones that the catalogue doesn't know, and those
          // already owned.
          if (heroId != m_Hero->definitionName() || !weapon || m_Hero->IsWeaopnOwned(id)) continue;
          // If several offers have the same weapon, the last one wins.
          m_InOffers.insert_or_assign(id, offer);
          // The hero's own list may have the weapon already; a second entry would give it two
          // cards.
          if (std::ranges::find(m_All, weapon, &Meta::WeaponForGui::weapon) == m_All.end()) m_All.push_back({weapon});
        }
  }

  Server::RewardDataRaw reward(const std::string& weapon) const {
    // The parameter joins hero and weapon with a hyphen: "Ann" and "Bow" give "Ann-Bow".
    // addOffered takes such a parameter apart again.
    return {Server::RewardType::HeroWeapon, 1, 0, 0, m_Hero->definitionName() + "-" + weapon};
  }

  void fill() {
    const WeaponConcreteTier* weapon = m_LegendsManager->weapons().GetWeaponTierByName(m_Chosen);
    if (!weapon) return;
    m_Gun->setMesh(weapon->skinName);
    m_Kind->setText(translated("ID_Weapon_" + weapon->skinName) + " · " +
                    translated("ID_WeaponType_" + std::string(nameOf(weapon->type.weaponType))));
    m_Stats->show<WeaponStatGui>(weaponStats(*m_Hero, *weapon, *m_LegendsManager));
    m_BattleUpgrades->show<BattleUpgradeLineGui>(battleUpgrades(*m_Hero, *weapon));
    for (const Meta::WeaponForGui& each : m_All) {
      if (each.weapon->skinName != m_Chosen) continue;
      m_Equip->setActive(each.isOwned && !each.isSelected && m_Hero->isFound());
      m_Equipped->object().setActive(each.isSelected);
      m_Equipped->setText("<icon=check> " + translated("ID_Equipped"));
      // A direct price goes before an offer. m_Offered is then empty, and so buy() takes the path
      // of the direct purchase.
      const auto offer = each.directCost ? m_InOffers.end() : m_InOffers.find(m_Chosen);
      m_Offered = offer == m_InOffers.end() ? "" : offer->second.fullId();
      m_Buy->object().setActive(each.directCost || !m_Offered.empty());
      // For a hero who isn't found yet, the price stays visible but the button is locked.
      m_Buy->get<Button>()->setInteractable(m_Hero->isFound());
      m_Buy->setWord(m_Hero->isFound() ? "" : translated("ID_Locked"));
      if (each.directCost) m_Buy->show(*each.directCost);
      else if (!m_Offered.empty()) m_Buy->show(offer->second.GetCost(), offer->second.GetPreviousCost());
    }
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ShopManager> m_ShopManager;
  Ref<Meta::OffersManager> m_Offers;
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_Chosen;
  std::vector<Meta::WeaponForGui> m_All;
  std::map<std::string, Meta::SpecialOfferClient> m_InOffers;  // by the weapon that the offer has
  std::string m_Offered;  // id of the offer that has the chosen weapon; empty: none
  Ref<Label> m_Kind, m_Equipped;
  Ref<MeshImage> m_Gun;
  Ref<Tiles> m_Stats, m_BattleUpgrades;
  Ref<RowList> m_Weapons;
  Ref<Object> m_Info, m_Equip;
  Ref<PriceButtonGui> m_Buy;
};
COMPONENT(WeaponDialogSelectTab)
OPERATION(WeaponDialogSelectTab, tell)
OPERATION(WeaponDialogSelectTab, look)
OPERATION(WeaponDialogSelectTab, equip)
OPERATION(WeaponDialogSelectTab, buy)

// What a hero takes into battle: his weapon, and his gear.
class WeaponsDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::OpenWeapons& wanted) {
    // The tabs need their hero before one of them opens and draws him.
    setHero(*wanted.hero);
    get<GUITabs>()->OpenTab(wanted.tab);
    ShowDialog();
  }
  void Initialize() override {
    if (!m_Hero) setHero(*m_LegendsManager->selected);
    m_Title->setText(translated("ID_XsLoadout", m_Hero->name()));
  }
  void OnBack() override {
    // The open tab may use the step back for itself, as the gear tab does to leave merging. If it
    // doesn't, the dialog closes.
    if (!m_Tabs.at(size_t(get<GUITabs>()->currentIndex()))->goBack()) HideDialog();
  }
  FIELDS(m_Title, m_Tabs)

 private:
  void setHero(Meta::PlayerLegend& hero) {
    m_Hero = hero;
    // Tabs that are hidden get the hero, too, so switching between them never shows a former one.
    for (auto& tab : m_Tabs) tab->setHero(hero);
  }
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<Label> m_Title;
  // In the order of the tabs in GUITabs, as OnBack finds the open one by its index.
  std::vector<Ref<HeroTab>> m_Tabs;
};
COMPONENT(WeaponsDialog)
OPENED_BY(WeaponsDialog, Events::OpenWeapons)

}  // namespace QV::Gui
