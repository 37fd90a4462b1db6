#include "framework/gui/WindowKit.h"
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
  FIELDS(m_Level, m_Way, m_Counted)

 private:
  // The bar fills once for each tier that the player has gained, and the tier's number swells.
  Routine fill() {
    constexpr float WHOLE_BAR = 0.8f, SWELLS = 0.25f;  // seconds
    constexpr float LARGEST = 1.4f;                    // scale of the number
    while (true) {
      const bool isLast = m_Tier >= m_SeasonPassManager->currentTierClamped();
      const float end = isLast ? m_SeasonPassManager->xpProgressToNextTier() : 1;
      for (float at = m_Way->amount(); at < end; at += Time::delta() / WHOLE_BAR) {
        m_Way->setAmount(at);
        co_await nextFrame();
      }
      if (isLast) break;
      m_Level->setText(NumberFormatting::Format(++m_Tier));
      scaleTo(m_Level->object(), LARGEST, SWELLS).loops(2, Tween::Loop::BackAndForth).unscaled();
      m_Way->setAmount(0);
    }
    m_Gain = {};
    Initialize();
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Running m_Gain;
  int m_Tier = 0;  // the tier that is shown
  Ref<Label> m_Level, m_Counted;
  Ref<Bar> m_Way;
};
COMPONENT(PassHead)

}  // namespace QV::Gui
