#pragma once
// Shows things of the world in rows, each with its name below: the meshes, figures, materials (on a figure), clips or
// effects that certain files describe.

#include "engine/interface/Label.h"
#include "engine/world/WorldImage.h"

namespace engine {

ENUM(Goods, uint8_t, Meshes, Figures, Materials, Clips, Effects)

class Shelf : public Component {
 public:
  void onFrame() override;
  void onFilled() override { m_View->setWorld("Showcase"); }
  FIELDS(m_View, m_Name, m_Holds, m_Files, m_From, m_Count, m_Columns, m_Yaw)

 private:
  std::vector<std::string> names() const;
  void arrange();
  Object* make(const std::string& name, Object& place, float size);

  Ref<WorldImage> m_View;
  Ref<Label> m_Name;  // copied for each thing
  Goods m_Holds = Goods::Meshes;
  std::string m_Files;  // only files whose path below content/ begins with this
  int m_From = 0, m_Count = 24, m_Columns = 4;
  float m_Yaw = 155;  // degrees: things sway around this direction
  std::vector<Ref<Object>> m_Items, m_Labels;
  Vector2 m_Size;  // of the view, when the things were arranged
};

}  // namespace engine
