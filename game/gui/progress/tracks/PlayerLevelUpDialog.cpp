#include "framework/device/SoundsManager.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/gui/widgets/Score.h"
#include "game/progression/ProgressNotices.h"

namespace QV::Gui {

// Shows how the player rises to a new level, and what that brings. The level counts once he has claimed it.
class PlayerLevelUpDialog : public GUIDialog {
 public:
  NEEDS(m_PlayerManager)
  void ShowFor(const Events::OpenPlayerLevelUp& wanted) {
    m_IsClaimed = wanted.isClaimed;
    ShowDialog();
  }

  void Initialize() override {
    if (m_IsClaiming) return;  // claiming raises the level, but the dialog keeps showing the old one
    const int level = m_PlayerManager->data.playerLevel();
    m_LevelOld->setText(NumberFormatting::Format(level));
    m_LevelNew->setText(NumberFormatting::Format(level + 1));
    m_Reward = m_PlayerManager->data.PeekRewardForLevel(level);
    m_RewardBox->show(m_Reward);
    m_Title->setText(translated("ID_LevelXReached", level + 1));
  }
  void onEnabled() override {
    m_IsClaiming = false;
    GUIDialog::onEnabled();
    if (m_SoundsManager) m_SoundsManager->MuteMusic(true);
    play();
  }
  void onDisabled() override {
    m_Animation.kill();
    if (m_SoundsManager) m_SoundsManager->MuteMusic(false);
    if (m_IsClaimed) m_IsClaimed->complete(false);  // no effect if it is complete already
    GUIDialog::onDisabled();
  }

  void skip() {
    if (m_SoundsManager) m_SoundsManager->MuteSoundEffects(true, SoundLayers::GUI_PLAYER_LEVELUP_LAYER);
    m_Animation.complete();
  }
  void claim() { (void)claimAsync(); }
  void OnBack() override {
    if (m_Animation.isPlaying()) skip();
    else claim();
  }
  FIELDS(m_Title, m_LevelOld, m_LevelNew, m_Plate, m_Way, m_Filled, m_Old, m_OldText, m_New, m_NewText, m_White,
         m_Inner, m_Outer, m_Beams, m_Glow, m_RewardPart, m_RewardBox, m_Continue, m_Claim, m_Skip, m_StartMusicSound,
         m_ProgressBarSound, m_RewardAppearSound, m_ClaimRewardButtonAppearSound)

