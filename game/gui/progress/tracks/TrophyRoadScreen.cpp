#include "engine/world/MeshImage.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/ProgressScroll.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/gui/widgets/StepCard.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui {

// A row for one step of the trophy road: the trophies that lead there, the rank that begins with them, and the reward
// that the step brings.
class ProgressLineTrophyRoadRecord : public GUIElement {
 public:
  NEEDS(m_TrophyRoadManager, m_ClanManager, m_Tables, m_Elements)
  void show(int level, std::optional<int> rank, std::function<void()> claim) {
    using enum RewardBoxGui::State;
    const bool isReached = m_TrophyRoadManager->IsReached(level), isClaimed = m_TrophyRoadManager->IsClaimed(level);
    const auto state = isClaimed ? Claimed : isReached ? Claimable : Locked;
    m_Card->show(m_TrophyRoadManager->GetRoadReward(level), state, isReached && !isClaimed ? claim : nullptr);
    m_Requirement->setText(NumberFormatting::Format(m_TrophyRoadManager->TrophiesForLevel(level)));
    m_Requirement->setColor(*paletteColor(isReached ? "white" : "dim"));
    m_Knob->setColor(*paletteColor(isReached ? "friend" : "night"));
    m_Knob->setEdgeColor(*paletteColor(isReached ? "white" : "dim"));
    m_Reached->setActive(isReached);
    m_RankNumber = rank.value_or(-1);
    m_Rank->object().setActive(rank.has_value());
    if (rank) m_Rank->Initialize(*rank);
    m_Requirement->object().rect()->setAnchoredPosition({14, rank ? -54.0f : 0.0f});
  }
  void tellOfRank() {
    const int bucks = m_TrophyRoadManager->GetBucksForRank(m_RankNumber);
    const auto* ofVip = m_Tables->tables().need<DecimalNumbers>().GetRow("BucksFromBattlesVipBonus");
    const int withVip = bucks + int(float(bucks) * (ofVip ? ofVip->Value : 0));
    const int clanPoints = m_ClanManager->GetMaxCpFromBattleInfoBox(m_RankNumber);
    m_Elements->ShowTooltip(
        m_Rank->object(), translated("ID_RankBucksInfoXYZ", bucks, withVip, clanPoints),
        {.title = RanksGui::GetRankNameAndTier(m_RankNumber, *m_Localization), .id = "TrophyRoadBucksInfo"});
  }
  FIELDS(m_Card, m_Requirement, m_Knob, m_Reached, m_Rank)

 private:
  Ref<Meta::TrophyRoadManager> m_TrophyRoadManager;
  Ref<Meta::ClanManager> m_ClanManager;
  Ref<TablesModule> m_Tables;
  GUIReference<SpecialElementsOverlay> m_Elements;
  int m_RankNumber = -1;
  Ref<StepCard> m_Card;
  Ref<Label> m_Requirement;
  Ref<Image> m_Knob;
  Ref<Object> m_Reached;
  Ref<RankGui> m_Rank;
};
COMPONENT(ProgressLineTrophyRoadRecord)
OPERATION(ProgressLineTrophyRoadRecord, tellOfRank)

class TrophyRoadScreen : public BigProgressBarScreen {
 public:
  NEEDS(m_TrophyRoadManager, m_SeasonManager, m_LegendsManager)
  void ShowFor(const Events::OpenTrophyRoad& wanted) { showAt(wanted.level.value_or(-1) + 1); }

