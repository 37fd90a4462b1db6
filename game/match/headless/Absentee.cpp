/*
 * Steers the first slot of a headless match by rule. land() remembers the match and, if this kind
 * of absence has landing places, sends a command for one of them. The function from input() then
 * reads that match's frame at each poll and lets hide() or run() fill in the stick and the shots.
 * Before land(), it answers with an empty Script. The match and this object must both live as long
 * as the polling goes on.
 */
#include "game/match/headless/Absentee.h"

#include "game/match/headless/ScriptedPlayer.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/Commands.h"

static std::vector<Vec2> bushes(const GameMapData& map) {
  std::vector<Vec2> places;
  for (const StaticCollider& piece : map.colliders())
    if (piece.text == "HideArea") places.push_back(piece.position);
  return places;
}

static void hide(Frame& f, Script& script) {
  constexpr int EVERY = 17 * 60, TOUCH = 6;  // ticks between two touches of the stick; ticks that a touch lasts
  constexpr Fixed INSIDE = 1;                // units from a bush's middle
  const auto* here = f.get<Transform2D>(f.Global().playerHolders[0].character);
  if (!here) return;
  const PlayZone zone(f);
  // The nearest bush that the next safe area still holds, so that he moves before the zone closes.
  // Without one, he heads for safety if he is outside, and otherwise stays.
  std::optional<Vec2> bush;
  for (Vec2 place : bushes(mapData(f)))
    if (zone.IsInNextSafeArea(place, INSIDE) &&
        (!bush || sqrDistance(place, here->Position) < sqrDistance(*bush, here->Position)))
      bush = place;
  if (!bush && !zone.IsInValidSafeArea(here->Position))
    return script.move(zone.ToSafeDirectionNormalized(here->Position));
  if (bush && distance(*bush, here->Position) > INSIDE) return script.walk(f, here->Position, *bush);
  // Ticks 1020 to 1025 push the stick up and 2040 to 2045 push it down, so he doesn't drift away.
  if (f.Number % EVERY < TOUCH) script.move(f.Number / EVERY % 2 ? Vec2::up() : -Vec2::up());
}

static void run(Frame& f, Script& script, bool isLoud) {
  constexpr int EVERY = 5 * 60, BURST = 30;  // ticks between two bursts of shots; ticks that a burst lasts
  const PlayerHolder& me = f.Global().playerHolders[0];
  const auto* here = f.get<Transform2D>(me.character);
  if (!here) return;
  script.flee(f, me.player, here->Position);
  if (isLoud && f.Number % EVERY < BURST) script.shoot(rotate(Vec2::up(), here->Rotation));
}

OwnInputs::Poll Absentee::input() {
  return [this](int) {
    Script script;
    if (m_Place == AbsentAt::Bush && m_Match) hide(m_Match->frame(), script);
    // Loud comes after Running in the enum, so this covers both; a new member behind them would
    // run as well.
    if (m_Place >= AbsentAt::Running && m_Match) run(m_Match->frame(), script, m_Place == AbsentAt::Loud);
    return PolledInput{script.input.inputCode};
  };
}

void Absentee::land(HeadlessMatch& match) {
  m_Match = &match;
  const std::vector<Vec2> places = landings(match.frame());
  if (places.empty()) return;
  RandomSession random(match.config().Seed);
  match.session().SendCommand(
      CommandFactories(match.config()).write(SpawnCommand{places[size_t(random.nextInt(0, int32_t(places.size())))]}));
}

std::vector<Vec2> Absentee::landings(Frame& f) const {
  const GameMapData& map = mapData(f);
  std::vector<Vec2> places;
  if (m_Place == AbsentAt::Bush) return bushes(map);
  if (m_Place != AbsentAt::High) return places;
  Fixed highest = 0;
  for (const HeightArea& area : map.heightAreas()) {
    // Where the navmesh at that height doesn't hold the middle, nobody walks there: one has to
    // climb.
    const bool isWalkedOn = map.GetNavmesh(f, area.center, area.sideHeigh).contains(area.center, ~uint64_t(0));
    if (!isWalkedOn && !area.isRamp()) places.push_back(area.center);
    highest = fixed::max(highest, area.sideHeigh);
  }
  if (places.empty())
    for (const HeightArea& area : map.heightAreas())
      if (area.sideHeigh == highest && !area.isRamp()) places.push_back(area.center);
  return places;
}
