#pragma once
// The views of ground that hurts, of clouds that hide heroes, and of walls that stop bullets. They have the size that
// the simulation gives them, and their owner's colour.

#include "engine/effects/GroundSprite.h"
#include "engine/effects/Ribbon.h"
#include "engine/world/Model.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/SimObjectPooled.h"

struct Trap;

namespace QV::Game {

class AreaView : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void Free() override;
  FIELDS(m_Area)

 protected:
  struct Look {
    PlayerRef owner;
    engine::Vector2 size;  // in x and z
    bool isRound = true;
    std::string_view effect = "";  // plays over the area; none: only the ground is coloured
    // Colours of the effect if its owner is a friend, or an enemy; none: the effect keeps its own.
    const engine::Gradient *ours = nullptr, *theirs = nullptr;
  };
  virtual std::optional<Look> lookOf(const Moment& moment) const = 0;
  virtual void recolor(bool isFriend);
  bool m_IsFriend = false;

  engine::Ref<engine::GroundSprite> m_Area;
  engine::Ref<PooledParticle> m_Effect;

 private:
  void ink(const Look& look) const;
};

class DamageArea : public AreaView {
 public:
  void Spawn(const Moment& moment) override;
  void AfterGameEndUpdate() override {
    if (m_Effect) m_Effect->StopPlay();
    m_Effect = nullptr;
  }

 protected:
  std::optional<Look> lookOf(const Moment& moment) const override;
  std::optional<Pose> poseIn(const Frame& frame) const override;
};

class HideCloud : public AreaView {
 protected:
  std::optional<Look> lookOf(const Moment& moment) const override;
  std::optional<Pose> poseIn(const Frame& frame) const override;
};

// A dome over a hero, which stops bullets.
class BulletBarrier : public AreaView {
 public:
  void Spawn(const Moment& moment) override;
  FIELDS(m_Dome)

 protected:
  std::optional<Look> lookOf(const Moment& moment) const override;
  std::optional<Pose> poseIn(const Frame& frame) const override;
  void recolor(bool isFriend) override;

 private:
  engine::Ref<engine::Model> m_Dome;
};

// A wall of light between two pillars: it brightens where it is hit, blinks before it goes out, and its pillars sink.
class BulletShield : public AreaView {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  FIELDS(m_Wall, m_Left, m_Right)

 protected:
  std::optional<Look> lookOf(const Moment& moment) const override;
  void recolor(bool isFriend) override;

 private:
  engine::Ref<engine::Model> m_Wall, m_Left, m_Right;
};

// A mine or an electric trap. It sinks into the ground while it is being armed. From then on its light blinks, and
// sparks fly over it if its template has them. A trap can have additional places (AdditionalTrap): their views show the
// state of the main trap.
class Trap : public AreaView {
 public:
  void UpdateItem(const Moment& moment) override;
  FIELDS(m_Body, m_Ours, m_Theirs, m_Light, m_Sparks, m_Depth)

 protected:
  std::optional<Look> lookOf(const Moment& moment) const override;
  void recolor(bool isFriend) override;

 private:
  const ::Trap* trapOf(const Moment& moment) const;
  engine::Ref<engine::Model> m_Body;
  std::string m_Ours, m_Theirs;  // meshes of the body if its owner is a friend, or an enemy
  engine::Ref<engine::GroundSprite> m_Light;
  engine::OptionalRef<engine::Particles> m_Sparks;
  float m_Depth = 0;  // units by which m_Body has sunk into the ground when the trap is armed
};

// The arc that jumps from one enemy to the next, in its owner's colour.
class ElectryBump : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void AfterGameEndUpdate() override { object().setActive(false); }
  FIELDS(m_Way, m_Spark)

 protected:
  std::optional<Pose> poseIn(const Frame& frame) const override;

 private:
  engine::Ref<engine::Trail> m_Way;
  engine::Ref<engine::Particles> m_Spark;
};

}  // namespace QV::Game
