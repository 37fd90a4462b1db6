#pragma once
// Rules that let some entities through a collider of the map. StaticCollider::asset refers to the collider's rule.

#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"
#include "simulation/enums/TutorialTypes.h"

class Frame;

class LimitedCollider : public Asset {
 public:
  virtual bool Ignore(const Frame& f, EntityRef entity) const = 0;
};

// Lets everybody through in one step of the first tutorial, and in all other matches.
class TutorialLimitedCollider final : public LimitedCollider {
 public:
  // Everybody passes in the step ignoreStep, or ignoreNoDashStep if isDashVariantSensitive is true. Despite the names,
  // it doesn't matter whether anybody dashes.
  TutorialProgress ignoreStep{};
  TutorialProgress ignoreNoDashStep{};
  bool isDashVariantSensitive = false;
  FIELDS(ignoreStep, ignoreNoDashStep, isDashVariantSensitive)

  bool Ignore(const Frame& f, EntityRef entity) const override;
};

// Lets characters through while they dash.
class SwipeIgnoreCollider final : public LimitedCollider {
 public:
  FIELDS()

  bool Ignore(const Frame& f, EntityRef entity) const override;
};
