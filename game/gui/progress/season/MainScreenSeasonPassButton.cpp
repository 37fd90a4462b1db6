#include "engine/world/MeshImage.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// The button that opens the season's pass. It shows the player's tier and how far he is on the way to the next one.
// From the last tier on, it shows a crate in place of the tier: he gets another one each time the bar is full.
class MainScreenSeasonPassButton : public MainScreenButtonBase {
 public:
  NEEDS(m_SeasonPassManager, m_SeasonManager)
  bool isUnlocked() const override {
    return m_SeasonManager->hasSeason() && m_SeasonPassManager->isSeasonPassButtonUnlocked();
  }
  void Initialize() override {
    const bool isFinal = m_SeasonPassManager->finalTierReached(), canClaim = m_SeasonPassManager->isAnythingToClaim();
    const auto crate = m_SeasonPassManager->finalTierReward();
    SetNotification(canClaim);
    const auto& colors = m_SeasonManager->rawData().seasonUiSettings.gradientColors;
    get<Image>()->setColor(colors.empty() ? *paletteColor("panel") : colors.front());
    m_Icon->setColor(colors.size() > 1 ? colors.back() : Color{0, 0, 0, 0});
    m_Tier->object().setActive(!isFinal);
    m_Tier->setText(NumberFormatting::Format(m_SeasonPassManager->currentTierClamped()));
    m_Crate->object().setActive(isFinal && crate);
    if (crate) m_Crate->setMesh(CratesGui::GetMesh(crate->param));
    m_Way->setAmount(m_SeasonPassManager->xpProgressToNextTier());
    m_Caption->setText(translated(canClaim ? "ID_Claim" : "ID_Pass"));
    m_Caption->setColor(*paletteColor(canClaim ? "action" : "white"));
    m_Expires->object().setActive(m_SeasonManager->secondsToEnd() < Meta::SeasonManager::showMainScreenExpireInSeconds);
    m_Expires->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
  }
  void ConnectEvents() override {
    // With ShopUpdated, the next season may have begun.
    refreshOn<Events::SeasonPassXpUpdated, Events::SeasonPassClaimed, Events::ShopUpdated>();
  }
  void press() { m_EventAggregator->Publish(Events::OpenSeasonPass{}); }
  FIELDS(m_Icon, m_Tier, m_Crate, m_Way, m_Caption, m_Expires)

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Image> m_Icon;  // the season's second colour, from below
  Ref<Label> m_Tier, m_Caption;
  Ref<MeshImage> m_Crate;
  Ref<Bar> m_Way;
  Ref<TimeUpdater> m_Expires;
};
COMPONENT(MainScreenSeasonPassButton)
OPERATION(MainScreenSeasonPassButton, press)

}  // namespace QV::Gui
