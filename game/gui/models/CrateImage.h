#pragma once
#include "engine/core/Tween.h"
#include "engine/world/WorldImage.h"

namespace engine {
class Figure;
}

namespace QV::Gui {

// A crate that falls onto a small stage, and opens there.
class CrateImage : public engine::WorldImage {
 public:
  static constexpr float FALL = 0.3f, OPEN = 0.95f;  // seconds

  void show(const std::string& crate);
  void open(engine::Color light);  // of what flies out
  void onEnabled() override;

 private:
  void fall();
  std::string m_Crate;
  engine::Ref<engine::Figure> m_Figure;
  engine::Sequence m_Sequence;
};

}  // namespace QV::Gui
