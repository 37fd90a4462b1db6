#include "engine/core/Input.h"
#include "engine/core/Log.h"
#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/pictures/RemoteImage.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/gui/widgets/TimeToRead.h"
#include "game/gui/widgets/TwoWayRow.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {
using Server::PassType, Server::RewardDataRaw;
using State = RewardBoxGui::State;

// A tier's rewards: one for everybody, one for owners of the pass and, behind that, one for owners of the larger pass
// (plus).
class SeasonPassTierRecordGui : public TwoWayRow {
 public:
  NEEDS(m_SeasonPassManager)
  using Claim = std::function<void(int tier, PassType pass)>;
  void show(int tier, Claim claim) {
    m_Claim = std::move(claim);
    const int reached = m_SeasonPassManager->currentTierClamped();
    const auto& rewards = m_SeasonPassManager->seasonPassDefinition()[size_t(tier) - 1];
    InitializeLevel(tier, tier <= reached, tier == reached);
    const Tile ofPass = tile(tier, PassType::legendary, rewards.legendaryReward),
               ofPlus = tile(tier, PassType::pluss, rewards.plusReward);
    TwoWayRow::show(tile(tier, PassType::simple, rewards.reward), ofPass);
    fill(*m_OfPlus, ofPlus);
    const int come = std::min(reached, tier);
    const Events::CrateWay way{.amount = float(come) / float(tier),
                               .text = NumberFormatting::Format(come) + " / " + NumberFormatting::Format(tier)};
    for (auto& box : {m_ForAll, m_OfPass, m_OfPlus}) box->tellOfCrate(translated("ID_CrateNoteSeasonPassX", tier), way);
    const bool isAnyClaimable = ofPass.state == State::Claimable || ofPlus.state == State::Claimable;
    m_IsSwapping = ofPass.reward && ofPlus.reward && !isAnyClaimable;
    bring(ofPlus.reward && (!ofPass.reward || (ofPlus.state == State::Claimable && ofPass.state != State::Claimable)));
  }
  void onFrame() override {
    if (m_IsSwapping) swap();
  }
  FIELDS(m_OfPlus, m_PlusLock)

