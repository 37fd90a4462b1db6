#pragma once
// What is drawn in each frame: first what is drawn into textures, such as the worlds in windows; then the program's
// window, from back to front: cameras by their depth, then the interface. The order matters on phones: their cards draw
// into a small memory of their own, and must copy it to the large one and back when they draw into a texture in
// between.

#include <functional>

#include "engine/core/Event.h"
#include "engine/core/Object.h"

namespace engine {

class Passes : public Component {
 public:
  // Cameras and canvases add their own order to these. Passes before Window draw into textures.
  enum Order { Textures = 0, Shadows = 1000, Window = 2000, World = 3000, Interface = 4000 };
  static Passes& get();

  // The pass is removed when its owner is destroyed.
  void add(const Referable& owner, std::function<int()> order, std::function<void()> draw);

  Event<> windowBegins;

  void onCreated() override;

 private:
  struct Pass {
    Handle owner;
    std::function<int()> order;
    std::function<void()> draw;
  };
  void draw();
  void draw(int from, int to);
  std::vector<Pass> m_Passes;
};

}  // namespace engine
