#pragma once

#include <vector>

#include "lockstep/numbers/Fixed.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"

enum class BattleEffect : uint8_t;

// The world's own numbers, the same in every match.
class SimulationConfig : public Asset {
 public:
  Fixed fallSpeedUp;  // acceleration of everything that falls or flies, in units per second squared
  Fixed barrelExplodeRadius;
  Fixed baseExplosionRadius;  // of spiderlings and of a character that lands at its spawn
  Fixed bulletShieldHalfSize;

  void InitCachedValues(int updateRate) { m_FallFrameSpeedDownPerFrame = fallSpeedUp / (updateRate * updateRate); }
  Fixed fallFrameSpeedDownPerFrame() const { return m_FallFrameSpeedDownPerFrame; }
  FIELDS(fallSpeedUp, barrelExplodeRadius, baseExplosionRadius, bulletShieldHalfSize, m_FallFrameSpeedDownPerFrame)

 private:
  Fixed m_FallFrameSpeedDownPerFrame;
};

// What each battle effect is worth. The systems that apply an effect know what its values mean.
class BattleEffectsConfig : public Asset {
 public:
  static constexpr AssetRef ID{101};

  void SetData(BattleEffect effect, std::vector<Fixed> values);
  std::span<const Fixed> GetForBattleEffect(BattleEffect effect) const;  // empty when it has no data
  Fixed value(BattleEffect effect, size_t number = 0) const;             // 0 when it is missing
  FIELDS(m_Values)

 private:
  std::vector<std::vector<Fixed>> m_Values;
};