 private:
  // Whether the plus reward shows a lock. Without any pass, the row's own lock is shown instead.
  bool needsPlus() const {
    return m_SeasonPassManager->legendaryPassActive() && !m_SeasonPassManager->legendaryPassPlusActive();
  }
  Tile tile(int tier, PassType pass, const std::optional<RewardDataRaw>& reward) {
    const bool isOwned = int(m_SeasonPassManager->legendaryPassState()) >= int(pass);
    const bool isReached = tier <= m_SeasonPassManager->currentTier();
    const State state = m_SeasonPassManager->IsClaimed(tier, pass)  ? State::Claimed
                        : m_SeasonPassManager->CanClaim(tier, pass) ? State::Claimable
                        : isReached || !isOwned                     ? State::Offered
                                                                    : State::Locked;
    std::function<void()> press;
    if (state == State::Claimable) press = [this, tier, pass] { m_Claim(tier, pass); };
    if (pass == PassType::pluss && !isOwned) press = [this] { m_EventAggregator->Publish(Events::OpenPassOffer{}); };
    return {reward, state, press, !isOwned};
  }
  // Either the pass's reward or the plus one lies in front. Of the other one, the edge is seen.
  void bring(bool isPlus, float part = 1) {
    constexpr Vector2 FRONT{290, 0}, BEHIND{265, 25};
    const auto move = [&](RewardBoxGui& box, Vector2 from, Vector2 to) {
      box.object().rect()->setAnchoredPosition(mix(from, to, part));
    };
    move(*m_OfPass, isPlus ? FRONT : BEHIND, isPlus ? BEHIND : FRONT);
    move(*m_OfPlus, isPlus ? BEHIND : FRONT, isPlus ? FRONT : BEHIND);
    Object &front = (isPlus ? m_OfPlus : m_OfPass)->object(), &behind = (isPlus ? m_OfPass : m_OfPlus)->object();
    const bool isInOrder = front.siblingIndex() > behind.siblingIndex();
    if (part >= 0.5f && !isInOrder) {
      const int index = behind.siblingIndex();
      behind.setSiblingIndex(front.siblingIndex());
      front.setSiblingIndex(index);
    }
    // The lock is shown only in front: from behind, half of it would stick out at the edge of the pass's reward.
    const bool isPlusInFront = m_OfPlus->object().siblingIndex() > m_OfPass->object().siblingIndex();
    m_PlusLock->setActive(isPlusInFront && needsPlus());
  }
  // All rows swap their two rewards at the same time, also rows that have just come into view.
  void swap() {
    constexpr double REST = 1.4, CHANGE = 0.25, HALF = REST + CHANGE;  // seconds
    const double time = std::fmod(Time::unscaledNow(), 2 * HALF);
    const bool isPlus = time >= HALF;
    bring(isPlus, eased(Ease::OutSine, clamp01(float((time - (isPlus ? HALF : 0)) / CHANGE))));
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Claim m_Claim;
  Ref<RewardBoxGui> m_OfPlus;
  Ref<Object> m_PlusLock;
  bool m_IsSwapping = false;
};
COMPONENT(SeasonPassTierRecordGui)

// The last tier, whose crate comes again and again.
class SeasonPassFinalTierGui : public GUIElement {
 public:
  NEEDS(m_SeasonPassManager)
  void show(std::function<void()> claim) {
    m_OnClaim = std::move(claim);
    Initialize();
  }
  void Initialize() override {
    const auto reward = m_SeasonPassManager->finalTierReward();
    if (!reward) return;
    const bool isCrate = reward->type == Server::RewardType::Lootbox;
    if (!isCrate) logError("#SeasonPassScreen# Final SeasonPass reward is not a Crate, this is not prepared in GUI !");
    const bool isMine = m_SeasonPassManager->canPlayerAccessFinalTier();
    const bool isReached = m_SeasonPassManager->finalTierReached() && isMine;
    const int stacks = isMine ? m_SeasonPassManager->finalTierClaimableStacks() : 0;
    const std::string name = isCrate ? CratesGui::GetName(reward->param, true, *m_Localization) : "?";
    m_Crate->object().setActive(isCrate);
    if (isCrate) m_Crate->setMesh(CratesGui::GetMesh(reward->param));
    m_CrateName->setText(name);
    const std::string xp = NumberFormatting::Format(m_SeasonPassManager->nextTierRequiredXp());
    m_Explanation->setText(isReached ? translated("ID_EarnXCrateToXp", name, xp)
                                     : translated("ID_CrateNoteSeasonPassFinal"));
    m_Way->object().setActive(isReached && stacks == 0);
    m_Way->setAmount(m_SeasonPassManager->xpProgressToNextTier());
    m_Counted->setText(m_SeasonPassManager->xpProgressText());
    m_Stack->setText("×" + NumberFormatting::Format(stacks));
    m_Stack->object().setActive(stacks > 1);
    m_Claim->setActive(stacks > 0);
    m_Lock->setActive(!isReached);
    get<Image>()->setEdgeColor(stacks > 0 ? *paletteColor("action") : paletteColor("legendary")->withAlpha(0.6f));
  }
  void ConnectEvents() override { refreshOn<Events::SeasonPassClaimed>(); }
  void press() {
    const auto reward = m_SeasonPassManager->finalTierReward();
    if (m_Claim->isActive()) m_OnClaim();
    else if (reward && reward->type == Server::RewardType::Lootbox)
      m_EventAggregator->Publish(Events::OpenCrateContent{reward->param, translated("ID_CrateNoteSeasonPassFinal")});
  }
  FIELDS(m_Crate, m_CrateName, m_Explanation, m_Way, m_Counted, m_Stack, m_Claim, m_Lock)

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  std::function<void()> m_OnClaim;
  Ref<MeshImage> m_Crate;
  Ref<Label> m_CrateName, m_Explanation, m_Counted, m_Stack;
  Ref<Bar> m_Way;
  Ref<Object> m_Claim, m_Lock;
};
COMPONENT(SeasonPassFinalTierGui)
OPERATION(SeasonPassFinalTierGui, press)

// Sells the next tier. The first press asks, the second one buys, and a press elsewhere takes the question back.
class SeasonPassBuyTierButtonGui : public GUIElement {
 public:
  NEEDS(m_SeasonPassManager)
  void Initialize() override { SetState(false); }
  void SetState(bool isConfirmed) {
    m_IsConfirmState = isConfirmed;
    get<Image>()->setColor(*paletteColor(isConfirmed ? "action" : "good"));
    get<Label>()->setText(
        isConfirmed ? translated("ID_BuyTierX", m_SeasonPassManager->currentTier() + 1)
                    : Meta::Wallet::textOf({Server::Currency::Gold, m_SeasonPassManager->goldToPurchaseTier(), ""}));
  }
  void press() {
    const bool hasRead = m_Question.isOver();
    m_Question.begin();  // each press begins the time to read anew, so that quick presses don't buy
    if (m_IsConfirmState && !hasRead) return;
    if (m_IsConfirmState) m_SeasonPassManager->BuyNextTier();
    SetState(!m_IsConfirmState);
  }
  void onFrame() override {
    const bool isPressElsewhere = std::ranges::any_of(engine::Input::touches(), [this](const Touch& touch) {
      return touch.phase == TouchPhase::Began && !object().rect()->contains(touch.position);
    });
    if (m_IsConfirmState && isPressElsewhere) SetState(false);
  }
  FIELDS()

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  bool m_IsConfirmState = false;
  TimeToRead m_Question;
};
COMPONENT(SeasonPassBuyTierButtonGui)
OPERATION(SeasonPassBuyTierButtonGui, press)

class SeasonPassScreen : public BigProgressBarScreen {
 public:
  NEEDS(m_SeasonPassManager, m_SeasonManager, m_LegendsManager)
  void ShowFor(const Events::OpenSeasonPass&) { showAt(0); }
  void onCreated() override { m_UsualColors = {m_Head->color(), m_Backdrop->color()}; }

