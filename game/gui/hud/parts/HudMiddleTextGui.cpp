// Tells a new player what to do in this mode. It stands there during the first seconds of his first battles.
#include "framework/gui/WindowKit.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/model/ModeSettings.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

// Decides once, on the first match update, whether a hint for the match's mode is due, and plays
// it as one timed sequence. OnUpdateGame raises a flag before it looks at anything else, so later
// updates return at once. textFor picks a translation key, and an empty key means no hint; DoShow
// fills the label and starts the fades. Disabling the component stops the sequence and hides the
// content but leaves the flag up, so the hint doesn't start again afterwards.
class HudMiddleTextGui : public Component {
 public:
  NEEDS(m_Localization, m_GameFlow, m_PlayerManager)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &HudMiddleTextGui::OnUpdateGame); }
  void OnUpdateGame(const Game::MatchView& match) {
    if (std::exchange(m_MiddleTextChecked, true)) return;
    const std::string_view text = textFor(match.frame.Config().gameType);
    const auto* hunt = match.frame.Config().modeData.as<HeadHunterModeData>();
    if (!text.empty()) DoShow(m_Localization->LocalizeFormat(std::string(text), hunt ? int(hunt->killsToWin) : 0));
  }
  void onDisabled() override { CleanUp(); }
  FIELDS(m_Content, m_Text)

 private:
  static constexpr int MATCHES_FOR_MIDDLE_NOTE = 2;
  static constexpr float HIDE_AFTER_TIME = 10, FADE = 0.35f;

  std::string_view textFor(GameType type) const {
    const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
    // Both sources are optional. Without them the number of battles played can't be looked up, and
    // the hint is left out.
    if (!mode || !m_PlayerManager) return "";
    const int played = m_PlayerManager->data.battleAnalytics().GetPlayerBattles(mode->analyticName());
    // With a limit of 2, a count of 0 or 1 for this mode lets the hint through, and a count of 2
    // stops it.
    if (played >= MATCHES_FOR_MIDDLE_NOTE) return "";
    switch (type) {
      case GameType::HeadHunter: return "ID_GameHudMiddleTextTdm";
      case GameType::Teambattle: return "ID_GameHudMiddleTextWipeout";
      case GameType::Plunder: return mode->isPvp() ? "" : "ID_GameHudMiddleTextRaid";
      case GameType::TeamDominance: return "ID_GameHudMiddleTextDominance";
      case GameType::Payload: return "ID_GameHudMiddleTextPayload";
      default: return "";
    }
  }
  void DoShow(const std::string& text) {
    m_Text->setText(text);
    // Counted from the end of the card, the hint takes 0.35 seconds to appear, stays for 10 and
    // fades for 1, so it is gone after 11.35 seconds.
    m_Showing = Sequence(this)
                    .wait(GameplayCard::LENGTH)  // the card that introduces the mode comes first
                    .append(fadeTo(*m_Content, 1, FADE))
                    .wait(HIDE_AFTER_TIME)
                    .append(fadeTo(*m_Content, 0, 1));
  }
  void CleanUp() {
    // Killed first, because a sequence that still ran would go on changing the alpha set below.
    m_Showing.kill();
    m_Content->setAlpha(0);
  }

  Ref<Group> m_Content;
  Ref<Label> m_Text;
  Ref<LocalizationModule> m_Localization;
  OptionalRef<IGameFlow> m_GameFlow;
  OptionalRef<Meta::PlayerManager> m_PlayerManager;
  bool m_MiddleTextChecked = false;
  Sequence m_Showing;
};
COMPONENT(HudMiddleTextGui)

}  // namespace QV::Gui