  void Initialize() override {
    const int levels = m_TrophyRoadManager->totalLevels();
    showNextPrize();
    m_Trophies->setText("<color=action><icon=trophy></color> " +
                        NumberFormatting::Format(m_TrophyRoadManager->currentTrophies()));
    m_ResetText->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    m_Track->show(
        levels,
        [this](int step, Object& row) {
          const int level = step - 1;  // the road counts from 0
          row.get<ProgressLineTrophyRoadRecord>()->show(level, rankAt(level), [this, level] { (void)claim(level); });
        },
        [this](int step) {
          const bool isLarge = m_TrophyRoadManager->IsHighlight(step - 1) ||
                               StepCard::isFeature(m_TrophyRoadManager->GetRoadReward(step - 1));
          Object& row = isLarge ? *m_Feature : *m_Step;
          return RowList::Kind{row, row.rect()->size().y};
        });
    InitializeBigBar(m_TrophyRoadManager->currentLevelReached(), m_TrophyRoadManager->stepProgressToNextTrophyLevel());
  }
  void ConnectEvents() override { refreshOn<Events::TrophyRoadClaimed>(); }
  void showNext() { m_Track->InitializeCameraView(m_NextPrize + 1); }
  FIELDS(m_View, m_Trophies, m_ResetText, m_Step, m_Feature, m_Next, m_NextFigure, m_NextOther, m_NextMissing,
         m_NextName, m_NextWay, m_NextCounted)

 private:
  std::optional<int> rankAt(int level) const {
    const auto& ranks = m_SeasonManager->rawData().ranks.baseRanks;
    for (size_t rank = 0; rank < ranks.size(); rank++)
      if (ranks[rank].limit == m_TrophyRoadManager->TrophiesForLevel(level)) return int(rank);
    return std::nullopt;
  }

  // The next large prize that the player hasn't claimed is always in sight, below the track. Without one, the track has
  // the whole height.
  void showNextPrize() {
    const int levels = m_TrophyRoadManager->totalLevels();
    m_NextPrize = m_TrophyRoadManager->currentLevelReached();
    const auto isPrize = [&](int level) {
      return StepCard::isFeature(m_TrophyRoadManager->GetRoadReward(level)) && !m_TrophyRoadManager->IsClaimed(level);
    };
    while (m_NextPrize < levels && !isPrize(m_NextPrize)) m_NextPrize++;
    const bool isMore = m_NextPrize < levels;
    m_Next->setActive(isMore);
    m_View->setOffsets({m_View->offsetMin().x, isMore ? m_Next->rect()->size().y : 0}, m_View->offsetMax());
    if (!isMore) return;
    const auto look = RewardLook::of(m_TrophyRoadManager->GetRoadReward(m_NextPrize), *m_LegendsManager);
    const int have = m_TrophyRoadManager->currentTrophies(), need = m_TrophyRoadManager->TrophiesForLevel(m_NextPrize);
    const std::string figure = look ? look->mesh : "";
    m_NextFigure->object().setActive(!figure.empty());
    m_NextOther->object().setActive(look && figure.empty());
    if (!figure.empty()) m_NextFigure->setMesh(figure);
    else if (look) m_NextOther->setSprite(look->sprite);
    m_NextName->setText(look ? look->name : "");
    m_NextMissing->setText(translated("ID_XTrophiesToGo", NumberFormatting::Format(need - have)));
    m_NextWay->setAmount(float(have) / float(need));
    m_NextCounted->setText(NumberFormatting::Format(have) + " / " + NumberFormatting::Format(need));
  }

  Task<> claim(int level) {
    auto wait = Wait();
    const auto rewards = co_await m_TrophyRoadManager->ClaimReward(level);
    if (!rewards || rewards->empty()) co_return;
    const Server::RewardDataRaw& first = rewards->front();
    if (first.type == Server::RewardType::ClanFeature) co_return;  // TrophyRoadClaimed has opened a dialog of its own
    if (first.type == Server::RewardType::ModeSlot) m_EventAggregator->Publish(Events::ModesUnlocked({first.param}));
    else m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
  }

  Ref<Meta::TrophyRoadManager> m_TrophyRoadManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  int m_NextPrize = 0;
  Ref<Rect> m_View;
  Ref<Label> m_Trophies, m_NextMissing, m_NextName, m_NextCounted;
  Ref<TimeUpdater> m_ResetText;
  Ref<Object> m_Step, m_Feature, m_Next;
  Ref<Image> m_NextOther;
  Ref<MeshImage> m_NextFigure;
  Ref<Bar> m_NextWay;
};
COMPONENT(TrophyRoadScreen)
OPERATION(TrophyRoadScreen, showNext)
OPENED_BY(TrophyRoadScreen, Events::OpenTrophyRoad)

}  // namespace QV::Gui
