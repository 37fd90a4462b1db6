// The teacher of the first battle. Its rules know how far the player is; he says what each step means on the screen.
#include "game/gui/hud/parts/GadgetButtonGui.h"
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
  void Constructor(Game::PlayerCamera& camera) { m_PlayerCamera = &camera; }
  void CheckAndActivate() override;
  void onFrame() override;

 private:
  void OnTutorialProgress(const EventTutorialProgress& event, int32_t tick);
  void OnTutorialStepProgress(const EventTutorialStepProgress& event, int32_t) {
    m_Overlay->CompleteCheckmarks(event.completed);
  }
  void say(TutorialProgress step, int parts);
  void showControls(TutorialProgress step);
  void teach(TutorialProgress step);
  bool shootsByHand() const;

  Ref<Game::PlayerCamera> m_PlayerCamera;
  TutorialProgress m_ProgressStep{};
};
COMPONENT(TutorialManager)

void TutorialManager::CheckAndActivate() {
  hear(&TutorialManager::OnTutorialProgress);
  hear(&TutorialManager::OnTutorialStepProgress);
  control("Weapon").show(false);
  HeldControl(*m_Menu->Get("MinimapWidget")->object().find("Frame")).show(false);
  m_Menu->Get<WeaponInfoWidget>()->HidePartsInBootcamp();
  for (AbilityButtonGui* button : m_Hud->object().all<AbilityButtonGui>())
    button->AbilityDone.add(this, [this] { goOn(); });
  onDash([this] { goOn(); });
  for (GadgetButtonGui* button : m_Hud->object().all<GadgetButtonGui>()) button->denyThrow = true;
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
  say(event.newStep, event.newSteps);
  showControls(event.newStep);
  teach(event.newStep);
  if (event.completedStep == STARTED) return;
  const int seconds = (tick - m_Game->config().rollbackWindow) / m_Game->config().updateRate;
  m_EventAggregator->Publish(Events::TutorialStepComplete{
      "Bootcamp_" + std::to_string(int(event.completedStep)) + "_" + std::string(nameOf(event.completedStep)),
      float(seconds)});
}

// ---- What he says

void TutorialManager::say(TutorialProgress step, int parts) {
  switch (step) {
    case STARTED:
    case SPAWN_STEP:
    case COLLECT_COINS_STEP:  // the step before has said it
    case WAIT_BEFORE_ABILITY_STEP:
    case WAIT_BEFORE_GRENADE_STEP:
    case DRIVE_CAR_CROSS_BRIDGE: return;
    case DONE: return m_Overlay->SetMainCompleted(true);
    default: break;
  }
  std::string id = "ID_BOOTCAMP_" + std::string(nameOf(step == MOVE_ISLAND_FAKE_STEP ? COLLECT_COINS_STEP : step));
  if (step == KILL_1ST_ZOMBIE_STEP && shootsByHand()) id += "_MANUAL";
  if (step == DASH_GRENADE_STEP && hasDashButton()) id += "_BUTTON";
  m_Overlay->AnimateCompleteSequence(Text(id), parts);
}

// ---- What he lets the player use

void TutorialManager::showControls(TutorialProgress step) {
  auto from = [&](std::string_view name, TutorialProgress first) {
    HeldControl held = control(name);
    held.show(step >= first);
    held.allow(step >= first);
  };
  from("Shoot", MOVE_TOWARDS_1ST_ZOMBIE_STEP);
  from("Gadget1", GADGET_TAKE_STEP);
  from("Gadget2", GADGET_TAKE_STEP);
  from("Ability", MOVE_ARENA_STEP);  // and before that when it is taught
  from("Dash", DASH_GRENADE_STEP);
  from("Craft", CRAFT_CAR);
  from("EnterCar", ENTER_CAR);
  from("LeaveCar", DONE);
  from("Mates", REVIVE_ALLY);
  from("WayPointers", REVIVE_ALLY);
  m_Menu->Get<WeaponInfoWidget>()->forceHidden = step < MOVE_TOWARDS_1ST_ZOMBIE_STEP;
  m_SwipeDash->contolState = step >= DASH_GRENADE_STEP ? Game::ControlState::Allowed : Game::ControlState::Deny;
  m_Mover->denyControl = step == GADGET_USE_STEP || step == CRAFT_CAR;
}

// ---- What he shows

void TutorialManager::teach(TutorialProgress step) {
  switch (step) {
    case SPAWN_STEP: delayedCall(this, 0.5f, [this] { m_Input->DoCommand(SpawnCommand{.doSpawn = true}); }); break;
    case COLLECT_COINS_STEP:
    case WAIT_BEFORE_GRENADE_STEP: m_PlayerCamera->ShakeCamera(); break;
    case KILL_1ST_ZOMBIE_STEP:
      if (shootsByHand()) pointAt("Shoot");
      break;
    case GADGET_USE_STEP: pointAt("Gadget1"); break;
    case ABILITY_STEP:
      delayedCall(this, 1.25f, [this] {
        if (m_ProgressStep != ABILITY_STEP) return;  // all are beaten already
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
    case ENTER_CAR: pointAt("EnterCar"); break;
    default: break;
  }
}

// Who doesn't move though he should sees how to.
void TutorialManager::onFrame() {
  if (!m_Game) return;
  const bool mustWalk = !m_Mover->denyControl && TutorialStage::goal(Game::Moment(*m_Game).now);
  showStickHand(mustWalk, m_ProgressStep == MOVE_STEP ? 0.5 : 4);
}

}  // namespace QV::FTUE
