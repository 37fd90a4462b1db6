#include "game/gui/models/CrateImage.h"

#include "engine/figures/Figure.h"
#include "framework/gui/ColoredParticles.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(CrateImage)

constexpr Vector3 FLAT{1.18f, 0.74f, 1.18f}, TALL{0.88f, 1.2f, 0.88f};
static Quaternion liftedLid(float degrees) { return Quaternion::about(Vector3::right(), -degrees); }

void CrateImage::show(const std::string& crate) {
  m_Crate = crate;
  if (world() && isActive()) fall();
}

void CrateImage::onEnabled() {
  WorldImage::onEnabled();  // only now there is a stage
  if (world() && !m_Crate.empty()) fall();
}

void CrateImage::onDisabled() {
  m_Sequence.kill();  // else it would go on hopping unseen
  WorldImage::onDisabled();
}

void CrateImage::play(const char* effect) { Particles::play(*world()->find(effect)); }

void CrateImage::stand() {
  m_Sequence.kill();
  m_Figure->rest();
  m_Figure->object().setLocalPosition({});
  m_Figure->object().setLocalRotation(m_Facing);
  m_Figure->object().setLocalScale(Vector3::one());
}

void CrateImage::fall() {
  constexpr float HEIGHT = 6;
  if (!m_Figure) {
    m_Figure = world()->below<Figure>();
    m_Facing = m_Figure->object().localRotation();
  }
  m_Figure->setMesh(m_Crate);
  stand();
  Object& crate = m_Figure->object();
  crate.setLocalPosition({0, HEIGHT, 0});
  crate.setLocalScale(TALL);
  m_Sequence = Sequence(this)
                   .append(moveLocalTo(crate, {}, FALL).ease(Ease::InQuad))
                   .call([this] { play("Landing"); })
                   .append(scaleTo(crate, FLAT, 0.06f))
                   .append(scaleTo(crate, 1, 0.4f).ease(Ease::OutElastic))
                   .call([this] { wait(); });
  m_Sequence.unscaled();
}

// Something in it wants to get out.
void CrateImage::wait() {
  constexpr float EVERY = 1.3f, HOP = 0.12f;
  Object& crate = m_Figure->object();
  m_Sequence = Sequence(this)
                   .insert(0.5f, scaleTo(crate, FLAT * 0.4f + Vector3::one() * 0.6f, 0.1f))
                   .append(scaleTo(crate, 1, HOP))
                   .join(moveLocalTo(crate, {0, 0.3f, 0}, HOP).ease(Ease::OutQuad))
                   .append(moveLocalTo(crate, {}, HOP).ease(Ease::InQuad));
  if (Object* lid = m_Figure->joint("Lid"))
    m_Sequence.insert(0.6f, turnTo(*lid, liftedLid(9), HOP)).insert(0.6f + 2 * HOP, turnTo(*lid, {}, 0.08f));
  m_Sequence.atLeast(EVERY).loops(-1).unscaled();
}

void CrateImage::open(Color light) {
  if (!m_Figure) return;
  struct Shake {
    float at, degrees, lid;
    int rays;
  };
  constexpr Shake SHAKES[] = {{0, 5, 6, 4}, {0.38f, 9, 12, 10}, {0.76f, 14, 20, 22}};  // harder and harder
  constexpr float ONE_WAY = 0.055f, CROUCH = 0.14f;
  for (const char* effect : {"Gap", "Light"}) world()->find(effect)->get<ColoredParticles>()->SetColor(light);
  stand();
  Object &crate = m_Figure->object(), *lid = m_Figure->joint("Lid");
  m_Sequence = Sequence(this);
  for (const Shake& shake : SHAKES) {
    float at = shake.at;
    for (float way : {-1.f, 1.f, -0.7f, 0.4f, 0.f}) {
      m_Sequence.insert(at,
                        turnTo(crate, m_Facing * Quaternion::about(Vector3::forward(), way * shake.degrees), ONE_WAY));
      at += ONE_WAY;
    }
    if (lid) m_Sequence.insert(shake.at, turnTo(*lid, liftedLid(shake.lid), 0.12f).ease(Ease::OutBack, 4));
    m_Sequence.callAt(shake.at, [this, rays = shake.rays] {
      for (auto* particles : world()->find("Gap")->all<Particles>())
        particles->emit(particles->object().name() == "Rays" ? rays : 1);
    });
  }
  m_Sequence.insert(BURST - CROUCH, scaleTo(crate, FLAT, CROUCH).ease(Ease::OutQuad))
      .callAt(BURST, [this] { play("Light"); })
      .insert(BURST, scaleTo(crate, TALL, 0.08f))
      .insert(BURST, moveLocalTo(crate, {0, 0.7f, 0}, 0.16f).ease(Ease::OutQuad).loops(2, Tween::Loop::BackAndForth))
      .insert(BURST + 0.08f, scaleTo(crate, 1, 0.3f).ease(Ease::OutElastic));
  if (lid) m_Sequence.insert(BURST, turnTo(*lid, liftedLid(125), 0.24f).ease(Ease::OutBack, 2.5f));
  m_Sequence.unscaled();
}

}  // namespace QV::Gui
