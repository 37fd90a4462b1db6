/*
 * Fills the dialog from the trophy manager's record of the last season, and closes it after a
 * successful claim. The rewards are then passed on in an event, under the dialog's title. Going
 * back does nothing, so claim() is the way out that this class offers.
 */
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/RewardStrips.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// Tells that a season is over, and what the player's rank in it has earned him. The dialog closes only when he has
// claimed that.
class ClaimRewardsDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  NEEDS(m_TrophyManager)

  void Initialize() override {
    const int rank = m_TrophyManager->lastSeasonReachedRank();
    const DataPresets::RankPreset& look = RanksGui::GetPreset(rank);
    m_Title->setText(translated("ID_SeasonXEnded", m_TrophyManager->lastSeasonVisibleNumber()));
    m_Text->setText(translated("ID_SeasonXRankYRewardText", m_TrophyManager->lastSeasonVisibleNumber(),
                               RanksGui::GetRankNameAndTier(rank, *m_Localization)));
    m_Badge->Initialize(rank);
    m_Light->setShadowColor(look.uiColor.withAlpha(0.6f));
    // The exact position is shown just for the highest rank; for the others the label is emptied.
    m_Position->setText(rank == RanksGui::MAX_RANK
                            ? NumberFormatting::FormatOrdinal(m_TrophyManager->lastSeasonReachedPosition())
                            : "");
    m_Rewards->show(m_TrophyManager->lastSeasonRewards());
  }
  void claim() { (void)claimAll(); }
  void OnBack() override {}
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Title, m_Text, m_Badge, m_Light, m_Position, m_Rewards)

 private:
  Task<> claimAll() {
    auto wait = Wait();
    auto rewards = co_await m_TrophyManager->ClaimRewards();
    // Success is judged by whether rewards are still pending, not by the returned value. If none
    // are pending but nothing was returned, the dialog closes and no event is published.
    if (m_TrophyManager->hasLastSeasonRankRewards()) co_return;  // the claim failed, and the button is still there
    HideDialog();
    if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards, m_Title->text(), true});
  }

  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Label> m_Title, m_Text, m_Position;
  Ref<RankGui> m_Badge;
  Ref<Image> m_Light;
  Ref<ScrollingRewardsGui> m_Rewards;
};
COMPONENT(ClaimRewardsDialog)
OPERATION(ClaimRewardsDialog, claim)
OPENED_BY(ClaimRewardsDialog, Events::SeasonRankReached)

}  // namespace QV::Gui
