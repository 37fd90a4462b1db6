// The teacher of the first battle. The match's rules know how far the player is; the teacher shows what each step asks
// of him.
#include "engine/core/Utf8.h"
#include "framework/modules/FPSModule.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/parts/PlayerAbilityButtonGui.h"
#include "game/gui/hud/parts/WeaponInfoWidget.h"
#include "game/gui/start/BaseTutorialManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/Events.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/TutorialStage.h"

namespace QV::FTUE {
using enum TutorialProgress;

class TutorialManager : public BaseTutorialManager {
 public:
  NEEDS(m_PlayerCamera, m_PlayerInput, m_FPSModule)
  void CheckAndActivate() override;
  void onFrame() override;

 private:
  void OnTutorialProgress(const EventTutorialProgress& event, int32_t tick);
  void OnTutorialStepProgress(const EventTutorialStepProgress& event, int32_t) {
    constexpr int HAS_UNDERSTOOD = 2;
    m_Overlay->CompleteCheckmarks(event.completed);
    if (event.completed == HAS_UNDERSTOOD) m_Overlay->SetMiddleText("");
  }
  std::string hintFor(TutorialProgress step) const;
  void say(TutorialProgress step, int parts);
  void showControls(TutorialProgress step);
  void teach(TutorialProgress step);
  void teachGrenade();
  Routine pointAtCarButton();
  bool shootsByHand() const;
  void OnMoveBegin(Vector2 tap);
  void markTime();
  Events::AnalyticsEvent measured(std::string name) const;

  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<PlayerInput::PlayerInput> m_PlayerInput;
  OptionalRef<FPSModule> m_FPSModule;
  TutorialProgress m_ProgressStep{};
  double m_BootcampStartTime = -1;  // when the player was first told to walk; -1: not yet
  size_t m_timeEventCount = 0;
  bool m_KnowsGrenade = false, m_IsAtCar = false;
};
COMPONENT(TutorialManager)

void TutorialManager::CheckAndActivate() {
  hear(&TutorialManager::OnTutorialProgress);
  hear(&TutorialManager::OnTutorialStepProgress);
  control("Weapon").show(false);
  HeldControl map(*m_Menu->Get("MinimapWidget")->object().find("Frame"));
  map.show(false);
  map.allow(false);
  m_Menu->Get<WeaponInfoWidget>()->HidePartsInBootcamp();
  for (AbilityButtonGui* button : m_Hud->object().all<AbilityButtonGui>())
    button->AbilityDone.add(this, [this] {
      goOn();
      if (m_ProgressStep != KILL_NPC_STEP && m_ProgressStep != ABILITY_STEP) return;
      m_Overlay->SetMiddleText("");
      endPointing();
    });
  onDash([this] { goOn(); });
  m_Mover->OnTapStart.add(this, [this](Vector2 tap) { OnMoveBegin(tap); });
  for (auto& button : m_GadgetButtons) button->denyThrow = true;
  showControls(STARTED);
}

bool TutorialManager::shootsByHand() const {
  const RuntimePlayer* player = Game::Moment(*m_Game).now.GetPlayerData(0);
  return !player || player->shootingType == ShootingVariant::Manual;
}

void TutorialManager::OnTutorialProgress(const EventTutorialProgress& event, int32_t tick) {
  m_ProgressStep = event.newStep;
  goOn();
  endPointing();
  if (event.newStep == MOVE_STEP) {
    m_BootcampStartTime = Time::now();
    delayedCall(this, 1, [this, parts = event.newSteps] {
      if (m_ProgressStep == MOVE_STEP) say(MOVE_STEP, parts);
    });
  } else if (event.newStep == GADGET_TAKE_STEP) {  // the gadget still flies out of the zombie
    constexpr float UNTIL_IT_LIES = 0.8f;
    delayedCall(this, UNTIL_IT_LIES, [this, parts = event.newSteps] {
      if (m_ProgressStep == GADGET_TAKE_STEP) say(GADGET_TAKE_STEP, parts);
    });
  } else say(event.newStep, event.newSteps);
  showControls(event.newStep);
  teach(event.newStep);
  if (event.completedStep == STARTED) return;
  const int seconds = (m_Game->deltaTime() * (tick - m_Game->config().rollbackWindow)).round();
  m_EventAggregator->Publish(Events::TutorialStepComplete{
      "Bootcamp_" + std::to_string(int(event.completedStep)) + "_" + std::string(nameOf(event.completedStep)),
      float(seconds)});
}

// ---- What the teacher says

// The letters on the keys that lie where a US keyboard has `keys`. If one of them isn't Latin, as on a Russian
// keyboard, these are `keys` themselves: most such keyboards show them, too.
static std::vector<std::string> lettersOn(const std::vector<std::string>& keys) {
  constexpr char32_t LATIN_END = 0x250;
  std::vector<std::string> letters;
  for (const std::string& key : keys) {
    const char32_t letter = engine::upperCase(Device::get().typedAt(key.front()));
    if (letter >= LATIN_END || engine::lowerCase(letter) == letter) return keys;
    letters.push_back(engine::utf8({&letter, 1}));
  }
  return letters;
}

// Tells how a step is done, while the guide says what is to be done.
std::string TutorialManager::hintFor(TutorialProgress step) const {
  if (Device::get().hasKeyboard) switch (step) {
      case MOVE_STEP: {
        const auto keys = lettersOn({"W", "A", "S", "D"});
        return translated("ID_BOOTCAMP_KEYS_WalkWith", keys[0], keys[1], keys[2], keys[3]);
      }
      case GADGET_USE_STEP: {
        const auto keys = lettersOn({"Q", "E"});
        return translated("ID_BOOTCAMP_KEYS_GadgetWith", keys[0], keys[1]);
      }
      case ABILITY_STEP: return translated("ID_BOOTCAMP_KEYS_Ability");
      default: break;
    }
  switch (step) {
    case MOVE_STEP: return translated("ID_BOOTCAMP_MIDDLETEXT_TapAndDragTheJoystick");
    case GADGET_TAKE_STEP: return translated("ID_BOOTCAMP_MIDDLETEXT_StandOnTurret");
    case WAIT_BEFORE_GRENADE_STEP: return translated("ID_BOOTCAMP_MIDDLETEXT_StandOnGrenade");
    case CRAFT_CAR: return translated("ID_BOOTCAMP_MIDDLETEXT_TapGlowingCraftButton");
    case REVIVE_ALLY: return translated("ID_BOOTCAMP_MIDDLETEXT_StandOnGhostToRevive");
    default: return "";
  }
}

void TutorialManager::say(TutorialProgress step, int parts) {
  m_Overlay->SetMiddleText(hintFor(step));
  switch (step) {
    case STARTED:
    case SPAWN_STEP:
    case COLLECT_COINS_STEP:  // MOVE_ISLAND_FAKE_STEP has already shown this step's text
    case DRIVE_CAR_CROSS_BRIDGE: return;
    case SWIPE_DONE_FAKE_STEP:
    case WAIT_BEFORE_ABILITY_STEP:
    case WAIT_BEFORE_GRENADE_STEP:
    case DONE: return m_Overlay->SetMainCompleted(true);
    default: break;
  }
  std::string id = "ID_BOOTCAMP_" + std::string(nameOf(step == MOVE_ISLAND_FAKE_STEP ? COLLECT_COINS_STEP : step));
  if (step == SWIPE_STEP) id = "ID_BOOTCAMP_SwipeToDashAway";
  if (step == KILL_1ST_ZOMBIE_STEP && shootsByHand()) id += "_MANUAL";
  if (step == DASH_GRENADE_STEP && dashesByButton()) id += "_BUTTON";
  const bool isUrgent = step == SWIPE_STEP || step == ABILITY_STEP || step == DASH_GRENADE_STEP;
  isUrgent ? m_Overlay->AnimateShow(translated(id), parts) : m_Overlay->AnimateCompleteSequence(translated(id), parts);
}

// ---- What the teacher lets the player use

void TutorialManager::showControls(TutorialProgress step) {
  const auto give = [&](std::string_view name, bool isHis) {
    HeldControl held = control(name);
    held.show(isHis);
    held.allow(isHis);
  };
  const auto from = [&](std::string_view name, TutorialProgress first) { give(name, step >= first); };
  // In the steps about the car, the match ignores the hero's ability, so its button is hidden.
  const bool isAboutCar = step >= CRAFT_CAR && step <= KILL_BOSS;
  from("Shoot", MOVE_TOWARDS_1ST_ZOMBIE_STEP);
  from("Gadget1", GADGET_TAKE_STEP);
  from("Gadget2", GADGET_TAKE_STEP);
  give("Ability", step >= MOVE_ARENA_STEP && !isAboutCar);  // teach() shows it earlier, for its own lesson
  from("Dash", DASH_GRENADE_STEP);
  from("Craft", CRAFT_CAR);
  from("EnterCar", ENTER_CAR);
  from("LeaveCar", DONE);
  from("Mates", REVIVE_ALLY);
  from("WayPointers", REVIVE_ALLY);
  m_Menu->Get<WeaponInfoWidget>()->forceHidden = step < MOVE_TOWARDS_1ST_ZOMBIE_STEP;
  m_SwipeDash->contolState = step >= DASH_GRENADE_STEP ? Game::ControlState::Allowed : Game::ControlState::Deny;
  if (step == SWIPE_STEP) {  // the player can only dash, and only where the hand shows
    control("Dash").show(true);
    control("Dash").allow(true);
    m_SwipeDash->contolState = Game::ControlState::Limited;
    m_SwipeDash->acceptDirection = {1, 1};
  }
  m_Mover->denyControl = step == SWIPE_STEP || step == GADGET_USE_STEP || step == CRAFT_CAR;
}

// ---- What the teacher shows

void TutorialManager::teach(TutorialProgress step) {
  switch (step) {
    case SPAWN_STEP:
      m_Overlay->SetLeftHand(shootsByHand());
      m_Overlay->SetMirrored(isLeftHanded());
      m_Overlay->AnimateShow(BootcampVariant::Introduction);
      delayedCall(this, 0.5f, [this] { m_Input->DoCommand(SpawnCommand{.doSpawn = true}); });
      break;
    case SWIPE_STEP: teachDash(); break;
    case SWIPE_DONE_FAKE_STEP:
    case COLLECT_COINS_STEP:
    case WAIT_BEFORE_GRENADE_STEP: m_PlayerCamera->ShakeCamera(); break;
    case KILL_1ST_ZOMBIE_STEP:
      if (!shootsByHand()) break;
      pointAt("Shoot");
      m_Overlay->handHelper().PrepareForStaticAndShow(control("Shoot").object());
      break;
    case GADGET_USE_STEP: pointAt("Gadget1"); break;
    case ABILITY_STEP:
      delayedCall(this, 1.25f, [this] {
        if (m_ProgressStep != ABILITY_STEP) return;  // all enemies are beaten already
        control("Ability").show(true);
        control("Ability").allow(true);
        pause();
        pointAt("Ability");
      });
      break;
    case DASH_GRENADE_STEP:
      pause();
      teachDash();
      break;
    case CRAFT_CAR: pointAt("Craft"); break;
    case ENTER_CAR: start(pointAtCarButton()); break;
    default: break;
  }
}

// A grenade lies where the arena begins. The player may take it at once, in the fight, or never.
void TutorialManager::teachGrenade() {
  GadgetButtonGui* button = grenadeButton();
  if (!button) return;
  // The player has taken the grenade, so the hint to take it goes. He learns to throw it in KILL_NPC_STEP.
  if (m_ProgressStep == WAIT_BEFORE_GRENADE_STEP) return m_Overlay->SetMiddleText("");
  m_KnowsGrenade = true;
  m_Overlay->SetMiddleText(translated("ID_BOOTCAMP_MIDDLETEXT_TapGrenade"));
  pointAt(button->object());
}

// The button is there while the player stands beside the car.
Routine TutorialManager::pointAtCarButton() {
  Ref<PlayerInput::ButtonInGame> button = control("EnterCar").object().below<PlayerInput::ButtonInGame>();
  for (; button && m_ProgressStep == ENTER_CAR; co_await nextFrame()) {
    if (std::exchange(m_IsAtCar, button->enabled()) == button->enabled()) continue;
    m_IsAtCar ? pointAt("EnterCar") : endPointing();
  }
  m_IsAtCar = false;
}

// ---- How the player gets on with the stick

Events::AnalyticsEvent TutorialManager::measured(std::string name) const {
  const auto* fps = m_FPSModule ? m_FPSModule->GetCounter<FPSCounter>() : nullptr;
  return {std::move(name),
          {{"mover_taps", m_Mover->totalTaps},
           {"mover_from_move", m_Mover->tapsFromMove},
           {"total_taps", m_PlayerInput->totalTapCount()},
           {"fps_avarge", fps ? fps->averageFPS() : 0}}};
}

void TutorialManager::OnMoveBegin(Vector2 tap) {
  if (m_ProgressStep > MOVE_STEP) return;
  Events::AnalyticsEvent event = measured("bootcamp_taps");
  event.parameters.emplace_back("bootcamp_time", Time::now() - m_BootcampStartTime);
  event.parameters.emplace_back("x", tap.x / float(Screen::get().width));
  event.parameters.emplace_back("y", tap.y / float(Screen::get().height));
  m_EventAggregator->Publish(event);
}

void TutorialManager::markTime() {
  static constexpr int times[] = {2, 3, 4, 10, 15};  // seconds
  if (m_BootcampStartTime < 0 || m_timeEventCount == std::size(times)) return;
  const int time = times[m_timeEventCount];
  if (Time::now() <= m_BootcampStartTime + time) return;
  m_timeEventCount++;
  Events::AnalyticsEvent event = measured("bootcamp_" + std::to_string(time) + "s");
  event.parameters.emplace_back("current_step", std::string(nameOf(m_ProgressStep)));
  m_EventAggregator->Publish(event);
}

void TutorialManager::onFrame() {
  if (!m_Game) return;
  markTime();
  const bool isAboutGrenade = m_ProgressStep == WAIT_BEFORE_GRENADE_STEP || m_ProgressStep == KILL_NPC_STEP;
  if (isAboutGrenade && !m_KnowsGrenade) teachGrenade();
  const bool mustWalk = !m_Mover->denyControl && !m_IsAtCar && TutorialStage::goal(Game::Moment(*m_Game).now);
  // Shows how to use the stick, once the player hasn't touched the stick for the given number of seconds.
  showStickHand(mustWalk, m_ProgressStep == MOVE_STEP ? 0.5 : 4);
}

}  // namespace QV::FTUE
