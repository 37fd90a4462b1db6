#pragma once
#include <memory>

#include "engine/figures/Clip.h"

namespace engine {

// A state of a *.moves file (Animator.h). It refers to values by their index in Moves::values; NONE: it uses no value.
struct Move {
  static constexpr size_t NONE = size_t(-1);
  struct Condition {
    size_t value;
    char comparison;  // > < or =
    float number;
  };
  std::string name;
  size_t trigger = NONE, rateValue = NONE;
  float rate = 1, fade = 0.12f;  // rate: speed of the clip; fade: seconds from the former pose to this one
  std::vector<Condition> conditions;
  std::vector<std::shared_ptr<const Clip>> clips;  // one of them plays, chosen at random; none: the layer moves nothing
};

struct Moves {
  struct Layer {
    std::string name;
    std::vector<Move> states;
  };
  std::vector<Layer> layers;

  struct Turn {
    std::string joint;
    size_t value;
    float factor = 1;
  };
  std::vector<Turn> turns;

  struct Value {
    std::string name;
    float first = 0;  // its value until somebody sets it
  };
  std::vector<Value> values;

  static std::shared_ptr<const Moves> get(std::string_view name);
};

}  // namespace engine
