/*
 * Shows one node of a hero's upgrade path, with its effect, price and state, and lets the player
 * unlock it. ShowFor keeps the hero and the node's place, and Initialize looks the node up again
 * whenever it draws, so a change of a frenzy brings the new price. The state follows from two
 * questions to the hero: is the node claimed, and can it be unlocked now? The colours, the button
 * and the notes depend on these answers. unlock() leaves the work to the hero and closes the
 * dialog if it succeeded.
 */
#include "framework/device/SoundEntry.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/widgets/FrenzyBadgeGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/progression/frenzy/FrenzyManager.h"

namespace QV::Gui {

class UpgradeNodeDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::OpenNode& wanted) {
    m_Hero = wanted.hero;
    m_Node = wanted.node;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    const HeroUpgradeNode* node = m_Hero->heroPathDefinition().GetNode(m_Node.level, m_Node.row, m_Node.index);
    // No node at this place: the window keeps what it showed before.
    if (!node) return;
    const Meta::HeroText text = nodeText(*m_Hero, m_Node);
    const bool isClaimed = m_Hero->IsHeroPathNodeUnlocked(m_Node), canUnlock = m_Hero->CanUnlockHeroPathNode(m_Node);
    m_Title->setText(text.name);
    m_Picture->setSprite(text.icon);
    m_Better->setActive(node->as<HeroUpgradePerkPassive>());
    // Claimed goes before unlockable, and the plain colour remains for nodes that are neither.
    m_Plate->setColor(*paletteColor(isClaimed ? "epic" : canUnlock ? "good" : "raised"));
    m_Plate->setEdgeColor(edgeOfNode(*node, isClaimed));
    m_Text->setText(text.description);
    m_Kind->setText(kindOf(*node));
    // The same colours as on HeroPathScreen.
    m_Kind->get<Image>()->setColor(*paletteColor(isPerk(*node) ? "action" : "friend"));
    m_Base->setText(baseOf(*node));
    showPrice(*node);
    m_Frenzy->Initialize(*m_Hero);
    m_Unlock->setActive(canUnlock);
    m_Claimed->object().setActive(isClaimed);
    m_Claimed->setText(translated("ID_NodeClaimed"));
    m_Missing->object().setActive(!isClaimed && !canUnlock);
    // Names the level if that is what the hero lacks: at level 4, a node of level 6 asks for 6.
    // From level 6 on, something else holds him back, and the general note is shown.
    m_Missing->setText(m_Hero->level() < m_Node.level ? translated("ID_NodeNeedsLevelX", m_Node.level)
                                                      : translated("ID_NodeNotYet"));
  }
  void ConnectEvents() override { refreshOn<Events::FrenzyChangedEvent>(); }  // a frenzy changes the price

  void unlock() {
    if (!m_Hero->UnlockHeroPathNode(m_Node)) return;  // if the player can't pay, he is shown how to get what he lacks
    PlaySound(SoundEntryBase::named("NodeUnlocked"));
    HideDialog();
  }
  FIELDS(m_Title, m_Picture, m_Better, m_Plate, m_Text, m_Kind, m_Base, m_Old, m_Unlock, m_Frenzy, m_Claimed, m_Missing)

 private:
  std::string kindOf(const HeroUpgradeNode& node) const {
    const auto* gadget = node.as<HeroUpgradeGadget>();
    // A gadget node that doubles the weapon counts as a weapon for the player, so it has to be
    // sorted out before the general test for gadgets.
    const bool isForGun = gadget && gadget->upgradeType == GadgetUpgrades::doubleWeaponUpgrade;
    if (isForGun || node.as<HeroUpgradeWeapon>()) return translated("ID_Weapon");
    if (gadget) return translated("ID_Gadget");
    // Whatever is neither weapon, gadget nor booster slot is called a perk.
    return translated(node.as<HeroUpgradeBoosterSlot>() ? "ID_NodeBooster" : "ID_NodePerk");
  }
  static bool isPerk(const HeroUpgradeNode& node) {
    return node.as<HeroUpgradePerkActive>() || node.as<HeroUpgradePerkPassive>();
  }
  // What the gadget does without upgrades, or where boosters for the slot come from, as most slots come without one.
  std::string baseOf(const HeroUpgradeNode& node) const {
    if (node.as<HeroUpgradeBoosterSlot>()) return translated("ID_BoostersComeInCrates");
    auto* gadget = node.as<HeroUpgradeGadget>();
    return gadget ? gadgetBaseText(*m_LegendsManager, gadget->upgradeType) : "";
  }
  void showPrice(const HeroUpgradeNode& node) {
    const Meta::NodePrice price = m_Hero->priceOf(m_Node);
    const std::string what = translated(node.as<HeroUpgradeBoosterSlot>() ? "ID_Unlock" : "ID_Upgrade");
    m_Unlock->get<Label>()->setText(
        what + (price.cost.isFree() ? " · " + translated("ID_Free") : " " + Meta::Wallet::textOf(price.cost)));
    // A price of 80 that was 100 before is cheaper; an equal one isn't. Prices that aren't paid
    // from the wallet never count as cheaper.
    const bool isCheaper = price.cost.isForWallet() && price.cost.amount < price.before.amount;
    const bool canUnlock = m_Hero->CanUnlockHeroPathNode(m_Node), isClaimed = m_Hero->IsHeroPathNodeUnlocked(m_Node);
    // The line beside the button. It is empty for a claimed node, and also when the button already
    // tells the full price. With a lowered price it names the former one. If the node can't be
    // unlocked yet, the button is hidden, so the price stands here instead.
    m_Old->setText(isClaimed || (canUnlock && !isCheaper) ? ""
                   : canUnlock ? translated("ID_InsteadOfX", Meta::Wallet::textOf(price.before))
                               : Meta::Wallet::textOf(price.cost));
    m_Frenzy->object().setActive(isCheaper);  // a sign that a frenzy has lowered the price
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Meta::NodePlace m_Node;
  Ref<Label> m_Title, m_Text, m_Kind, m_Base, m_Old, m_Claimed, m_Missing;
  Ref<Image> m_Picture, m_Plate;
  Ref<Object> m_Better, m_Unlock;
  Ref<Frenzy::HeroFrenzyBadgeHeadGui> m_Frenzy;
};
COMPONENT(UpgradeNodeDialog)
OPERATION(UpgradeNodeDialog, unlock)
OPENED_BY(UpgradeNodeDialog, Events::OpenNode)

}  // namespace QV::Gui
