// The teacher of the second battle: how to collect coins, and what to do in danger. He stops the match for a lesson
// only when the player needs it.
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/hud/parts/GivesWay.h"
#include "game/gui/start/BaseTutorialManager.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::FTUE {

class Tutorial2Manager : public BaseTutorialManager {
 public:
  void Constructor(Game::SimGuiUpdater& updater, PlayerInput::PlayerInput& input) {
    m_AnyTouch.emplace(input, -1);
    m_AnyTouch->ButtonPressed.add(this, [this] { endEnemyPause(); });
    updater.Register(*this, &Tutorial2Manager::WaitForGrenadeAim);
    updater.Register(*this, &Tutorial2Manager::LowHpCheck);
  }
  void CheckAndActivate() override;
  void onFrame() override;

 private:
  void OnProgress(const EventTutorial2Progress& event, int32_t);
  void OnZombieAmbush(const EventAmbushStart&, int32_t) { start(CheckAndForceSwipe()); }
  void onDashUsed(const EventDashUsed& event, int32_t) { m_DashUsed += event.player == PlayerRef(0); }
  void WaitForGrenadeAim(const Game::MatchView& match);
  void LowHpCheck(const Game::MatchView& match);
  void holdBack(bool isHeld);
  Routine land();
  Routine CheckAndForceSwipe();
  Routine announceRace();
  void announceEnemies();
  void endEnemyPause();
  void endLesson();
  void tell(std::string_view step) { m_EventAggregator->Publish(Events::Tutorial2Progress{std::string(step)}); }

  std::optional<PlayerInput::VirtualButtonInGame> m_AnyTouch;  // ends the pause in which enemies are announced
  double m_PausedAt = 0;
  int m_DashUsed = 0;
  ::Tutorial2Progress m_Phase{};
  bool m_MustThrow = false;  // the player is to throw the grenade as soon as an enemy is near
};
COMPONENT(Tutorial2Manager)

void Tutorial2Manager::CheckAndActivate() {
  hear(&Tutorial2Manager::OnProgress);
  hear(&Tutorial2Manager::OnZombieAmbush);
  hear(&Tutorial2Manager::onDashUsed);
  control("Weapon").show(false);
  control("Coins").show(false);
  for (AbilityButtonGui* button : m_Hud->object().all<AbilityButtonGui>())
    button->AbilityDone.add(this, [this] { endLesson(); });
  onDash([this] { endLesson(); });
  start(land());
}

// Lets the player land where his first coins lie. In the first seconds the match only accepts a place to land, and
// later only the command to land there. So commands are sent until he has landed.
Routine Tutorial2Manager::land() {
  for (; m_Game; co_await seconds(0.5)) {
    const Frame& f = Game::Moment(*m_Game).now;
    const PlayerHolder& hero = f.Global().playerHolders[m_Game->localSlot(0)];
    const auto& starts = f.Config().modeData.playerPrespawnsPositions;
    if (hero.state == PlayerState::Live) co_return;
    const Vec2 place = starts.empty() ? hero.spawnPosition : starts.front();
    m_Input->DoCommand(SpawnCommand{.position = place, .doSpawn = f.Config().ToPrespawnTime(f, hero) < 0});
  }
}

void Tutorial2Manager::OnProgress(const EventTutorial2Progress& event, int32_t) {
  using enum ::Tutorial2Progress;
  m_Phase = event.toStep;
  tell(nameOf(m_Phase));
  m_MustThrow = m_Phase == ThrowGrenade;
  holdBack(m_MustThrow);
  switch (m_Phase) {
    case GoForGrenade: return m_Overlay->AnimateShow(translated("ID_TUTORIAL2_TAKE_GRENADE"), 0);
    case ThrowGrenade: return m_Overlay->AnimateCompleteSequence(translated("ID_TUTORIAL2_USE_GRENADE"), 0);
    case PlayAlone: start(announceRace()); return;
    case PlayWithEnemies: return announceEnemies();
    default: m_Overlay->SetMainCompleted(true);
  }
}

// First a card says what to do, then the guide says why.
Routine Tutorial2Manager::announceRace() {
  constexpr float TO_READ = 5;  // seconds
  const auto isFree = [this] { return m_Phase == ::Tutorial2Progress::PlayAlone && !isPaused(); };
  m_Hud->ShowCoinGoal();
  co_await seconds(GameplayCard::LENGTH);
  if (!isFree() || m_Overlay->haveHintShown()) co_return;  // a lesson has come between
  m_Overlay->AnimateShow(translated("ID_TUTORIAL2_COLLECT_COINS"), 0);
  co_await seconds(TO_READ);
  if (isFree()) m_Overlay->SetMainCompleted(true);
}

