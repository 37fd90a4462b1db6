#pragma once
// The order in which a frame is drawn: textures and shadows, then the window's cameras, then the interface. On phones,
// it would be slow to draw into a texture once the window's drawing has begun.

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
