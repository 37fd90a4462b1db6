/*
 * Shows the player where damage comes from: an arc at the feet of the hero on screen turns towards
 * each recent attacker, and for a shorter time a beam points there too. Damage events pass through
 * hear(), which stores the place and time of the hit in m_Attacks, with one entry for each
 * attacker. When drawing, show() takes a filtered copy from recent() and leaves the list itself
 * alone.
 */
#include "game/match/effects/AttackSigns.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(AttackSigns)

static constexpr float ARC_SECONDS = 1.1f, LINE_SECONDS = 0.45f;

void AttackSigns::Construct() {
  m_Runner->gameStarted.add(this, [this](Session& session) {
    m_Hits = session.events.Subscribe<EventDamageDealed>(
        [this, &session](const EventDamageDealed& hit, int32_t) { hear(Moment(session), hit); });
  });
  // The stored entities belong to the match that ends and mean nothing in the next one.
  m_Runner->gameDestroyed.add(this, [this](Session&) { m_Attacks.clear(); });
}

// The fighter who made the hit. None: the ground, the storm or the player himself did.
EntityRef AttackSigns::attackerOf(const Moment& moment, const EventDamageDealed& hit) const {
  const PlayerRef origin = hit.damageData.origin;
  if (origin == hit.hitted || origin == owner::WORLD || origin == owner::NONE) return {};
  // A player's hit needs no search, as his holder names his character.
  if (origin.valid()) return moment.now.Global().playerHolders[origin].character;
  // All zombies have one owner, and so have all mercenaries: the nearest one counts as the attacker.
  EntityRef nearest;
  // Also the limit of the search: at distances of 7 and 12 the first is taken, while one at
  // exactly 20 is too far.
  Fixed least = 20;
  for (auto [entity, live, transform] : moment.now.each<LiveData, Transform2D>()) {
    // The victim is left out because he may have the same owner as the attacker.
    if (live.myOwner != origin || live.hp == 0 || entity == hit.hittedEntity) continue;
    const Fixed distance = (transform.Position - hit.hitPosition).length();
    if (distance < least) {
      least = distance;
      nearest = entity;
    }
  }
  return nearest;
}

void AttackSigns::hear(const Moment& moment, const EventDamageDealed& hit) {
  if (hit.damage == 0 || hit.hittedEntity != m_PlayerCamera->showedFor) return;
  const EntityRef attacker = attackerOf(moment, hit);
  const auto* transform = moment.now.get<Transform2D>(attacker);
  const auto* vertical = moment.now.get<TransformVertical>(attacker);
  // An unknown attacker has no transform and ends here too. A hidden one gets no sign, since it
  // would give his place away.
  if (!transform || m_PlayerCamera->isHidden(moment, attacker)) return;
  // Old entries are removed here, with each new hit, so the list can't grow through a long match.
  m_Attacks = recent(moment);
  std::erase_if(m_Attacks, [&](const Attack& attack) { return attack.attacker == attacker; });
  // The place is stored as it was at the hit, so the sign doesn't follow an attacker who moves on.
  m_Attacks.push_back({attacker, toWorld(transform->Position, vertical ? vertical->Position : 0), Time::now()});
}

std::vector<AttackSigns::Attack> AttackSigns::recent(const Moment& moment) const {
  std::vector<Attack> attacks = m_Attacks;
  std::erase_if(attacks, [&](const Attack& attack) {
    const auto* live = moment.now.get<LiveData>(attack.attacker);
    // The arc lasts longer than the beam, so its time covers both. An attacker who dies or hides
    // loses his sign at once.
    return Time::now() > attack.when + double(ARC_SECONDS) || !live || live->hp == 0 ||
           m_PlayerCamera->isHidden(moment, attack.attacker);
  });
  return attacks;
}

// A band around the feet, thickest in its middle.
static void addArc(Flats& flats, Vector3 feet, Vector3 way, Color color) {
  constexpr int PARTS = 12;
  constexpr float RADIUS = 1.75f, WIDTH = 0.62f, HALF = 38;  // RADIUS and WIDTH in units, HALF in degrees to each side
  auto at = [&](int i, float side) {
    // Part runs from -1 to 1 and bulge from 0 up to 1 and back. At i = 0 the band has no width; at
    // i = 3 bulge is 0.75 and the outer edge lies at 2.215; at i = 6 it reaches 2.37.
    const float part = float(i) / PARTS * 2 - 1, bulge = 1 - part * part;
    const Vector3 out = Quaternion::about(Vector3::up(), part * HALF) * way;
    return feet + out * (RADIUS + (side > 0 ? WIDTH * bulge : 0));
  };
  for (int i = 0; i < PARTS; i++)
    flats.add({at(i, 0), at(i + 1, 0), at(i + 1, 1), at(i, 1)}, color, color, {Flat::Square, 0, 1, 0});
}

void AttackSigns::show(Sight& sight, const Camera& camera) {
  const SimObjectPooled* hero = m_View->GetByEntityRef(m_PlayerCamera->showedFor);
  // The list is emptied when a match is destroyed, so this return also comes before running() is
  // used without a match.
  if (!hero || m_Attacks.empty() || !camera.sees(hero->GetPosition(), 2)) return;
  const Color red = Graphic::ColorPreset::get().enemy;
  const Vector3 feet = hero->GetPosition() + Vector3{0, 0.09f, 0};
  sight.flats.begin(0, true);
  for (const Attack& attack : recent(Moment(*m_Runner->running()))) {
    const float age = float(Time::now() - attack.when);
    Vector3 whole = attack.from - feet;
    // Height is ignored, so the signs lie flat even if the attacker stands on higher ground.
    whole.y = 0;
    const float distance = whole.length();
    // So close, there is no clear direction, and the division below would blow up.
    if (distance < 0.1f) continue;
    const Vector3 way = whole * (1 / distance);
    const float strength = 1 - age / ARC_SECONDS;
    // The mixed-in second colour makes a short flash: its share is 0.6 at first, 0.3 after a
    // sixteenth of a second and 0 from an eighth on.
    addArc(sight.flats, feet, way, mix(red, Color(), clamp01(1 - age * 8) * 0.6f).withAlpha(std::sqrt(strength)));
    // The beam runs from 2.5 units to 1 unit before the attacker. At a distance of 4 that leaves
    // half a unit, and below 3.5 it would point backwards.
    if (age > LINE_SECONDS || distance < 4) continue;
    const Vector3 side = cross(Vector3::up(), way) * 0.16f, start = feet + way * 2.5f,
                  end = feet + way * (distance - 1);
    // The beam is 0.32 wide at the attacker's end and narrows to 0.096 near the hero.
    sight.flats.add({end - side, end + side, start + side * 0.3f, start - side * 0.3f},
                    red.withAlpha(0.9f * (1 - age / LINE_SECONDS)), red.withAlpha(0.15f), {Flat::Beam, 0, 1, 0});
  }
}

}  // namespace QV::Game
