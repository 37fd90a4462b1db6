#pragma once

#include "simulation/model/System.h"

// Leads everybody who finds his own way.
class NavigationSystem : public System {
 public:
  void Update(Frame& f) override;
};
