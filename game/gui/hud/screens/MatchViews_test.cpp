// The views, effects and sounds of what happens in a match.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/ScriptedRun.h"
#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "engine/world/Model.h"
#include "framework/events/EventAggregator.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/entities/AreaViews.h"
#include "game/match/entities/Countdown.h"
#include "game/match/entities/CrateViews.h"
#include "game/match/entities/Projectiles.h"
#include "game/match/entities/SummonViews.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/RayEffect.h"
#include "game/match/view/ViewUpdater.h"
#include "game/match/view/Wreck.h"
#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace QV;

TEST_CASE("when a match ends, all views, signs and effects go back to their pools") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Plunder", .seed = 7}, {.isPerson = false, .from = 20});
  auto run = [&](double seconds) {
    for (int i = 0; i < int(seconds * 60); i++) engine.step(1 / 60.0);
  };
  run(30);
  engine::Scene* scene = engine.scenes.find("GameScene1");
  REQUIRE(scene);
  auto* views = scene->all<Game::ViewUpdater>().front();
  auto* pool = scene->all<Game::GamePool>().front();
  CHECK(views->viewCount() > 10);
  CHECK(pool->rented() > views->viewCount());

  loose.match().session().shutdown();
  run(6);  // the last smoke clears away
  CHECK(views->viewCount() == 0);
  CHECK(pool->rented() == 0);
}

TEST_CASE_FIXTURE(StoppedFight, "a shell keeps its turn while time stands still") {
  Frame& frame = loose.match().frame();
  const EntityRef shell = frame.create();
  frame.add<Transform2D>(shell, {});
  frame.add<Grenade>(shell, {});
  auto* view = inMatch<Game::GamePool>().Rent<Game::MortarGrenade>("IngameMortarGrenade");
  view->entityRef = shell;
  view->Spawn(*moment);
  const engine::Object& model = *view->object().find("Model");
  engine.step(0);
  const engine::Vector3 up = model.rotation() * engine::Vector3::up();
  CHECK(up != engine::Vector3::up());  // the model turns while it flies
  view->UpdateItem(*moment);
  CHECK(model.rotation() * engine::Vector3::up() == up);
}

TEST_CASE_FIXTURE(StoppedFight, "ground that burns is heard as long as it burns, and gas is seen in its middle") {
  Frame& frame = loose.match().frame();
  auto sounding = [this] {
    return std::ranges::count_if(engine.scenes.find("GameScene1")->all<engine::AudioSource>(),
                                 [](const engine::AudioSource* source) { return source->isPlaying(); });
  };
  for (const DamageType type : {DamageType::Burning, DamageType::Poison}) {
    const EntityRef fire =
        AreaCreator::SpawnElementArea(frame, Shape2D::circle(2), {.minH = -2, .height = 6, .damageType = type});
    auto* view = inMatch<Game::GamePool>().Rent<Game::DamageArea>("DamageArea");
    view->entityRef = fire;
    const auto before = sounding();
    view->Spawn(*moment);
    CHECK(sounding() == before + 1);
    CHECK(view->GetPosition().y == 1);
    view->Free();
    CHECK(sounding() == before);
    view->Spawn(*moment);
  }
  loose.match().session().shutdown();
  engine.step(1 / 60.0);
  // After the match has ended, no looped sound goes on, such as that of burning ground.
  CHECK(std::ranges::none_of(engine::AudioSource::heard(), &engine::Voice::isLooped));
}

