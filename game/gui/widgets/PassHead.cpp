#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/crates/CratesGui.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// How far the player has come in the season's pass. To add it, write in a .template file: `Pass pass-head`
class PassHead : public GUIElement {
 public:
  NEEDS(m_SeasonPassManager)
  void Initialize() override {
    if (m_Gain.isRunning()) return;
    m_Tier = m_SeasonPassManager->currentTierClamped();
    m_Level->setText(NumberFormatting::Format(m_Tier));
    showGoal();
    m_Way->setAmount(m_SeasonPassManager->xpProgressToNextTier());
    m_Counted->setText(m_SeasonPassManager->xpProgressText() + " XP");
  }
  void ConnectEvents() override {
    hear<Events::SeasonPassXpUpdated>([this](auto&) {
      m_Gain.stop();
      m_Gain = start(fill());
    });
  }
  void DisconnectEvents() override { m_Gain.stop(); }
  FIELDS(m_Level, m_Way, m_Counted, m_Next, m_Crate)

 private:
  // At the bar's end stands the next tier, and from the last one on the crate that comes again and again.
  void showGoal() {
    const auto crate = m_SeasonPassManager->finalTierReward();
    const bool isCrate = m_Tier >= m_SeasonPassManager->maximumTier() && crate;
    m_Next->setText(NumberFormatting::Format(m_Tier + 1));
    m_Next->object().setActive(!isCrate);
    m_Crate->object().setActive(isCrate);
    if (isCrate) m_Crate->setMesh(CratesGui::GetMesh(crate->param));
  }
  // The bar fills once for each tier that the player has gained, and the tier's number swells. The experience on the
  // bar is counted along.
  Routine fill() {
    constexpr float WHOLE_BAR = 0.8f, LEAST = 0.3f, SWELLS = 0.25f;  // seconds
    constexpr float LARGEST = 1.4f;                                  // scale of the number
    while (true) {
      const bool isLast = m_Tier >= m_SeasonPassManager->currentTierClamped();
      const float from = m_Way->amount(), end = isLast ? m_SeasonPassManager->xpProgressToNextTier() : 1;
      const float seconds = std::max(WHOLE_BAR * (end - from), LEAST);
      const int length = m_SeasonPassManager->GetXpForTier(isLast ? m_SeasonPassManager->currentTier() : m_Tier);
      for (float part = from < end ? 0 : 1; part < 1; part += Time::delta() / seconds) {
        const float at = mix(from, end, part);
        m_Way->setAmount(at);
        m_Counted->setText(NumberFormatting::Format(int(at * float(length))) + " / " +
                           NumberFormatting::Format(length) + " XP");
        co_await nextFrame();
      }
      if (isLast) break;
      m_Level->setText(NumberFormatting::Format(++m_Tier));
      showGoal();
      scaleTo(m_Level->object(), LARGEST, SWELLS).loops(2, Tween::Loop::BackAndForth).unscaled();
      m_Way->setAmount(0);
    }
    m_Gain = {};
    Initialize();
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Running m_Gain;
  int m_Tier = 0;  // the tier that is shown
  Ref<Label> m_Level, m_Counted, m_Next;
  Ref<Bar> m_Way;
  Ref<MeshImage> m_Crate;
};
COMPONENT(PassHead)

}  // namespace QV::Gui
