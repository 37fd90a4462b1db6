#include "framework/kit/tools/ModifiableFloat.h"

#include "framework/kit/tools/Lists.h"

namespace Corvane::Core {

// Begins with the base value each time: dividing by a removed factor would leave a little error behind.
void ModifiableFloat::update() {
  float former = m_EffectiveValue;
  m_EffectiveValue = m_BaseValue;
  for (float factor : m_Modifiers) m_EffectiveValue *= factor;
  valueChanged(former, m_EffectiveValue);
}

void ModifiableFloat::setBaseValue(float baseValue) {
  m_BaseValue = baseValue;
  update();
}

void ModifiableFloat::AddModifier(float factor) {
  m_Modifiers.push_back(factor);
  update();
}

void ModifiableFloat::RemoveModifier(float factor) {
  if (TypeExtensions::SwapAndRemove(m_Modifiers, factor)) update();
}

void ModifiableFloat::Reset(float baseValue) {
  m_Modifiers.clear();
  setBaseValue(baseValue);
}

}  // namespace Corvane::Core
