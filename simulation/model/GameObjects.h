#pragma once

#include <string_view>

#include "lockstep/physics/Shapes.h"
#include "lockstep/state/Assets.h"

class Frame;

// What things of one kind have in common on the field: their footprint and how tall they are.
class DynamicGameobjectDefinition : public Asset {
 public:
  Shape2D shape = Shape2D::circle(0.5_fp);
  Fixed height = 1;
  FIELDS(shape, height)
};

// By its path, such as "Resources/DB/takeable-items". A missing asset has the default size.
const DynamicGameobjectDefinition& gameObject(const Frame& f, std::string_view path);

// The size of heroes, and of all who walk like them.
const DynamicGameobjectDefinition& characterDefinition(const Frame& f);
