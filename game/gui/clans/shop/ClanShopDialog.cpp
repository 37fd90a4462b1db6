/*
 * Builds the list of goods anew from the shop manager at each refresh, and marks the shop as seen
 * once it has been drawn. A purchase isn't written into the list here: the events about purchases,
 * the shop, the clan and the wallet bring the new state through Initialize(). Leaving the clan
 * closes the dialog.
 */
#include "engine/interface/Label.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ShopItem.h"
#include "game/social/clans/ClanManager.h"
#include "game/social/clans/ClanShopManager.h"

namespace QV::Gui::Clan {

// What the player's clan sells today. Some goods are locked until the clan reaches a higher level.
class ClanShopDialog : public GUIDialog, public Meta::IEndsAtMidnight {
 public:
  NEEDS(m_ClanShopManager, m_ClanManager, m_PlayerManager)
  void Initialize() override {
    std::vector<ShopItem> items;
    for (int i = 0; i < int(m_ClanShopManager->clanShop().size()); i++) items.push_back(itemAt(i));
    m_Deals->show<ShopItemGui>(items);
    m_None->object().setActive(items.empty());
    m_Credits->setText("<icon=ClanCredits> " + NumberFormatting::Format(m_ClanManager->diamonds()));
    m_Left->Initialize([this] { return m_PlayerManager->serverTime.timeTillMidnight(); });
    m_ClanShopManager->ShopSeen();
  }
  void ConnectEvents() override {
    refreshOn<Events::PurchaseCompletedForGui, Events::ClanShopUpdated, Events::ClanUpdated>();
    hear(m_PlayerManager->data.wallet.CurrencyChanged, [this](auto...) { Initialize(); });
    hear<ClanStateChanged>([this](const ClanStateChanged& change) {
      if (!change.isInClan) HideDialog();
    });
  }
  FIELDS(m_Deals, m_None, m_Credits, m_Left)

 private:
  ShopItem itemAt(int index) {
    const Meta::DailyDealRaw& deal = m_ClanShopManager->clanShop()[size_t(index)];
    // The button keeps the index and not the deal: `deal` refers into the manager's list, and that
    // reference may no longer be valid when the button is pressed.
    ShopItem item{deal.reward, deal.cost, [this, index] { (void)buy(index); }};
    const int level = m_ClanShopManager->GetSlotLockLevel(index);  // INT_MAX: the tables don't know this slot
    // The lock is judged by IsUnlocked() alone. The level just fills the text, and INT_MAX must
    // not get into it as a number.
    if (!m_ClanShopManager->IsUnlocked(index))
      item.lock = level == INT_MAX ? translated("ID_Locked") : translated("ID_ClanLevelX", level);
    item.availableFrom = deal.nextAvailable;
    item.left = deal.availableToBuy;
    return item;
  }
  Task<> buy(int index) {
    // Held until the coroutine ends, so the wait spans the whole purchase.
    const auto wait = Wait();
    co_await m_ClanShopManager->BuyClanShop(index);
  }

  Ref<Meta::ClanShopManager> m_ClanShopManager;
  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Tiles> m_Deals;
  Ref<Label> m_None, m_Credits;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(ClanShopDialog)

}  // namespace QV::Gui::Clan
