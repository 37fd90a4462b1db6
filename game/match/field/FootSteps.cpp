/*
 * Leaves prints and dust behind heroes on the move, with a state for each hero that lasts from one
 * view update to the next. An update forgets heroes who are dead, mounted or out of the camera's
 * sight. For the others, UpdateItem() judges by the way since the last update whether print() is
 * due.
 */
#include "game/match/field/FootSteps.h"

#include "engine/core/ComponentClass.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(FootSteps)

void FootSteps::Construct(MatchRunner& runner) {
  runner.viewUpdated.add(this, [this](const Moment& moment) { onUpdateView(moment); });
  runner.gameDestroyed.add(this, [this](Session&) { m_Feet.clear(); });
}

void FootSteps::onUpdateView(const Moment& moment) {
  const GameMapData& map = mapData(moment.now);
  for (auto [entity, hero, transform, vertical, live] :
       moment.now.each<::PlayerCharacter, Transform2D, TransformVertical, LiveData>()) {
    const Vector3 place = toWorld(transform.Position, vertical.Position);
    if (live.hp == 0 || moment.now.exists(hero.mount) || !m_PlayerCamera->gameCamera().sees(place, 1)) {
      // A hero who comes back into view starts afresh, so his old place can't cause a print.
      m_Feet.erase(entity.index);
      continue;
    }
    const Fixed ground = map.GetHeightForPosition(transform.Position, vertical.Position, 0);
    auto [feet, isNew] = m_Feet.try_emplace(entity.index, Feet{place, place});
    UpdateItem(feet->second, moment, place, turnOf(transform.Rotation),
               fixed::abs(ground - vertical.Position) < 0.01_fp);
  }
}

void FootSteps::UpdateItem(Feet& feet, const Moment& moment, Vector3 place, Quaternion turn, bool isOnGround) {
  constexpr float STEP = 1.15f;  // units between two prints
  const Vector3 way = place - feet.lastPlace;
  // In the air both places follow the hero, so that the distance flown doesn't count as a step
  // after he lands.
  if (!isOnGround) {
    feet.lastPrint = feet.lastPlace = place;
    feet.isIdle = true;
  } else if (way.squaredLength() > 0) {
    // A way of a thousandth of a unit or less gives no reliable direction, so the hero's own turn
    // is used.
    const Quaternion along = way.squaredLength() > 1e-6f ? Quaternion::looking(way) : turn;
    if (feet.isIdle) {
      feet.isLeft = false;
      // The first print marks the place that he starts from, not the one he has reached.
      print(feet, feet.lastPlace, along);
    } else if ((place - feet.lastPrint).length() >= STEP) {
      print(feet, place, along);
    }
    feet.lastPlace = place;
    feet.isIdle = false;
    feet.lastMoveFrame = moment.now.Number;
  } else if (moment.now.Number - feet.lastMoveFrame > moment.now.updateRate()) {
    feet.isIdle = true;
  }
}

void FootSteps::print(Feet& feet, Vector3 place, Quaternion turn) {
  const float aside = feet.isLeft ? -0.22f : 0.22f;
  m_Prints->emitAt(place + turn * Vector3{aside, 0.03f, 0}, turn, 1);
  m_Dust->emitAt(place + Vector3{0, 0.1f, 0}, turn, 1);
  feet.lastPrint = place;
  feet.isLeft = !feet.isLeft;
}

}  // namespace QV::Game
