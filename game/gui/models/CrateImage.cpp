#include "game/gui/models/CrateImage.h"

#include "engine/figures/Figure.h"
#include "framework/gui/ColoredParticles.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(CrateImage)

void CrateImage::show(const std::string& crate) {
  m_Crate = crate;
  if (world() && isActive()) fall();
}

void CrateImage::onEnabled() {
  WorldImage::onEnabled();  // only now there is a stage
  if (world() && !m_Crate.empty()) fall();
}

void CrateImage::fall() {
  constexpr float HEIGHT = 5;
  m_Figure = world()->below<Figure>();
  m_Figure->setMesh(m_Crate);
  m_Figure->rest();
  Object& crate = m_Figure->object();
  crate.setLocalPosition({0, HEIGHT, 0});
  m_Sequence.kill();
  m_Sequence = Sequence(this)
                   .append(moveLocalTo(crate, {}, FALL).ease(Ease::InQuad))
                   .append(scaleTo(crate, Vector3{1.15f, 0.8f, 1.15f}, 0.06f))
                   .append(scaleTo(crate, 1, 0.25f).ease(Ease::OutBack, 3));
  m_Sequence.unscaled();
}

void CrateImage::open(Color light) {
  if (!m_Figure) return;
  world()->below<ColoredParticles>()->SetColor(light);
  constexpr float SHAKE = 0.1f, JUMP = 0.5f;
  constexpr int SHAKES = 5;
  Object& crate = m_Figure->object();
  const Quaternion facing = crate.localRotation();
  m_Sequence.kill();
  crate.setLocalPosition({});
  m_Sequence = Sequence(this);
  for (int i = 0; i < SHAKES; i++) {  // more and more
    const float degrees = 3 + 1.5f * float(i);
    m_Sequence.append(turnTo(crate, facing * Quaternion::about(Vector3::forward(), i % 2 ? degrees : -degrees), SHAKE));
  }
  m_Sequence.append(turnTo(crate, facing, SHAKE / 2))
      .insert(JUMP, moveLocalTo(crate, {0, 0.5f, 0}, 0.16f).ease(Ease::OutQuad).loops(2, Tween::Loop::BackAndForth));
  if (Object* lid = m_Figure->joint("Lid"))
    m_Sequence.insert(JUMP + 0.1f, turnTo(*lid, Quaternion::about(Vector3::right(), -115), 0.3f).ease(Ease::OutBack));
  m_Sequence.callAt(JUMP + 0.1f, [this] { world()->below<ColoredParticles>()->PlaySimple(); });
  m_Sequence.unscaled();
}

}  // namespace QV::Gui
