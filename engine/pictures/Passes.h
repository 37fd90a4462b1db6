#pragma once
// What is drawn into the window in each frame, from back to front: cameras by their depth, then the interface.

#include <functional>

#include "engine/core/Object.h"

namespace engine {

class Passes : public Component {
 public:
  enum Order { World = 0, Interface = 1000 };  // of cameras and canvases; their own order is added
  static Passes& get();

  // Ends with its owner.
  void add(const Referable& owner, std::function<int()> order, std::function<void()> draw);

  void onCreated() override;

 private:
  struct Pass {
    Handle owner;
    std::function<int()> order;
    std::function<void()> draw;
  };
  void draw();
  std::vector<Pass> m_Passes;
};

}  // namespace engine
