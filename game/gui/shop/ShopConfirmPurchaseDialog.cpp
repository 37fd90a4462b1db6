#include "framework/gui/WindowKit.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/CurrencyWP.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/RewardTitle.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Server::RewardType;

// Shows what the player is about to spend his money on, and asks whether he wants that.
class ShopConfirmPurchaseDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::OpenPurchase& wanted) {
    m_Wanted = wanted;
    ShowDialog();
  }

  void Initialize() override {
    const bool isSeen = m_Thing->show(m_Wanted.reward);
    const RewardLook& look = m_Thing->look();
    if (!isSeen) return;
    const bool isFan = m_Wanted.reward.type == RewardType::HeroCard && !look.isUnknown;
    m_Fan->setActive(isFan);
    m_Thing->object().setActive(!isFan);
    m_Face->show(look.mesh);
    for (auto& card : m_Cards) card->setColor(look.color);
    // A booster's title tells for which hero it is.
    m_Title->setText(m_Wanted.reward.type == RewardType::BoosterCard ? look.title : look.name);
    const bool isWeapon = m_Wanted.reward.type == RewardType::HeroWeapon;  // weapons have no rarity
    m_Title->setColor(look.rarity > 0 && !isWeapon ? look.color : *paletteColor("white"));
    m_Glow->setShadowColor((isWeapon ? *paletteColor("epic") : look.color).withAlpha(0.5f));
    m_Amount->setText(look.amount > 0 ? rewardAmount(m_Wanted.reward, look, *m_Localization) : "");
    m_Effect->setText(look.effect);
    const std::string what = described(look);
    // Any other reward's kind is told by the title or by the question.
    const bool isPiece = m_Wanted.reward.type == RewardType::WeaponAttachment && m_Wanted.reward.param.starts_with('{');
    m_Kind->setText(isPiece || what == m_Title->text() ? look.title : "");
    m_Question->setText(translated("ID_BuyXNowQm", "<color=friend>" + what + "</color>"));
    m_Purse->show(m_Wanted.cost.currency);
    m_Buy->show(m_Wanted.cost);
  }
  // The question names the larger amount that a pack of money holds for a while: it closes when that ends.
  void ConnectEvents() override {
    hear<Events::ShopTimePass>([this](const Events::ShopTimePass& passed) {
      const bool isMore = m_Wanted.reward.type == RewardType::Currency && !m_Wanted.reward.subRewards.empty();
      if (passed.isCurrencyDoubler && isMore) HideDialog();
    });
  }
  void buy() {
    if (m_Wanted.confirm) m_Wanted.confirm();
    HideDialog();
  }
  FIELDS(m_Title, m_Glow, m_Thing, m_Fan, m_Cards, m_Face, m_Amount, m_Kind, m_Effect, m_Question, m_Purse, m_Buy)

 private:
  // As a part of the question: "12 cards for Zoe".
  std::string described(const RewardLook& look) const {
    const std::string amount = NumberFormatting::Format(look.converted ? look.amount : m_Wanted.reward.amount);
    const std::string title = RewardToTitle(m_Wanted.reward, true, *m_LegendsManager);
    switch (m_Wanted.reward.type) {
      case RewardType::HeroCard:
        return translated(look.isUnknown ? "ID_XxOfYGear" : "ID_XOfYHeroCard", amount, look.name);
      case RewardType::HeroWeapon: return translated("ID_WeaponPack", look.name, look.kind);
      case RewardType::Blueprint:
      case RewardType::WeaponAttachment: return translated("ID_XxOfYGear", amount, title);
      case RewardType::HeroSkin:
      case RewardType::BoosterCard:
      case RewardType::Trail:
      case RewardType::DropPod: return look.name;
      default: return title;
    }
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Events::OpenPurchase m_Wanted{{RewardType::HeroCard, 12, 0, 0, "Zoe"}, {Server::Currency::Bucks, 240}, nullptr};
  Ref<Label> m_Title, m_Amount, m_Kind, m_Effect, m_Question;
  Ref<Image> m_Glow;
  Ref<RewardThingGui> m_Thing;
  Ref<Object> m_Fan;  // a fan of cards, shown if a hero's cards are sold
  std::vector<Ref<Image>> m_Cards;
  Ref<HeroBustGui> m_Face;
  Ref<CurrencyWP> m_Purse;
  Ref<PriceButtonGui> m_Buy;
};
COMPONENT(ShopConfirmPurchaseDialog)
OPERATION(ShopConfirmPurchaseDialog, buy)
OPENED_BY(ShopConfirmPurchaseDialog, Events::OpenPurchase)

}  // namespace QV::Gui
