// Clocks for matches with a time limit.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/basics/TweenManager.h"
#include "framework/presets/ColorPreset.h"
#include "framework/texts/NumberFormatting.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Standings.h"

namespace QV::Gui {

using namespace engine;
using Corvane::Core::NumberFormatting;

// A clock that counts down. Its face empties, and in the last seconds it pulses.
class GameBaseTimerGui : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &GameBaseTimerGui::OnUpdateGame, 10); }
  void onEnabled() override { StopEndAnimation(); }
  void onDisabled() override { StopEndAnimation(); }
  FIELDS(m_Glow, m_Timer, m_ClockFill)

 private:
  void OnUpdateGame(const Game::MatchView& match) {
    const Frame& f = match.frame;
    const int end = Game::endFrameOf(f).value_or(f.Number), start = f.Global().mapData.roundStartFrame;
    if (m_ClockFill) m_ClockFill->setAmount(1 - clamp01(float(f.Number - start) / float(std::max(1, end - start))));
    const int seconds = std::max(0, (end - f.Number) / f.updateRate());
    if (std::exchange(m_LastSec, seconds) == seconds) return;
    m_Timer->setText(NumberFormatting::FormatTimeCountdown(seconds));
    if (seconds <= 14 && m_Tweens.Count() == 0) StartEndAnimation();
  }
  void StartEndAnimation() {
    using enum Tween::Loop;
    const Color alarm = Graphic::ColorPreset::get().veryLightRed;
    m_Tweens.Add(colorTo(*m_Timer, alarm, 0.6f).loops(-1, BackAndForth));
    m_Tweens.Add(scaleTo(object(), 1.15f, 0.22f).loops(-1, BackAndForth));
    m_Tweens.Add(fadeTo(*m_Glow, 0.7f, 4));
    m_Tweens.Add(scaleTo(m_Glow->object(), 1.45f, 0.6f).loops(-1, BackAndForth));
  }
  void StopEndAnimation() {
    m_Tweens.KillTweens(false);
    m_LastSec = -1;
    m_Timer->setColor({});
    object().setLocalScale(Vector3::one());
    m_Glow->setAlpha(0);
    m_Glow->object().setLocalScale(Vector3::one());
  }
  Ref<Image> m_Glow;
  Ref<Label> m_Timer;
  OptionalRef<Image> m_ClockFill;
  TweenManager m_Tweens;
  int m_LastSec = -1;
};
COMPONENT(GameBaseTimerGui)

// Counts down the last five seconds in large numbers: each comes in from one side and leaves on the other.
class LowerCountdownTimerGui : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &LowerCountdownTimerGui::OnUpdateGame, 5); }
  void onEnabled() override {
    m_LastSec = -1;
    m_Last5Text->setAlpha(0);
  }
  void onDisabled() override {
    m_Slide.kill();
    m_Blink.kill();
  }
  FIELDS(m_Last5Text)

 private:
  void OnUpdateGame(const Game::MatchView& match) {
    const auto end = Game::endFrameOf(match.frame);
    const int seconds = end ? (*end - match.frame.Number) / match.frame.updateRate() : INT_MAX;
    if (seconds < 1 || seconds > 5 || std::exchange(m_LastSec, seconds) == seconds) return;
    constexpr float ASIDE = 900;
    Rect& rect = *m_Last5Text->object().rect();
    m_Last5Text->setText(std::to_string(seconds));
    const auto& colors = Graphic::ColorPreset::get();
    m_Last5Text->setColor(colors.white);
    m_Blink.kill();
    m_Blink = colorTo(*m_Last5Text, colors.softRed, 0.5f);
    rect.setAnchoredPosition({-ASIDE, 0});
    // In a wide window, the places at the sides can be seen.
    Group& group = *m_Last5Text->get<Group>();
    group.setAlpha(0);
    m_Slide.kill();
    m_Slide = Sequence(this).append(anchorXTo(rect, 0, 0.3f)).wait(0.15f).append(anchorXTo(rect, ASIDE, 0.2f));
    m_Slide.insert(0, fadeTo(group, 1, 0.1f)).insert(0.55f, fadeTo(group, 0, 0.1f));
  }
  Ref<Label> m_Last5Text;
  Sequence m_Slide;
  Tween m_Blink;
  int m_LastSec = -1;
};
COMPONENT(LowerCountdownTimerGui)

}  // namespace QV::Gui
