/*
 * Fills the view of a small world with a grid of things and puts a name below each. onFrame()
 * calls arrange() when the size of the view differs from the one last used. arrange() takes the
 * list from names(), sets the camera's height to suit the cells, and lets make() build each thing
 * at its place. After that, onFrame() only sways the things or restarts effects that have ended.
 */
#include "engine/gallery/Shelf.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Recipes.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/effects/Particles.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"

namespace engine {

COMPONENT(Shelf)

std::vector<std::string> Shelf::names() const {
  std::vector<std::string> names;
  if (m_Holds == Goods::Effects) {
    for (const std::string& file : Content::all(m_Files, ".template")) {
      // Without a slash, rfind() gives npos, and adding 1 wraps it to 0, the start of the path.
      size_t slash = file.rfind('/') + 1;
      names.push_back(file.substr(slash, file.rfind('.') - slash));
    }
  } else {
    names = Recipes::names(m_Holds == Goods::Clips       ? ".clips"
                           : m_Holds == Goods::Materials ? ".materials"
                                                         : ".meshes",
                           m_Files);
    std::erase_if(names, [](auto& name) { return name.ends_with("-part"); });
  }
  // Both ends are limited to the list: with 30 names, m_From = 24 and m_Count = 24, the last 6
  // remain; a start past the end gives none.
  auto first = names.begin() + std::min(m_From, int(names.size()));
  return {first, first + std::min<ptrdiff_t>(m_Count, names.end() - first)};
}

Object* Shelf::make(const std::string& name, Object& place, float size) {
  if (m_Holds == Goods::Effects) {
    place.setLocalScale(Vector3::one() * 0.4f);
    place.setLocalPosition(place.localPosition() + Vector3{0, 0.4f, 0});
    Object* effect = Template::create(name, &place);
    for (Particles* particles : effect->all<Particles>())
      if (particles->isEndless()) particles->advance(1);
    return effect;
  }
  Object& object = Object::create(name, &place);
  if (m_Holds == Goods::Meshes) {
    Object& body = Object::create(name, &object);  // placed so that the thing turns around its middle
    auto& model = body.add<Model>();
    model.setMesh(name);
    Vector3 low = model.mesh()->low(), high = model.mesh()->high(), extent = high - low;
    // The diagonal of the base counts, not its sides, so that the thing still fits while it turns.
    // A base of 3 by 4 and a height of 2 give 5, and a size of 1.9 then gives a scale of 0.38. The
    // 0.1 keeps a tiny or flat mesh from a huge scale or a division by zero.
    float scale = size / std::max({std::hypot(extent.x, extent.z), extent.y, 0.1f});
    object.setLocalScale(Vector3::one() * scale);
    // In units of the mesh, as the scale is on the parent. The bottom comes to stand at height 0.
    body.setLocalPosition({-(low.x + high.x) / 2, -low.y, -(low.z + high.z) / 2});
    return &object;
  }
  auto& figure = object.add<Figure>();
  if (m_Holds == Goods::Materials) figure.setMaterial(name);
  figure.setMesh(m_Holds == Goods::Figures ? name : "Zoe");
  auto& animator = object.add<Animator>();
  animator.setMoves("Hero");
  if (m_Holds == Goods::Clips) animator.playClip(name);
  object.setLocalScale(Vector3::one() * (size / 2.5f));
  return &object;
}

// Lays the things out in a grid in the camera's picture. As the camera has no perspective, a place in the picture only
// has to be turned like the camera to get the place in the world.
void Shelf::arrange() {
  auto* camera = m_View->world() ? m_View->world()->below<Camera>() : nullptr;
  // m_Size isn't set yet here, so onFrame() tries again in the next frame.
  if (!camera) return;
  for (auto* list : {&m_Items, &m_Labels}) {
    for (auto& object : *list)
      if (object) object->destroy();
    list->clear();
  }
  auto names = this->names();
  Vector2 extent = m_Size = m_View->object().rect()->size();
  int rows = std::max(1, (int(names.size()) + m_Columns - 1) / m_Columns);
  // Cells are never higher than a third of the view, even with one or two rows.
  Vector2 cell = {extent.x / float(m_Columns), extent.y / float(std::max(rows, 3))};
  // The 60 at the bottom of a cell is kept for the name. A cell of 200 by 260 gives min(200, 200)
  // / 2 = 100, so a thing of size 1.9 takes 190 of the 200.
  float unit = std::min(cell.x, cell.y - 60) / 2;  // units of the interface that one unit of the world takes
  camera->setHalfHeight(extent.y / 2 / unit);
  for (size_t i = 0; i < names.size(); i++) {
    Vector2 corner = {float(i % size_t(m_Columns)) * cell.x - extent.x / 2,
                      extent.y / 2 - float(i / size_t(m_Columns) + 1) * cell.y};
    // Centers the thing in the height above the name when the width of the cell is the tighter
    // limit; otherwise this adds 0.
    corner.y += (cell.y - 60) / 2 - unit;
    Object& place = Object::create("Place", m_View->world());
    place.setLocalPosition(camera->object().localRotation() *
                           Vector3{(corner.x + cell.x / 2) / unit, (corner.y + 60) / unit, 0});
    if (Object* thing = make(names[i], place, 1.9f)) m_Items.push_back(thing);
    Object& label = m_Name->object().copy(&m_View->object());
    m_Labels.push_back(&label);
    label.setActive(true);
    label.rect()->setAnchoredPosition({corner.x + cell.x / 2, corner.y + 26});
    label.get<Label>()->setText(names[i]);
  }
}

void Shelf::onFrame() {
  if (!(m_Size == m_View->object().rect()->size())) arrange();
  for (auto& item : m_Items) {
    if (!item) continue;
    if (m_Holds != Goods::Effects)
      item->setLocalRotation(Quaternion::about(Vector3::up(), m_Yaw + 25 * std::sin(float(Time::now()) * 0.8f)));
    else if (!Particles::isPlaying(*item)) Particles::play(*item);
  }
}

}  // namespace engine
