#pragma once
// Colliders of a map that let some entities through. A map's collider names one of these as its asset.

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
  TutorialProgress ignoreStep{};
  TutorialProgress ignoreNoDashStep{};  // takes the place of ignoreStep, if isDashVariantSensitive
  bool isDashVariantSensitive = false;
  FIELDS(ignoreStep, ignoreNoDashStep, isDashVariantSensitive)

  bool Ignore(const Frame& f, EntityRef entity) const override;
};

// A collider that characters can dash through.
class SwipeIgnoreCollider final : public LimitedCollider {
 public:
  FIELDS()

  bool Ignore(const Frame& f, EntityRef entity) const override;
};
