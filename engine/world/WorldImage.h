#pragma once
// An image in a window that shows a small world: a hero on his stage, a crate that opens.
//
//   Portrait WorldImage world=HeroStage 500x600
//
// The world is a template with a camera. It lies far away from all others, and exists while the image is active.

#include "engine/core/Task.h"
#include "engine/interface/Image.h"
#include "engine/world/Camera.h"

namespace engine {

class WorldImage : public Image {
 public:
  Object* world() const { return m_Created.get(); }  // none while the image isn't active
  void setWorld(std::string_view name);

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onResized() override;
  void onDestroyed() override;
  FIELDS(m_World, m_Sharpness)

 private:
  void open();
  Task<> tidyUp();
  void setSize();
  std::string m_World;
  float m_Sharpness = 1;  // pixels of its texture for each pixel of the window
  Ref<Object> m_Created;
};

}  // namespace engine
