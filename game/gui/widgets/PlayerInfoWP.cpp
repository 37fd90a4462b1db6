#include "framework/gui/WindowKit.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Gui {

// The player's name and level, how far he is from the next level, and what that level brings. The experience of a
// battle flies in from his hero, and is added when it arrives.
class PlayerInfoWP : public GUIElement {
 public:
  NEEDS(m_PlayerManager, m_GameResult, m_Vip, m_Elements)

  void Initialize() override {
    m_Icon->showOwn();
    m_Name->setText(data().playerName());
    m_New->setActive(data().showRedBadgeForChangeName());
    m_Crown->setActive(m_Vip && m_Vip->haveActiveVip());
    if (!m_Gain.isRunning()) {
      showLevel(data().playerLevel());
      showProgress(data().GetProgressToNextLevel());
    }
  }
  void ConnectEvents() override {
    hear(data(), [this](auto&) { Initialize(); });
    hear(data().NameChanged, [this](const std::string& name) { m_Name->setText(name); });
    refreshOn<Events::PlayerIcoChanged, Events::VipChangedEvent, Events::TutorialCompletedEvent>();
    hear<Events::XpAddedEvent>([this](auto&) { gain(); });
    hear<Events::LevelUp>([this](auto&) { gain(); });
    const int ofBattle = m_GameResult && m_GameResult->hasResult() ? m_GameResult->gainedXpTotal() : 0;
    if (ofBattle > 0) m_Gain = start(showBattle(ofBattle));
  }
  void DisconnectEvents() override {
    m_Gain.stop();
    m_Progress.kill();
    m_Level->object().setLocalScale(Vector3::one());
  }
  void openProfile() { m_EventAggregator->Publish(Events::OpenProfile{}); }
  FIELDS(m_Icon, m_Name, m_Level, m_NextLevel, m_Bar, m_New, m_Reward, m_Crown)

 private:
  Meta::PlayerData& data() const { return m_PlayerManager->data; }

  void gain() {
    if (!m_Gain.isRunning()) m_Gain = start(showGain());
  }
  Routine showBattle(int xp) {
    constexpr float SOON = 0.6f;
    const int level = data().playerLevel();
    const int64_t from = data().GetXpToLevelUp(level - 1), to = data().GetXpToLevelUp(level);
    if (to > from) showProgress(float(data().playerXp() - xp - from) / float(to - from));
    co_await unscaledSeconds(SOON);
    co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });
    if (GUIScreen* screen = m_GuiModule->currentScreen)
      m_Elements->ShowFlyingIcon(*screen, screen->object().position(), m_Icon->object(), xp, FlyingIcon::PlayerXp);
    m_Gain = start(showGain());
  }
  // Counts up from the experience that is shown, one level after the other, and goes on if more experience arrives.
  Routine showGain() {
    constexpr float DELAY = 0.8f, SHORTEST = 0.1f, LONGEST = 0.25f, SHRINK = 0.1f, GROW = 0.25f;
    for (bool isMore = true; isMore;) {
      co_await unscaledSeconds(DELAY);
      const bool isLevel = m_ShownLevel < data().playerLevel();
      const float to = isLevel ? 1 : data().GetProgressToNextLevel();
      const float seconds = std::clamp(to - m_Shown, SHORTEST, LONGEST);
      m_Progress = tweenValue(
          this, [this] { return m_Shown; }, [this](float part) { showProgress(part); }, to, seconds);
      m_Progress.unscaled();
      co_await unscaledSeconds(seconds);
      if (isLevel) {
        scaleTo(m_Level->object(), 0.0001f, SHRINK).unscaled();
        co_await unscaledSeconds(SHRINK);
        showLevel(m_ShownLevel + 1);
        showProgress(0);
        scaleTo(m_Level->object(), 1, GROW).ease(Ease::OutBack).unscaled();
      }
      isMore = isLevel || to != data().GetProgressToNextLevel();
    }
  }
  void showLevel(int level) {
    m_ShownLevel = level;
    m_Level->setText(NumberFormatting::Format(level));
    m_NextLevel->setText(data().GetLevelOrMax(level + 1));
    m_Reward->show(data().PeekRewardForLevel(level));
  }
  void showProgress(float part) {
    m_Shown = part;
    m_Bar->setAmount(part > 0 ? std::clamp(part, 0.1f, 1.0f) : 0);
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Game::GameResultHolder> m_GameResult;
  OptionalRef<Meta::IVip> m_Vip;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<PlayerIconGui> m_Icon;
  Ref<Label> m_Name, m_Level, m_NextLevel;
  Ref<Bar> m_Bar;
  Ref<Object> m_New, m_Crown;
  Ref<RewardGui> m_Reward;
  int m_ShownLevel = 0;
  float m_Shown = 0;
  Running m_Gain;
  Tween m_Progress;
};
COMPONENT(PlayerInfoWP)
OPERATION(PlayerInfoWP, openProfile)

}  // namespace QV::Gui
