#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/progress/ranks/LeaderboardRecords.h"
#include "game/gui/widgets/ProgressScroll.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// The screen that lists all ranks, and the players who have the chosen rank.
class PlayerLeaderboardsScreen : public GUIScreen {
 public:
  NEEDS(m_Leaderboards, m_TrophyManager, m_SeasonManager, m_PlayerManager)
  void OnBack() override { menu().open("MainScreen"); }

  void Initialize() override {
    m_Hint->setText(
        translated("ID_HintLeaderboardX", NumberFormatting::Format(m_TrophyManager->maxTrophiesCarriedOverSeason())));
    const bool isNew = m_SelectedRank < 0;
    if (isNew) m_SelectedRank = m_TrophyManager->rank();
    showLadder();
    if (isNew) m_Ladder->scrollTo(RanksGui::FlipRankIndex(m_SelectedRank));
    showBoard();
  }
  void ConnectEvents() override {
    hear<Events::RankLeaderboardLoaded>([this](auto&) { showBoard(); });
    start(refreshAtMidnight());
  }
  void DisconnectEvents() override {
    m_SelectedRank = -1;
    m_Change.kill();
    m_Board->setAlpha(1);
  }
  // Shows another rank. A press on a rank that is still loading asks for it again.
  void choose(Ref<RankRecordGui> record) {
    const bool isOther = std::exchange(m_SelectedRank, record->rank()) != m_SelectedRank;
    if (!isOther && !m_Leaderboards->isLoading(m_SelectedRank)) return;
    constexpr float FADE = 0.15f;
    showLadder();
    m_Leaderboards->CacheIfNeeded(m_SelectedRank);
    m_Change.kill();  // else two fades would change the board at once
    m_Change = Sequence(this).append(fadeTo(*m_Board, 0, FADE)).call([this] {
      showBoard();
      m_Rows->scrollTo(0);
    });
    m_Change.append(fadeTo(*m_Board, 1, FADE));
  }
  FIELDS(m_Hint, m_Ladder, m_Board, m_Badge, m_RankName, m_SeasonEnd, m_NextRank, m_Rows, m_Player, m_Line, m_Own,
         m_Loading, m_Empty, m_EmptyBadge)

 private:
  void showLadder() {
    auto ranks = m_TrophyManager->GetAllLeaderboardRanksSimple();
    std::ranges::reverse(ranks);
    m_Ladder->show(int(ranks.size()), [this, ranks](int i, Object& record) {
      const auto& rank = ranks[size_t(i)];
      record.get<RankRecordGui>()->show(
          rank.rankNumber,
          rank.trophiesRequired < 0
              ? translated("ID_TopX", NumberFormatting::Format(m_TrophyManager->GetChampionRankPlayersMax()))
          : rank.trophiesRequired == 0 ? translated(RanksGui::GetPreset(rank.rankNumber).nameLocalization)
                                       : "<icon=trophy> " + NumberFormatting::Format(rank.trophiesRequired),
          rank.rankNumber == m_SelectedRank, rank.rankNumber == m_TrophyManager->rank());
    });
  }

  void showHead() {
    m_Badge->Initialize(m_SelectedRank);
    m_RankName->setText(RanksGui::GetRankNameAndTier(m_SelectedRank, *m_Localization));
    m_RankName->setColor(RanksGui::GetPreset(m_SelectedRank).uiColor);
    m_SeasonEnd->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    m_NextRank->setText(aim());
  }
  // How many trophies the player still needs for the next rank, or how many players can be champions.
  std::string aim() const {
    const auto ranks = m_TrophyManager->GetAllLeaderboardRanksSimple();
    if (m_SelectedRank + 1 >= int(ranks.size()))
      return translated("ID_BestXPlayers", NumberFormatting::Format(m_TrophyManager->GetChampionRankPlayersMax()));
    const auto& next = ranks[size_t(m_SelectedRank) + 1];
    const int missing = next.trophiesRequired - m_TrophyManager->totalTrophies();
    if (m_SelectedRank != m_TrophyManager->rank() || missing < 0) return "";
    return translated("ID_XTrophiesToRankY", NumberFormatting::Format(missing),
                      RanksGui::GetRankNameAndTier(next.rankNumber, *m_Localization));
  }

  void showBoard() {
    showHead();
    m_Leaderboards->CacheIfNeeded(m_SelectedRank);
    const bool isLoading = m_Leaderboards->isLoading(m_SelectedRank);
    const auto rows = m_Leaderboards->GetLeaderboardGuiData(m_SelectedRank);
    m_Loading->setActive(isLoading);
    m_Empty->setActive(!isLoading && rows.empty());
    m_EmptyBadge->Initialize(m_SelectedRank);
    m_Rows->show(
        int(rows.size()),
        [rows](int i, Object& row) {
          const Meta::BoardRecordData& data = rows[size_t(i)];
          if (data.placement > 0) row.get<LeaderboardPlayerRecordGui>()->show(data);
          else row.get<LeaderboardInfoRecordGui>()->show(*data.rankChange);
        },
        [this, rows](int i) {
          Object& kind = rows[size_t(i)].placement > 0 ? *m_Player : *m_Line;
          return RowList::Kind{kind, kind.rect()->size().y};
        });
    const auto own = std::ranges::find(rows, m_PlayerManager->data.playerId(),
                                       [](const Meta::BoardRecordData& row) { return row.item.playerId; });
    if (own == rows.end()) return m_Own->Hide();
    m_Own->ShowFor(*m_Rows, int(own - rows.begin()));
    m_Own->get<LeaderboardPlayerRecordGui>()->show(*own);
  }

  Routine refreshAtMidnight() {
    while (true) {
      const auto now = [this] { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); };
      const int64_t midnight = m_SeasonManager->rawData().GetNextSeasonMidnight(now());
      co_await until([&] { return now() >= midnight; });
      showBoard();
    }
  }

  Ref<Meta::LeaderboardCache> m_Leaderboards;
  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  int m_SelectedRank = -1;  // -1: the player's own
  Sequence m_Change;
  Ref<Label> m_Hint, m_RankName, m_NextRank;
  Ref<RowList> m_Ladder, m_Rows;
  Ref<Group> m_Board;
  Ref<RankGui> m_Badge, m_EmptyBadge;
  Ref<TimeUpdater> m_SeasonEnd;
  Ref<Object> m_Player, m_Line, m_Loading, m_Empty;
  Ref<PositionFollowerInBounds> m_Own;
};
COMPONENT(PlayerLeaderboardsScreen)
OPERATION(PlayerLeaderboardsScreen, choose)
OPENED_BY(PlayerLeaderboardsScreen, Events::OpenLeaderboards)

}  // namespace QV::Gui
