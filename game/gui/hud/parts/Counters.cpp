// Two small numbers in a match: the player's kills, and how many players are left.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Group.h"
#include "engine/interface/Label.h"
#include "framework/basics/TweenManager.h"
#include "framework/presets/ColorPreset.h"
#include "framework/texts/NumberFormatting.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Gui {

using namespace engine;
using Corvane::Core::NumberFormatting;

static constexpr int UPDATE_EVERY = 10;  // frames of the match

// A number that moves when it changes, but not when the camera has gone over to another player.
class CounterGui : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &CounterGui::OnUpdateGame, UPDATE_EVERY); }
  void onEnabled() override { m_Shown.reset(); }
  void onDisabled() override { m_Tweens.CompleteTweens(true); }
  FIELDS(m_Count, m_AnimatedNumber)

 protected:
  virtual std::optional<int> count(const Game::MatchView& match) const = 0;
  virtual void animate(int before, int now) = 0;
  Ref<Label> m_Count, m_AnimatedNumber;
  TweenManager m_Tweens;

 private:
  void OnUpdateGame(const Game::MatchView& match) {
    const bool isSame = std::exchange(m_PreviousPlayer, match.shown) == match.shown;
    const auto now = count(match);
    if (!now || m_Shown == now) return;
    const auto before = std::exchange(m_Shown, now);
    m_Count->setText(NumberFormatting::Format(*now));
    m_Tweens.CompleteTweens(true);
    if (isSame && before) animate(*before, *now);
  }
  std::optional<int> m_Shown;
  EntityRef m_PreviousPlayer;
};
COMPONENT(CounterGui)

// Counts the kills of the player on the screen or, against the horde, the enemies who must still be killed. A new
// number rises from below.
class KillCounterGui : public CounterGui {
 protected:
  std::optional<int> count(const Game::MatchView& match) const override {
    if (const auto* horde = match.frame.Global().modeSpecific.get<SurviveGame>()) return horde->toKill;
    const auto* live = match.get<LiveData>();
    if (!live || !live->myOwner.valid()) return {};
    return match.frame.Global().playerHolders[live->myOwner].killed;
  }
  void animate(int before, int now) override {
    const auto& colors = Graphic::ColorPreset::get();
    Rect& rect = *m_Count->object().rect();
    const Vector2 rest = rect.anchoredPosition();
    rect.setAnchoredPosition(rest - Vector2{0, 80});
    m_Count->setColor(colors.softRed.withAlpha(0));
    m_AnimatedNumber->setText((now > before ? "+" : "") + std::to_string(now - before));
    m_AnimatedNumber->setAlpha(1);
    m_Tweens.Add(fadeTo(*m_AnimatedNumber, 0, 0.325f));
    m_Tweens.Add(fadeTo(*m_Count, 1, 0.25f).delay(0.325f));
    m_Tweens.Add(anchorTo(rect, rest, 0.5f).delay(0.325f).ease(Ease::OutExpo));
    m_Tweens.Add(colorTo(*m_Count, colors.white, 0.4f).delay(0.65f));
  }
};
COMPONENT(KillCounterGui)

// Counts the players who are still alive. When the number changes, the old one floats up.
class PlayersCounterGui : public CounterGui {
 protected:
  std::optional<int> count(const Game::MatchView& match) const override {
    int live = 0;
    for (const PlayerHolder& holder : match.verified.players()) live += holder.alive();
    return live;
  }
  void animate(int before, int now) override {
    const auto& colors = Graphic::ColorPreset::get();
    Rect& rect = *m_AnimatedNumber->object().rect();
    m_AnimatedNumber->setText(NumberFormatting::Format(before));
    m_AnimatedNumber->setColor(before < now ? colors.lightGreen : colors.lightRed);
    const Vector2 rest = m_Count->object().rect()->anchoredPosition();
    rect.setAnchoredPosition(rest);
    m_Count->setAlpha(0);
    m_Tweens.Add(anchorTo(rect, rest + Vector2{0, 120}, 0.45f).delay(0.05f));
    m_Tweens.Add(fadeTo(*m_AnimatedNumber, 0, 0.45f).delay(0.25f));
    m_Tweens.Add(fadeTo(*m_Count, 1, 0.35f).delay(0.3f));
  }
};
COMPONENT(PlayersCounterGui)

}  // namespace QV::Gui
