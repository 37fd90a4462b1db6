#pragma once
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopTagGui.h"

namespace QV::Meta {
class WeaponAttachmentsManager;
}

namespace QV::Gui {

// One thing that is sold, in any of the game's shops.
struct ShopItem {
  Server::RewardDataRaw reward;
  Server::Cost cost;
  std::function<void()> buy;  // called once the player is sure

  std::optional<Server::Cost> oldCost;  // before a sale
  std::string title;                    // empty: the card takes the title from the reward
  ShopTag tag = ShopTag::None;
  std::string lock;           // why the player can't have it yet: "Clan level 5"
  int64_t availableFrom = 0;  // of the server's clock, in seconds
  int left = -1;              // how many can still be bought; -1: any number
  std::string mesh;           // none: that of the reward
  float size = 1;             // scale of the thing: a pack that costs more is larger
  // true: press() opens a dialog before it calls buy(), if the item is a crate or costs in-game money.
  // false: press() calls buy() at once, and buy() opens a dialog itself.
  bool asks = true;
};

// The card that shows a ShopItem. A window's template holds a grid with one card:
//
//   Deals top=0,0 1020x0 Grid columns=3 cell=324,430 spacing=24,42 hugs=yes + Tiles
//     Deal shop-item
//
// The window's code fills the grid with a card for each item: `m_Deals->show<ShopItemGui>(items)`.
class ShopItemGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_PlayerManager, m_Gear)
  void show(const ShopItem& item);
  void Initialize() override;
  void ConnectEvents() override;
  void onFrame() override;
  void press();
  FIELDS(m_Thing, m_Cards, m_CardsText, m_HeroLevel, m_Raise, m_Title, m_Before, m_Amount, m_Price, m_Veil, m_Why,
         m_Sign, m_Reason, m_Tag, m_Left)

 private:
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }
  bool isForSale() const { return m_Item->lock.empty() && m_NoUse.empty() && m_Item->left != 0; }
  bool isWaiting() const { return isForSale() && now() < double(m_Item->availableFrom); }
  bool canBuy() const { return isForSale() && !isWaiting(); }
  std::string whyNoUse() const;
  bool canUseCards(const std::string& whose) const;
  Server::RewardDataRaw toCome() const;
  void showAmount();
  void showHero();
  void showWhyNot();

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::WeaponAttachmentsManager> m_Gear;
  std::optional<ShopItem> m_Item;
  std::string m_NoUse;  // why it is of no use to the player: "Owned", "Maxed out"; empty: it is useful
  bool m_WasWaiting = false;
  Ref<RewardThingGui> m_Thing;
  Ref<Bar> m_Cards;  // if a hero's cards are sold: how close the player is to that hero's next level
  Ref<Label> m_CardsText, m_HeroLevel;
  Ref<Object> m_Raise;
  // m_Before: the usual amount, without what an event adds.
  Ref<Label> m_Title, m_Before, m_Amount, m_Reason, m_Left;
  Ref<PriceButtonGui> m_Price;
  Ref<Object> m_Veil, m_Why;
  Ref<Image> m_Sign;
  Ref<ShopTagGui> m_Tag;
};

}  // namespace QV::Gui
