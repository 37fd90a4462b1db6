#pragma once
// Lets a figure fall as it stands, limp, and puts it on its feet again:
//
//   Hero  Figure mesh=Akira + Animator moves=Hero + Ragdoll
//
// Each joint that has shapes is a body as large as they are. In many small steps all bodies move on freely, then joints
// that came apart are pulled together, bent ones are bent back and what sank into the ground is lifted. Each body's
// speed then follows from how far it has really moved. The ground is flat, as high as the figure's object.

#include "engine/core/Object.h"

namespace engine {

class Figure;

class Ragdoll : public Component {
 public:
  void fall(Vector3 velocity);                    // from its present pose; the animator pauses
  void reset();                                   // back to the mesh's pose at rest; the animator goes on
  bool isFalling() const { return m_IsFalling; }  // until it lies still
  std::optional<Vector3> fallen() const;          // where its trunk is now; none while it is on its feet

  void onFrame() override;
  FIELDS(m_Gravity, m_Damping, m_SpinDamping)

 private:
  struct Body {
    Ref<Object> joint;
    int parent = -1;       // index of the body that this one hangs on, always lower than its own index; -1: none
    Vector3 half;          // half of its size
    Vector3 toJoint;       // from the body's middle to the joint that it turns around
    Vector3 onParent;      // from the parent's middle to the same joint
    float lightness = 1;   // 1 / mass
    float readiness = 1;   // how easily it turns: 1 / inertia, the same about each axis
    Vector3 place, speed;  // of its middle
    Quaternion turn;
    Vector3 spin;  // radians a second
    bool isOnGround = false;

    void rotate(Vector3 radians);
    void push(Vector3 from, Vector3 amount);  // a push beside the body's middle turns it, too
    float givesWay(Vector3 from, Vector3 direction) const;
  };
  void add(const Figure& figure, int joint, std::vector<int>& bodyOf);
  void step(float seconds);
  void hold(Body& body);
  void lift(Body& body);
  void show();

  float m_Gravity = 14, m_Damping = 0.5f, m_SpinDamping = 3;  // e^-damping of a speed is left after a second
  std::vector<Body> m_Bodies;
  bool m_IsFalling = false;
};

}  // namespace engine
