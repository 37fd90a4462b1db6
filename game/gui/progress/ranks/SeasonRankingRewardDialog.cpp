#include "framework/presets/ColorPreset.h"
#include "game/gui/progress/ranks/LeaderboardRecords.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// The season's rewards for one rank, or for some of the places among the champions.
class RankingRewardSectionGui : public GUIElement {
 public:
  static float CalculateHeight(int rewardsCount) {
    constexpr int REWARDS_IN_ROW = 2, RECORD_SIZE = 330, RECORDS_SPACING = 10, BASE_HEIGHT = 70;
    const int rows = (rewardsCount + REWARDS_IN_ROW - 1) / REWARDS_IN_ROW;
    return float(BASE_HEIGHT + RECORDS_SPACING * (rows - 1) + RECORD_SIZE * rows);
  }
  void show(const Meta::RankGroupRewardSubgroup& data, bool isLocalPlayerRank) {
    const bool isOfChampions = data.rank == RanksGui::MAX_RANK;
    m_Rank->Initialize(data.rank);
    m_Title->setText(isOfChampions ? translated("ID_TopX", NumberFormatting::Format(data.reachValue))
                                   : RanksGui::GetRankNameAndTier(data.rank, *m_Localization));
    m_Title->setColor(RanksGui::GetPreset(data.rank).uiColor);
    m_Requirement->setText(isOfChampions ? RanksGui::GetRankNameAndTier(data.rank, *m_Localization)
                                         : translated("ID_FromXTrophies", NumberFormatting::Format(data.reachValue)));
    m_Rewards->show<RewardBoxGui>(data.rewards);
    m_Yours->setActive(isLocalPlayerRank);
  }
  FIELDS(m_Rank, m_Title, m_Requirement, m_Rewards, m_Yours)

 private:
  Ref<RankGui> m_Rank;
  Ref<Label> m_Title, m_Requirement;
  Ref<Tiles> m_Rewards;
  Ref<Object> m_Yours;
};
COMPONENT(RankingRewardSectionGui)

// Shows what each rank gets at the season's end.
class SeasonRankingRewardDialog : public GUIDialog {
 public:
  NEEDS(m_TrophyManager, m_Leaderboards, m_SeasonManager)
  void Initialize() override {
    m_Data = m_TrophyManager->GetAllRanksGroupRewards();
    std::ranges::reverse(m_Data);
    std::erase_if(m_Data, [](const auto& group) { return group.rankGroupRewardSubgroups.empty(); });
    if (m_SelectedRank < 0) m_SelectedRank = bestRank();
    m_ResetTime->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    showGroups();
    showRewards();
  }
  // GetPlayerChampionTier() needs the loaded leaderboard.
  void ConnectEvents() override { refreshOn<Events::RankLeaderboardLoaded>(); }
  void DisconnectEvents() override {
    m_SelectedRank = -1;
    m_Change.kill();
    m_Board->setAlpha(1);
  }
  void choose(Ref<RankRecordGui> record) {
    if (rankGroupOf(record->rank()) == rankGroupOf(m_SelectedRank)) return;
    constexpr float FADE = 0.15f;
    m_SelectedRank = record->rank();
    showGroups();
    m_Change.kill();  // else the board would go on to show the rank that was chosen before
    m_Change = Sequence(this).append(fadeTo(*m_Board, 0, FADE)).call([this] { showRewards(); });
    m_Change.append(fadeTo(*m_Board, 1, FADE));
  }
  FIELDS(m_ResetTime, m_Groups, m_Board, m_Sections, m_Section)

 private:
  int bestRank() const { return m_TrophyManager->bestReachedRankThisSeason(); }

  void showGroups() {
    m_Groups->show(int(m_Data.size()), [this](int i, Object& record) {
      const auto& group = m_Data[size_t(i)];
      const int rank = group.rankGroupRewardSubgroups.front().rank;
      const bool isChosen = group.rankGroup == rankGroupOf(m_SelectedRank),
                 isYours = group.rankGroup == rankGroupOf(bestRank());
      const auto& look = RanksGui::GetPreset(rank);
      const std::string name = translated(look.nameLocalization);
      // Small words need a light colour; on the plate of the chosen group, bronze or grey couldn't be read at all.
      const Color light = mix(look.uiColor, Color(), 0.4f);
      record.get<RankRecordGui>()->show(rank, isChosen || isYours ? name : Graphic::ColorPreset::ColorText(name, light),
                                        isChosen, isYours);
    });
  }

  void showRewards() {
    const auto group = std::ranges::find(m_Data, rankGroupOf(m_SelectedRank), &Meta::LeaderboardRankGroup::rankGroup);
    if (group == m_Data.end()) return m_Sections->show(0, nullptr);
    const auto ranks = group->rankGroupRewardSubgroups;
    const bool isChampion = m_TrophyManager->rank() == RanksGui::MAX_RANK;
    const int tier = isChampion ? m_Leaderboards->GetPlayerChampionTier() : -1;
    m_Sections->show(
        int(ranks.size()),
        [=, best = bestRank()](int i, Object& section) {
          const auto& rank = ranks[size_t(i)];
          const bool isOwn = rank.rank == RanksGui::MAX_RANK ? i == tier : !isChampion && rank.rank == best;
          section.get<RankingRewardSectionGui>()->show(rank, isOwn);
        },
        [this, ranks](int i) {
          return RowList::Kind{m_Section,
                               RankingRewardSectionGui::CalculateHeight(int(ranks[size_t(i)].rewards.size()))};
        });
    m_Sections->scrollTo(0);
  }

  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::LeaderboardCache> m_Leaderboards;
  Ref<Meta::SeasonManager> m_SeasonManager;
  std::vector<Meta::LeaderboardRankGroup> m_Data;  // champions first
  int m_SelectedRank = -1;                         // any rank of the chosen group; -1: the player's best one
  Sequence m_Change;
  Ref<TimeUpdater> m_ResetTime;
  Ref<Tiles> m_Groups;
  Ref<Group> m_Board;
  Ref<RowList> m_Sections;
  Ref<Object> m_Section;
};
COMPONENT(SeasonRankingRewardDialog)
OPERATION(SeasonRankingRewardDialog, choose)

}  // namespace QV::Gui
