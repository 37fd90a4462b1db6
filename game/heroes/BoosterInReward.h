#pragma once
#include <string>

#include "tools/names/Fields.h"

namespace QV::Meta {

struct BoosterInReward {
  std::string id, h;  // booster and hero
  FIELDS(id, h)
};

}  // namespace QV::Meta
