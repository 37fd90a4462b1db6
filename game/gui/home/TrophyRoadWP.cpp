#include "framework/gui/WindowKit.h"
#include "framework/modules/PersistenceModule.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// The player's trophies, and the next reward on the trophy road. Trophies that a battle brought fly in from the hero,
// and are added when they arrive.
class TrophyRoadWP : public GUIElement {
 public:
  NEEDS(m_PlayerManager, m_TrophyManager, m_TrophyRoadManager, m_GameResult, m_Elements, m_Persistence)

  void Initialize() override {
    m_Content->setActive(m_TrophyRoadManager->isUnlocked());
    if (!m_Gain.isRunning()) showRoad();
  }
  void ConnectEvents() override {
    hear(*m_TrophyManager, [this](auto&) { Initialize(); });
    refreshOn<Events::TrophyRoadClaimed>();
    const int won = m_GameResult && m_GameResult->hasResult() ? m_GameResult->trophiesGained() : 0;
    if (won > 0 && m_TrophyRoadManager->isUnlocked()) m_Gain = start(ShowFlyingTrophies(won));
    start(CheckForHint());
  }
  void DisconnectEvents() override { m_Gain.stop(); }
  void openRoad() {
    m_Elements->TryHideTooltip(HINT);
    m_EventAggregator->Publish(Events::OpenTrophyRoad{});
  }
  void openRanks() { m_EventAggregator->Publish(Events::OpenLeaderboards{}); }
  FIELDS(m_Content, m_Plate, m_Rank, m_Icon, m_Total, m_Next, m_Bar, m_Goal, m_Reward, m_Claim, m_Waiting)

 private:
  void showRoad() {
    const int rank = m_TrophyManager->rank();
    m_Rank->Initialize(rank);
    m_Plate->setColor(RanksGui::GetPreset(rank).uiColorSecondary.withAlpha(m_Plate->alpha()));
    m_Total->setText(NumberFormatting::Format(m_TrophyRoadManager->currentTrophies()));
    const int waiting = m_TrophyRoadManager->rewardsToClaim(), next = m_TrophyRoadManager->nextToClaim();
    const bool isThereMore = next < m_TrophyRoadManager->totalLevels();
    m_Waiting->Set(waiting);
    m_Claim->setActive(waiting > 0);
    m_Next->setActive(waiting == 0);
    m_Reward->object().setActive(isThereMore);
    if (!isThereMore) {
      m_Bar->setAmount(1);
      return m_Goal->setText(translated("ID_Max"));
    }
    const int from = next > 0 ? m_TrophyRoadManager->TrophiesForLevel(next - 1) : 0,
              have = m_TrophyRoadManager->currentTrophies(), goal = m_TrophyRoadManager->TrophiesForLevel(next);
    // The bar is empty if the player has lost trophies since he reached the last step.
    m_Bar->setAmount(clamp01(float(have - from) / float(goal - from)));
    m_Goal->setText(NumberFormatting::Format(have) + " / " + NumberFormatting::Format(goal));
    m_Reward->show(m_TrophyRoadManager->GetRoadReward(next));
  }
  // Tells the player once if a reward that unlocks more of the game waits on the trophy road.
  Routine CheckForHint() {
    constexpr const char* HINTS[] = {"ID_NewGameModeUnlockedTooltipEvents", "ID_NewGameModeUnlockedTooltipAdvanced",
                                     "ID_NewThingUnlockedClansTooltip"};
    constexpr float HAS_COME = 0.6f;  // seconds until this part has moved to its place
    co_await unscaledSeconds(HAS_COME);
    const int hint = m_TrophyRoadManager->isUnlocked() ? m_TrophyRoadManager->CheckGameModeReadyToBeClaimedGui() : -1;
    const std::string told = HINT + m_PlayerManager->data.playerId();
    if (hint < 0 || m_Persistence->Load(told) == std::to_string(hint)) co_return;
    m_Persistence->saveText(told, std::to_string(hint));
    const TooltipSettings settings{.isImportant = true,
                                   .isBelow = true,
                                   .isAside = true,  // keeps the tooltip from covering the XP battery (XpPart)
                                   .id = HINT};
    m_Elements->ShowTooltip(m_Waiting->object(), translated(HINTS[hint]), settings);
  }
  Routine ShowFlyingTrophies(int trophies) {
    constexpr float SOON = 0.6f, FLIGHT = 1, COUNT = 0.8f;
    const int now = m_TrophyRoadManager->currentTrophies(), before = std::max(0, now - trophies);
    showRoad();
    m_Total->setText(NumberFormatting::Format(before));
    co_await unscaledSeconds(SOON);
    co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });
    if (GUIScreen* screen = m_GuiModule->currentScreen) {
      const auto fly = [&](const Object& goal) {
        m_Elements->ShowFlyingIcon(*screen, screen->object().position(), goal, trophies, FlyingIcon::Trophies);
      };
      fly(*m_Icon);
      if (const Object* crate = screen->object().find("TrophyCrate", Search::ActiveOnly)) fly(*crate);
    }
    co_await unscaledSeconds(FLIGHT);
    scaleTo(*m_Icon, 1.3f, COUNT / 4).loops(4, Tween::Loop::BackAndForth).unscaled();
    for (const double begin = Time::unscaledNow(); Time::unscaledNow() < begin + COUNT; co_await nextFrame())
      m_Total->setText(NumberFormatting::Format(mix(before, now, float((Time::unscaledNow() - begin) / COUNT))));
    showRoad();
  }

  static constexpr const char* HINT = "MainScreenTrophyGameModeUnlocked";
  Ref<PersistenceModule> m_Persistence;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::TrophyRoadManager> m_TrophyRoadManager;
  OptionalRef<Game::GameResultHolder> m_GameResult;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Running m_Gain;
  Ref<Object> m_Content, m_Icon, m_Next, m_Claim;
  Ref<Image> m_Plate;
  Ref<Label> m_Total, m_Goal;
  Ref<Bar> m_Bar;
  Ref<RankGui> m_Rank;
  Ref<RewardGui> m_Reward;
  Ref<NumberBadgeGui> m_Waiting;  // rewards to be claimed on the trophy road
};
COMPONENT(TrophyRoadWP)
OPERATION(TrophyRoadWP, openRoad)
OPERATION(TrophyRoadWP, openRanks)

}  // namespace QV::Gui
