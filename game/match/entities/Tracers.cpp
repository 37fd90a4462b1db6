/*
 * Draws a streak for each flying bullet, and a glove at the head of a punch. After each update of
 * the view, follow() builds the list of tracers anew from the simulation's bullets and lets
 * rockets smoke; show() then only reads that list for a camera. Nothing is carried over from one
 * list to the next except the fraction of a smoke puff in m_Puffs.
 */
#include "game/match/entities/Tracers.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"

using namespace engine;

namespace QV::Game {

COMPONENT(Tracers)

namespace {
struct Look {
  float length, width;  // units
  float glow;
  Flat shape = Flat::Beam;
};
// The looks are static, so the returned reference stays valid. Weapons not named below look like a
// plain shot.
const Look& lookOf(WeaponType weapon) {
  static const Look shot{1.6f, 0.17f, 0.3f};
  static const Look pellet{0.9f, 0.15f, 0.3f};
  static const Look sniper{4, 0.2f, 0.6f};
  static const Look shell{1.4f, 0.6f, 0.5f, Flat::Flame};
  static const Look spark{3, 1.3f, 0.5f, Flat::Bolt};
  static const Look fist{2.2f, 0.7f, 0.3f};
  switch (weapon) {
    case WeaponType::Shotgun: return pellet;
    case WeaponType::SniperRifle:
    case WeaponType::BurstSniper: return sniper;
    case WeaponType::RocketLauncher:
    case WeaponType::GrenadeLauncher: return shell;
    case WeaponType::ChainGun: return spark;
    case WeaponType::Punch:
    case WeaponType::Meelee: return fist;
    default: return shot;
  }
}
}  // namespace

void Tracers::Construct(MatchRunner& runner) {
  m_GloveMaterial = Material::get("Prop");
  runner.viewUpdated.add(this, [this](const Moment& moment) { follow(moment); });
  // Without this, show() would go on drawing the last bullets of a match that is gone.
  runner.gameDestroyed.add(this, [this](Session&) { m_Tracers.clear(); });
}

void Tracers::follow(const Moment& moment) {
  m_Tracers.clear();
  for (auto [entity, bullet] : moment.now.each<Bullet>()) {
    if (bullet.endLiveFrame == Bullet::FINISHED) continue;
    const Vector3 way = turnOf(bullet.rotation) * Vector3::forward();
    const float behind = 1 - moment.part;  // how far the drawn moment is behind `now`, as a part of a tick
    // The bullet's place belongs to the latest tick, but the picture is drawn a little earlier.
    // With part 0.25 and a speed of 0.8 a tick, the head moves back by 0.8 * 0.75 = 0.6 units. The
    // height is corrected in the same way below.
    Vector3 head = toWorld(bullet.lastPosition, bullet.h) - way * (real(bullet.frameSpeed) * behind);
    head.y -= real(bullet.hFrameSpeed) * behind;
    const float length = lookOf(bullet.fromWeapon).length;
    // The reference holds only until the next tracer is added, so it must not be kept beyond this
    // turn of the loop.
    Tracer& tracer = m_Tracers.emplace_back(
        Tracer{head, way, length, bullet.fromWeapon, m_PlayerCamera->IsFriendly(moment, bullet.owner)});
    if (bullet.fromWeapon != WeaponType::Punch) continue;
    tracer.glove = Mesh::get(m_Resources->GetWeaponModelName(bullet.weaponSpecific));
    if (const auto* boxer = moment.now.get<Transform2D>(bullet.source))  // or the streak would begin behind his back
      tracer.length = std::min(length, real(distance(boxer->Position, bullet.lastPosition)));
  }
  smoke();
}

void Tracers::smoke() {
  constexpr float RATE = 45;  // puffs a second behind each rocket
  // Carries fractions over, so that the rate doesn't depend on the frame rate. At 60 frames a
  // second each adds 0.75, and four frames in a row give 0, 1, 1 and 1 puffs. Whole puffs are
  // taken off even when no rocket flies, so none pile up for the next one.
  m_Puffs += RATE * Time::delta();
  const int due = int(m_Puffs);
  m_Puffs -= float(due);
  for (const Tracer& tracer : m_Tracers)
    if (tracer.weapon == WeaponType::RocketLauncher && m_PlayerCamera->gameCamera().sees(tracer.head, 3))
      m_Smoke->emitAt(tracer.head - tracer.way * 1.2f, {}, due);
}

void Tracers::show(Sight& sight, const Camera& camera) {
  const Object& eye = camera.object();
  const Vector3 ahead = eye.rotation() * Vector3::forward();
  for (const Tracer& tracer : m_Tracers) {
    if (!camera.sees(tracer.head, 3)) continue;
    const Look& look = lookOf(tracer.weapon);
    // At right angles to both the flight and the view, so the flat streak turns its broad side to
    // the camera. Half the width goes to each side.
    const Vector3 side = normalized(cross(tracer.way, ahead)) * (look.width / 2);
    const Vector3 tail = tracer.head - tracer.way * tracer.length;
    const auto& colors = Graphic::ColorPreset::get();
    const Gradient& inks = tracer.isFriend ? colors.friendlyProjectile : colors.enemyProjectile;
    // Depth is measured along the camera's view, not as the straight distance to the eye.
    sight.flats.begin(dot(tracer.head - eye.position(), ahead));
    // The tail's corners come before the head's, as the transparent colour comes before the full
    // one. Keep the two orders together.
    sight.flats.add({tail - side, tail + side, tracer.head + side, tracer.head - side}, inks.at(1).withAlpha(0),
                    inks.at(0), {look.shape, 0.2f, 1, look.glow});
    if (tracer.glove) showGlove(sight, tracer);
  }
}

// Needs a tracer whose glove is set, which show() checks before the call.
void Tracers::showGlove(Sight& sight, const Tracer& tracer) const {
  constexpr float SIZE = 1.6f;  // of the one on the boxer's hand
  const auto& colors = Graphic::ColorPreset::get();
  const Matrix place = Matrix::place(tracer.head, Quaternion::looking(tracer.way), Vector3::one() * SIZE);
  sight.add(*tracer.glove, *m_GloveMaterial,
            {.outline = tracer.isFriend ? colors.meOutline : colors.enemyPlayerOutline}, {&place, 1});
}

}  // namespace QV::Game
