#include "game/match/headless/Absentee.h"

#include "game/match/headless/ScriptedPlayer.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Commands.h"

OwnInputs::Poll Absentee::input() const {
  if (m_Place != AbsentAt::Bush) return [](int) { return PolledInput{}; };
  constexpr int EVERY = 17 * 60, TOUCH = 12;  // ticks
  return [tick = 0](int) mutable {
    Script script;
    if (++tick % EVERY < TOUCH) script.move(tick / EVERY % 2 ? Vec2::up() : -Vec2::up());
    return PolledInput{script.input.inputCode};
  };
}

void Absentee::land(HeadlessMatch& match) const {
  const std::vector<Vec2> places = landings(match.frame());
  if (places.empty()) return;
  RandomSession random(match.config().Seed);
  match.session().SendCommand(
      CommandFactories(match.config()).write(SpawnCommand{places[size_t(random.nextInt(0, int32_t(places.size())))]}));
}

std::vector<Vec2> Absentee::landings(Frame& f) const {
  const GameMapData& map = mapData(f);
  std::vector<Vec2> places;
  if (m_Place == AbsentAt::Bush)
    for (const StaticCollider& piece : map.colliders())
      if (piece.text == "HideArea") places.push_back(piece.position);
  if (m_Place != AbsentAt::High) return places;
  Fixed highest = 0;
  for (const HeightArea& area : map.heightAreas()) {
    const bool isWalkedOn = map.GetNavmesh(f, area.center, area.sideHeigh).contains(area.center, ~uint64_t(0));
    if (!isWalkedOn && !area.isRamp()) places.push_back(area.center);
    highest = fixed::max(highest, area.sideHeigh);
  }
  if (places.empty())
    for (const HeightArea& area : map.heightAreas())
      if (area.sideHeigh == highest && !area.isRamp()) places.push_back(area.center);
  return places;
}
