#pragma once
// What stands between the camera and the shown hero becomes see-through: the player never loses sight of his hero, nor
// sees a wall in front of the place where he fell.

#include "engine/world/Model.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

class ShowIfBehind : public engine::Component {
 public:
  void Constructor(PlayerCamera& playerCamera) { m_PlayerCamera = &playerCamera; }
  void onLateFrame() override;

 private:
  struct Faded {
    engine::Ref<engine::Model> model;
    std::shared_ptr<engine::Material> material;  // the model's own, which it gets back
    engine::Color color;
    float alpha = 1;
    bool isHiding = true;  // it still stands in the way
  };
  void look();  // finds what is in the way now; called every few frames
  void fade();

  engine::Ref<PlayerCamera> m_PlayerCamera;
  std::vector<Faded> m_Faded;
  int m_CheckCounter = 0;
};

}  // namespace QV::Game
