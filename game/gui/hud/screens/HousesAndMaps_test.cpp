// Who is seen in a house, what the maps of a match show, and where one lands.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/core/ScriptedRun.h"
#include "engine/world/Model.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/SpawnScreens.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/field/GroundWay.h"
#include "game/match/field/TriggeredHide.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace QV;

namespace {
// All heroes of this fight are the same one, who can't hide.
struct FightOfAres : StoppedFight {
  FightOfAres() : StoppedFight({.seed = 7, .heroes = std::vector(12, PlayerAbility::HammerTime)}) {}
};
}  // namespace

TEST_CASE("a way on the ground leads over a stage, and over a bridge or below it") {
  HeadlessMatch match({.mode = "HeadHunter", .map = "Team_Map_1"});
  const auto highest = [&](Vec2 from, Fixed height, Vec2 to) {
    float result = 0;
    for (const engine::Vector3 point : Game::straightWay(mapData(match.frame()), from, height, to))
      result = std::max(result, point.y);
    return result;
  };
  CHECK(highest({27, -27}, 0, {27, -14}) == doctest::Approx(0.48f));  // up a ramp
  CHECK(highest({35, -20}, 0, {20, -20}) == doctest::Approx(0.48f));  // onto the same stage, at a side without a ramp
  CHECK(highest({0, -6}, 0.48_fp, {0, 6}) == 2.5f);
  CHECK(highest({-6, 0}, 0, {6, 0}) == 0);
}

TEST_CASE_FIXTURE(FightOfAres, "an enemy in a house is seen by whoever is inside or at a door, not through a wall") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const Building house = mapData(moment->now).buildings.front();
  const Building::Door door = house.doors.front();
  EntityRef enemy;
  for (auto [entity, hero, live] : moment->now.each<PlayerCharacter, LiveData>())
    if (live.hp > 0 && entity != camera.showedFor) enemy = entity;
  auto isSeenFrom = [&](Vec2 place, DenyAimIndicators invisible = {}) {
    for (int picture = 0; picture < 90; picture++) {
      Frame& now = loose.match().frame();
      now.need<AimHelper>(enemy).denyAim = invisible;
      now.need<Weapon>(enemy).ammo = 0;  // a shot would give him away
      for (auto [entity, live, transform] : now.each<LiveData, Transform2D>()) {
        live.hp = live.maxHP;
        transform.Position = entity == camera.showedFor ? place : entity == enemy ? house.box.center : Vec2{-30, -30};
      }
      engine.step(1 / 60.0);
    }
    const bool isSeen = inMatch<Game::ViewUpdater>().GetByEntityRef(enemy);
    // isHidden() decides whether the map shows him, too.
    CHECK(isSeen != camera.isHidden(Game::Moment(loose.match().session()), enemy));
    return isSeen;
  };
  const Vec2 aside = rotate(door.outward, fixed::HALF_PI);
  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  CHECK(isSeenFrom(door.place + door.outward * 3));
  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  CHECK(isSeenFrom(house.box.center + aside));
  const Vec2 afar = door.place + door.outward * 6;  // the player looks through the door from there
  CHECK_FALSE(isSeenFrom(afar, DenyAimIndicators::Invisible));
  CHECK(isSeenFrom(afar));

  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  inMatch<Game::PlayerCamera>().StartKillCam(Game::toWorld(house.box.center), false, false);  // the match ended there
  engine.step(1 / 60.0);
  CHECK(inMatch<Game::ViewUpdater>().GetByEntityRef(enemy));
}

TEST_CASE_FIXTURE(StoppedFight, "a house in which the match ended stays open") {
  Session& session = loose.match().session();
  auto& house = inMatch<Game::TriggeredHide>();
  auto stay = [&](double seconds) {
    for (int i = 0; i < int(seconds * 60); i++) {
      if (session.isRunning())
        loose.match().frame().need<Transform2D>(inMatch<Game::PlayerCamera>().showedFor).Position =
            mapData(moment->now).buildings.front().box.center;
      engine.step(1 / 60.0);
    }
    return house.object().find("Shell")->isActive();
  };
  CHECK_FALSE(stay(1));
  session.shutdown();
  CHECK_FALSE(stay(3));
}

