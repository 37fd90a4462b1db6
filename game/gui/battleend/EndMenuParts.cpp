/*
 * Fills and animates the parts of the screen after a battle: boxes that fade in, rows of
 * experience, the offer of a video and the bar of mastery. Each part first gets its data or its
 * hidden state, and the tweens then start from there. The bar and the video's offer each redraw
 * through one method, show and UpdateLook, which derives the whole look from the current state.
 */
#include "game/gui/battleend/EndMenuParts.h"

#include "engine/core/Log.h"
#include "game/crates/CratesGui.h"
#include "game/gui/widgets/WatchAdIconGui.h"

namespace QV::Gui {

COMPONENT(BoxGui)
COMPONENT(XpRewardElementGui)
COMPONENT(BarGui)
COMPONENT(BonusAdRewardPartGui)
OPERATION(BonusAdRewardPartGui, press)

// ---- A box

void BoxGui::PrepareAnimations() {
  m_Base->setAlpha(0);
  if (m_Title) {
    m_Title->setAlpha(0);
    // The title starts too large, and showTween shrinks it to its normal size while it fades in.
    m_Title->object().setLocalScale(Vector3::one() * 1.6f);
  }
  m_Content->setAlpha(0);
}

Tween BoxGui::showTween(const bool& isSilent) {
  constexpr float FADE = 2 / 15.f, TEXTS = 0.1f;
  Sequence show(this);
  // `isSilent` is captured by reference and read when the sequence gets to the sound. A change
  // until then still counts, and the variable must live that long.
  show.call([this, &isSilent] {
    if (m_SoundsManager && !isSilent)
      m_SoundsManager->PlayMenuSound(m_BoxAppearSound, false, SoundLayers::GUI_MENUENDSCREEN_LAYER);
  });
  show.append(fadeTo(*m_Base, 1, FADE));
  if (m_Title) show.append(fadeTo(*m_Title, 1, TEXTS)).join(scaleTo(m_Title->object(), 1, TEXTS));
  return show.append(fadeTo(*m_Content, 1, FADE));
}

// ---- A row of experience

void XpRewardElementGui::Initialize(const Server::BattleEndXpData& data, const std::string& result) {
  struct Look {
    std::string_view id, icon, text;
  };
  static constexpr Look LOOKS[] = {{"Position", "flag-checkered", "ID_HashtagX"},
                                   {"Coin", "coin", ""},
                                   {"Kill", "skull", ""},
                                   {"Assist", "account-multiple", ""}};
  // For an unknown id this points past the end of the list, so `look` may be read only after
  // isKnown has been tested, as the order of the cases below does.
  const auto* look = std::ranges::find(LOOKS, data.id, &Look::id);
  const bool isKnown = look != std::end(LOOKS);
  if (!isKnown) logError("#EndScreen# Unprepared xp reward " + data.id);
  m_Icon->object().setActive(isKnown);
  if (isKnown) m_Icon->setSprite(look->icon);
  const std::string value = NumberFormatting::Format(data.value);
  // Only the row of the place gives way to the result; the others show their value in any case.
  const bool isResult = data.id == "Position" && !result.empty();
  m_Value->setText(!isKnown             ? "?"
                   : isResult           ? result
                   : look->text.empty() ? value
                                        : m_Localization->LocalizeFormat(std::string(look->text), value));
  m_XpReward->setText(isKnown ? m_Localization->LocalizeFormat("ID_PlusXXp", data.xp) : "?");
}

// ---- A video

void BonusAdRewardPartGui::Initialize() {
  // Lets the same part make a new offer, and report it again.
  m_IsClaimed = m_IsReported = false;
  m_Offer = m_BonusManager ? m_BonusManager->offer() : Offer::None;
  if (m_Offer != Offer::None) showReward(m_BonusManager->rewardOf(m_Offer, isWon()));
  UpdateLook();
}

void BonusAdRewardPartGui::showReward(const Server::RewardDataRaw& reward) {
  const bool isCrate = m_Offer == Offer::Crate;
  m_Reward->show(reward);
  m_Amount->setText(isCrate ? CratesGui::GetName(reward.param, true, *m_Localization)
                            : translated("ID_XOfYCurrency", reward.amount, translated("ID_CurrencyBucks")));
  m_Amount->setColor(*paletteColor(isCrate ? "friend" : "good"));
}

void BonusAdRewardPartGui::ConnectEvents() {
  // A video can become available, or stop being so, while the screen is open.
  hear<Events::AdRewardedStateChanged>([this](auto&) { UpdateLook(); });
}

// Without a video to watch, the button is hidden, unless its reward has been claimed.
void BonusAdRewardPartGui::UpdateLook() {
  const bool canClaim = m_Offer != Offer::None && m_AdsManager && m_AdsManager->haveRewardedAd();
  get<Group>()->setAlpha(canClaim || m_IsClaimed ? 1 : 0);
  // Locked while a claim is running, so that a second press can't start another one.
  get<Button>()->setInteractable(canClaim && !m_IsClaimed && !m_IsClaiming);
  m_Film->setText(WatchAdIconGui::sign(m_AdsManager.get()) + translated(WatchAdIconGui::word(m_AdsManager.get())));
  m_Claimed->setActive(m_IsClaimed);
  // An offer other than None implies that m_BonusManager is there. The exchange comes last in the
  // condition, so the flag is set only when a crate can really be claimed, and it is reported
  // once, however often the look is updated.
  if (canClaim && m_Offer == Offer::Crate && !std::exchange(m_IsReported, true)) m_BonusManager->reportShown();
}

Task<> BonusAdRewardPartGui::claim() {
  m_IsClaiming = true;
  UpdateLook();
  // If the claim fails, the button comes back, provided that there is still a video.
  m_IsClaimed = co_await m_BonusManager->Claim(m_Offer, isWon());
  m_IsClaiming = false;
  UpdateLook();
}

// ---- The mastery of a hero

void BarGui::show(const State& state) {
  // A negative toNextLevel marks the last level: the bar is full and has no goal to show.
  const bool isLast = state.toNextLevel < 0;
  // Levels beyond lastLevel are counted from 1 again: if that is 10, level 13 appears as 3.
  m_CurrentLevel->setText(NumberFormatting::Format(FixLevelNumber(state.level)));
  // The max avoids a division by 0. For example, 30 of 120 fills a quarter.
  m_Progress->setAmount(isLast ? 1 : std::clamp(float(state.xp) / float(std::max(1, state.toNextLevel)), 0.0f, 1.0f));
  m_ProgressXp->setText(isLast
                            ? m_Localization->Localize("ID_MaximumLevel")
                            : NumberFormatting::Format(state.xp) + " / " + NumberFormatting::Format(state.toNextLevel));
}

void BarGui::Initialize(const Server::BattleEndPassData& passData) {
  m_PassData = passData;
  object().setActive(passData.before && passData.after);
  // `before` is read only if the bar is on, since it may be missing otherwise.
  if (object().isSwitchedOn()) show(*passData.before);
}

// Moves the bar from the state before the battle to the one after it. The badge skips the levels between.
Tween BarGui::fillTween() {
  constexpr float SECONDS = 2 / 3.f, GROW = 1 / 6.f, SHRINK = 0.2f;
  if (!m_PassData.before || !m_PassData.after) return {};
  const State before = *m_PassData.before, after = *m_PassData.after;
  auto count = [this](State state, int to, float seconds) {
    // Both functions of the tween share this copy. It has to outlive the call of `count`, because
    // the tween runs later.
    auto shown = std::make_shared<State>(state);
    return tweenValue(
        this, [shown] { return shown->xp; },
        [this, shown](int xp) {
          shown->xp = xp;
          show(*shown);
        },
        to, seconds);
  };
  if (before.level == after.level) return count(before, after.xp, SECONDS);
  // From 80 of 100 the bar first fills to 100. The badge grows, and at its largest the new level
  // appears with an empty bar, which then fills to after.xp while the badge shrinks. This takes
  // 5/6 of a second: 1/3, 1/6, and 1/3 for the last two together.
  return Sequence(this)
      .append(count(before, before.toNextLevel, SECONDS / 2))
      .append(scaleTo(*m_Badge, 1.55f, GROW))
      .call([this, after] { show({.xp = 0, .level = after.level, .toNextLevel = after.toNextLevel}); })
      .append(scaleTo(*m_Badge, 1, SHRINK))
      .join(count({.xp = 0, .level = after.level, .toNextLevel = after.toNextLevel}, after.xp, SECONDS / 2));
}

void BarGui::showAfter() {
  // fillTween may have been stopped while the badge was enlarged.
  m_Badge->setLocalScale(Vector3::one());
  if (m_PassData.after) show(*m_PassData.after);
}

}  // namespace QV::Gui
