/*
 * Turns a mesh's joints into a tree of objects and draws the mesh with their world matrices. Both
 * forms of setMesh let Model take the mesh, then match objects to joints by name and have the
 * animator bind anew. m_Joints runs parallel to the mesh's joints, so one index serves both lists.
 * What a joint holds is a child object named Held with a Model of its own.
 */
#include "engine/figures/Figure.h"

#include "engine/core/ComponentClass.h"
#include "engine/figures/Animator.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(Figure)

void Figure::onFilled() {
  Model::onFilled();
  if (!m_HandR.empty()) hold("HandR", m_HandR);
  if (!m_HandL.empty()) hold("HandL", m_HandL);
  if (!m_Back.empty()) hold("Back", m_Back);
}

void Figure::setMesh(std::string_view name) {
  Model::setMesh(name);
  makeJoints();
}

void Figure::setMesh(std::shared_ptr<Mesh> mesh) {
  Model::setMesh(std::move(mesh));
  makeJoints();
}

void Figure::setOutline(Color color) {
  Model::setOutline(color);
  if (!mesh()) return;
  for (const auto& joint : mesh()->joints())
    if (Model* thing = held(joint.name)) thing->setOutline(color);
}

void Figure::makeJoints() {
  auto& joints = mesh()->joints();
  m_Joints.clear();
  for (size_t i = 0; i < joints.size(); i++) {
    // A joint without a parent is the figure's own object. rest skips it, else the whole figure
    // would lose its place.
    if (joints[i].parent < 0) {
      m_Joints.push_back(&object());
      continue;
    }
    // Relies on the mesh listing each parent before its children: only then is the parent's entry
    // already there.
    Object* parent = m_Joints[size_t(joints[i].parent)].get();
    Object* known = object().find(joints[i].name);
    // An object found by name is used again, so whatever hangs on it stays. It changes parents
    // only if the new mesh orders the joints differently; rest below then gives it its new place.
    if (!known) known = &Object::create(joints[i].name, parent);
    else if (known->parent() != parent) known->setParent(parent, Keep::Local);
    known->setLayer(object().layer());
    m_Joints.push_back(known);
  }
  rest();
  if (auto* animator = get<Animator>()) animator->rebind();
}

void Figure::rest() {
  for (size_t i = 0; i < m_Joints.size(); i++) {
    auto& joint = mesh()->joints()[i];
    if (joint.parent < 0 || !m_Joints[i]) continue;
    m_Joints[i]->setLocalPosition(joint.at);
    m_Joints[i]->setLocalRotation({});
    m_Joints[i]->setLocalScale(Vector3::one());
  }
}

Object* Figure::joint(std::string_view name) const {
  for (size_t i = 0; i < m_Joints.size(); i++)
    if (mesh()->joints()[i].name == name) return m_Joints[i].get();
  return nullptr;
}

Model* Figure::hold(std::string_view name, std::string_view meshName) {
  Object* hand = joint(name);
  if (!hand) return nullptr;
  Object* held = hand->find("Held");
  if (held && meshName.empty()) held->destroy();
  if (meshName.empty()) return nullptr;
  if (!held) {
    held = &Object::create("Held", hand);
    held->setLayer(object().layer());
    if (name.starts_with("Hand"))
      held->setLocalRotation(Quaternion::degrees({90, 0, 0}));  // points along the arm, which hangs down at rest
  }
  // An object that is already held keeps its Model, and only the mesh is replaced.
  Model& model = held->get<Model>() ? *held->get<Model>() : held->add<Model>();
  model.setDetail(m_Detail);
  model.setMaterial(material());
  model.setOutline(ink().outline);
  model.setMesh(meshName);
  return &model;
}

Model* Figure::held(std::string_view name) const {
  const Object* hand = joint(name);
  Object* thing = hand ? hand->find("Held") : nullptr;
  return thing ? thing->get<Model>() : nullptr;
}

void Figure::show(Sight& sight, const Camera& camera) {
  if (!mesh() || !material()) return;
  if (m_Joints.size() < 2) return Model::show(sight, camera);
  Vector3 extent = mesh()->high() - mesh()->low();
  if (!camera.concerns(object().world().point({0, extent.y / 2, 0}), extent.length() * object().scale().y)) return;
  static std::vector<Matrix> places;
  places.clear();
  // A joint whose object is gone takes the figure's matrix, so that the matrices still match the
  // joints by index.
  for (auto& joint : m_Joints) places.push_back(joint ? joint->world() : object().world());
  sight.add(*mesh(), *material(), ink(), places, ownValues());
}

}  // namespace engine
