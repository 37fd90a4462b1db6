#pragma once
// What is thrown, and where it will burst.

#include "engine/effects/GroundSprite.h"
#include "engine/world/Model.h"
#include "game/match/view/SimObjectPooled.h"
#include "simulation/model/GrenadeComponents.h"

namespace QV::Game {

// Lies on the ground until its time is up.
class Grenade : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override { object().setActive(false); }
  FIELDS(m_Model, m_ExplodeWarning, m_Progress)

 protected:
  // None: nobody is warned.
  struct Warning {
    engine::Vector3 place;
    float left;  // of its time, from 1 to 0
  };
  virtual std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade);
  engine::Ref<engine::Model> m_Model;

 private:
  engine::Ref<engine::GroundSprite> m_ExplodeWarning, m_Progress;
  engine::Vector3 m_PreviousPosition;
};

// Flies high, to a place that is marked from the start.
class MortarGrenade : public Grenade {
 public:
  void Spawn(const Moment& moment) override;

 protected:
  std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade) override;

 private:
  int m_SpawnFrame = 0;
  engine::Vector3 m_Destination;
  float m_Seconds = 1;  // of its flight
};

class BreachMissile : public Grenade {
 protected:
  std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade) override;
};

}  // namespace QV::Game
