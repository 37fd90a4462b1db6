#include "simulation/model/Frame.h"

Frame::Frame(const FrameContextUser& context) : FrameBase(context.assets), m_Context(context) {
  events = context.events;
  m_Globals.DeltaTime = Fixed::ratio(1, context.updateRate);
  for (int system = 0; system < context.systems.size(); system++) m_Globals.Systems.Set(system);
}

void Frame::Init() {
  for (int system = 0; system < m_Context.systems.size(); system++) {
    m_Context.systems[system].OnInit(*this);
    commit();
  }
  for (int system = 0; system < m_Context.systems.size(); system++)
    if (SystemIsEnabled(system)) m_Context.systems[system].OnEnabled(*this);
}

void Frame::Update() {
  for (int system = 0; system < m_Context.systems.size(); system++) {
    if (!SystemIsEnabled(system)) continue;
    m_Context.systems[system].Update(*this);
    commit();
  }
}

void Frame::Switch(int system, bool on) {
  if (system < 0 || SystemIsEnabled(system) == on) return;
  if (on) m_Globals.Systems.Set(system);
  else m_Globals.Systems.Clear(system);
  System& switched = m_Context.systems[system];
  on ? switched.OnEnabled(*this) : switched.OnDisabled(*this);
}

void Frame::Copy(const FrameBase& other) {
  FrameBase::Copy(other);
  m_Globals = static_cast<const Frame&>(other).m_Globals;
}

void Frame::Serialize(FrameSerializer& s) {
  FrameBase::Serialize(s);
  serialize(m_Globals, s);
}
