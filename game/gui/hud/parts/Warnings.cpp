// Warnings that the player must not miss: his hero is nearly dead, or the connection is bad.
#include "framework/content/tables/ConstantTables.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/tables/TablesModule.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Gui {

// The edges of the screen glow while the player's own hero has little life left.
class LowHealthSideGlowWidget : public GUIWidget {
 public:
  NEEDS(m_SoundsManager)
  void Construct(Game::SimGuiUpdater& updater, TablesModule& tables) {
    const auto& constants = tables.tables().need<GameplayConstants>();
    m_Threshold = constants.value<float>(GameplayConstants::Ids::LowHealthThreshold);
    updater.Register(*this, &LowHealthSideGlowWidget::OnUpdateGame);
  }
  void Initialize() override { m_Glow->setAlpha(0); }
  void onDisabled() override {
    GUIWidget::onDisabled();
    show(false);
    m_Fade.kill();
  }
  FIELDS(m_Glow, m_LowHealthWarning)

 private:
  void OnUpdateGame(const Game::MatchView& match) {
    const auto* live = match.get<LiveData>();
    show(match.isLocal && live && live->hp > 0 && float(live->hp) <= m_Threshold * float(live->maxHP));
  }
  void show(bool isLow) {
    if (std::exchange(m_IsLow, isLow) == isLow) return;
    m_Fade.kill();  // ends a fade that still runs
    m_Fade = fadeTo(*m_Glow, isLow ? BRIGHT : 0, 0.25f);
    if (isLow) m_Fade.onComplete([this] { pulse(); });
    if (!m_SoundsManager || !m_LowHealthWarning) return;
    isLow ? m_SoundsManager->PlayMenuSound(m_LowHealthWarning, false, SoundLayers::INGAME_ELEMENT_LAYER, true)
          : m_SoundsManager->Stop(m_LowHealthWarning);
  }
  void pulse() { m_Fade = fadeTo(*m_Glow, 0.5f, 0.4f).loops(-1, Tween::Loop::BackAndForth); }

  static constexpr float BRIGHT = 0.7f;
  Ref<Group> m_Glow;
  OptionalRef<SoundEntryBase> m_LowHealthWarning;
  OptionalRef<SoundsManager> m_SoundsManager;
  float m_Threshold = 0;
  bool m_IsLow = false;
  Tween m_Fade;
};
COMPONENT(LowHealthSideGlowWidget)

// A sign that is seen only while the connection is slow.
class PingIndicator : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) {
    updater.Register(*this, &PingIndicator::GameUpdated, 0, Game::Hears::Always);
  }
  // The ping is checked only now and then: with a check in each tick, the sign would blink while the ping is near a
  // limit. A stalled connection is shown at once, as the match then has no ticks, and there would be no later check.
  void GameUpdated(const Game::MatchView& match) {
    constexpr int EACH = 10;  // ticks
    const auto& now = match.game.statistics();
    if (!now.isStalling && std::abs(match.frame.Number - m_LookedAt) < EACH) return;
    m_LookedAt = match.frame.Number;
    const float bad = now.isStalling ? 1 : clamp01(float(now.ping - m_NotBadLimit) / float(m_BadLimit - m_NotBadLimit));
    object().setActive(now.isStalling || now.ping >= m_OkLimit);
    get<Image>()->setColor(mix(*paletteColor("action"), *paletteColor("enemy"), bad));
  }
  FIELDS(m_OkLimit, m_NotBadLimit, m_BadLimit)

 private:
  int m_LookedAt = 0;  // tick
  // Limits of the ping, in milliseconds: from m_OkLimit on, the sign is shown. From m_NotBadLimit to m_BadLimit, its
  // colour changes.
  int m_OkLimit = 150, m_NotBadLimit = 200, m_BadLimit = 400;
};
COMPONENT(PingIndicator)

// Appears when the match has stood still for a while, because nothing more comes over the line.
class ConnectingSign : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) {
    updater.Register(*this, &ConnectingSign::OnUpdateGame, 0, Game::Hears::Always);
  }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr float AFTER = 2;  // seconds
    // Over a connection that takes a second or more, isStalling is always true, though the match runs on.
    const bool isSameTick = std::exchange(m_Shown, match.frame.Number) == match.frame.Number;
    m_StoodStill = match.game.statistics().isStalling && isSameTick ? m_StoodStill + Time::delta() : 0;
    object().setActive(m_StoodStill >= AFTER);
  }

 private:
  int m_Shown = 0;         // tick
  float m_StoodStill = 0;  // seconds
};
COMPONENT(ConnectingSign)

}  // namespace QV::Gui
