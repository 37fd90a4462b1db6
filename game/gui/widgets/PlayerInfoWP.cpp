#include "framework/gui/Window.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/RewardGui.h"

namespace QV::Gui {

// The player's name and level, how far the next one is, and what it brings him.
class PlayerInfoWP : public GUIElement {
 public:
  void Construct(Meta::PlayerManager& playerManager) { m_PlayerManager = playerManager; }

  void Initialize() override {
    m_Name->setText(data().playerName());
    m_Level->setText(data().currentLevelText());
    m_Progress.kill();
    showProgress(data().GetProgressToNextLevel());
    m_New->setActive(data().showRedBadgeForChangeName());
    m_Reward->show(data().PeekRewardForLevel(data().playerLevel()));
  }
  void ConnectEvents() override {
    RefreshOn<Events::LevelUp>();
    data().Subscribe(this, [this](auto&) { Initialize(); }).AddTo(disposables);
    m_NameChanges = data().NameChanged.add(this, [this](const std::string& name) { m_Name->setText(name); });
    OnEvent<Events::XpAddedEvent>()
        .Subscribe(this, [this](auto&) { fillUp(data().GetProgressToNextLevel()); })
        .AddTo(disposables);
  }
  void DisconnectEvents() override {
    m_NameChanges.end();
    m_Progress.kill();
  }
  FIELDS(m_Name, m_Level, m_Bar, m_New, m_Reward)

 private:
  Meta::PlayerData& data() const { return m_PlayerManager->data; }

  void fillUp(float to) {  // from what is seen, also while more comes
    constexpr float DELAY = 0.8f;
    m_Progress.kill();
    float seconds = std::clamp(to - m_Shown, 0.1f, 0.25f);
    m_Progress = tweenValue(
        this, [this] { return m_Shown; }, [this](float part) { showProgress(part); }, to, seconds);
    m_Progress.delay(DELAY).unscaled();
  }
  void showProgress(float part) {
    m_Shown = part;
    m_Bar->setAmount(part > 0 ? std::clamp(part, 0.1f, 1.0f) : 0);
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_Name, m_Level;
  Ref<Bar> m_Bar;
  Ref<Object> m_New;
  Ref<RewardGui> m_Reward;
  float m_Shown = 0;
  Subscription m_NameChanges;
  Tween m_Progress;
};
COMPONENT(PlayerInfoWP)

}  // namespace QV::Gui
