#include "framework/pictures/RemoteImage.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/progression/ProgressNotices.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// Tells that a new season has begun, and with which rank the player begins it.
class NewSeasonDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  NEEDS(m_TrophyManager, m_SeasonManager)
  void Initialize() override {
    const int rank = m_TrophyManager->rank();
    const Color color = RanksGui::GetPreset(rank).uiColor;
    m_Title->setText(translated("ID_NewSeasonXArrived", translated(m_SeasonManager->seasonNameLocalization())));
    m_Text->setText(translated("ID_NewSeasonDescriptionX", RanksGui::GetRankNameAndTier(rank, *m_Localization)));
    m_Ground->setPicture(m_SeasonManager->rawData().seasonUiSettings.bgTexture);
    m_Rank->Initialize(rank);
    for (auto& image : m_Tinted) image->setColor(color.withAlpha(image->alpha()));
    m_Light->setShadowColor(color.withAlpha(0.6f));
  }
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Title, m_Text, m_Ground, m_Rank, m_Light, m_Tinted)

 private:
  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Label> m_Title, m_Text;
  Ref<RemoteImage> m_Ground;  // the season's own background
  Ref<RankGui> m_Rank;
  Ref<Image> m_Light;
  std::vector<Ref<Image>> m_Tinted;
};
COMPONENT(NewSeasonDialog)
OPENED_BY(NewSeasonDialog, Events::OpenNewSeason)

}  // namespace QV::Gui
