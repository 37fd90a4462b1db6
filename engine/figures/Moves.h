#pragma once
#include <memory>

#include "engine/figures/Clip.h"

namespace engine {

// What a *.moves file says (Animator.h).
struct Move {
  struct Condition {
    std::string value;
    char comparison;  // > < or =
    float number;
  };
  std::string name, trigger, rateName;
  float rate = 1, fade = 0.12f;  // seconds from the former pose to this one
  std::vector<Condition> conditions;
  std::shared_ptr<const Clip> clip;  // none: the layer moves nothing
};

struct Moves {
  struct Layer {
    std::string name;
    std::vector<Move> states;
  };
  std::vector<Layer> layers;

  struct Turn {
    std::string joint, value;
    float factor = 1;
  };
  std::vector<Turn> turns;

  static std::shared_ptr<const Moves> get(std::string_view name);
};

}  // namespace engine
