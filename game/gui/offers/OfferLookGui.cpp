/*
 * Fills the card or dialog of a special offer, and the records of an offer whose parts are sold
 * one by one. show() keeps a copy of the offer, sets what both kinds share, and then either lets
 * showSingle() fill in the one main reward or gives each part to a BatchOfferRecordGui. Rewards
 * are first turned into what this player would really get, and texts and values change if that
 * differs from the promise. move() comes last for a single offer, as it reads which hero, stats
 * and colour were set. A press on a card leads to look(), one in the dialog to buyPart().
 */
#include "game/gui/offers/OfferLookGui.h"

#include "engine/core/Log.h"
#include "framework/content/tables/HeroTables.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/RewardTitle.h"
#include "game/gui/widgets/WeaponStats.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

COMPONENT(OfferLookGui)
COMPONENT(BatchOfferRecordGui)
OPERATION(OfferLookGui, look)
OPERATION(OfferLookGui, buy)
OPERATION(BatchOfferRecordGui, press)

// Names stand on a white tag, where coloured words couldn't be read.
static std::string withoutColors(std::string text) {
  // Cuts from each '<' to the next '>' until no such pair is left: "<b>Gold</b>" becomes "Gold". A
  // '<' that is never closed stays in the text.
  for (size_t begin, end; (begin = text.find('<')) != text.npos && (end = text.find('>', begin)) != text.npos;)
    text.erase(begin, end - begin + 1);
  return text;
}

// move() counts its offsets from this place. If it started from the current position instead, they
// would add up with each call.
void OfferLookGui::onCreated() { m_ThingAt = m_Thing->object().rect()->anchoredPosition(); }
void OfferLookGui::onEnabled() {
  GUIElement::onEnabled();
  move();
}
void OfferLookGui::onDisabled() {
  m_Hovering.kill();
  if (m_Sparks) m_Sparks->Stop(true);
  GUIElement::onDisabled();
}

// In the offer's dialog, a heap of money hovers, or sparks rise behind a hero.
void OfferLookGui::move() {
  constexpr float HEIGHT = 55, SECONDS = 1.45f, ABOVE_STATS = 130;
  // The old tween has to end first, or it would go on writing the height that is set below.
  m_Hovering.kill();
  Rect& thing = *m_Thing->object().rect();
  thing.setAnchoredPosition(m_ThingAt + Vector2{0, m_Words && m_Stats->object().isSwitchedOn() ? ABOVE_STATS : 0});
  if (!m_Sparks || !m_Offer) return;
  m_Sparks->Stop(true);
  if (m_Hero->object().isActive()) {
    m_Sparks->SetColor(m_Thing->look().color);
    m_Sparks->StartPlay(Color(), {}, true);
  }
  if (m_Offer->offerType() != Meta::OfferType::CurrencyPack) return;
  // The heap starts 27.5 above its place and swings to 27.5 below it, 1.45 seconds each way. This
  // also replaces the offset for stats set above.
  thing.setAnchoredPosition(m_ThingAt + Vector2{0, HEIGHT / 2});
  m_Hovering = anchorYTo(thing, m_ThingAt.y - HEIGHT / 2, SECONDS)
                   .ease(Ease::InOutSine)
                   .loops(-1, Tween::Loop::BackAndForth)
                   .unscaled();
}

void OfferLookGui::show(const Meta::SpecialOfferClient& offer) {
  // Kept before anything else, because showSingle(), move() and the callbacks of the parts read
  // m_Offer and not the parameter.
  m_Offer = offer;
  const bool isMega = offer.isMegaOffer();
  const auto extra = offer.extraGuiData();
  get<Image>()->setColor(extra ? extra->color : offer.themeColor());
  m_Ground->setPicture(extra ? extra->background : "");
  m_Ground->setAlpha(extra ? extra->bgAlpha : 1);
  m_NoAds->setActive(m_Offers->DoesOfferRemovePostBattleAds(offer));
  m_Single->setActive(!isMega);
  m_Mega->setActive(isMega);
  for (auto& name : {m_Kind, m_MegaName}) name->setText(withoutColors(offer.nameLocalized()));
  if (m_MegaText) m_MegaText->setText(isMega ? offer.descriptionLocalized() : "");
  for (auto& mark : m_OneTime) mark->setActive(offer.isOneTimeOffer());
  // An offer with no end has 0 here, and its time labels are hidden.
  const auto end = double(offer.offer().expireTimestamp);
  for (auto& left : m_Left) {
    left->object().setActive(end > 0);
    left->Initialize([this, end] { return int(end - m_PlayerManager->serverTime.currentTimeStamp()); });
  }
  m_Value->show(isMega ? 0 : offer.GetPurchaseValue());
  if (!isMega) {
    showSingle();
    return move();
  }
  constexpr int ROOM = 3;
  // Parts beyond the third are logged and left out; the rest of the offer is still shown.
  if (offer.count() > ROOM) engine::logError("#OFFERS# there is no room for all of " + offer.fullId());
  m_Parts->show(std::min(offer.count(), ROOM), [this](int i, Object& part) {
    part.get<BatchOfferRecordGui>()->show(*m_Offer, i, [this, i] {
      if (m_IsDialog) (void)buyPart(i);
      else look();
    });
  });
}

