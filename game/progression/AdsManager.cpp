/*
 * Loads advertisements ahead of time, shows them and publishes the outcome as events. A rewarded
 * one is requested when loading for the end of a game starts, the other kind after a battle and
 * when the player's data has loaded. ShowInterstitial() doesn't check whether one is due:
 * needShowAdAfterBattle() answers that, from the battle count and time that the last showing
 * stored in m_RawData. The provider is optional; without it, only the right to skip still brings
 * rewards.
 */
#include "game/progression/AdsManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/FlowEvents.h"
#include "game/requests/BattleRequests.h"

namespace QV::Meta {
using Corvane::Core::ShowInterstitialResponse;

COMPONENT(AdsManager)

void AdsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/adsData");
  // Sets both flags together, so that OnLoaded() doesn't take the new right for a change and tell
  // it again. The state is only told if no rewarded advertisement was available before, since
  // otherwise nothing changes for listeners.
  const auto give = [this](const RewardDataRaw&) {
    const bool hadOne = haveRewardedAd();
    m_RawData.rewardedSkip = m_WasSkipping = true;
    if (!hadOne) tellState();
    m_EventAggregator->Publish(Events::SkipAdsReceived{});
  };
  playerManager.data.onReward(RewardType::SkipRewardedAd, this, give,
                              [this](const RewardDataRaw&) { return skipRewardedAd(); });
  if (m_AdProvider) m_AdProvider->rewardedAdUpdatedState.add(this, [this] { tellState(); });
}

// Loading an advertisement takes a while, so the game asks for it before anybody wants to see it.
engine::Task<> AdsManager::InitAsync() {
  hear<Events::BattleEndForMeEvent>([this](auto&) { AskForInterstitial(); });
  hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
    if (loading.type == Events::StartLoading::LoadingType::EndGame) AskForRewardedAd();
  });
  co_return;
}
void AdsManager::OnLoaded() {
  AskForInterstitial();
  // Stores the new value and compares the old one with it. If the loaded data brings the right to
  // skip for the first time, false meets true and the state is told; loading the same data again
  // stays silent.
  if (std::exchange(m_WasSkipping, skipRewardedAd()) != skipRewardedAd()) tellState();
}

int AdsManager::number(const char* name) const { return generalNumber(m_Tables->tables(), name); }
void AdsManager::tellState() { m_EventAggregator->Publish(Events::AdRewardedStateChanged(haveRewardedAd())); }

// ---- For a reward

void AdsManager::AskForRewardedAd() {
  if (m_AdProvider && !skipRewardedAd()) m_AdProvider->CacheRewardedAdIfNeeded();
}
// The place is taken by value, as it is still needed after the wait, when a caller's string might
// be gone.
engine::Task<bool> AdsManager::ShowRewardedAd(std::string place) {
  if (!haveRewardedAd()) co_return false;
  Events::AdClosed closed{.place = place, .success = true, .wasSkipped = skipRewardedAd()};
  if (!closed.wasSkipped) {
    // The provider exists here: without the right to skip, haveRewardedAd() is only true if there
    // is one.
    const ICoreAdProvider::RewardAdEnd end = co_await m_AdProvider->ShowRewardAd(place);
    closed.success = end.success;
    closed.revenue = end.revenue;
  }
  // The reward is announced before the closing. An advertisement that ended without success
  // publishes AdClosed alone.
  if (closed.success) m_EventAggregator->Publish(Events::AdRewardEvent{place});
  m_EventAggregator->Publish(closed);
  co_return closed.success;
}

// ---- After battles

void AdsManager::AskForInterstitial() {
  if (m_AdProvider && battleInterstitialAllowed()) m_AdProvider->CacheInterstitialAdIfNeeded();
}
// A negative number in the table switches these advertisements off for everybody.
bool AdsManager::battleInterstitialAllowed() const {
  return !m_RawData.battleInterstitialData.denyByPurchase && number("InterstitialBattlesFirts") >= 0;
}
// Both battle limits must be met, and the time must have passed. With 5 first battles and 3
// between, the first may come after battle 5; if it is shown then, the next must wait for battle
// 8.
bool AdsManager::needShowAdAfterBattle() const {
  const AdsData::BattleInterstitial& last = m_RawData.battleInterstitialData;
  const int battles = m_PlayerManager->data.totalPlayedBattles();
  return battleInterstitialAllowed() && battles >= number("InterstitialBattlesFirts") &&
         battles >= last.lastShowedBattleCount + number("InterstitialBetweenBattles") &&
         m_PlayerManager->serverTime.currentTimeStamp() > double(last.nextShowTime);
}
engine::Task<> AdsManager::ShowInterstitial() {
  if (!m_AdProvider) co_return;
  const ICoreAdProvider::InterstitialEnd end = co_await m_AdProvider->ShowInterstitial();
  // Only a real showing moves the limits. After any other response they stay as they were, so the
  // next check can succeed at once.
  if (end.response == ShowInterstitialResponse::Showed) {
    AdsData::BattleInterstitial& last = m_RawData.battleInterstitialData;
    last.lastShowedBattleCount = m_PlayerManager->data.totalPlayedBattles();
    last.nextShowTime = int64_t(m_PlayerManager->serverTime.currentTimeStamp()) + number("InterstitialBetweenTime");
    // The server gets the same two values that were just stored here, so that both sides agree on
    // when the next one is due.
    m_ServerModule->BufferAction(Server::BattleInterstitialShownCommand(last.nextShowTime, last.lastShowedBattleCount));
  }
  m_EventAggregator->Publish(Events::AdInterstitialDone{end.response, end.revenue});
}

}  // namespace QV::Meta
