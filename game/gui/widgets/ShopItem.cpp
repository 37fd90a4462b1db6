/*
 * Draws one offer of the shop and handles a press on it. show() stores the item, and Initialize()
 * derives everything visible from it and the player's present state, so it can be run again when a
 * wait ends or a skin is unlocked. Its order matters: the reason against buying comes first, as it
 * decides which reward is shown, and the texts come after the thing, whose look they read.
 */
#include "game/gui/widgets/ShopItem.h"

#include "framework/presets/ColorPreset.h"
#include "game/crates/CrateRewardChances.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/widgets/RewardTitle.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"

namespace QV::Gui {
using Server::RewardType;

COMPONENT(ShopItemGui)
OPERATION(ShopItemGui, press)

void ShopItemGui::show(const ShopItem& item) {
  m_Item = item;
  Initialize();
}

std::string ShopItemGui::whyNoUse() const {
  const Server::RewardDataRaw& reward = m_Item->reward;
  const auto isOwned = [this](const auto& one) { return m_PlayerManager->data.IsRewardOwned(one); };
  // The skins and other looks that a capsule, a kind of crate, may hold; none for any other reward.
  const auto looks = Meta::CrateRewardChances::looksIn(reward.param, *m_LegendsManager);
  // The check for emptiness is needed because all_of() is true for an empty list: without it,
  // every reward that isn't a capsule would count as owned.
  if (isOwned(reward) || (!looks.empty() && std::ranges::all_of(looks, isOwned))) return translated("ID_Owned");
  const auto slot = reward.type == RewardType::Blueprint ? named<WeaponAttachmentSlot>(reward.param) : std::nullopt;
  // `slot` is set only for a blueprint that names one, and without m_Gear a blueprint is never
  // called maxed out.
  const bool isEnough = (reward.type == RewardType::HeroCard && !canUseCards(reward.param)) ||
                        (slot && m_Gear && m_Gear->blueprintsToTheTop(*slot) == 0);
  return isEnough ? translated("ID_MaxedOut") : "";
}

// `whose` is a hero, or a rarity: the cards are then for any hero who has it.
bool ShopItemGui::canUseCards(const std::string& whose) const {
  if (const auto* hero = m_LegendsManager->GetPlayerLegend(whose)) return hero->cardsToTheTop() > 0;
  const auto rarity = named<Meta::Rarity>(whose);
  // A text that is neither one of the player's heroes nor a rarity counts as usable, so it doesn't
  // block the offer. For a rarity, one available hero who still needs cards is enough.
  return !rarity || std::ranges::any_of(m_LegendsManager->availableLegends, [&](const Meta::PlayerLegend* hero) {
    return hero->rarity() == *rarity && hero->cardsToTheTop() > 0;
  });
}

Server::RewardDataRaw ShopItemGui::toCome() const {
  // Depends on m_NoUse, so Initialize() fills that first. A reward of no more use is shown just as
  // the item states it.
  return m_NoUse.empty() ? Meta::rewardToCome(m_Item->reward, m_PlayerManager->data, *m_LegendsManager)
                         : m_Item->reward;
}

void ShopItemGui::Initialize() {
  m_NoUse = m_Item ? whyNoUse() : "";
  // toCome() reads m_Item, so the test for an item has to stand before it. An item whose reward
  // has no look is hidden as well.
  const bool isSeen = m_Item && m_Thing->show(toCome());
  object().setActive(isSeen);
  if (!isSeen) return;
  constexpr float GROUND = 0.5f;  // the card has the thing's colour, but darker by this factor
  const Color color = m_Thing->look().color;
  get<Image>()->setColor({color.r * GROUND, color.g * GROUND, color.b * GROUND, 1});
  // Has to follow m_Thing->show(), which chooses a part and mesh by itself. The look, and with it
  // the colour and texts, remains that of the reward.
  if (!m_Item->mesh.empty()) m_Thing->setMesh(m_Item->mesh);
  m_Thing->object().setLocalScale(Vector3::one() * m_Item->size);
  showAmount();
  showHero();
  showWhyNot();
  m_Price->object().setActive(canBuy() || !m_Item->lock.empty());  // a locked thing shows its price all the same
  m_Price->get<Button>()->setInteractable(canBuy());
  m_Price->show(m_Item->cost, m_Item->oldCost);
  get<Button>()->setInteractable(canBuy());
  m_Tag->Initialize(m_Item->tag);
  m_Left->object().setActive(m_Item->left > 1);  // a single one needs no number
  m_Left->setText(translated("ID_StockX", m_Item->left));
}

void ShopItemGui::ConnectEvents() { refreshOn<Events::UnlockSkin>(); }  // a new hero's cards aren't locked

// While an event multiplies money, the usual amount stands above the larger one.
void ShopItemGui::showAmount() {
  const auto& inner = m_Item->reward.subRewards;
  const bool isMore = m_Item->reward.type == RewardType::Currency && !inner.empty();
  const std::string amount = rewardAmount(m_Item->reward, m_Thing->look(), *m_Localization);
  std::string title = m_Item->title;
  if (title.empty()) title = RewardToTitle(m_Item->reward, false, *m_LegendsManager);
  // Keeps the same words from standing twice. For a piece of gear, title and amount may both be
  // its name; the title then becomes the kind of thing. If that equals the amount too, the next
  // line leaves the title empty.
  if (title == amount || amount == m_Thing->look().kind) title = m_Thing->look().title;
  m_Title->setText(title == amount ? "" : title);
  m_Title->object().setActive(!isMore);
  m_Before->object().setActive(isMore);
  if (isMore) m_Before->setText(NumberFormatting::Format(inner.front().amount));
  m_Amount->setText(amount);
  m_Amount->setColor(isMore ? Graphic::ColorPreset::get().shopGreen : *paletteColor("white"));
}

// The hero's level, and how many cards he has for the next one. Until he is found, he can use none.
void ShopItemGui::showHero() {
  const bool isCards = m_Item->reward.type == RewardType::HeroCard;
  const Meta::PlayerLegend* hero = isCards ? m_LegendsManager->GetPlayerLegend(m_Item->reward.param) : nullptr;
  // Null for anything but cards, and for cards that name a rarity instead of one of the player's
  // heroes: then there is no progress to show.
  m_Cards->object().setActive(hero);
  if (!hero) return;
  m_Cards->setAmount(hero->isFound() ? hero->heroCardsProgress() : 0);
  m_CardsText->setText(hero->isFound() ? hero->cardsProgressText(" / ") : translated("ID_Locked"));
  m_HeroLevel->object().setActive(hero->isOwned());
  m_HeroLevel->setText(NumberFormatting::Format(hero->levelClampedGui()));
  // Seen only when a level can be gained: the hero is found, below the highest level, and his bar
  // is full.
  m_Raise->setActive(hero->isFound() && !hero->isMaxHeroLevel() && hero->heroCardsProgress() >= 1);
}

void ShopItemGui::showWhyNot() {
  // Remembered so that onFrame() notices the moment when the wait is over. Initialize() then comes
  // through here again and clears it, so the item is redrawn once and not in each frame.
  m_WasWaiting = isWaiting();
  m_Veil->setActive(!canBuy());
  m_Why->setActive(!canBuy());
  constexpr float IN_PLACE_OF_PRICE = 22, OVER_THING = 270;
  const bool isLocked = !m_Item->lock.empty();
  // A locked item keeps its price, so the reason moves up over the thing. In the other cases the
  // price is hidden, and the reason takes its place.
  m_Why->rect()->setAnchoredPosition({0, isLocked ? OVER_THING : IN_PLACE_OF_PRICE});
  m_Sign->setSprite(isLocked ? "lock" : m_WasWaiting ? "timer" : "check");
  m_Sign->setColor(*paletteColor(isLocked || m_WasWaiting ? "white" : "good"));
  m_Reason->setText(isLocked           ? m_Item->lock
                    : !m_NoUse.empty() ? m_NoUse
                                       : translated(m_Item->cost.isFree() ? "ID_Claimed" : "ID_SoldOut"));
  // The updater is given the seconds that are left: if availableFrom is 1000 and now() is 940.5,
  // that is 59, as int() drops the fraction.
  if (m_WasWaiting)
    m_Reason->get<TimeUpdater>()->Initialize([this] { return int(double(m_Item->availableFrom) - now()); });
}
void ShopItemGui::onFrame() {
  if (m_WasWaiting && !isWaiting()) Initialize();
}

void ShopItemGui::press() {
  const ShopItem& item = *m_Item;
  // Crates are tested first, so one that asks opens the crate's window even if its cost is for the
  // wallet. Both windows are handed `buy` to call later; an item that doesn't ask, or whose cost
  // isn't for the wallet, is bought at once.
  if (item.asks && item.reward.type == RewardType::Lootbox)
    m_EventAggregator->Publish(Events::OpenCratePurchase{
        .crateId = item.reward.param, .cost = item.cost, .confirm = [buy = item.buy](bool) { buy(); }});
  else if (item.asks && item.cost.isForWallet())
    m_EventAggregator->Publish(Events::OpenPurchase{toCome(), item.cost, item.buy});
  else item.buy();
}

}  // namespace QV::Gui
