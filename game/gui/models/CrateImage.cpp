/*
 * Moves a crate through its life on the stage with one sequence at a time: it falls, lands, hops
 * in a loop, and at last struggles and bursts open. The fall begins in show() or onEnabled(),
 * whichever finds both the stage and a mesh, and its last step calls wait(). open() may break in
 * at any moment after that first fall began. Both fall() and open() go through stand(), which
 * kills the running sequence and undoes its half-finished squashing and turning.
 */
#include "game/gui/models/CrateImage.h"

#include "engine/figures/Figure.h"
#include "framework/gui/ColoredParticles.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(CrateImage)

constexpr Vector3 FLAT{1.18f, 0.74f, 1.18f}, TALL{0.88f, 1.2f, 0.88f};
static Quaternion liftedLid(float degrees) { return Quaternion::about(Vector3::right(), -degrees); }

void CrateImage::show(const std::string& mesh) {
  m_Mesh = mesh;
  // Without a stage, or while switched off, only the name is kept, and onEnabled() lets the crate
  // fall later.
  if (world() && isActive()) fall();
}

void CrateImage::onEnabled() {
  WorldImage::onEnabled();  // creates the stage
  if (world() && !m_Mesh.empty()) fall();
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
    // Read once, before an animation has turned the crate, so that stand() and the shaking have a
    // true front to go back to.
    m_Facing = m_Figure->object().localRotation();
  }
  m_Figure->setMesh(m_Mesh);
  // This must come before the crate is lifted and stretched, as it would put it back on the ground
  // at its normal size.
  stand();
  Object& crate = m_Figure->object();
  crate.setLocalPosition({0, HEIGHT, 0});
  crate.setLocalScale(TALL);
  // The hopping begins after 0.3 + 0.06 + 0.4 = 0.76 seconds.
  m_Sequence = Sequence(this)
                   .append(moveLocalTo(crate, {}, FALL).ease(Ease::InQuad))
                   .call([this] { play("Landing"); })
                   .append(scaleTo(crate, FLAT, 0.06f))
                   .append(scaleTo(crate, 1, 0.4f).ease(Ease::OutElastic))
                   .call([this] { wait(); });
  m_Sequence.unscaled();
}

// The crate hops, as if something in it wanted to get out.
void CrateImage::wait() {
  constexpr float EVERY = 1.3f, HOP = 0.12f;
  Object& crate = m_Figure->object();
  // A gentle squash, 40% of the way to FLAT: 1.072 wide and 0.896 high. It ends at 0.6, when the
  // jump begins.
  m_Sequence = Sequence(this)
                   .insert(0.5f, scaleTo(crate, FLAT * 0.4f + Vector3::one() * 0.6f, 0.1f))
                   .append(scaleTo(crate, 1, HOP))
                   .join(moveLocalTo(crate, {0, 0.3f, 0}, HOP).ease(Ease::OutQuad))
                   .append(moveLocalTo(crate, {}, HOP).ease(Ease::InQuad));
  // The lid opens at the jump and begins to shut at 0.84, just as the crate lands. By 0.92 all is
  // still, and atLeast() fills the round up to 1.3 seconds.
  if (Object* lid = m_Figure->joint("Lid"))
    m_Sequence.insert(0.6f, turnTo(*lid, liftedLid(9), HOP)).insert(0.6f + 2 * HOP, turnTo(*lid, {}, 0.08f));
  m_Sequence.atLeast(EVERY).loops(-1).unscaled();
}

// What is in it tries three times to get out, harder and harder.
void CrateImage::struggle(CrateAnimation how) {
  struct Attempt {
    float at, degrees, height, lid;
    int rays;
  };
  // A shake takes 5 * 0.055 = 0.275 seconds and a jump with its landing 0.31, so each attempt is
  // over before the next, 0.38 later. The last ends at 1.07, before open() begins its crouch at
  // 1.16.
  constexpr Attempt ATTEMPTS[] = {{0, 5, 0.3f, 6, 4}, {0.38f, 9, 0.5f, 12, 10}, {0.76f, 14, 0.8f, 20, 22}};
  constexpr float ONE_WAY = 0.055f, UP = 0.13f, LAND = 0.05f;
  const bool shakes = how == CrateAnimation::shake || how == CrateAnimation::shakeJump;
  Object &crate = m_Figure->object(), *lid = m_Figure->joint("Lid");
  for (const Attempt& attempt : ATTEMPTS) {
    float at = attempt.at;
    // The second attempt, with 9 degrees, swings to -9, 9, -6.3, 3.6 and 0. The last must be 0, or
    // the crate would stay tilted.
    for (float way : {-1.f, 1.f, -0.7f, 0.4f, 0.f}) {
      if (!shakes) break;
      m_Sequence.insert(
          at, turnTo(crate, m_Facing * Quaternion::about(Vector3::forward(), way * attempt.degrees), ONE_WAY));
      at += ONE_WAY;
    }
    // Every kind but the plain shake leaves the ground; shakeJump does both at once.
    if (how != CrateAnimation::shake)
      m_Sequence.insert(attempt.at, scaleTo(crate, 1, UP))
          .insert(attempt.at, moveLocalTo(crate, {0, attempt.height, 0}, UP).ease(Ease::OutQuad))
          .insert(attempt.at + UP, moveLocalTo(crate, {}, UP).ease(Ease::InQuad))
          .insert(attempt.at + 2 * UP, scaleTo(crate, FLAT, LAND));
    if (how == CrateAnimation::jumpRotate) {  // the three attempts turn it around once
      // Another number of attempts needs another angle, or the crate would burst open with its
      // front turned aside.
      constexpr float THIRD = 120;
      m_Sequence.insert(attempt.at, turnBy(crate, {0, THIRD, 0}, 2 * UP).ease(Ease::OutQuad));
    }
    if (lid) m_Sequence.insert(attempt.at, turnTo(*lid, liftedLid(attempt.lid), 0.12f).ease(Ease::OutBack, 4));
    m_Sequence.callAt(attempt.at, [this, rays = attempt.rays] {
      for (auto* particles : world()->find("Gap")->all<Particles>())
        particles->emit(particles->object().name() == "Rays" ? rays : 1);
    });
  }
}

void CrateImage::open(Color light, CrateAnimation how) {
  constexpr float CROUCH = 0.14f;
  // The figure is first looked up in fall(), so a crate that has not begun to fall yet can't be
  // opened.
  if (!m_Figure) return;
  for (const char* effect : {"Gap", "Light"}) world()->find(effect)->get<ColoredParticles>()->SetColor(light);
  stand();
  Object &crate = m_Figure->object(), *lid = m_Figure->joint("Lid");
  m_Sequence = Sequence(this);
  struggle(how);
  // The hop at the burst goes up and back in 2 * 0.16 seconds, so the crate is down again at 1.62,
  // before OPEN.
  m_Sequence.insert(BURST - CROUCH, scaleTo(crate, FLAT, CROUCH).ease(Ease::OutQuad))
      .callAt(BURST, [this] { play("Light"); })
      .insert(BURST, scaleTo(crate, TALL, 0.08f))
      .insert(BURST, moveLocalTo(crate, {0, 0.7f, 0}, 0.16f).ease(Ease::OutQuad).loops(2, Tween::Loop::BackAndForth))
      .insert(BURST + 0.08f, scaleTo(crate, 1, 0.3f).ease(Ease::OutElastic));
  if (lid) m_Sequence.insert(BURST, turnTo(*lid, liftedLid(125), 0.24f).ease(Ease::OutBack, 2.5f));
  m_Sequence.unscaled();
}

}  // namespace QV::Gui