  void Initialize() override {
    m_SeasonName->setText(translated(m_SeasonManager->seasonNameLocalization()));
    m_ResetTime->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    showLook();
    showOffer();
    showTiers();
  }
  void onEnabled() override {
    BigProgressBarScreen::onEnabled();
    const std::string from = m_GuiModule->currentScreen ? m_GuiModule->currentScreen->object().name() : "none";
    m_EventAggregator->Publish(Events::SeasonPassShown{true, from});
  }
  void ConnectEvents() override {
    refreshOn<Events::SeasonPassXpUpdated, Events::SeasonPassClaimed, Events::ShopUpdated>();
  }
  void DisconnectEvents() override { m_SeenTier = -1; }
  void openOffer() { m_EventAggregator->Publish(Events::OpenPassOffer{}); }
  FIELDS(m_SeasonName, m_ResetTime, m_Backdrop, m_Head, m_Behind, m_Sign, m_Hero, m_Tier, m_Final, m_BuyTier, m_Strip,
         m_View)

 private:
  // A season may have colours and pictures of its own. The hero who can be won in it is always shown.
  void showLook() {
    const Meta::SeasonUiSettings& look = m_SeasonManager->rawData().seasonUiSettings;
    const std::vector<Color>& colors = look.gradientColors.empty() ? m_UsualColors : look.gradientColors;
    m_Head->setColor(colors.front());
    m_Backdrop->setColor(colors.back());
    m_Behind->setPicture(look.bgTexture);
    m_Sign->setPicture(look.primaryIconTexture);
    if (const Meta::PlayerLegend* hero = heroOfSeason()) m_Hero->show(HeroLook::of(*hero, hero->startWeapon()));
  }
  // The hero whom the pass brings, or for whom it has a skin; if there is none, the one whom the player has chosen.
  const Meta::PlayerLegend* heroOfSeason() const {
    for (const auto& tier : m_SeasonPassManager->seasonPassDefinition())
      for (const auto& reward : {tier.legendaryReward, tier.reward})
        if (reward && reward->type == Server::RewardType::HeroSkin)
          return m_LegendsManager->GetPlayerLegend(reward->param);
    return m_LegendsManager->selected;
  }

