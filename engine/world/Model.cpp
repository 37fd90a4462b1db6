/*
 * Keeps a list of the enabled visible things, and lets a model find its mesh and material, pass
 * them on for drawing and be hit by rays. onFilled turns the filled fields into ink, material and
 * mesh, which show and meets then use. Without a mesh, show adds nothing and meets finds nothing.
 */
#include "engine/world/Model.h"

#include "engine/core/ComponentClass.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(Visible)
COMPONENT(Model)

void Visible::onEnabled() {
  m_Place = s_All.size();
  s_All.push_back(this);
}

// The last entry moves into the freed place, so removal is quick but changes the order of s_All.
// Its m_Place must follow, or its own removal would hit another entry.
void Visible::onDisabled() {
  s_All.back()->m_Place = m_Place;
  s_All[m_Place] = s_All.back();
  s_All.pop_back();
}

void Model::onFilled() {
  m_Ink = {m_Color, m_Outline};
  setMaterial(m_Material);
  if (!m_Mesh.empty()) setMesh(m_Mesh);
}

void Model::setMesh(std::string_view name) {
  // onFilled and setSize pass m_Mesh itself, which needs no copy.
  if (name.data() != m_Mesh.data()) m_Mesh = name;
  m_Shown = m_Size == Vector3{} ? Mesh::get(name, m_Detail) : Mesh::get(name, m_Size);
  if (!m_Look) setMaterial(m_Material);
}

Material& Model::ownMaterial() {
  // setMaterial clears the flag, so the next call here copies again and leaves the shared material
  // unchanged.
  if (!m_IsOwnMaterial) m_Look = m_Look ? m_Look->copy() : std::make_shared<Material>();
  m_IsOwnMaterial = true;
  return *m_Look;
}

void Model::setMaterial(std::shared_ptr<Material> material) {
  m_Look = std::move(material);
  m_IsOwnMaterial = false;
}

void Model::show(Sight& sight, const Camera& camera) {
  if (!m_Shown || !m_Look) return;
  const Matrix& world = object().world();
  Vector3 middle = (m_Shown->low() + m_Shown->high()) / 2, half = (m_Shown->high() - m_Shown->low()) / 2;
  // The longest axis keeps the radius large enough under uneven scaling: half 1,2,2 with scales
  // 1,1,2 gives 3 * 2 = 6.
  float size = std::sqrt(std::max({world.x.squaredLength(), world.y.squaredLength(), world.z.squaredLength()}));
  if (!camera.concerns(world.point(middle), half.length() * size)) return;
  if (m_Shown->joints().size() == 1) return sight.add(*m_Shown, *m_Look, m_Ink, {&world, 1}, ownValues());
  static std::vector<Matrix> places;
  places.clear();
  for (const Matrix& rest : m_Shown->restPlaces()) places.push_back(world * rest);
  sight.add(*m_Shown, *m_Look, m_Ink, places, ownValues());
}

std::optional<float> Model::meets(const Ray& ray) const {
  if (!m_Shown) return std::nullopt;
  const Matrix toBox = object().world().inverse();
  const Vector3 from = toBox.point(ray.from), way = toBox.direction(ray.direction);
  const Vector3 low = m_Shown->low(), high = m_Shown->high();
  // Each axis narrows the stretch of the ray within the box: from z = -5 along 0,0,1, sides at -1
  // and 1 give 4 to 6. A start inside gives 0.
  float enters = 0, leaves = std::numeric_limits<float>::max();
  for (auto side : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    float a = low.*side - from.*side, b = high.*side - from.*side;
    if (way.*side == 0) {
      if (a > 0 || b < 0) return std::nullopt;
      continue;
    }
    a /= way.*side;
    b /= way.*side;
    enters = std::max(enters, std::min(a, b));
    leaves = std::min(leaves, std::max(a, b));
  }
  return enters <= leaves ? std::optional(enters) : std::nullopt;
}

}  // namespace engine
