#include "engine/world/MeshImage.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// The main screen's button for a crate that trophies fill, a few times a day.
class TrophyCrateGui : public MainScreenButtonBase {
 public:
  NEEDS(m_TrophyManager)
  bool isUnlocked() const override { return m_TrophyManager->isTrophyCrateFeatureUnlocked(); }
  void Initialize() override {
    const int due = m_TrophyManager->cratesToClaim();
    const bool isOver = due == 0 && m_TrophyManager->cratesLimitReached();
    m_Crate->setMesh(CratesGui::GetMesh(m_TrophyManager->trophyCrateId()));
    m_Crate->setAlpha(isOver ? 0.75f : 1);
    m_Bar->object().setActive(due == 0 && !isOver);
    m_Bar->setAmount(m_TrophyManager->trophyCrateProgressFixed());
    m_Progress->setText(due == 0 && !isOver ? m_TrophyManager->trophyCrateProgressFixedText() : "");
    m_Open->setActive(due > 0);
    SetNotification(due > 0);
    m_Count->setText(due > 0 ? NumberFormatting::Format(due) : "");
    m_Tomorrow->object().setActive(isOver);
    m_Tomorrow->Initialize([this] { return m_TrophyManager->GetTimeTillRestart(); });
  }
  void ConnectEvents() override {
    hear(*m_TrophyManager, [this](auto&) { Initialize(); });
    refreshOn<Events::TrophyCrateChanged>();
  }
  void press() {
    if (m_TrophyManager->cratesToClaim() > 0) return void(m_TrophyManager->OpenTrophyCrate());
    m_EventAggregator->Publish(
        Events::OpenCrateContent{m_TrophyManager->trophyCrateId(), translated("ID_CrateNoteTrophy"), way()});
  }
  FIELDS(m_Crate, m_Bar, m_Progress, m_Open, m_Count, m_Tomorrow)

 private:
  Events::CrateWay way() const {
    const Meta::TrophyManager& trophies = *m_TrophyManager;
    const int left = trophies.cratesToReachLimit();
    if (trophies.cratesLimitReached()) return {.restart = [&trophies] { return trophies.GetTimeTillRestart(); }};
    return {.amount = trophies.trophyCrateProgressFixed(),
            .text = trophies.trophyCrateProgressFixedText(),
            .note = left == 1 ? translated("ID_1CrateLeftToday") : translated("ID_XCratesLeftToday", left)};
  }

  Ref<Meta::TrophyManager> m_TrophyManager;
  Ref<MeshImage> m_Crate;
  Ref<Bar> m_Bar;
  Ref<Label> m_Progress, m_Count;
  Ref<Object> m_Open;
  Ref<TimeUpdater> m_Tomorrow;
};
COMPONENT(TrophyCrateGui)
OPERATION(TrophyCrateGui, press)

}  // namespace QV::Gui
