#pragma once
// Parts of EndMenuScreen, the screen after a battle.

#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/BattleBonusManager.h"
#include "game/requests/BattleRequests.h"

namespace QV::Gui {

// A box for one thing that the battle brought, such as trophies. It is hidden until showTween reveals it.
class BoxGui : public Component {
 public:
  void Construct(SoundsManager* sounds) { m_SoundsManager = sounds; }
  void PrepareAnimations();
  Tween showTween(const bool& isSilent);
  FIELDS(m_Base, m_Title, m_Content, m_BoxAppearSound)

 private:
  Ref<Group> m_Base, m_Content;
  OptionalRef<Label> m_Title;
  OptionalRef<SoundEntryBase> m_BoxAppearSound;
  Ref<SoundsManager> m_SoundsManager;
};

// A row that tells how much experience the player got for one thing: his place, his coins, his kills or his assists.
class XpRewardElementGui : public Component {
 public:
  NEEDS(m_Localization)
  // If `result` isn't empty, it is shown instead of the player's place: a victory, for example.
  void Initialize(const Server::BattleEndXpData& data, const std::string& result);
  FIELDS(m_Icon, m_Value, m_XpReward)

 private:
  Ref<Image> m_Icon;
  Ref<Label> m_Value, m_XpReward;
  Ref<LocalizationModule> m_Localization;
};

// Offers a crate or some bucks for watching a video.
class BonusAdRewardPartGui : public GUIElement {
 public:
  NEEDS(m_AdsManager, m_BonusManager, m_GameResult)
  void Initialize() override;
  void ConnectEvents() override;
  void press() { (void)claim(); }
  FIELDS(m_Reward, m_Amount, m_Film, m_Claimed)

 private:
  Task<> claim();
  using Offer = Meta::BattleBonusManager::Offer;
  void showReward(const Server::RewardDataRaw& reward);
  void UpdateLook();
  bool isWon() const { return m_GameResult && m_GameResult->isConsideredAsWin(); }
  Ref<ShopRewardGui> m_Reward;
  Ref<Label> m_Amount, m_Film;
  Ref<Object> m_Claimed;
  OptionalRef<Meta::AdsManager> m_AdsManager;
  OptionalRef<Meta::BattleBonusManager> m_BonusManager;
  OptionalRef<Game::GameResultHolder> m_GameResult;
  Offer m_Offer{};
  bool m_IsClaiming = false, m_IsClaimed = false, m_IsReported = false;
};

// The bar that shows the player's mastery of his hero. It fills with the battle's experience, and may reach a new
// level.
class BarGui : public Component {
 public:
  NEEDS(m_Localization)
  void Initialize(const Server::BattleEndPassData& passData);
  Tween fillTween();
  void showAfter();
  FIELDS(m_Progress, m_ProgressXp, m_Badge, m_CurrentLevel)

 private:
  using State = Server::BattleEndPassData::PassState;
  int FixLevelNumber(int raw) const { return raw <= m_PassData.lastLevel ? raw : raw - m_PassData.lastLevel; }
  void show(const State& state);

  Server::BattleEndPassData m_PassData;
  Ref<Bar> m_Progress;
  Ref<Label> m_ProgressXp, m_CurrentLevel;
  Ref<Object> m_Badge;
  Ref<LocalizationModule> m_Localization;
};

}  // namespace QV::Gui
