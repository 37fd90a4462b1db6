#pragma once
#include "engine/core/Event.h"

namespace Corvane::Core {

// A value with factors that callers add and remove again.
class ModifiableFloat {
 public:
  explicit ModifiableFloat(float baseValue = 0) : m_BaseValue(baseValue), m_EffectiveValue(baseValue) {}
  float baseValue() const { return m_BaseValue; }
  void setBaseValue(float baseValue);
  float effectiveValue() const { return m_EffectiveValue; }
  operator float() const { return m_EffectiveValue; }

  void AddModifier(float factor);
  void RemoveModifier(float factor);  // if the factor was added several times, removes it once
  void RemoveAllModifiers() { Reset(m_BaseValue); }
  void Reset(float baseValue);
  engine::Event<float, float> valueChanged;  // old and new effective value; raised even if they are equal

 private:
  void update();
  float m_BaseValue, m_EffectiveValue;
  std::vector<float> m_Modifiers;
};

}  // namespace Corvane::Core
