#pragma once
// Turns what the player's fingers do into the simulation's input. Sticks and buttons write into it; the session polls
// it once a tick: `.PollInput = [&](int player) { return localInput.PollInput(player); }`
//
// The input word holds three directions of 9 bits each, in 512ths of a turn from up, counter-clockwise: where the hero
// moves (from bit 0), dashes (9) and aims (18). Bits 31, 30 and 28 tell which of these directions are valid, and bit 29
// that he shoots. A player who does nothing sends 0.

#include "engine/core/Object.h"
#include "framework/modules/Scene.h"
#include "game/match/hub/IPlayerCamera.h"
#include "lockstep/session/Session.h"
#include "simulation/model/Commands.h"

namespace QV::Game {

class LocalInput : public engine::Component, public Corvane::Core::IInjectable {
 public:
  NEEDS(m_PlayerCamera)

  // Directions are those of the screen. Zero: he stands.
  void SetMoveDirection(engine::Vector2 direction) { m_MoveDirection = onMap(direction); }
  // Without a direction of its own a dash goes where he moves, or where he looks.
  void SetDash(bool validDirection, engine::Vector2 direction = {});
  // `direction` is in pixels. False: it is too short to aim, but the hero shoots all the same.
  bool SetShootVector(engine::Vector2 direction);
  void StartShoot() {
    m_Shooting = true;
    m_HaveShootAngle = false;
  }
  void EndShoot() { m_Shooting = m_HaveShootAngle = false; }

  // Both do nothing while no match runs.
  void SendAbilityCommand(int8_t abilityIndex, bool doAbility);  // doAbility false: throws the gadget away
  void DoCommand(const Command& command);

  PolledInput PollInput(int localPlayer);
  static uint32_t ConvertAngleToCode(float degrees);

 private:
  engine::Vector2 onMap(engine::Vector2 direction) const;

  engine::OptionalRef<IPlayerCamera> m_PlayerCamera;
  engine::Vector2 m_MoveDirection, m_DashDirection;
  int m_Dashed = 0;  // polls that still repeat the last dash, in case an input is lost or late
  bool m_NeedPollDirection = false;
  float m_ShootAngle = 0;
  bool m_HaveShootAngle = false, m_Shooting = false;
};

}  // namespace QV::Game