// The first reward is what the offer is about; the others lie below it.
void OfferLookGui::showSingle() {
  std::vector<RewardDataRaw> rewards = m_Offer->rewards();
  // The offer must have at least one reward. The promise is copied before the loop overwrites it,
  // since later steps compare the two.
  const RewardDataRaw promised = rewards.front();
  for (RewardDataRaw& reward : rewards) reward = Meta::rewardToCome(reward, m_PlayerManager->data, *m_LegendsManager);
  // This has to be a copy: erasing the first element would leave a reference on the next reward.
  const RewardDataRaw main = rewards.front();
  if (main != promised) m_Value->show(0);  // hidden, as it counts a reward that the player already has
  rewards.erase(rewards.begin());
  m_Thing->show(main);
  // The look is known only after m_Thing has shown the reward, even when a hero then takes its
  // place and m_Thing is hidden.
  const RewardLook& look = m_Thing->look();
  m_Thing->object().setActive(!look.hero);
  m_Hero->object().setActive(look.hero.has_value());
  m_Light->object().setActive(look.hero.has_value());
  m_Light->setShadowColor(look.color.withAlpha(0.8f));
  if (look.hero) m_Hero->show(*look.hero);
  const Meta::PlayerLegend* hero = look.hero ? m_LegendsManager->GetPlayerLegend(main.param) : nullptr;
  m_Name->setText(hero ? hero->name() : look.name);
  // Without this check, an offer named like its main reward would show the same words twice.
  m_Kind->object().setActive(m_Kind->text() != m_Name->text());
  // The background of a money offer has the currency's colour. The description names the currency in that same colour,
  // so withoutColors() keeps the name readable.
  const bool isMoney = main.type == RewardType::Currency;
  const std::string description = m_IsDialog ? m_Offer->descriptionLocalized() : m_Offer->miniDescription();
  m_Description->setText(main != promised ? instead(promised, main)
                         : isMoney        ? withoutColors(description)
                                          : description);
  m_Rewards->object().setActive(!rewards.empty());
  m_Rewards->show<ShopRewardGui>(rewards);
  // The amount is written only for a reward that comes alone. With others beside it, the label is
  // emptied, so no text stays from an offer shown before.
  const bool isCounted = rewards.empty() && look.amount > 0;
  m_Amount->setText(isCounted ? rewardAmount(main, look, *m_Localization) : "");
  m_Price->show(m_Offer->GetCost(), m_Offer->GetPreviousCost());
  const bool isForRank = m_Offer->offer().packId.starts_with("RankUp") && m_Offer->triggerNumber() > 0;
  m_Rank->object().setActive(isForRank);
  if (isForRank) m_Rank->Initialize(m_Offer->triggerNumber());
  if (m_Closer) m_Closer->setActive(m_Thing->hasMore());
  // A reward without a known hero counts as a first skin too, which hides the skin's name.
  showSkin(look, !hero || main.amount == hero->getConfig().StartSkin);
  if (m_Skills) showSkills(hero);
  showStats(main);
  if (m_ForAds) {
    const bool isForAds = m_Offer->offerType() == Meta::OfferType::SkipAds;
    m_ForAds->setActive(isForAds);
    // This must come after the thing was switched on above, or both would be seen in the same
    // place.
    if (isForAds) m_Thing->object().setActive(false), m_OfAds->show(m_Offers->rewardsOfAds());
  }
}

// If the player already has what the offer promises, he gets money instead. This text tells him before he pays.
std::string OfferLookGui::instead(const RewardDataRaw& promised, const RewardDataRaw& comes) const {
  const auto look = RewardLook::of(promised, *m_LegendsManager);
  // What comes instead may be wrapped: then the first of its subRewards is named, otherwise the
  // reward itself.
  const RewardDataRaw& money = comes.subRewards.empty() ? comes : comes.subRewards.front();
  return translated("ID_YouHaveXYInstead", look ? look->name : "", RewardToTitle(money, true, *m_LegendsManager));
}

void OfferLookGui::showSkin(const RewardLook& look, bool isHisFirst) {
  m_Skin->setActive(!isHisFirst);
  m_SkinKind->setText(translated("ID_XRaritySkin", look.kind));
  m_SkinKind->setColor(look.color);
  m_SkinName->setText(look.name);
}

void OfferLookGui::showSkills(const Meta::PlayerLegend* hero) {
  const bool isNew = hero && !hero->isOwned();
  m_Skills->setActive(isNew);
  // Besides hiding the skills of an owned hero, this keeps a null hero from being dereferenced
  // below.
  if (!isNew) return;
  m_Active->Initialize("", Meta::abilityText(*hero));
  m_Passive->Initialize("", Meta::passiveText(*hero));
  m_Weapon->Initialize(hero->startWeapon());
}