// ---- Rivals come

void Tutorial2Manager::announceEnemies() {
  goOn();
  m_Overlay->AnimateCompleteSequence(translated("ID_TUTORIAL2_ENEMY_SPAWN"), 0, true);
  pause();
  m_PausedAt = Time::unscaledNow();
  m_AnyTouch->setEnabled(true);
}

// A touch right after the announcement doesn't end the pause: the player touched the screen before he could read it.
void Tutorial2Manager::endEnemyPause() {
  constexpr double TO_READ = 0.8;  // seconds
  if (Time::unscaledNow() < m_PausedAt + TO_READ) return;
  m_AnyTouch->setEnabled(false);
  endLesson();
  delayedCall(this, 0.7f, [this] {  // the guide's panel covers "Coins" until the panel has slid away
    Object& list = control("Coins").object();
    control("Coins").show(true);
    keepWhole(list, BootcampOverlay::RAID_INFO_LENGTH);
    const auto corners = list.find("Records")->rect()->worldCorners();
    m_Overlay->ShowRaidInfoTooltip((corners[0] + corners[3]) / 2);
  });
}

// ---- Lessons

void Tutorial2Manager::endLesson() {
  if (!isPaused()) return;
  goOn();
  m_Overlay->SetMiddleText("");
  m_Overlay->SetMainCompleted(true);
}

void Tutorial2Manager::holdBack(bool isHeld) {
  m_Mover->denyControl = isHeld;
  m_SwipeDash->contolState = isHeld ? Game::ControlState::Deny : Game::ControlState::Allowed;
  for (const char* name : {"Gadget1", "Gadget2", "Dash"}) control(name).allow(!isHeld);
}

// The player has a grenade, and learns to throw it once there is somebody to throw it at.
void Tutorial2Manager::WaitForGrenadeAim(const Game::MatchView& match) {
  const auto* aimer = match.get<GrenadeAimer>();
  const auto* hero = match.get<PlayerAbilityManager>();
  if (!m_MustThrow || isPaused() || !aimer || !hero) return;
  if (!match.frame.exists(aimer->grenadeAimed) || hero->gadgetTimers[size_t(GadgetType::Grenade)] > 0) return;
  GadgetButtonGui* button = grenadeButton();
  if (!button) return;
  m_MustThrow = false;
  holdBack(false);
  pause();
  pointAt(button->object());
}

// Whoever hasn't dashed yet learns it when a horde is upon him.
Routine Tutorial2Manager::CheckAndForceSwipe() {
  co_await seconds(2);
  while (m_DashUsed == 0 && (m_Overlay->haveHintShown() || isPaused())) co_await nextFrame();
  if (m_DashUsed > 0 || !m_Game || !isAlive()) co_return;
  tell("DoDash");
  m_Overlay->AnimateShow(translated("ID_TUTORIAL2_DASH"), 0);
  pause();
  teachDash();
}

// Whoever is badly hurt learns what his medkit is for.
void Tutorial2Manager::LowHpCheck(const Game::MatchView& match) {
  const auto* live = match.get<LiveData>();
  const auto* hero = match.get<PlayerAbilityManager>();
  if (!match.isLocal || !live || !hero || live->hp == 0 || live->hp > live->maxHP / 2) return;
  if (m_Phase < ::Tutorial2Progress::PlayAlone) return;
  if (isPaused() || m_Overlay->haveHintShown() || hero->gadgetTimers[size_t(GadgetType::Medkit)] > 0) return;
  for (size_t slot = 0; slot < hero->takenGadgets.size(); slot++) {
    if (hero->takenGadgets[slot].gadgetType != GadgetType::Medkit) continue;
    tell("UseMedkit");
    m_Overlay->AnimateShow(translated("ID_TUTORIAL2_USE_MEDKIT"), 0);
    pause();
    return pointAt("Gadget" + std::to_string(slot + 1));
  }
}

void Tutorial2Manager::onFrame() {
  if (m_Game) showStickHand(isAlive() && !isPaused(), 5);
}

}  // namespace QV::FTUE