  void showTiers() {
    const int tiers = m_SeasonPassManager->maximumTier();
    m_Track->show(
        tiers,
        [this, tiers](int tier, Object& row) {
          if (tier == tiers)
            return row.below<SeasonPassFinalTierGui>()->show(
                [this] { (void)claim(m_SeasonPassManager->currentFinalTier(), m_SeasonPassManager->finalTierPass()); });
          row.get<SeasonPassTierRecordGui>()->show(tier, [this](int of, PassType pass) { (void)claim(of, pass); });
        },
        [this, tiers](int tier) {
          Object& row = tier == tiers ? *m_Final : *m_Tier;
          return RowList::Kind{row, row.rect()->size().y};
        });
    const int tier = m_SeasonPassManager->currentTierClamped();
    InitializeBigBar(tier, m_SeasonPassManager->xpProgressToNextTier());
    const bool canBuy = m_SeasonPassManager->canBuyNextTier();
    if (canBuy) {
      const float below = tier > 0 ? m_Track->heightOf(tier) : m_Track->heightOf(1) - m_Tier->rect()->size().y;
      m_Track->put(*m_BuyTier->rect(), (below + m_Track->heightOf(tier + 1)) / 2);
    }
    m_BuyTier->setActive(canBuy);
    // Bought tiers take the track along, so that the button for the next one stays in sight. A claim doesn't move it.
    const int before = std::exchange(m_SeenTier, tier);
    if (before >= 0 && before != tier) m_Track->rollTo(tier);
  }

  void showOffer() {
    const bool isOwned = m_SeasonPassManager->legendaryPassActive(), isPlus = m_SeasonPassManager->isPlusVariant(),
               canBuy = !m_SeasonPassManager->legendaryPassPlusActive();
    m_Strip->setActive(canBuy);
    m_View->setOffsets({m_View->offsetMin().x, canBuy ? m_Strip->rect()->size().y : 0}, m_View->offsetMax());
    const auto text = [&](const char* part, const std::string& words) {
      m_Strip->find(part)->get<Label>()->setText(words);
    };
    const int value = isOwned ? m_SeasonPassManager->purchaseExpandValue() : m_SeasonPassManager->purchaseValue();
    text("Value", passSign(value, *m_Localization));
    text("Name", translated(!isOwned ? "ID_LegendaryPass"
                            : isPlus ? "ID_LegendaryPassPlus"
                                     : "ID_LegendaryPassBundle"));
    text("What", !isOwned ? translated("ID_TwiceTheRewards")
                 : isPlus ? translated("ID_AThirdRewardEachTier")
                          : translated("ID_PlusXTiers", m_SeasonPassManager->tiersInLegendaryPassBundle()));
    text("Buy", translated(isOwned ? "ID_Upgrade" : "ID_Activate"));
    m_Strip->find("Buy")->get<Image>()->setColor(*paletteColor(isOwned ? "good" : "action"));
  }

  Task<> claim(int tier, PassType pass) {
    auto wait = Wait();
    const auto rewards = co_await m_SeasonPassManager->ClaimReward(tier, pass);
    if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Label> m_SeasonName;
  Ref<TimeUpdater> m_ResetTime;
  Ref<Image> m_Backdrop, m_Head;
  std::vector<Color> m_UsualColors;  // for a season without colours of its own
  Ref<RemoteImage> m_Behind, m_Sign;
  Ref<HeroImage> m_Hero;
  Ref<Object> m_Tier, m_Final, m_BuyTier, m_Strip;
  Ref<Rect> m_View;
  int m_SeenTier = -1;  // the player's tier when the track was last filled; -1: the screen has just been opened
};
COMPONENT(SeasonPassScreen)
OPERATION(SeasonPassScreen, openOffer)
OPENED_BY(SeasonPassScreen, Events::OpenSeasonPass)

}  // namespace QV::Gui
