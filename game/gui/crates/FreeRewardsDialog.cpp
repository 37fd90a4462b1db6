#include "engine/world/MeshImage.h"
#include "game/crates/CratesGui.h"
#include "game/crates/FreeRewardManager.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/gui/widgets/WatchAdIconGui.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Meta::FreeRewardManager;

// A reward on the ladder of free rewards. Only the next one can be claimed.
class FreeRewardRecordGui : public GUIElement {
 public:
  NEEDS(m_FreeRewardManager, m_LegendsManager, m_AdsManager)
  void show(int tier) {
    const Meta::TieredReward& record = m_FreeRewardManager->GetAllRewards()[size_t(tier)];
    const int current = m_FreeRewardManager->currentIndex();
    const bool isClaimed = tier < current, isNext = tier == current;
    const bool isLast = tier == m_FreeRewardManager->tiersCount() - 1;
    m_Tier = tier;
    m_Box->show(record.reward, isClaimed ? RewardBoxGui::State::Claimed : RewardBoxGui::State::Shown);
    const auto look = RewardLook::of(record.reward, *m_LegendsManager);
    m_Name->setText(look ? look->name : "");
    m_Claim->object().setActive(!isClaimed);
    m_Claim->setInteractable(isNext);
    m_Claim->get<Label>()->setText(
        record.cost.isAd() ? WatchAdIconGui::sign(m_AdsManager.get()) + translated("ID_Claim") : translated("ID_Free"));
    m_Done->setActive(isClaimed);
    m_Light->setActive(isNext);
    m_Last->setActive(isLast);
    get<Group>()->setAlpha(isNext || isClaimed ? 1 : isLast ? 0.8f : 0.6f);
  }
  void claim() {
    if (m_FreeRewardManager->ClaimFreeReward(m_Tier)) m_Claim->setInteractable(false);
  }
  FIELDS(m_Box, m_Name, m_Claim, m_Done, m_Light, m_Last)

 private:
  Ref<FreeRewardManager> m_FreeRewardManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<Meta::AdsManager> m_AdsManager;
  int m_Tier = 0;
  Ref<RewardBoxGui> m_Box;
  Ref<Label> m_Name;
  Ref<Button> m_Claim;
  Ref<Object> m_Done, m_Light, m_Last;
};
COMPONENT(FreeRewardRecordGui)
OPERATION(FreeRewardRecordGui, claim)

// A crate for every few advertisements, and a ladder of further rewards, each free or for an advertisement.
class FreeRewardsDialog : public GUIDialog, public Meta::IEndsAtMidnight {
 public:
  NEEDS(m_FreeRewardManager, m_PlayerManager)
  void Initialize() override {
    showCrate();
    std::vector<int> tiers(size_t(m_FreeRewardManager->tiersCount()));
    for (size_t i = 0; i < tiers.size(); i++) tiers[i] = int(i);
    m_Ladder->show<FreeRewardRecordGui>(tiers);
    m_NextDay->object().setActive(m_FreeRewardManager->areAllFreeRewardsClaimed());
    m_NextDay->Initialize([this] { return m_PlayerManager->serverTime.timeTillMidnight(); });
  }
  void ConnectEvents() override {
    refreshOn<Events::FreeRewardAdCrateChanged, Events::FreeRewardTiersChanged, Events::AdRewardedStateChanged,
              Events::SkipAdsReceived>();
    m_PlayerManager->data.completeTutorial(Meta::TutorialId::FreeRewardsDisplayed);
  }

  void claimCrate() { m_FreeRewardManager->ClaimAdCrate(); }
  void showContent() { m_EventAggregator->Publish(Events::OpenCrateContent{m_FreeRewardManager->adCrateId()}); }
  FIELDS(m_Crate, m_Glow, m_Name, m_Rule, m_Bar, m_Watched, m_Claim, m_Tomorrow, m_Ladder, m_NextDay)

