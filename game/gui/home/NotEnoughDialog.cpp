#include "framework/gui/WindowKit.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/player/PlayerData.h"
#include "game/gear/GearEvents.h"
#include "game/gui/widgets/CurrenciesGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

// Tells what the player lacks to pay for something, and where he gets more of it.
class NotEnoughDialog : public GUIDialog {
 public:
  NEEDS(m_ShopManager)
  void ShowFor(const Events::NotEnoughCurrency& lack) {
    m_Slot.reset();
    m_Currency = lack.currency;
    m_MissingAmount = lack.missing;
    ShowDialog();
  }
  void ShowFor(const Events::NotEnoughBlueprints& lack) {
    m_Slot = lack.slot;
    m_MissingAmount = lack.missing;
    ShowDialog();
  }

  void Initialize() override {
    using namespace DataPresets;
    m_Visit->setActive(isSold());
    m_Ok->setActive(!isSold());
    if (m_Slot) {
      const GearTypePreset& slot = preset<GearTypePreset>(*m_Slot);
      fill({Server::RewardType::Blueprint, 1, 0, 0, std::string(nameOf(*m_Slot))}, translated("ID_NotEnoughBlueprints"),
           translated("ID_GearXBlueprints", translated(slot.locId)),
           translated("ID_NotEnoughCurrencyTipX", translated("ID_Blueprints")));
      return;
    }
    const std::string name = CurrenciesGui::GetName(m_Currency, *m_Localization);
    fill({Server::RewardType::Currency, 1, 0, 0, std::string(Meta::Wallet::nameOf(m_Currency))},
         translated("ID_NotEnoughX", name), name, CurrenciesGui::GetNotEnoughCurrencyTip(m_Currency, *m_Localization));
  }
  void visit() {
    m_GuiModule->HideAllDialogs();
    m_EventAggregator->Publish(Events::OpenShop{m_Slot ? ShopSection::Crates : CurrencyToSection(m_Currency)});
  }
  FIELDS(m_Title, m_Thing, m_Description, m_Tip, m_Ok, m_Visit)

 private:
  bool isSold() const {  // blueprints for a gear slot are sold, too: in crates
    return m_ShopManager->shopUnlocked() && (m_Slot || m_ShopManager->IsSpecificCurrencyInCurrencyShop(m_Currency));
  }
  void fill(const Server::RewardDataRaw& lacking, const std::string& title, const std::string& what,
            const std::string& tip) {
    m_Thing->show(lacking);
    m_Title->setText(title);
    m_Description->setText(translated("ID_YouLackXYForThis", NumberFormatting::Format(m_MissingAmount), what));
    m_Tip->setText(tip);
  }

  Ref<Meta::ShopManager> m_ShopManager;
  Meta::Wallet::Currency m_Currency = Meta::Wallet::Currency::Gold;
  // The gear slot for which blueprints are missing; none: a currency is missing.
  std::optional<WeaponAttachmentSlot> m_Slot;
  int m_MissingAmount = 0;
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Title, m_Description, m_Tip;
  Ref<Object> m_Ok, m_Visit;
};
COMPONENT(NotEnoughDialog)
OPERATION(NotEnoughDialog, visit)
OPENED_BY(NotEnoughDialog, Events::NotEnoughCurrency)
OPENED_BY(NotEnoughDialog, Events::NotEnoughBlueprints)

}  // namespace QV::Gui