TEST_CASE("a friend in a closed house is seen through its roof, an enemy isn't") {
  StoppedFight fight({.mode = "HeadHunter", .seed = 3});
  const auto& camera = fight.inMatch<Game::PlayerCamera>();
  const Building house = mapData(fight.moment->now).buildings.front();
  const engine::Object* shell = fight.engine.scenes.find("GameScene1")->find("Building/Shell");
  REQUIRE(shell);
  auto opacityOver = [&](bool isFriend) {
    for (int picture = 0; picture < 60; picture++) {
      const Game::Moment now(fight.loose.match().session());
      bool isIn = false;
      for (auto [entity, hero, live, transform] :
           fight.loose.match().frame().each<PlayerCharacter, LiveData, Transform2D>()) {
        const bool enters =
            !isIn && entity != camera.showedFor && camera.IsFriendly(now, live.myOwner) == isFriend && live.hp > 0;
        isIn |= enters;
        transform.Position = house.box.center + (enters ? Vec2() : Vec2{0, 40});
      }
      fight.engine.step(1 / 60.0);
    }
    return shell->children().front()->get<engine::Model>()->ink().color.a;
  };
  CHECK(opacityOver(false) == 1);
  CHECK(opacityOver(true) < 0.7f);
}

TEST_CASE("the map in the corner and the ground of buttons turn see-through while an enemy stands beneath them") {
  engine::Engine engine;
  engine.drawEach = 0;
  // A map without houses in which anybody could hide.
  Gui::LooseMatch loose({.mode = "Deathmatch", .map = "2v2_Map_2", .seed = 3}, {});
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) engine.step(1 / 60.0);
  for (int i = 0; i < 60 * 6; i++) engine.step(1 / 60.0);  // until the introduction is over
  const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();
  auto& services = Corvane::Core::Project::current().container();
  const engine::Object& menu = services.get<Corvane::Core::GUIModule>().menu()->object();
  auto opacityWithAllAt = [&](const engine::Object& thing, engine::Vector2 pixel) {
    for (int picture = 0; picture < 40; picture++) {
      const Game::Moment moment(loose.match().session());
      const auto place = camera.gameCamera().rayAt(pixel).atHeight(camera.position().y + 0.9f);
      for (auto [entity, live, transform] : loose.match().frame().each<LiveData, Transform2D>())
        if (live.myOwner != moment.local) transform.Position = Game::toGround(*place);
      engine.step(1 / 60.0);
    }
    float opacity = 1;
    for (auto& part : thing.components())
      if (const auto* veil = dynamic_cast<const engine::Veil*>(part.get())) opacity *= veil->opacity();
    return opacity;
  };
  const engine::Vector2 elsewhere{100, 500};
  for (const auto& [name, clear] : {std::pair{"MinimapWidget/Frame", 0.25f}, {"Dash/Look/Ground", 0.45f}}) {
    CAPTURE(name);
    const engine::Object* thing = menu.find(name);
    REQUIRE(thing);
    CHECK(opacityWithAllAt(*thing, elsewhere) == 1);
    CHECK(opacityWithAllAt(*thing, Gui::middleOf(*thing)) == clear);
    CHECK(opacityWithAllAt(*thing, elsewhere) == 1);
  }
}