 private:
  void showCrate() {
    const std::string crate = m_FreeRewardManager->adCrateId();
    const bool isLeft = m_FreeRewardManager->canAdCrate(), isDue = m_FreeRewardManager->canClaimAdCrate();
    const int watched = m_FreeRewardManager->watchedAds(), needed = m_FreeRewardManager->adsToCrate();
    m_Crate->setMesh(CratesGui::GetMesh(crate));
    m_Crate->setAlpha(isLeft ? 1 : 0.7f);
    m_Crate->object().setLocalScale(Vector3::one() * (isLeft ? 1 : 0.71f));
    m_Glow->setShadowColor(CratesGui::GetGuiColor(crate).withAlpha(isLeft ? 0.6f : 0));
    m_Name->setText(CratesGui::GetName(crate, true, *m_Localization));
    m_Name->setColor(CratesGui::GetGuiColor(crate));
    m_Rule->setText(translated("ID_GetACrateForEveryXAds", needed));
    m_Claim->setActive(isDue);
    m_Bar->object().setActive(!isDue);
    m_Bar->setAmount(isLeft ? std::clamp(float(watched) / float(std::max(needed, 1)), 0.f, 1.f) : 0);
    m_Watched->setText(isLeft ? NumberFormatting::Format(watched) + " / " + NumberFormatting::Format(needed) : "");
    m_Tomorrow->object().setActive(!isLeft);
    m_Tomorrow->Initialize([this] { return m_PlayerManager->serverTime.timeTillMidnight(); });
  }

  Ref<FreeRewardManager> m_FreeRewardManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<MeshImage> m_Crate;
  Ref<Image> m_Glow;
  Ref<Label> m_Name, m_Rule, m_Watched;
  Ref<Bar> m_Bar;
  Ref<Object> m_Claim;
  Ref<RowList> m_Ladder;
  Ref<TimeUpdater> m_Tomorrow, m_NextDay;
};
COMPONENT(FreeRewardsDialog)
OPERATION(FreeRewardsDialog, claimCrate)
OPERATION(FreeRewardsDialog, showContent)

// The main screen's button for free rewards, unlocked after some battles. It shows how far the next crate is.
class MainScreenFreeRewardButtonGui : public MainScreenButtonBase {
 public:
  NEEDS(m_FreeRewardManager)
  bool isUnlocked() const override { return m_FreeRewardManager->featureUnlocked(); }
  void Initialize() override {
    SetNotification(m_FreeRewardManager->showRedBadge());
    const bool isDue = m_FreeRewardManager->canClaimAdCrate(), isLeft = m_FreeRewardManager->canAdCrate();
    const int watched = m_FreeRewardManager->watchedAds(), needed = m_FreeRewardManager->adsToCrate();
    m_Crate->setMesh(CratesGui::GetMesh(m_FreeRewardManager->adCrateId()));
    m_ClaimSign->setActive(isDue);
    m_Slider->object().setActive(!isDue);
    m_Slider->setAmount(isLeft ? std::clamp(float(watched) / float(std::max(needed, 1)), 0.f, 1.f) : 0);
    m_SliderText->setText(isLeft ? NumberFormatting::Format(watched) + " / " + NumberFormatting::Format(needed)
                                 : translated("ID_MaxedOut"));
    m_SliderText->setAlpha(isLeft ? 1 : 0.7f);
  }
  void ConnectEvents() override {
    refreshOn<Events::FreeRewardAdCrateChanged, Events::FreeRewardTiersChanged, Events::TutorialCompletedEvent>();
  }
  FIELDS(m_Crate, m_ClaimSign, m_Slider, m_SliderText)

 private:
  Ref<FreeRewardManager> m_FreeRewardManager;
  Ref<MeshImage> m_Crate;
  Ref<Object> m_ClaimSign;
  Ref<Bar> m_Slider;
  Ref<Label> m_SliderText;
};
COMPONENT(MainScreenFreeRewardButtonGui)

}  // namespace QV::Gui
