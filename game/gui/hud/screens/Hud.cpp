#include "game/gui/hud/screens/Hud.h"

#include "framework/gui/WindowKit.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/hud/parts/HapticFeedbackButton.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/parts/TapIndicator.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/view/HudCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

namespace QV::Gui {

COMPONENT(ShownIn)
COMPONENT(WaitsForIntro)
COMPONENT(Hud)

static constexpr int UPDATE_EVERY = 20;  // frames of the match

void ShownIn::OnUpdateGame(const Game::MatchView& match) {
  if (std::exchange(m_IsDecided, true)) return;
  object().setActive(std::ranges::find(m_GameTypes, match.frame.Config().gameType) != m_GameTypes.end());
}

void Hud::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &Hud::OnUpdateGame, UPDATE_EVERY);
  updater.Register(*this, &Hud::showSignsToLanded);
}

void Hud::Initialize() {
  m_IsLaid = false;
  m_Controls->Hide();
  m_RunAwayFromZone->setActive(false);
}

static bool isInDanger(const Game::MatchView& match, Vec2 place) {
  const auto* circle = match.frame.Global().mapData.data.get<ReducingData>();
  return (circle && distance(place, circle->usedCenter) >= circle->radius) ||
         mapData(match.frame).IsInsideOffmapPart(place);
}

void Hud::OnUpdateGame(const Game::MatchView& match) {
  if (!std::exchange(m_IsLaid, true)) lay(match);
  const auto* place = match.get<Transform2D>();
  m_RunAwayFromZone->setActive(match.isLocal && place && isInDanger(match, place->Position));
  const auto* hero = match.get<PlayerAbilityManager>();
  const bool isSteering = hero && hero->controlledEntity;
  if (std::exchange(m_OpacityElementsFaded, isSteering) != isSteering) dim(isSteering);
}

// Lays out the controls: each way to shoot has its own buttons.
void Hud::lay(const Game::MatchView& match) {
  introduce(match);
  const auto* aim = match.get<AimData>();
  const auto* hero = match.get<PlayerCharacter>();
  m_IsLaid = aim && hero;  // else the hero hasn't landed yet
  if (m_IsLaid) m_Controls->Show(aim->shootingMethod == ShootingVariant::Manual, hero->buttonDash());
}

static bool hasLanded(const Game::MatchView& match) {
  const auto* live = match.get<LiveData>();
  return live && live->hp > 0;
}

void Hud::introduce(const Game::MatchView& match) {
  const bool isBack = match.game.initialTick() > 0;  // the player returns to a fight that he knows
  if (std::exchange(m_GameplayIntroPlayed, true) || isBack) return;
  struct Intro {
    GameType type;
    const char *picture, *text;
  };
  static constexpr Intro INTROS[] = {
      {GameType::Deathmatch, "intro-battleroyale", "ID_BattleRoyaleIntro"},
      {GameType::TeamDeathmatch, "intro-battleroyale", "ID_HowToPlayLastPair"},
      {GameType::HeadHunter, "intro-tdm", "ID_GetXKillsAsATeam"},
      {GameType::Teambattle, "intro-wipeout", "ID_WIPEOUT_ROUND_START_TOP"},
      {GameType::TeamDominance, "intro-dominance", "ID_DOMINANCE_ROUND_START_TOP"},
      {GameType::Tournament, "intro-tournament", "ID_TOURNAMENT_ROUND_START_TOP"},
      {GameType::Plunder, "intro-plunder", "ID_CollectCoinsExc"},
      {GameType::Payload, "intro-payload", "ID_PAYLOAD_ROUND_START_TOP"},
      {GameType::Survival, "intro-survival", "ID_SurvivalIntro"},
  };
  const RuntimeConfig& config = match.frame.Config();
  const auto intro = std::ranges::find(INTROS, config.gameType, &Intro::type);
  if (intro == std::end(INTROS)) return;
  const auto* hunt = config.modeData.as<HeadHunterModeData>();
  const auto* horde = match.frame.Global().modeSpecific.get<SurviveGame>();
  const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  const bool isRaid = config.gameType == GameType::Plunder && !config.canShootOtherPlayers;
  const bool isRoyale = config.gameType == GameType::Deathmatch || config.gameType == GameType::TeamDeathmatch;
  const bool isSmall = isRoyale && mode && mode->config.Role.find("small") != std::string::npos;
  present(isRaid    ? "intro-raid"
          : isSmall ? "intro-mayhem"
                    : intro->picture,
          translated(intro->text, hunt    ? int(hunt->killsToWin)
                                  : horde ? int(horde->toKill)
                                          : 0));
  m_AreSignsWaiting = !hasLanded(match);
  if (m_AreSignsWaiting) m_HudCamera->HideHud(true);
}

void Hud::present(std::string_view picture, const std::string& text) {
  m_Intro->Show(picture, text);
  m_InitialSequence.kill();
  m_InitialSequence = Sequence(this);
  for (Group* part : waiting()) {
    part->setAlpha(0);
    m_InitialSequence.insert(GameplayCard::LENGTH, fadeTo(*part, 1, 0.3f));
  }
}

// The introduction hides the names and bars of all heroes. They come back once the player's hero has landed, as he
// needs them in a fight.
void Hud::showSignsToLanded(const Game::MatchView& match) {
  if (m_AreSignsWaiting && hasLanded(match)) showSigns();
}

void Hud::showSigns() {
  if (std::exchange(m_AreSignsWaiting, false)) m_HudCamera->ShowHud(false);
}

void Hud::ShowCoinGoal() { present("intro-plunder", translated("ID_CollectCoinsExc")); }

std::vector<Group*> Hud::waiting() const {
  std::vector<Group*> groups{m_MainElements};
  for (auto* part : object().parent()->all<WaitsForIntro>()) groups.push_back(part->get<Group>());
  return groups;
}

// If the introduction is still running, ends it and shows everything that it has hidden.
void Hud::onDisabled() {
  GUIScreen::onDisabled();
  m_InitialSequence.kill();
  for (Group* part : waiting()) part->setAlpha(1);
  showSigns();
  m_Intro->CleanUp();
}

void Hud::dim(bool isDimmed) {
  m_Dimming.kill();
  m_Dimming = fadeTo(*m_OpacityElements, isDimmed ? 0.33f : 1, 0.25f);
  for (auto* button : m_OpacityElements->object().all<HapticFeedbackButton>())
    button->TemporaryDisabledHaptics = isDimmed;
}

// The mark where a thumb may rest is shown until a thumb touches the stick.
void Hud::onFrame() {
  const bool isInUse = m_DummyForceHidden || m_MoveIndicator->inactiveTime() < 0.01f;
  m_DummyControls->setAlpha(isInUse ? 0 : std::min(1.f, m_DummyControls->alpha() + Time::delta() * 4));
}

}  // namespace QV::Gui
