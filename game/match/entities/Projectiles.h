#pragma once
// Grenades and other things that are thrown or shot, and the signs on the ground where they will burst.

#include "engine/effects/GroundSprite.h"
#include "engine/effects/Ribbon.h"
#include "engine/world/Model.h"
#include "game/match/view/SimObjectPooled.h"
#include "simulation/model/GrenadeComponents.h"

namespace QV::Game {

// A thrown grenade. After its flight it lies on the ground until it bursts.
class Grenade : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override { object().setActive(false); }
  FIELDS(m_Model, m_ExplodeWarning, m_Progress)

 protected:
  // The sign on the ground where the grenade will burst. None: nobody is warned.
  struct Warning {
    engine::Vector3 place;
    float left;  // part of the time until it bursts, from 1 to 0
  };
  virtual std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade);
  virtual void showWarning(const Warning& warning, engine::Color color);
  engine::Ref<engine::Model> m_Model;
  engine::Ref<engine::GroundSprite> m_ExplodeWarning;

 private:
  engine::Quaternion m_Heading;  // its direction of flight, which it keeps on the ground
  engine::Ref<engine::GroundSprite> m_Progress;
  engine::Vector3 m_PreviousPosition;
};

// A mortar's shell. It flies high, to a place that is marked from the start. Enemies' shells show where their mortar
// stands.
class MortarGrenade : public Grenade {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  FIELDS(m_PathToMortar)

 protected:
  std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade) override;

 private:
  int m_SpawnFrame = 0;
  engine::Vector3 m_Destination;
  float m_Seconds = 1;  // seconds that its flight takes
  float m_Roll = 0;     // degrees about its direction of flight
  engine::Ref<engine::Beam> m_PathToMortar;
};

// A missile. Four arrows turn around the place at which it is aimed, and point to that place.
class BreachMissile : public Grenade {
 public:
  void Spawn(const Moment& moment) override;
  FIELDS(m_Arrows)

 protected:
  std::optional<Warning> warningOf(const Moment& moment, const ::Grenade& grenade) override;
  void showWarning(const Warning& warning, engine::Color color) override;

 private:
  engine::Ref<engine::Object> m_Arrows;
  float m_Turn = 0, m_Radius = 1;  // m_Turn in degrees, m_Radius in units
};

// An axe that circles its thrower. It is drawn as large as the area that it hits.
class RotatingAxe : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  FIELDS(m_Axe)

 private:
  engine::Ref<engine::Object> m_Axe;
};

}  // namespace QV::Game
