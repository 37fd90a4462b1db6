#pragma once
// A mesh at the place of its object:
//
//   Car   Model mesh=car color=enemy material=Prop at=3,0,5

#include "engine/world/Sight.h"
#include "engine/world/Visible.h"

namespace engine {

class Model : public Visible {
 public:
  const std::string& meshName() const { return m_Mesh; }
  void setDetail(float detail) { m_Detail = detail; }  // of meshes that are set later (Mesh.h)
  void setSize(Vector3 size) {
    m_Size = size;
    setMesh(m_Mesh);
  }
  Mesh* mesh() const { return m_Shown.get(); }
  const std::shared_ptr<Mesh>& sharedMesh() const { return m_Shown; }
  virtual void setMesh(std::string_view name);
  virtual void setMesh(std::shared_ptr<Mesh> mesh) { m_Shown = std::move(mesh); }  // a mesh without a name

  // Shared by all models that have the material of this name, until this model calls ownMaterial().
  const std::shared_ptr<Material>& material() const { return m_Look; }
  Material& ownMaterial();
  void setMaterial(std::shared_ptr<Material> material);
  void setMaterial(std::string_view name) { setMaterial(Material::get(name)); }
  // Values that this model alone has in place of its material's. They replace all that were set before.
  void setValues(Material::Values values) { m_Values = std::move(values); }

  const Ink& ink() const { return m_Ink; }
  void setColor(Color color) { m_Ink.color = m_Color = color; }  // multiplies the colours of the whole model
  virtual void setOutline(Color color) { m_Ink.outline = m_Outline = color; }
  void setCover(Color color) { m_Ink.cover = color; }  // a colour that covers the whole body, as in a flash

  void show(Sight& sight, const Camera& camera) override;
  std::optional<float> meets(const Ray& ray) const override;  // the box around the mesh in its rest pose
  void onFilled() override;
  FIELDS(m_Mesh, m_Size, m_Detail, m_Material, m_Color, m_Outline)

 protected:
  const Material::Values* ownValues() const { return m_Values.empty() ? nullptr : &m_Values; }
  std::string m_Mesh, m_Material = "Prop";
  Vector3 m_Size{0, 0, 0};  // 0,0,0: the mesh's own size
  float m_Detail = 1;
  Color m_Color, m_Outline{0.1f, 0.08f, 0.14f};

 private:
  std::shared_ptr<Mesh> m_Shown;
  std::shared_ptr<Material> m_Look;
  bool m_IsOwnMaterial = false;
  Material::Values m_Values;
  Ink m_Ink;
};

}  // namespace engine
