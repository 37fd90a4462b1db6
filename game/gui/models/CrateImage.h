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
  static constexpr float FALL = 0.3f;                // seconds until it has landed
  static constexpr float BURST = 1.3f, OPEN = 1.7f;  // from open() until its lid flies up, and until all is light

  void show(const std::string& mesh);
  void open(engine::Color light, CrateAnimation how);  // the light of what comes out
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