 private:
  // A bar leads from the old badge to the new one, which swells and bursts into another colour; then the badge sinks
  // below the reward.
  void play() {
    using enum Score::Change;
    // BAR is half the bar's length. REWARD and BUTTON are the heights at which the reward and the button come to rest.
    constexpr float BAR = 380, REWARD = 120, BUTTON = 160;
    constexpr float ARRIVES = 18, SWELLS = 35, BURSTS = 44, SINKS = 80.5f, GIFT = 89.5f, CLAIM = 101;
    Score::begin({{0, *m_Glow, Size, 0},
                  {0, *m_Beams, Alpha, 0},
                  {0, *m_Beams, Size, 0},
                  {0, *m_RewardPart, Alpha, 0},
                  {0, *m_RewardPart, Y, REWARD},
                  {0, *m_Way, Height, 0},
                  {0, *m_Old, Size, 0},
                  {0, *m_Old, X, 0},
                  {0, *m_OldText, Size, 0},
                  {0, *m_New, Size, 1},
                  {0, *m_New, X, 1100},
                  {0, *m_New, Y, REWARD},
                  {0, *m_NewText, Size, 1},
                  {0, *m_White, Alpha, 0},
                  {0, *m_Inner, Alpha, 0},
                  {0, *m_Outer, Alpha, 0},
                  {0, *m_Inner, Size, 1},
                  {0, *m_Outer, Size, 1},
                  {0, *m_Continue, Y, BUTTON - 750},
                  {0, *m_Continue, Alpha, 0}});
    m_Plate->setColor(*paletteColor("friend"));
    m_Filled->setAmount(0);
    m_Claim->setInteractable(false);
    m_Skip->setActive(true);

    m_Animation.start(*this, 30);
    m_Animation.add({{0, *m_Old, Size, 1, 12, Ease::OutBack},
                     {2, *m_Way, Height, 1, 12, Ease::OutBack},
                     {4, *m_OldText, Size, 1, 12, Ease::OutBack},
                     {ARRIVES, *m_Old, X, -BAR, 17},
                     {ARRIVES, *m_New, X, 0, 17},
                     {SWELLS, *m_New, Size, 1.8f, 7},
                     {36, *m_NewText, Size, 1.4f, 7, Ease::InQuad},
                     {42, *m_Glow, Size, 2, 4},
                     {43, *m_New, Size, 1, 2},
                     {BURSTS, *m_NewText, Size, 1, 2},
                     {46, *m_Glow, Size, 1, 6},
                     {BURSTS, *m_Beams, Alpha, 1, 4},
                     {BURSTS, *m_Beams, Size, 1, 4},
                     {BURSTS, *m_White, Alpha, 1, 2},
                     {BURSTS, *m_Inner, Alpha, 0.6f, 0.1f},
                     {BURSTS, *m_Outer, Alpha, 0.4f, 0.1f},
                     {BURSTS, *m_Outer, Size, 3, 5},
                     {BURSTS, *m_Inner, Size, 3, 17},
                     {44.5f, *m_Outer, Alpha, 0, 5},
                     {44.5f, *m_Inner, Alpha, 0, 17},
                     {46.5f, *m_White, Alpha, 0, 1},
                     {47.5f, *m_New, Size, 1.25f, 3},
                     {50.5f, *m_New, Size, 1, 30},
                     {SINKS, *m_Way, Height, 0, 5},
                     {SINKS, *m_Old, Size, 0, 5},
                     {85.5f, *m_Glow, Size, 0, 5},
                     {GIFT, *m_New, Y, -330, 20, Ease::InOutCubic},
                     {GIFT, *m_New, Size, 0.5f, 10},
                     {GIFT, *m_RewardPart, Alpha, 1, 5},
                     {GIFT, *m_RewardPart, Y, REWARD + 120, 5},
                     {95, *m_RewardPart, Y, REWARD, 5},
                     {CLAIM, *m_Continue, Alpha, 1, 1},
                     {CLAIM, *m_Continue, Y, BUTTON, 24, Ease::OutBack}});
    m_Animation.add(ARRIVES, tween(*m_Filled, &Image::amount, &Image::setAmount, 0.5f, m_Animation.seconds(18)));
    m_Animation.at(46, [this] { m_Plate->setColor(*paletteColor("epic")); });
    m_Animation.at(CLAIM + 24, [this] {
      m_Claim->setInteractable(true);
      m_Skip->setActive(false);
    });
    if (m_SoundsManager) m_SoundsManager->MuteSoundEffects(false, SoundLayers::GUI_PLAYER_LEVELUP_LAYER);
    sound(0, m_StartMusicSound);
    sound(ARRIVES, m_ProgressBarSound);
    sound(SINKS, m_RewardAppearSound);
    sound(116.5f, m_ClaimRewardButtonAppearSound);
  }
  void sound(float frame, const SoundEntryBase* entry) {
    m_Animation.at(frame, [this, frame, entry] {
      if (m_SoundsManager) m_SoundsManager->PlayMenuSound(entry, frame == 0, SoundLayers::GUI_PLAYER_LEVELUP_LAYER);
    });
  }

  // A hero whom the player gets is shown once more, in full size. A crate needs nothing here: DoLevelUpAsync()
  // publishes LootboxOpenedEvent, which opens its window.
  Task<> claimAsync() {
    if (!m_Claim->isInteractable()) co_return;
    m_Claim->setInteractable(false);
    m_IsClaiming = true;
    auto wait = Wait();
    const auto rewards = co_await m_PlayerManager->data.DoLevelUpAsync();
    // Published before this dialog closes. Otherwise the main screen would flash up between the two windows.
    if (rewards && m_Reward.type == Server::RewardType::HeroSkin)
      m_EventAggregator->Publish(Events::RewardsGranted{*rewards, m_Title->text()});
    HideDialog();
    if (m_IsClaimed) m_IsClaimed->complete(rewards.has_value());
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  Server::RewardDataRaw m_Reward;
  std::shared_ptr<Completion<bool>> m_IsClaimed;
  bool m_IsClaiming = false;
  Score m_Animation;
  Ref<Label> m_Title, m_LevelOld, m_LevelNew;
  Ref<Image> m_Plate, m_Filled;
  Ref<Group> m_Way, m_Old, m_OldText, m_New, m_NewText, m_White, m_Inner, m_Outer, m_Beams, m_Glow, m_RewardPart,
      m_Continue;
  Ref<RewardBoxGui> m_RewardBox;
  Ref<Button> m_Claim;
  Ref<Object> m_Skip;
  Ref<SoundEntryBase> m_StartMusicSound, m_ProgressBarSound, m_RewardAppearSound, m_ClaimRewardButtonAppearSound;
};
COMPONENT(PlayerLevelUpDialog)
OPERATION(PlayerLevelUpDialog, skip)
OPERATION(PlayerLevelUpDialog, claim)
OPENED_BY(PlayerLevelUpDialog, Events::OpenPlayerLevelUp)

}  // namespace QV::Gui
