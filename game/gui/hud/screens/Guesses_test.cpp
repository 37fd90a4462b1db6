// Over a slow connection, a device predicts how the match goes on. A predicted event that comes true is shown only
// once, and one that doesn't leaves nothing on the screen.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Palette.h"
#include "engine/interface/Image.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/entities/CrateViews.h"
#include "game/match/entities/Projectiles.h"
#include "game/match/headless/NetworkMatch.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/RayEffect.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace QV;

namespace {
// Two phones play over a slow connection: this is what one of them shows.
struct SlowLine {
  explicit SlowLine(const std::string& mode = "Plunder") : choice{.mode = mode, .seed = 1, .recording = true} {
    engine.drawEach = 0;
    engine.step(1 / 60.0);
    match.sessions.erase(match.sessions.begin());  // MatchRunner updates this session from here on, not match.tick()
    inMatch<Game::MatchRunner>().run(own);
  }
  engine::Scene& scene() { return *engine.scenes.find("GameScene1"); }
  template <class T> T& inMatch() { return *scene().all<T>().front(); }
  void step() {
    match.tick();
    engine.step(1 / 60.0);
  }

  const MatchChoice choice;
  NetworkMatch match{2, choice, {.delay = 100, .jitter = 20}};
  Session& own = *match.sessions.front();
  engine::Engine engine;
  Gui::LooseMatch loose{choice, {.isPerson = false}};  // loads the match's scene
};

// A fight over a slow connection, in which time stands still after 12 seconds.
struct GuessedFight : SlowLine {
  GuessedFight() : SlowLine("Deathmatch") {
    for (int i = 0; i < 60 * 12; i++) step();
    moment.emplace(own);
    REQUIRE(moment->verified.Number < moment->now.Number);
  }
  Frame& guess() { return static_cast<Frame&>(own.predicted()); }
  // Updates the views from the stopped match, which a test may have changed, and returns the entity's view.
  Game::SimObjectPooled* viewOf(EntityRef entity) {
    inMatch<Game::MatchRunner>().viewUpdated(*moment);
    return inMatch<Game::ViewUpdater>().GetByEntityRef(entity);
  }

  // Another hero who is in sight.
  EntityRef other() {
    for (auto [entity, hero, weapon] : guess().each<PlayerCharacter, Weapon>())
      if (entity != inMatch<Game::PlayerCamera>().showedFor && viewOf(entity)) return entity;
    return {};
  }

  std::optional<Game::Moment> moment;
};
}  // namespace

TEST_CASE_FIXTURE(SlowLine, "whoever lands over a slow line sees himself") {
  CHECK(engine.isAwaited);
  const auto& camera = inMatch<Game::PlayerCamera>();
  int seen = 0, astray = 0;
  for (int i = 0; i < 60 * 12; i++) {
    step();
    if (!own.hasFrames()) continue;
    const Game::Moment moment(own);
    const PlayerHolder& player = moment.now.Global().playerHolders[moment.local];
    if (player.state != PlayerState::Live || !moment.verified.exists(player.character)) continue;
    (camera.showedFor == player.character ? seen : astray)++;
  }
  CHECK(seen > 60);
  CHECK(astray == 0);
}

TEST_CASE("whoever lands within one long frame has his controls") {
  const struct {
    const char* mode;
    double map, frame;  // seconds for which he sees the map before the long frame, and that frame's length
  } LANDINGS[]{{"TeamDominance", 0.1, 0.9}, {"TeamDominance", 0.1, 1.2}, {"Payload", 1.7, 2.5}, {"Payload", 1.7, 4}};
  for (const auto& landing : LANDINGS) {
    CAPTURE(std::string(landing.mode));
    CAPTURE(landing.frame);
    SlowLine line(landing.mode);
    const auto sees = [&](const char* part) {
      const engine::Object* found = line.scene().find(part);
      return found && found->isActive();
    };
    for (int i = 0; i < 60 * 5 && !sees("PickSpawnScreen"); i++) line.step();
    REQUIRE(sees("PickSpawnScreen"));
    for (int i = 0; i < 60 * landing.map; i++) line.step();
    for (int i = 0; i < 60 * landing.frame; i++) line.match.tick();
    line.engine.step(landing.frame);
    for (int i = 0; i < 60 * 3; i++) line.step();
    CHECK(sees("Hud/Controls"));
    CHECK_FALSE(sees("TapToLandScreen"));
  }
}

