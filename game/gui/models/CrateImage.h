#pragma once
#include "engine/core/Tween.h"
#include "engine/world/WorldImage.h"
#include "framework/presets/GamePresets.h"

namespace engine {
class Figure;
}

namespace QV::Gui {

// A crate that falls onto a small stage. There it waits, but can't keep still, until it may open.
class CrateImage : public engine::WorldImage {
 public:
  static constexpr float FALL = 0.3f;  // seconds until it has landed
  // Seconds from open() until the lid flies up, and until light fills the picture.
  static constexpr float BURST = 1.3f, OPEN = 1.7f;

  void show(const std::string& mesh);
  void open(engine::Color light, CrateAnimation how);  // `light`: the colour that shines out of the crate
  void onEnabled() override;
  void onDisabled() override;

 private:
  void fall();
  void wait();
  void stand();
  void struggle(CrateAnimation how);
  void play(const char* effect);
  std::string m_Mesh;
  engine::Ref<engine::Figure> m_Figure;
  engine::Quaternion m_Facing;
  engine::Sequence m_Sequence;
};

}  // namespace QV::Gui
