/*
 * Small components driven by the engine's callbacks. They tie event subscriptions to being
 * enabled, copy another object's placement late in the frame, pass the time to shaders and empty a
 * label.
 */
#include "framework/kit/tools/SmallComponents.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/interface/Label.h"
#include "engine/pictures/Shader.h"

namespace QV {

COMPONENT(AggregatingComponent)
COMPONENT(TransformFollower)
COMPONENT(UITimeForShader)

void AggregatingComponent::onEnabled() {
  // The flag is set before connecting, so enabling twice in a row can't subscribe twice.
  if (!std::exchange(m_ConnectedEvents, true)) ConnectEvents();
}

void AggregatingComponent::onDisabled() {
  if (std::exchange(m_ConnectedEvents, false)) DisconnectEvents();
}

void TransformFollower::onLateFrame() {
  object().setPosition(m_Origin->position());
  object().setRotation(m_Origin->rotation());
}

void UITimeForShader::onFrame() { engine::Shader::setForAll("_UITime", float(engine::Time::now())); }

}  // namespace QV

namespace Corvane::Core::Extension {

COMPONENT(NativeLocalize)

void NativeLocalize::onCreated() { m_Text = get<engine::Label>(); }
void NativeLocalize::onDisabled() { m_Text->setText(""); }

}  // namespace Corvane::Core::Extension
