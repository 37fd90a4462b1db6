#pragma once
namespace QV {

// Whether battles may have a hero as a boss (BattleEffect::HeroBosses).
class IHeroBosses {
 public:
  virtual ~IHeroBosses() = default;
  virtual bool canBossModifier() const = 0;
};

}  // namespace QV
