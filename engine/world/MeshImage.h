#pragma once
// A still picture of a mesh in a window: a hero's face, a weapon from its side. It is drawn once, and shared by all
// images that show the same.
//
//   Face  MeshImage mesh=Leon 200x200
//   Gun   MeshImage mesh=Vanguard yaw=90 260x120

#include "engine/interface/Image.h"

namespace engine {

class MeshImage : public Image {
 public:
  const std::string& mesh() const { return m_Mesh; }
  void setMesh(std::string_view name);
  void setDetail(float detail);  // 2: twice as many pixels each way, for an image whose parent is scaled by 2

  void onCreated() override;
  void onEnabled() override;
  void onResized() override;
  FIELDS(m_Mesh, m_Yaw, m_Tilt, m_IsWhole, m_Outline)

 private:
  void refresh();
  std::string m_Mesh;
  float m_Yaw = 160, m_Tilt = 8;  // degrees: how far it is turned, and how far one looks down on it
  bool m_IsWhole = false;         // false: of a mesh with a head, only the head is seen
  float m_Detail = 1;
  Color m_Outline{0.1f, 0.08f, 0.14f};
};

}  // namespace engine