void OfferLookGui::showStats(const RewardDataRaw& reward) {
  constexpr float HIGHER = 280;
  // Moves and switches everything that depends on the stats together, so that the words never stay
  // raised above an empty place.
  const auto makeRoom = [this](bool isShown) {
    if (m_Words) m_Words->rect()->setAnchoredPosition({0, isShown ? HIGHER : 0});
    m_Stats->object().setActive(isShown);
    if (m_Battle) m_Battle->setActive(isShown);
    if (m_Bearer) m_Bearer->object().setActive(isShown);
  };
  // The type is that of the reward to come, so a weapon that was replaced by another type of
  // reward gets no stats. The count is that of the promised rewards.
  const bool isAlone = reward.type == RewardType::HeroWeapon && m_Offer->rewards().size() == 1;
  makeRoom(isAlone);
  if (!isAlone) return;
  const auto [heroId, weaponId] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
  const Meta::PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(heroId);
  const WeaponConcreteTier* weapon = m_LegendsManager->weapons().GetWeaponTierByName(weaponId);
  // The room was already made above, so it is given back if the hero or weapon can't be found.
  if (!hero || !weapon) return makeRoom(false);
  std::vector<WeaponStat> stats = weaponStats(*hero, *weapon, *m_LegendsManager);
  if (!m_IsDialog) stats.resize(1);  // a card shows only the first one, the firepower
  m_Stats->show<WeaponStatGui>(stats);
  if (m_BattleUpgrades) m_BattleUpgrades->show<BattleUpgradeLineGui>(battleUpgrades(*hero, *weapon));
  if (m_Bearer) m_Bearer->show(hero->skinName());
}

void OfferLookGui::look() {
  // The card of a money offer already shows everything, so a press buys the money without opening the offer's dialog.
  if (m_Offer->offerType() == Meta::OfferType::CurrencyPack) return buy();
  m_EventAggregator->Publish(Events::OpenOffer{m_Offer->fullId()});
}

// buy() passes 0 for a single offer; a part passes its own index. The local `wait` lives until the
// purchase has finished, as the coroutine keeps it across co_await.
Task<> OfferLookGui::buyPart(int index) {
  const auto wait = Wait();
  co_await m_Offers->TryBuyOffer(*m_Offer, index);
}

void BatchOfferRecordGui::show(const Meta::SpecialOfferClient& offer, int index, std::function<void()> pressed) {
  m_Pressed = std::move(pressed);
  constexpr float IN_FULL_SIZE = 2;
  const std::vector<RewardDataRaw> promised = offer.rewards(index);
  // A bought part keeps its promised rewards. The player has them by now, so rewardsToCome() could
  // turn them into replacements that he never got.
  const auto rewards =
      offer.isPurchased(index) ? promised : Meta::rewardsToCome(promised, m_PlayerManager->data, *m_LegendsManager);
  const auto isBig = [](const RewardDataRaw& reward) {
    return reward.IsExtraParameter(RewardDataRaw::ADD_DETAILS_GUI_BIG_RECORD);
  };
  // Narrow records count none as big, so their things keep one size and only the whole column is
  // scaled below.
  const auto big = m_IsNarrow ? 0 : std::ranges::count_if(rewards, isBig);
  m_Things->show(int(rewards.size()), [&](int i, Object& thing) {
    constexpr float LARGE = 1.25f, SMALL = 0.8f;
    const RewardDataRaw& reward = rewards[size_t(i)];
    thing.get<ShopRewardGui>()->show(reward);
    const float ofBig = big == 1 ? LARGE : 1;  // two large ones would lie over each other
    // With one big reward it gets 1.25 and the others 0.8. With two, the big ones get 1 and the
    // others 0.8. With none, all get 1.
    thing.setLocalScale(Vector3::one() * (big == 0 ? 1 : isBig(reward) ? ofBig : SMALL));
  });
  // Up to two things keep their full size; four shrink the column to 2 / 4 = 0.5. The inner max
  // avoids a division by zero for an empty list.
  if (m_IsNarrow)
    m_Things->object().setLocalScale(Vector3::one() *
                                     std::min(1.f, IN_FULL_SIZE / float(std::max(rewards.size(), size_t(1)))));
  get<Button>()->setEnabled(!offer.isPurchased(index));
  m_Price->object().setActive(!offer.isPurchased(index));
  m_Price->show(offer.GetCost(index), offer.GetPreviousCost(index));
  m_Yours->setActive(offer.isPurchased(index));
  // The value was reckoned for the promised rewards, so it is dropped as soon as one of them is
  // replaced.
  m_Value->show(offer.isPurchased(index) || rewards != promised ? 0 : offer.GetPurchaseValue(index));
}

}  // namespace QV::Gui
