#pragma once
// A model whose joints are objects below its own: clips turn them, and what hangs on them goes along.
//
//   Hero  Figure mesh=Akira handR=Punk handL=Punk + Animator moves=Hero
//
// When the mesh changes, joints whose names the new mesh has, too, stay with all that they hold.

#include "engine/world/Model.h"

namespace engine {

class Figure : public Model {
 public:
  Figure() { m_Material = "Toon"; }
  void setMesh(std::string_view name) override;
  void setMesh(std::shared_ptr<Mesh> mesh) override;
  void setOutline(Color color) override;       // also sets the outline of the things that it holds
  Object* joint(std::string_view name) const;  // none, if the mesh has no joint of this name

  void rest();  // puts all joints where the mesh has them

  // Puts a mesh at a joint, in place of what was put there before; "" takes it away.
  Model* hold(std::string_view joint, std::string_view mesh);
  Model* held(std::string_view joint) const;  // none, if nothing was put there

  void show(Sight& sight, const Camera& camera) override;
  void onFilled() override;
  FIELDS(m_HandR, m_HandL, m_Back)

 private:
  void makeJoints();
  std::string m_HandR, m_HandL, m_Back;  // meshes in its hands and on its back
  std::vector<Ref<Object>> m_Joints;     // in the order of the mesh's joints
};

}  // namespace engine