TEST_CASE_FIXTURE(SlowLine, "whoever's line dies in a fight sees why all stands still") {
  for (int i = 0; i < 60 * 12; i++) step();
  const engine::Object& sign = *scene().find("Hud/Ping");
  const engine::Color red = *engine::paletteColor("enemy");
  CHECK(sign.get<engine::Image>()->color() != red);
  match.table.line(0).cutOff = true;
  for (int i = 0; i < 60 * 3 && !own.statistics().isStalling; i++) step();
  REQUIRE(own.statistics().isStalling);
  step();
  CHECK(sign.isActive());
  CHECK(sign.get<engine::Image>()->color() == red);

  const engine::Object& words = *scene().find("Hud/Connecting");
  const auto isTold = [&](double seconds) {
    for (int i = 0; i < 60 * seconds; i++) step();
    return words.isActive();
  };
  CHECK_FALSE(isTold(1.8));
  CHECK(isTold(0.3));
  match.table.line(0).cutOff = false;
  CHECK_FALSE(isTold(1));

  match.table.network.weather.delay = 600;  // the match lags far behind, but runs on
  int stalls = 0, told = 0;
  for (int i = 0; i < 60 * 10; i++) {
    step();
    stalls += own.statistics().isStalling;
    told += words.isActive();
  }
  CHECK(stalls > 60 * 5);
  CHECK(told == 0);
}

TEST_CASE("a crate that only a guess has opened is still to be seen") {
  const MatchChoice choice{.mode = "Plunder", .seed = 1, .recording = true};
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch other(choice, {.isPerson = false});  // loads the match's scene
  engine.step(1 / 60.0);
  NetworkMatch match(2, choice, {.delay = 100});
  for (int i = 0; i < 60 * 3; i++) match.tick();
  const Game::Moment moment(*match.sessions.front());
  EntityRef crate;
  for (auto [entity, its] : moment.verified.each<::SmallCrate>()) crate = entity;
  static_cast<Frame&>(match.sessions.front()->predicted()).need<LiveData>(crate).hp = 0;
  auto* view =
      engine.scenes.find("GameScene1")->all<Game::GamePool>().front()->Rent<Game::SimObjectPooled>("SmallCrate");
  view->entityRef = crate;
  view->Spawn(moment);
  CHECK(view->isActive());
}

