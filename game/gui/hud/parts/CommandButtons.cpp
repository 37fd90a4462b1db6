// Buttons that appear only when they can be used: to get into a car, to get out of it, and to fly off with the hook.
#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "framework/device/PlayerInput.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/input/LocalInput.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using namespace engine;

// Subclasses call offer() in their updates to show or hide the button, and name the command that a
// press sends.
class CommandButtonBase : public Component {
 public:
  NEEDS(m_LocalInput)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &CommandButtonBase::OnUpdateGame); }
  void onCreated() override {
    m_Button->ButtonPressed.add(this, [this] { OnClick(); });
  }
  void onEnabled() override {
    // Out of use and invisible until an update offers it.
    m_Button->setEnabled(false);
    m_Look->setAlpha(0);
  }
  void onDisabled() override {
    m_Tween.kill();
    // Must agree with the alpha that onEnabled() sets. If it stayed at 1, fade(1) would see no
    // change and the button would remain invisible.
    m_Opacity = 0;
  }
  FIELDS(m_Button, m_Look)

 protected:
  virtual void OnUpdateGame(const Game::MatchView& match) = 0;
  virtual Command GetCommand() const = 0;
  virtual void OnClick() { m_LocalInput->DoCommand(GetCommand()); }

  void offer(bool isOffered, float opacity = 1) {
    fade(isOffered ? opacity : 0);
    // Presses stop at once, while the look still fades out.
    m_Button->setEnabled(isOffered);
  }
  Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;

 private:
  void fade(float opacity) {
    // m_Opacity is the goal, not the current alpha. Updates repeat the same goal, and restarting
    // the tween each time would slow the fade.
    if (std::exchange(m_Opacity, opacity) == opacity) return;
    m_Tween.kill();
    // The time depends on the distance: 0.3 s from 0 to 1, but 0.06 s from 0.8 to 1.
    m_Tween = fadeTo(*m_Look, opacity, std::abs(opacity - m_Look->alpha()) * 0.3f);
  }
  Ref<Game::LocalInput> m_LocalInput;
  Ref<Group> m_Look;
  Tween m_Tween;
  float m_Opacity = 0;
};
COMPONENT(CommandButtonBase)

// ---- The hook

class GrappingHookButtonGui : public CommandButtonBase {
 public:
  bool forceHidden = false;
  FIELDS(m_Progress, m_Icon)

 protected:
  Command GetCommand() const override { return UseHookCommand{}; }
  void OnClick() override {
    // While the hook recharges the button is visible and enabled, so the press has to be refused
    // here.
    if (m_IsReady) CommandButtonBase::OnClick();
  }
  void OnUpdateGame(const Game::MatchView& match) override {
    const RuntimeConfig& config = match.frame.Config();
    const auto* hero = match.get<PlayerCharacter>();
    const bool isOffered = !forceHidden && match.isLocal && config.CanHook() && hero && hero->canGrappingHook() &&
                           !hero->usedGrappingHook();
    // Frames until the hook is ready: 60 if it is allowed at frame 1300 and this is 1240.
    // isOffered also guarantees that hero isn't null.
    const int left = isOffered ? hero->canHookOnFrame - match.frame.Number : 0;
    m_IsReady = left < 1;
    offer(isOffered, m_IsReady ? 1 : 0.8f);
    if (!isOffered) return;
    m_Progress->setAmount(m_IsReady ? 0 : Game::partOf(match.frame.DeltaTime() * left, config.hookCooldown));
    const float goal = m_IsReady ? 1 : 0.4f, step = Time::delta() / 0.3f;
    // Moves towards the goal by at most one step, so it can't overshoot. At this rate the way from
    // 1 to 0.4 takes 0.18 s.
    m_Icon->setAlpha(m_Icon->alpha() + std::clamp(goal - m_Icon->alpha(), -step, step));
  }

 private:
  Ref<Image> m_Progress, m_Icon;
  bool m_IsReady = false;
};
COMPONENT(GrappingHookButtonGui)

// ---- Cars

// The buttons for getting in and out lie at the same place. Just after the hero got in or out, neither can be used.
// Otherwise a double tap would bring him back to where he was.
class CarButton : public CommandButtonBase {
 protected:
  // Notices a change by comparing with the previous call, so it has to be called in each update,
  // even when the button wouldn't be offered anyway.
  bool isSettled(const Game::MatchView& match) {
    constexpr double TWO_TAPS = 0.4;  // seconds
    const auto* hero = match.get<PlayerCharacter>();
    const bool isInCar = hero && hero->mount;
    if (std::exchange(m_WasInCar, isInCar) != isInCar) m_SettledAt = Time::now() + TWO_TAPS;
    return Time::now() >= m_SettledAt;
  }

 private:
  bool m_WasInCar = false;
  double m_SettledAt = 0;
};
COMPONENT(CarButton)

class EnterCarButton : public CarButton {
 public:
  void onDisabled() override {
    CommandButtonBase::onDisabled();
    // No update follows that could release the hook's button, so it would stay hidden.
    if (m_HookButton) m_HookButton->forceHidden = false;
  }
  FIELDS(m_HookButton)

 protected:
  Command GetCommand() const override { return EnterVehicleCommand{m_Vehicle}; }
  void OnUpdateGame(const Game::MatchView& match) override {
    // Kept for GetCommand(): a press gets into the car that the last update found.
    m_Vehicle = match.isLocal ? carBeside(match) : EntityRef();
    // Called on its own line, so that no short-circuit can skip it.
    const bool isFree = isSettled(match);
    offer(isFree && m_Vehicle);
    if (m_HookButton) m_HookButton->forceHidden = !isFree || m_Vehicle;  // the hook's button lies at the same place
  }

 private:
  static EntityRef carBeside(const Game::MatchView& match) {
    const Frame& f = match.frame;
    const auto* hero = match.get<PlayerCharacter>();
    const auto* place = match.get<Transform2D>();
    const auto* vertical = match.get<TransformVertical>();
    if (!hero || hero->mount || !place || !vertical) return {};
    // Half the height above the hero's position, to compare his middle with the car.
    const Fixed middle = vertical->Position + vertical->Height / 2;
    // Takes the first car that fits, which needn't be the nearest.
    for (auto [car, vehicle, transform, height, body, live] :
         f.each<Vehicle, Transform2D, TransformVertical, Collider2D, LiveData>())
      if (!vehicle.playerInside && live.hp > 0 && vehicle.framesToDetonate == 0 &&
          vehicle.spawnFrame < f.Number - f.updateRate() &&  // for its first second a car is invisible
          ProximityHelper::IsPointNearCollider(place->Position, middle, body, transform, height, 2, 2))
        return car;
    return {};
  }
  EntityRef m_Vehicle;
  OptionalRef<GrappingHookButtonGui> m_HookButton;
};
COMPONENT(EnterCarButton)

class LeaveCarButton : public CarButton {
 protected:
  Command GetCommand() const override { return LeaveVehicleCommand{}; }
  void OnUpdateGame(const Game::MatchView& match) override {
    const auto* hero = match.get<PlayerCharacter>();
    const auto* car = hero ? match.frame.get<Vehicle>(hero->mount) : nullptr;
    // isSettled() stands first, as && would otherwise skip it and miss a change.
    offer(isSettled(match) && match.isLocal && car && car->framesToDetonate == 0);
  }
};
COMPONENT(LeaveCarButton)

}  // namespace QV::Gui