TEST_CASE("the map in the corner follows the player, ends where the field does, and keeps far friends at its edge") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "HeadHunter", .seed = 3}, {});
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) engine.step(1 / 60.0);
  auto& services = Corvane::Core::Project::current().container();
  engine::Object& window = *services.get<Corvane::Core::GUIModule>().menu()->object().find("MinimapWidget/Frame/Clip");
  const engine::Object &sheet = *window.find("Map"), &marks = *sheet.find("Marks"), &you = *sheet.find("You");
  const engine::Vector2 half = window.rect()->size() / 2;
  auto inWindow = [&](const engine::Object& part) { return window.world().inverse().point(part.position()).xy(); };
  struct Case {
    Vec2 hero, friends;
    engine::Vector2 heroSeen, friendSeen;  // parts of the way from the window's middle to its edge
  };
  for (const Case& c : {Case{{0, 0}, {10, -10}, {0, 0}, {0.38f, -0.38f}},  //
                        Case{{0, 0}, {30, 10}, {0, 0}, {1, 0.38f}},        // the friend is beyond the window's edge
                        Case{{31, -44}, {-31, 44}, {0.92f, -0.92f}, {-1, 1}}}) {
    for (int picture = 0; picture < 60; picture++) {
      Frame& frame = loose.match().frame();
      for (const PlayerHolder& holder : frame.players())
        if (auto* place = frame.get<Transform2D>(holder.character))
          place->Position = holder.player.slot() == 0 ? c.hero : c.friends;
      engine.step(1 / 60.0);
    }
    CAPTURE(c.friends.x.floor());
    CHECK((inWindow(you) / half.x - c.heroSeen).length() < 0.05f);
    CHECK(sheet.rect()->size().x / 2 - std::abs(sheet.rect()->anchoredPosition().x) >= half.x - 0.1f);
    CHECK(sheet.rect()->size().y / 2 - std::abs(sheet.rect()->anchoredPosition().y) >= half.y - 0.1f);
    const bool isFriendSeen = std::ranges::any_of(marks.children(), [&](auto& mark) {
      return mark->isSwitchedOn() && (inWindow(*mark) / half.x - c.friendSeen).length() < 0.12f;
    });
    CHECK(isFriendSeen);
  }
}

TEST_CASE("the map on which one lands says what its parts are called") {
  engine::Engine engine;
  engine.drawEach = 0;
  const Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  CHECK(engine::ScriptedRun(engine).until("PickSpawnScreen/Place/Name", 30));
}

TEST_CASE("that map has a card for each of the team, and marks those who still choose") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "HeadHunter", .seed = 3}, {});
  engine::ScriptedRun run(engine);
  REQUIRE(run.until("PickSpawnScreen/Place/Name", 30));
  run.wait(1);  // until all players are in the match
  Frame& frame = loose.match().frame();
  std::vector<PlayerHolder*> mates;
  for (PlayerHolder& holder : frame.players())
    if (holder.team == frame.Global().playerHolders[0].team && holder.player.slot() != 0) mates.push_back(&holder);
  REQUIRE(mates.size() == 4);
  mates[1]->state = PlayerState::NotConnected;
  mates[3]->state = PlayerState::Live;
  auto& screen = *engine.scenes.find("GameScene1")->all<Gui::PickSpawnScreen>().front();
  screen.OnUpdateGame({Game::Moment(loose.match().session()), {}, true});
  auto seen = [&](const char* list, const char* part) {
    return std::ranges::count_if(screen.object().find(list)->children(), [&](const auto& tile) {
      return tile->isSwitchedOn() && (!*part || tile->find(part)->isSwitchedOn());
    });
  };
  CHECK(seen("Mates", "PlayerPart") == 4);
  CHECK(seen("Mates", "LoadingPart") == 1);
  CHECK(seen("Markers", "") == 3);
}

TEST_CASE("whoever taps on a house of that map lands before its nearest door") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Mayhem", .map = "Team_Map_2", .seed = 3}, {});
  engine::ScriptedRun run(engine);
  REQUIRE(run.until("PickSpawnScreen/Place/Name", 30));
  run.wait(1);                            // until the player is in the match
  run.tap("PickSpawnScreen/Place/Name");  // the name of the hall
  run.wait(0.5);
  const Frame& frame = loose.match().frame();
  const Building& hall = mapData(frame).buildings.front();
  const Vec2 place = frame.Global().playerHolders[0].spawnPosition;
  CHECK(std::ranges::any_of(hall.doors, [&](auto& door) { return distance(door.place, place) < 2; }));
  CHECK(mapData(frame).IsValidPointInside(place));
}