TEST_CASE_FIXTURE(StoppedFight, "a jump from a pad is heard once, however often it is guessed anew") {
  const EntityRef own = inMatch<Game::PlayerCamera>().showedFor, other = loose.match().frame().create();
  REQUIRE_FALSE(mapData(moment->now).jumpPads.empty());
  const auto sounding = [] {
    return std::ranges::count_if(engine::AudioSource::heard(),
                                 [](const engine::Voice& voice) { return voice.clip->name == "JumppadSound"; });
  };
  const struct {
    EntityRef who;
    int tick;
    bool isHeard;
  } JUMPS[]{{other, 0, true},   {own, 0, true},    {other, 2, false}, {other, -1, false}, {other, 13, false},
            {other, 26, false}, {other, 78, true}, {own, 53, true},   {other, 77, false}};
  for (const auto& jump : JUMPS) {
    CAPTURE(jump.tick);
    const auto before = sounding();
    EventQueue events;
    events.add(moment->now.Number + jump.tick, EventJumppadUsed{.character = jump.who});
    moment->game.events.deliver(events.take(), moment->now.Number);
    CHECK(sounding() - before == jump.isHeard);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a ray outlives a wrong guess, and ends with whoever sends it") {
  Game::Rays rays;
  const auto ask = [&] {
    rays.to(loose.match().frame().create(), {}, {}, Game::RayEffect::DRONE_HEALING, inMatch<Game::GamePool>());
  };
  const auto seenAfter = [&](double seconds) {
    engine.step(seconds);
    rays.endOthers();
    return std::ranges::count_if(engine.scenes.find("GameScene1")->all<Game::RayEffect>(),
                                 [](const auto* ray) { return ray->object().isActive(); });
  };
  const auto before = seenAfter(0);
  ask();
  CHECK(seenAfter(0.05) == before + 1);
  CHECK(seenAfter(0.1) == before);
  ask();
  rays.end();
  CHECK(seenAfter(0) == before);
}

TEST_CASE_FIXTURE(GuessedFight, "others' shots are told once, however often they are guessed anew") {
  const auto& pool = inMatch<Game::GamePool>();
  const auto& camera = inMatch<Game::PlayerCamera>();
  const EntityRef own = camera.showedFor, other = this->other();
  REQUIRE(other);
  viewOf(other)->SetPosition(camera.position());
  const struct {
    EntityRef who;
    // Bullets left in the magazine. Within 20 ticks, another hero's shot is new only if fewer bullets are left than
    // after that hero's last shot. The first case has -1, which is fewer than any real shot leaves.
    int16_t ammo;
    bool isTold;
  } SHOTS[]{{other, -1, true}, {other, -1, false}, {other, 0, false},
            {other, -2, true}, {own, 9, true},     {own, 9, true}};
  int tick = 0;
  for (const auto& shot : SHOTS) {
    CAPTURE(tick);
    auto& weapon = guess().need<Weapon>(shot.who);
    weapon.ammo = shot.ammo;
    const auto before = pool.rented();
    EventQueue events;
    events.add(moment->now.Number + ++tick, EventShoot{.shootSource = shot.who,
                                                       .weaponType = WeaponType::AssaultRifle,
                                                       .weaponIndex = weapon.weaponIndex,
                                                       .direction = Vec2::up()});
    moment->game.events.deliver(events.take(), moment->verified.Number);
    CHECK((pool.rented() > before) == shot.isTold);
  }
}

TEST_CASE_FIXTURE(GuessedFight,
                  "what bursts is seen until its blast is certain, and one's own grenade from the throw") {
  const struct {
    PooledItem kind;
    bool stays;
  } ENDS[]{{PooledItem::IngameGrenade, true}, {PooledItem::RotatingAxe, false}};
  std::vector<EntityRef> crates;  // the test turns them into the things of ENDS
  for (auto [entity, crate] : moment->verified.each<::SmallCrate>()) crates.push_back(entity);
  for (const auto& end : ENDS) {
    CAPTURE(nameOf(end.kind));
    const EntityRef thing = crates.back();
    crates.pop_back();
    Frame& certain = static_cast<Frame&>(own.verified());
    certain.need<PooledAsset>(thing).poolIndex = end.kind;
    certain.need<Transform2D>(thing) = certain.need<Transform2D>(inMatch<Game::PlayerCamera>().showedFor);
    REQUIRE(viewOf(thing));
    guess().destroy(thing);
    CHECK(bool(viewOf(thing)) == end.stays);
  }
  for (const PlayerRef thrower : {moment->local, PlayerRef(1)}) {
    const EntityRef thrown = guess().create();
    guess().add<PooledAsset>(thrown, {PooledItem::IngameGrenade});
    guess().add<::Grenade>(thrown, {.myOwner = thrower});
    CHECK(bool(viewOf(thrown)) == (thrower == moment->local));
  }
}

TEST_CASE_FIXTURE(GuessedFight,
                  "one's own mine is seen at once, and stays itself when its number goes to another player's mine") {
  const EntityRef first = guess().create(), second = guess().create();
  const Vec2 here = guess().need<Transform2D>(inMatch<Game::PlayerCamera>().showedFor).Position;
  const auto lay = [&](EntityRef mine, PlayerRef owner, Vec2 place) {
    guess().add<PooledAsset>(mine) = {PooledItem::IngameMine};
    guess().add<::Trap>(mine).myOwner = owner;
    guess().add<Transform2D>(mine).Position = place;
  };
  const auto guessAnew = [&] {
    static_cast<Frame&>(own.verified()).Number++;
    moment->revised = &guess();
  };
  lay(first, moment->local, here);
  const Game::SimObjectPooled* view = viewOf(first);
  REQUIRE(view);
  guessAnew();
  lay(first, PlayerRef(1), here + Vec2{3, 0});
  lay(second, moment->local, here);
  CHECK(viewOf(second) == view);
  CHECK_FALSE(viewOf(first));
  guess().destroy(second);  // it has burst, or the match refuses it: which one it is, isn't certain yet
  viewOf(second);
  CHECK(view->isActive());
  const EntityRef third = guess().create();
  lay(third, moment->local, here + Vec2{0, 3});
  CHECK(viewOf(third) != view);  // it is another mine, and would leap there
  while (moment->verified.Number <= moment->now.Number) guessAnew();
  CHECK_FALSE(viewOf(second));
  CHECK_FALSE(view->isActive());
}

TEST_CASE_FIXTURE(GuessedFight, "one's own grenade doesn't hang at the door of the closed house into which it flies") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const Building::Door& door = mapData(guess()).buildings.front().doors.front();
  const EntityRef thrown = guess().create();
  guess().add<PooledAsset>(thrown) = {PooledItem::IngameGrenade};
  guess().add<::Grenade>(thrown).myOwner = moment->local;
  guess().add<Transform2D>(thrown).Position = door.place + door.outward;
  guess().need<Transform2D>(camera.showedFor).Position = door.place + door.outward;
  const Game::SimObjectPooled* view = viewOf(thrown);
  REQUIRE(view);
  guess().need<Transform2D>(thrown).Position = door.place - door.outward * 0.5_fp;
  REQUIRE(camera.isCovered(*moment, thrown));
  static_cast<Frame&>(own.verified()).Number++;  // the match is guessed anew
  moment->revised = &guess();
  CHECK_FALSE(viewOf(thrown));
  CHECK_FALSE(view->isActive());
}

TEST_CASE_FIXTURE(GuessedFight, "whoever is guessed to be in a house, and then not, stays in sight") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const EntityRef other = this->other();
  REQUIRE(other);
  for (const Building& house : mapData(guess()).buildings)
    if (!camera.isCovered(*moment, other)) guess().need<Transform2D>(other).Position = house.box.center;
  REQUIRE(camera.isCovered(*moment, other));
  CHECK(viewOf(other));
  guess().Number += 15;
  CHECK_FALSE(viewOf(other));
}
