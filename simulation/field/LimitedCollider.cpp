/*
 * Decides from the tutorial's progress or a character's dash whether an entity may pass a
 * collider.
 */
#include "simulation/field/LimitedCollider.h"

#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"

bool TutorialLimitedCollider::Ignore(const Frame& f, EntityRef) const {
  auto* tutorial = f.Global().modeSpecific.get<TutorialSpecificData>();
  // Without tutorial data the collider stops nobody.
  return !tutorial || tutorial->progress == (isDashVariantSensitive ? ignoreNoDashStep : ignoreStep);
}

bool SwipeIgnoreCollider::Ignore(const Frame& f, EntityRef entity) const {
  const PlayerCharacter* character = f.get<PlayerCharacter>(entity);
  // Both ends are excluded: a dash from frame 100 to 110 lets the character through in frames 101
  // to 109.
  return character && character->dashStartFrame < f.Number && f.Number < character->dashEndFrame;
}
