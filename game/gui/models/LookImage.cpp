/*
 * Shows a mesh, a pair of meshes or a runner's trail on a small stage that turns. showThing() and
 * showTrail() only note what is wanted, and each empties the other's name, so that arrange() knows
 * which of the two to show. They arrange at once if the world exists; otherwise onEnabled() does
 * it later. From then on onFrame() writes yaw and pitch to the table, whether time or a finger
 * changed them.
 */
#include "game/gui/models/LookImage.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/world/Mesh.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(LookImage)

void LookImage::showThing(const std::string& mesh, float yaw, bool arePair) {
  m_Thing = mesh;
  m_ArePair = arePair;
  m_Trail = "";
  m_Yaw = yaw;
  m_Pitch = 0;
  if (world()) arrange();
}
void LookImage::showTrail(const std::string& trail, const std::string& runner) {
  m_Thing = "";
  m_Trail = trail;
  m_Runner = runner;
  m_Yaw = m_Pitch = 0;
  if (world()) arrange();
}
void LookImage::setRingColor(Color color) {
  m_RingColor = color;
  Object* ring = world() ? world()->find("Ring") : nullptr;
  if (ring) ring->get<GroundSprite>()->setColor(color);
}
void LookImage::onEnabled() {
  WorldImage::onEnabled();
  // The colour may have been set while there was no ring to take it, so it is applied again here.
  setRingColor(m_RingColor);
  arrange();
}

// Things have all sizes: here each one fills the stage, and turns about its middle.
void LookImage::arrange() {
  constexpr float SIZE = 2.3f;
  Object &thing = *world()->find("Thing"), &runner = *world()->find("Runner");
  thing.setActive(!m_Thing.empty());
  runner.setActive(!m_Trail.empty());
  if (!m_Thing.empty()) {
    auto& model = *thing.get<Model>();
    model.setMesh(m_Thing);
    const Vector3 low = model.mesh()->low(), high = model.mesh()->high(), size = high - low;
    const float apart = m_ArePair ? size.x * 1.4f : 0;
    // A pair 2 wide, 1 high and 1 deep has apart = 2.8, so the scale is 2.3 / 4.8, about 0.48. The
    // 0.1 keeps a mesh without size from dividing by zero.
    const float scale = SIZE / std::max({size.x + apart, size.y, size.z, 0.1f});
    thing.setLocalScale(Vector3::one() * scale);
    thing.setLocalPosition((low + high + Vector3{apart, 0, 0}) * (-0.5f * scale));
    Object& other = *thing.find("Other");
    other.setActive(m_ArePair);
    other.setLocalPosition({apart, 0, 0});
    if (m_ArePair) other.get<Model>()->setMesh(m_Thing);
  }
  if (!m_Trail.empty()) {
    runner.get<Figure>()->setMesh(m_Runner);
    runner.get<Animator>()->set("running", 1);
    // arrange() runs again at every enabling, so the former trail must go first, or trails would
    // pile up.
    if (m_Behind) m_Behind->destroy();
    m_Behind = Template::create("Trail_" + m_Trail, world()->find("Behind"));
  }
}

void LookImage::onFrame() {
  constexpr float SLOWLY = 24, AROUND = -130;  // degrees a second
  if (!m_IsHeld) m_Yaw += (m_Trail.empty() ? SLOWLY : AROUND) * float(Time::unscaledDelta());
  if (world()) world()->find("Table")->setLocalRotation(Quaternion::degrees({m_Pitch, m_Yaw, 0}));
}

void LookImage::onDrag(const Finger& finger) {
  constexpr float DEGREES_AN_INCH = 60, LOWEST = -35, HIGHEST = 50;
  const float step = DEGREES_AN_INCH / Screen::get().dpi;
  m_Yaw -= finger.step.x * step;
  m_Pitch = std::clamp(m_Pitch + finger.step.y * step, LOWEST, HIGHEST);
}

}  // namespace QV::Gui
