#include "framework/core/SmallComponents.h"

#include "engine/core/ComponentClass.h"
#include "framework/core/Lists.h"

namespace QV {

COMPONENT(AggregatingComponent)
COMPONENT(TransformFollower)

void AggregatingComponent::onEnabled() {
  if (!std::exchange(m_ConnectedEvents, true)) ConnectEvents();
}

void AggregatingComponent::onDisabled() {
  if (std::exchange(m_ConnectedEvents, false)) DisconnectEvents();
}

void TransformFollower::onLateFrame() {
  object().setPosition(m_Origin->position());
  object().setRotation(m_Origin->rotation());
}

int ChanceIndex::pick(const std::vector<ChanceIndex>& from) {
  int sum = 0;
  for (const ChanceIndex& one : from) sum += one.chance;
  int drawn = engine::Random::between(0, sum);
  for (const ChanceIndex& one : from)
    if ((drawn -= one.chance) < 0) return one.index;
  return -1;
}

}  // namespace QV
