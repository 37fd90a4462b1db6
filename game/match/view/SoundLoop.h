#pragma once
// A sound that goes on as long as something does: an engine, steps, a hum. None outlasts its match. To add it, write in
// a .template file:
//
//   Hum  SoundLoop sound=sounds/Drone.MoveSound

#include "framework/device/SoundsManager.h"
#include "game/match/hub/MatchRunner.h"

namespace QV::Game {

class SoundLoop : public engine::Component {
 public:
  NEEDS(m_SoundsManager)
  void Construct(MatchRunner& runner) {
    runner.gameDestroyed.add(this, [this](Session&) { setOn(false); });
  }
  void setOn(bool isOn);
  void onDisabled() override { m_IsOn = false; }  // m_Source, on the same object, stops by itself
  FIELDS(m_Sound)

 private:
  engine::OptionalRef<Corvane::Core::SoundsManager> m_SoundsManager;
  engine::Ref<Corvane::Core::SoundEntryBase> m_Sound;
  engine::Ref<engine::AudioSource> m_Source;
  bool m_IsOn = false;
};

}  // namespace QV::Game
