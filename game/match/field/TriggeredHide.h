#pragma once
// A house that one can enter. It opens to the shown hero when he is inside, when he looks in through a door, and when
// he and an enemy inside could shoot each other, so that nobody is hit from a closed house. In an open house the roof
// vanishes, and the walls are low.

#include "engine/world/Model.h"
#include "game/match/view/PlayerCamera.h"

struct Building;

namespace QV::Game {

// The space in front of a door from which a hero looks in.
struct ConeArea {
  engine::Vector3 apex, forward;
  float radius, cosAngle, height;
  bool ContainPoin(engine::Vector3 position) const;
};

class TriggeredHide : public engine::Component {
 public:
  void setUp(PlayerCamera& playerCamera, int building);  // building: the house's number on the map
  void look(const Moment& moment);  // decides whether the player sees into the house; called once a frame
  void onLateFrame() override;

 private:
  bool CrossPlayerCamera(const Moment& moment, const Building& house) const;
  bool isInSight(const Moment& moment, const Building& house) const;
  bool hasFriend(const Moment& moment, const Building& house) const;
  bool isInTheWay() const;  // it hides the hero from the camera
  void showShell(float opacity);

  struct Part {
    engine::Ref<engine::Model> model;
    std::shared_ptr<engine::Material> material;  // the model's material while the shell is opaque
  };
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<engine::Object> m_Walls, m_Shell, m_Dark;
  std::vector<Part> m_Parts;  // of the shell
  int m_Building = 0;
  bool m_IsOpen = false;  // set by look() while the match runs; keeps its last value afterwards
  double m_OpenUntil = 0;
  bool m_HasFriend = false;
  float m_Open = 0, m_Opacity = 1;  // from 0 to 1: how far the house is open, how opaque its shell is
};

}  // namespace QV::Game