TEST_CASE_FIXTURE(StoppedFight, "a hero's ability has the sound of its name, unless its shots or the rules are heard") {
  using enum PlayerAbility;
  auto& manager = *loose.match().frame().get<PlayerAbilityManager>(inMatch<Game::PlayerCamera>().showedFor);
  for (const PlayerAbility ability : {BioticField, Invisible, HammerTime, Drone}) {
    CAPTURE(nameOf(ability));
    const auto sounding = [&] {
      return std::ranges::count_if(engine::AudioSource::heard(),
                                   [&](const engine::Voice& voice) { return voice.clip->name == nameOf(ability); });
    };
    const auto before = sounding();
    manager.playerAbility = ability;
    EventQueue events;
    events.add(moment->now.Number, EventUsedPlayerAbility{.player = inMatch<Game::PlayerCamera>().showedForPlayer});
    moment->game.events.deliver(events.take(), moment->now.Number);
    CHECK(sounding() - before == (ability == BioticField || ability == Invisible));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "whatever somebody summoned flashes and is heard once when it ends") {
  using enum EntityTypes;
  const struct {
    EntityTypes kind;
    int8_t source;
    std::string_view sound;
    int times;
  } ENDS[]{{Turret, sourceCode::WEAPON, "TurretDie", 1},
           {HealingPole, sourceCode::WEAPON, "HealingPoleDie", 1},
           {InvisibilityPole, sourceCode::WEAPON, "InvisibilityPoleDie", 1},
           {EntityTypes::Drone, sourceCode::WEAPON, "Explosion", 1},
           {Spiderling, sourceCode::WEAPON, "Explosion", 1},
           {Spiderling, sourceCode::NOT_KILLED, "Explosion", 0},                  // its blast has an event of its own
           {TauntStationPole, sourceCode::NOT_KILLED, "TauntStationPoleDie", 1},  // its view shows it
           {SimpleNPC, sourceCode::WEAPON, "Explosion", 0}};
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  const Vec2 place = moment->now.get<Transform2D>(hero)->Position;
  auto& station = *inMatch<Game::GamePool>().Rent<Game::PoleView>("TauntStationPole");
  station.entityRef = hero;
  station.myId = PooledItem::TauntStationPole;
  station.Spawn(*moment);
  for (const auto& end : ENDS) {
    CAPTURE(nameOf(end.kind));
    const auto sounding = [&] {
      return std::ranges::count_if(engine::AudioSource::heard(),
                                   [&](const engine::Voice& voice) { return voice.clip->name == end.sound; });
    };
    const auto flashes = [this] {
      return std::ranges::count_if(
          engine.scenes.find("GameScene1")->all<Game::PooledParticle>(engine::Search::ActiveOnly),
          [](const auto* effect) { return effect->object().name().starts_with("itemExplosion"); });
    };
    const auto before = sounding(), flashesBefore = flashes();
    EventQueue events;
    events.add(moment->now.Number, EventKilled{.hitPosition = place,
                                               .killedType = end.kind,
                                               .damageData = {.sourceTypeCode = end.source, .origin = owner::WORLD}});
    moment->game.events.deliver(events.take(), moment->now.Number);
    if (end.kind == TauntStationPole) station.KillNow({}, {});
    CHECK(sounding() - before == end.times);
    CHECK(flashes() - flashesBefore == (end.kind == Spiderling ? 0 : end.times));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "of blasts in quick succession, one in a third of a second is white") {
  auto& camera = inMatch<Game::PlayerCamera>();
  camera.gameCamera().look();
  const engine::Vector3 here = camera.position(), farAway = here + engine::Vector3{300, 0, 0};
  const struct {
    double wait;
    engine::Vector3 place;
    bool isWhite;
  } BLASTS[]{{1, farAway, true}, {0, here, true},     {0, here, true},  {0.1, here, false},
             {0, farAway, true}, {0.15, here, false}, {0.2, here, true}};
  for (const auto& blast : BLASTS) {
    CAPTURE(&blast - BLASTS);
    if (blast.wait > 0) engine.step(blast.wait);
    auto* effect = inMatch<Game::GamePool>().Rent<Game::PooledParticle>("landExplosionMedium");
    effect->PlayOnPosition(blast.place);
    CHECK(engine::Particles::isPlaying(*effect->object().find("Core")) == blast.isWhite);
    CHECK(engine::Particles::isPlaying(*effect->object().find("Fire")));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a bullet's lightning is small, also if the bullet hits before any picture shows it") {
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  EventQueue events;
  events.add(moment->now.Number, EventBulletHit{.position = moment->now.get<Transform2D>(hero)->Position,
                                                .bulletOwner = 1,
                                                .particle = ParticleType::electricTrap});
  moment->game.events.deliver(events.take(), moment->now.Number);
  const auto effects = engine.scenes.find("GameScene1")->all<Game::PooledParticle>(engine::Search::ActiveOnly);
  const auto count = [&](std::string_view name) {
    return std::ranges::count_if(effects, [&](auto* effect) { return effect->object().name().starts_with(name); });
  };
  CHECK(count("electricHit") == 1);
  CHECK(count("electricTrap") == 0);
}

TEST_CASE_FIXTURE(StoppedFight, "a mercenary's light shines as he comes, not when his place is chosen") {
  const auto lights = [this] {
    return std::ranges::count_if(
        engine.scenes.find("GameScene1")->all<Game::PooledParticle>(engine::Search::ActiveOnly),
        [](const auto* effect) { return effect->object().name().starts_with("npc-spawn"); });
  };
  Frame& frame = loose.match().frame();
  const EntityRef npc = frame.create();
  auto& mercenary = frame.add<::SimpleNPC>(npc);
  frame.add<LiveData>(npc).hp = 100;
  const Vec2 place = moment->now.get<Transform2D>(inMatch<Game::PlayerCamera>().showedFor)->Position;
  const auto before = lights();
  EventQueue events;
  events.add(moment->now.Number,
             EventNPCSpawned{.entity = npc, .position = place, .enemyType = EntityTypes::SimpleNPC});
  moment->game.events.deliver(events.take(), moment->now.Number);
  for (const auto& [left, shines] : {std::pair(60, 0), {30, 0}, {10, 1}, {0, 1}}) {
    CAPTURE(left);
    mercenary.toSpawn = uint16_t(left);
    inMatch<Game::MatchRunner>().viewUpdated(*moment);
    CHECK(lights() - before == shines);
  }
}

TEST_CASE("what will burst beeps while it flashes, however few pictures there are") {
  engine::Engine engine;
  auto& area = engine::Object::create("Area").add<engine::GroundSprite>();
  auto& body = engine::Object::create("Bomb").add<engine::Model>();
  for (const int ticks : {1, 2, 3}) {
    Game::Countdown countdown;
    std::vector<int> beeps;
    for (int left = 90; left > 0; left -= ticks)
      if (countdown.show(left, 5, {}, area, area, body)) beeps.push_back((left + ticks) / 24 * 24);
    CHECK(beeps == std::vector<int>{72, 48, 24});
  }
}

TEST_CASE_FIXTURE(StoppedFight,
                  "the camera takes a moment to whoever boards a car, and is at once with whoever is far off") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const auto behindAfterTick = [&](int pictures) {
    for (int i = 0; i < pictures; i++) engine.step(1 / 60.0 / pictures);
    return camera.object().localPosition().length();
  };
  for (const int pictures : {1, 4})
    for (const int leap : {4, 20}) {
      CAPTURE(pictures);
      CAPTURE(leap);
      for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
      REQUIRE(behindAfterTick(1) < 0.01f);
      loose.match().frame().need<Transform2D>(camera.showedFor).Position.x += leap;
      float farthest = 0;
      for (int i = 0; i < 6; i++) farthest = std::max(farthest, behindAfterTick(pictures));
      CHECK((farthest > 2) == (leap == 4));
      CHECK(farthest < 5);
    }
}

TEST_CASE_FIXTURE(StoppedFight,
                  "whoever films moves the camera by sliders that hide at rest, and leaves it as it was") {
  engine::ScriptedRun run(engine);
  auto& menu = *Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu();
  const auto& camera = inMatch<Game::PlayerCamera>();
  const float distance = camera.baseCameraDistance;
  menu.open("CinematicScreen");
  REQUIRE(run.until("RotationSlider"));
  run.wait(0.5);
  run.tap("RotationSlider");  // in the middle of the slider
  run.tap("PositionSlider");
  CHECK(run.gone("RotationSlider", 2.5));
  CHECK(camera.baseCameraDistance == doctest::Approx(66));
  run.tap(engine::Vector2{100, 500});
  CHECK(run.until("RotationSlider", 0.5));
  menu.open("Hud");
  run.wait(1);
  CHECK(camera.baseCameraDistance == distance);
}

TEST_CASE("a drone's rays go to its owner's team, not to all others who are enemies") {
  StoppedFight fight({.mode = "TeamDeathmatch", .seed = 7}, 15);
  const Game::Moment& moment = *fight.moment;
  Frame& frame = fight.loose.match().frame();
  engine::Scene& scene = *fight.engine.scenes.find("GameScene1");
  auto rays = [&] {
    return std::ranges::count_if(scene.all<Game::RayEffect>(), [](auto* ray) { return ray->object().isActive(); });
  };
  const PlayerHolder* owner = nullptr;
  for (const PlayerHolder& holder : frame.players())
    if (holder.state == PlayerState::Live && holder.team != frame.Global().playerHolders[moment.local].team)
      owner = &holder;
  REQUIRE(owner);
  int mates = 0, others = 0;
  for (const PlayerHolder& holder : frame.players()) {  // the test puts all heroes in one place
    if (holder.state != PlayerState::Live) continue;
    *frame.get<Transform2D>(holder.character) = {};
    frame.get<TransformVertical>(holder.character)->Position = 0;
    (holder.team == owner->team ? mates : others)++;
  }
  REQUIRE(others > mates);
  const EntityRef drone = frame.create();
  frame.add<Transform2D>(drone, {});
  frame.add<TransformVertical>(drone, {});
  frame.add<LiveData>(drone, {.hp = 100, .maxHP = 100, .myOwner = owner->player});
  frame.add<HealingArea>(drone, {});
  auto* view = scene.all<Game::GamePool>().front()->Rent<Game::Drone>("Drone");
  view->entityRef = drone;
  const auto before = rays();
  view->Spawn(moment);
  view->UpdateRays(moment);
  CHECK(rays() == before + mates);
  // They end where the heroes are seen: the views haven't followed them yet.
  const engine::Vector3 seen = scene.all<Game::ViewUpdater>().front()->GetByEntityRef(owner->character)->GetPosition();
  CHECK(std::ranges::any_of(scene.all<Game::RayEffect>(), [seen](const Game::RayEffect* ray) {
    const engine::Vector3 end = ray->object().position() + ray->object().below<engine::Beam>()->points().back();
    return ray->object().isActive() && std::hypot(end.x - seen.x, end.z - seen.z) < 0.01f;
  }));
}

TEST_CASE_FIXTURE(StoppedFight, "in a curve a car's front wheels are turned in all frames that show one tick") {
  Frame& frame = loose.match().frame();
  const EntityRef car = VehicleSystem::SpawnVehicle(frame, {}, 0);
  frame.need<Vehicle>(car).spawnFrame = frame.Number - 1000;
  engine.step(1 / 60.0);
  const auto* view = inMatch<Game::ViewUpdater>().GetByEntityRef(car);
  REQUIRE(view);
  frame.need<Transform2D>(car).Rotation += 0.05_fp;
  const auto& wheels = *view->object().below<engine::Animator>();
  for (float last = 0; const int picture : {1, 2, 3}) {
    CAPTURE(picture);
    engine.step(1 / 480.0);
    CHECK(std::abs(wheels.value("stride")) > last);
    last = std::abs(wheels.value("stride"));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a present bursts: its lid flies, comes down and is gone, and so are the pieces") {
  Frame& frame = loose.match().frame();
  const EntityRef present = frame.create();
  frame.add<Transform2D>(present, {});
  frame.add<LiveData>(present, {.hp = 100, .maxHP = 100});
  auto& pool = inMatch<Game::GamePool>();
  auto* view = pool.Rent<Game::TreasureGift>("CoinGift");
  view->entityRef = present;
  view->Spawn(*moment);
  const engine::Object& lid = *view->object().find("Lid");
  const float height = lid.position().y;
  const engine::Vector3 place = view->object().position();
  auto pieces = [this, place] {  // only those near this gift, as other things break elsewhere
    return std::ranges::count_if(engine.scenes.find("GameScene1")->all<Game::Wreck>(), [&](const Game::Wreck* piece) {
      return piece->object().isActive() && (piece->object().position() - place).length() < 8;
    });
  };
  const auto before = pieces();
  view->KillNow({}, {});
  CHECK(pieces() > before);
  auto pass = [this](double seconds) {
    for (double step = 1 / 60.0; seconds > 0; seconds -= step) engine.step(step);
  };
  pass(0.2);
  CHECK(lid.position().y > height + 0.5f);
  pass(1.8);
  CHECK(lid.position().y < height);
  CHECK(lid.isActive());
  pass(4);
  CHECK(!lid.isActive());
  CHECK(pieces() <= before);
}

TEST_CASE_FIXTURE(StoppedFight, "whoever comes back into a match sees nothing of whom he didn't see die") {
  const EntityRef entity = inMatch<Game::PlayerCamera>().showedFor;
  const auto isSeen = [](const engine::Object& view) {
    const auto isShown = [](const auto* part) { return part->enabled() && part->object().isActive(); };
    return std::ranges::any_of(view.all<engine::Model>(), isShown) ||
           std::ranges::any_of(view.all<engine::GroundSprite>(), isShown);
  };
  for (const char* kind : {"Zombie", "SimpleNPC", "HeroBoss", "PlayerClone", "IngameTurret", "Spiderling", "Drone",
                           "HealingPole", "SmallCrate", "CoinGift"})
    for (const int hp : {0, 100}) {
      CAPTURE(std::string(kind));
      CAPTURE(hp);
      auto& live = loose.match().frame().need<LiveData>(entity);
      live.hp = uint16_t(hp);
      live.DestroyTimer = moment->now.In(3);
      auto* view = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>(kind);
      view->entityRef = entity;
      view->Spawn(*moment);
      view->UpdateItem(*moment);
      CHECK(isSeen(view->object()) == (hp > 0));
      view->Free();  // the pool may hand out the same view again
    }
}

TEST_CASE_FIXTURE(StoppedFight, "before a match begins, what it needs is made over some pictures, and told once") {
  auto& pool = inMatch<Game::GamePool>();
  auto& events = Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>();
  int told = 0, pictures = 0;
  auto listening = events.GetEvent<Events::AllResourcesLoaded>().Subscribe([&](auto&) { told++; });
  const int rented = pool.rented();
  engine::ScriptedRun::isRepeatable = true;  // else a quick machine makes all of it in one picture
  events.Publish(Events::MapSceneActivated{});
  for (; !told && pictures < 300; pictures++) engine.step(0);
  engine::ScriptedRun::isRepeatable = false;
  CHECK(pictures > 2);
  for (int i = 0; i < 60; i++) engine.step(0);
  CHECK(told == 1);
  CHECK(pool.rented() == rented);
}

TEST_CASE_FIXTURE(StoppedFight, "a spider with coins is heard while it walks") {
  Frame& frame = loose.match().frame();
  const EntityRef spider = frame.create();
  frame.add<Transform2D>(spider, {});
  frame.add<LiveData>(spider, {.hp = 100, .maxHP = 100});
  auto& view = *inMatch<Game::GamePool>().Rent<Game::TreasureSpider>("CoinSpider");
  view.entityRef = spider;
  view.Spawn(*moment);
  auto isHeard = [&] {
    view.UpdateItem(*moment);
    return std::ranges::any_of(view.object().all<engine::AudioSource>(), &engine::AudioSource::isPlaying);
  };
  frame.add<Body2D>(spider, {});
  CHECK(!isHeard());
  frame.get<Body2D>(spider)->velocity = {3, 0};
  CHECK(isHeard());
}

TEST_CASE_FIXTURE(EarlyFight, "the screen gives way to each shot of whom one watches, from both ends of a map") {
  auto& camera = inMatch<Game::PlayerCamera>();
  auto kickOf = [&](bool isOwn, int guesses) {
    engine.step(1);
    // Brings the camera to rest.
    camera.ShowForPlayer(camera.showedFor, camera.showedForPlayer, isOwn, camera.showedForTeam, true);
    EventQueue events;
    for (int i = 0; i < guesses; i++)
      events.add(
          moment->now.Number + i,
          EventShoot{
              .shootSource = camera.showedFor, .weaponType = WeaponType::SMG, .direction = {0, 1}, .primary = true});
    moment->game.events.deliver(events.take(), moment->now.Number);
    engine.step(1 / 60.0);
    return camera.gameCamera().object().localPosition().y;
  };
  const float kick = kickOf(true, 1);
  CHECK(kick > 0);
  CHECK(kickOf(false, 2) == doctest::Approx(kick));  // other players' shots are predicted repeatedly, but shake once
  camera.ForceSetRotated(true);
  CHECK(kickOf(true, 1) == doctest::Approx(-kick));
}
