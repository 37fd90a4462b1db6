// What happens in the level when a step of the first lesson begins: a gate opens, lights flash.
#include "engine/effects/Particles.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/match/hub/MatchRunner.h"
#include "simulation/model/Events.h"

namespace QV::FTUE {
using namespace Gui;

// Calls DoEffect() once, as soon as any step listed in m_Steps begins.
class TutorialStepBase : public Component {
 public:
  NEEDS(m_SoundsManager)
  void Construct(Game::MatchRunner& runner) {
    // A session's events can be subscribed to only once there is a session, so this waits for
    // gameStarted. Assigning nullptr when the game is destroyed gives the subscription up, so that
    // it doesn't outlast its session.
    runner.gameStarted.add(this, [this](Session& game) {
      m_Event = game.events.Subscribe<EventTutorialProgress>(
          [this](const EventTutorialProgress& event, int32_t) { OnTutorialProgress(event.newStep); });
    });
    runner.gameDestroyed.add(this, [this](Session&) { m_Event = nullptr; });
  }
  FIELDS(m_Steps, m_EeffectSound)

 protected:
  virtual void DoEffect() = 0;

 private:
  void OnTutorialProgress(TutorialProgress step) {
    // m_IsDone is never set back, so of several listed steps only the first to arrive counts: with
    // MOVE_STEP and KILL_BOSS listed, MOVE_STEP causes the effect and a later KILL_BOSS does
    // nothing. With an empty list the effect never comes.
    if (m_IsDone || std::ranges::find(m_Steps, step) == m_Steps.end()) return;
    m_IsDone = true;
    // Both are optional. If either is missing, the step is silent, but DoEffect() still runs.
    if (m_EeffectSound && m_SoundsManager)
      m_SoundsManager->PlayEffect(object().position(), m_EeffectSound, SoundLayers::INGAME_ELEMENT_LAYER);
    DoEffect();
  }

  std::vector<TutorialProgress> m_Steps;
  OptionalRef<SoundEntryBase> m_EeffectSound;
  OptionalRef<SoundsManager> m_SoundsManager;
  EventSubscription m_Event;
  bool m_IsDone = false;
};
COMPONENT(TutorialStepBase)

class TutorialStepParticles : public TutorialStepBase {
 public:
  FIELDS(m_Particles, m_Start)

 protected:
  void DoEffect() override { m_Start ? Particles::play(*m_Particles) : Particles::stop(*m_Particles); }

 private:
  Ref<Object> m_Particles;
  bool m_Start = true;  // true: the particles begin; false: they end
};
COMPONENT(TutorialStepParticles)

class TutorialStepTransformChange : public TutorialStepBase {
 public:
  FIELDS(m_Rotate, m_TargetAngles, m_RotateDutarion, m_RotateEase, m_Move, m_TargetPosition, m_MoveInLocal,
         m_MoveDutarion, m_MoveEase)

 protected:
  void DoEffect() override {
    if (m_Rotate) {
      const Quaternion target = Quaternion::degrees(m_TargetAngles);
      if (m_RotateDutarion > 0) turnTo(object(), target, m_RotateDutarion).ease(m_RotateEase);
      else object().setLocalRotation(target);
    }
    if (m_Move) {
      // An offset is turned into a position once, here, from where the object stands now. The turn
      // above comes first, so if m_RotateDutarion is 0, the offset follows the axes as already
      // turned. Swapping the two blocks would change where the object ends up.
      const Vector3 target = m_MoveInLocal ? object().world().point(m_TargetPosition) : m_TargetPosition;
      if (m_MoveDutarion > 0) moveTo(object(), target, m_MoveDutarion).ease(m_MoveEase);
      else object().setPosition(target);
    }
  }

 private:
  bool m_Rotate = false, m_Move = false;
  Vector3 m_TargetAngles, m_TargetPosition;
  bool m_MoveInLocal = false;                      // true: m_TargetPosition is an offset in the object's own axes
  // At zero or below, the object jumps to its target at once, and the matching ease has no effect.
  float m_RotateDutarion = 0, m_MoveDutarion = 0;  // seconds
  Ease m_RotateEase = Ease::OutQuad, m_MoveEase = Ease::OutQuad;
};
COMPONENT(TutorialStepTransformChange)

}  // namespace QV::FTUE
