/*
 * Lets the player put together a new clan and pay for it. Opening the dialog resets m_Look and the
 * name, and Initialize draws both. The emblem and the flag are chosen in EmblemChangeDialog, which
 * hands back a whole look, and create sends the result to the clan manager.
 */
#include "game/flow/player/Wallet.h"
#include "game/gui/clans/office/ClanNameFieldGui.h"
#include "game/gui/clans/office/EmblemChangeDialog.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/looks/PlayerCustomizationInventory.h"

namespace QV::Gui::Clan {

// Here the player founds a clan: he chooses its name, its emblem and its flag.
class ClanCreateDialog : public GUIDialog {
 public:
  NEEDS(m_ClanManager, m_Inventory, m_Emblems)
  void FirstInitialize() override {
    m_Name->changed.add(this, [this] { m_Create->get<Button>()->setInteractable(m_Name->isReady()); });
  }
  void ConnectEvents() override {
    // The frame and the icon aren't named, so they take the defaults of ClanLook. Nothing is left
    // over from an earlier opening.
    m_Look = {.flag = m_Inventory->GetSelectedFlag()};
    m_Name->show("");
    Initialize();
  }
  void Initialize() override {
    for (auto& emblem : m_Emblem) emblem->Initialize(m_Look.frame, m_Look.icon);
    m_Flag->Initialize(m_Look.flag);
    const Server::Cost price{Server::Currency::Gold, m_ClanManager->createPriceGold()};
    m_Create->get<Label>()->setText(translated("ID_Create") + " " + Meta::Wallet::textOf(price));
    // The handler in FirstInitialize covers changes of the name; this covers a redraw without one,
    // as after a new emblem.
    m_Create->get<Button>()->setInteractable(m_Name->isReady());
  }
  void changeEmblem() { change(EmblemChangeDialog::EMBLEM_TAB); }
  void changeFlag() { change(EmblemChangeDialog::FLAG_TAB); }
  Task<> create() {
    auto wait = Wait();
    const std::string emblem = ClansGui::GetEmblemString(m_Look.frame, m_Look.icon);
    const bool isDone = co_await m_ClanManager->CreateClan(m_Name->value(), emblem, m_Look.flag);
    // After a failure the dialog stays open with its entries, so the player can change them and
    // try again.
    if (isDone) HideDialog();
  }
  FIELDS(m_Name, m_Emblem, m_Flag, m_Create)

 private:
  void change(int tab) {
    // The function runs when the other dialog closes, and only if the look has changed.
    m_Emblems->ShowFor(tab, m_Look, [this](const ClanLook& look) {
      m_Look = look;
      Initialize();
    });
  }
  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerCustomizationInventory> m_Inventory;
  GUIReference<EmblemChangeDialog> m_Emblems;
  ClanLook m_Look;
  Ref<ClanNameFieldGui> m_Name;
  std::vector<Ref<ClanEmblemGui>> m_Emblem;
  Ref<FlagGui> m_Flag;
  Ref<Object> m_Create;
};
COMPONENT(ClanCreateDialog)
OPERATION(ClanCreateDialog, changeEmblem)
OPERATION(ClanCreateDialog, changeFlag)
OPERATION(ClanCreateDialog, create)

}  // namespace QV::Gui::Clan
