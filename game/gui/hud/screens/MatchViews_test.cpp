// What a match shows comes from pools: nothing may be left in the air when it is over.
#include <doctest/doctest.h>

#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/core/Palette.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Time.h"
#include "engine/effects/GroundSprite.h"
#include "engine/figures/Figure.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "engine/window/KeyFingers.h"
#include "engine/world/Model.h"
#include "framework/events/EventAggregator.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "framework/presets/ColorPreset.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/BoosterIngameWidget.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/SpawnScreens.h"
#include "game/gui/widgets/BattleEffectGui.h"
#include "game/match/control/MatchRecords.h"
#include "game/match/effects/AttackSigns.h"
#include "game/match/effects/EventControledSpawning.h"
#include "game/match/entities/AreaViews.h"
#include "game/match/entities/Countdown.h"
#include "game/match/entities/CrateViews.h"
#include "game/match/entities/Projectiles.h"
#include "game/match/entities/SpeedTrail.h"
#include "game/match/entities/SummonViews.h"
#include "game/match/entities/Walker.h"
#include "game/match/field/GroundWay.h"
#include "game/match/field/TriggeredHide.h"
#include "game/match/headless/NetworkMatch.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/hub/Units.h"
#include "game/match/view/EffectBars.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/HealthBars.h"
#include "game/match/view/PassingSigns.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/RayEffect.h"
#include "game/match/view/TextIn3d.h"
#include "game/match/view/ViewUpdater.h"
#include "game/match/view/Wreck.h"
#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/HeroMotion.h"

using namespace QV;

namespace {
// Three players with different skins, one of which this version doesn't know.
MatchChoice dressed() {
  return {.mode = "Deathmatch", .seed = 7, .change = [](RuntimeConfig& config) {
            for (int i = 0; i < 3; i++)
              config.bots.at(size_t(i)).playerData.skinVariant = std::array<uint8_t, 3>{0, 1, 99}[size_t(i)];
          }};
}

// Bots fight, and time stands still: a test changes what is seen of them.
struct StoppedFight {
  explicit StoppedFight(const MatchChoice& choice = dressed(), double from = 20)
      : loose(choice, {.isPerson = false, .from = from}) {
    engine.drawEach = 0;
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    moment.emplace(loose.match().session());
  }
  template <class T> T& inMatch() { return *engine.scenes.find("GameScene1")->all<T>().front(); }

  engine::Engine engine;
  Gui::LooseMatch loose;
  std::optional<Game::Moment> moment;
};

// What one of two phones shows that play over a slow line.
struct SlowLine {
  explicit SlowLine(const std::string& mode = "Plunder") : choice{.mode = mode, .seed = 1, .recording = true} {
    engine.drawEach = 0;
    engine.step(1 / 60.0);
    match.sessions.erase(match.sessions.begin());  // the scene lets it go on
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
  Gui::LooseMatch loose{choice, {.isPerson = false}};  // brings the scene
};

// There, time stands still in a fight.
struct GuessedFight : SlowLine {
  GuessedFight() : SlowLine("Deathmatch") {
    for (int i = 0; i < 60 * 12; i++) step();
    moment.emplace(own);
    REQUIRE(moment->verified.Number < moment->now.Number);
  }
  Frame& guess() { return static_cast<Frame&>(own.predicted()); }
  // After one more picture of the same moment.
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

// Nobody in it can hide.
struct FightOfAres : StoppedFight {
  FightOfAres() : StoppedFight({.seed = 7, .heroes = std::vector(12, PlayerAbility::HammerTime)}) {}
};
}  // namespace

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
}

TEST_CASE("a crate that only a guess has opened is still to be seen") {
  const MatchChoice choice{.mode = "Plunder", .seed = 1, .recording = true};
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch other(choice, {.isPerson = false});  // brings the scene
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

TEST_CASE("a finger moves the hero within two pictures") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  auto step = [&] { engine.step(1 / 60.0); };
  auto stick = [] { return engine::Input::keyTouches(); };
  for (int i = 0; i < 60 * 40 && !stick(); i++) step();  // until the match has landed him
  REQUIRE(stick());
  for (int i = 0; i < 120; i++) step();
  const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();  // it hangs on him
  const engine::Vector3 place = camera.position();
  const engine::Vector2 rest = stick()->rest;
  engine::Input::touch(0, engine::TouchPhase::Began, rest);
  step();
  CHECK(camera.position() == place);
  engine::Input::touch(0, engine::TouchPhase::Moved, rest + engine::Vector2{stick()->reach, 0});
  int pictures = 0;
  while (camera.position() == place && pictures < 10) {
    step();
    pictures++;
  }
  MESSAGE("the first step is seen in picture " << pictures);
  CHECK(pictures <= 2);
}

TEST_CASE("thumbs that rest on the glass while he lands shoot and walk, whichever came first") {
  for (const bool isShooterFirst : {true, false}) {
    CAPTURE(isShooterFirst);
    engine::Engine engine;
    engine.drawEach = 0;
    Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
    const engine::Object* shoot = nullptr;
    while (!shoot) {
      engine.step(1 / 60.0);
      if (const engine::Scene* scene = engine.scenes.find("GameScene1")) shoot = scene->find("OpacityElements/Shoot");
    }
    const engine::Vector2 left{100, 200}, right = Gui::middleOf(*shoot);
    for (const bool isRight : {isShooterFirst, !isShooterFirst}) {
      engine::Input::touch(isRight, engine::TouchPhase::Began, isRight ? right : left);
      engine.step(1 / 60.0);
    }
    for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) engine.step(1 / 60.0);  // until he is there
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    engine::Input::touch(0, engine::TouchPhase::Moved, left + engine::Vector2{0, 80});
    for (int i = 0; i < 30; i++) engine.step(1 / 60.0);
    const uint32_t word = loose.match().frame().Global().input[0].inputCode;
    CHECK((word >> 31 & 1) == 1);
    CHECK((word >> 29 & 1) == 1);
  }
}

TEST_CASE("a thumb's circle is the hero's circle, from both ends of a map") {
  for (const bool isFarEnd : {false, true}) {
    CAPTURE(isFarEnd);
    engine::Engine engine;
    engine.drawEach = 0;
    Gui::LooseMatch loose({.mode = "Teambattle",
                           .map = "Team_Map_1",
                           .seed = 3,
                           .change =
                               [&](RuntimeConfig& config) {
                                 for (BotPreset& bot : config.bots)
                                   bot.playerData.teamId = uint8_t(bot.playerData.teamId ^ uint8_t(isFarEnd));
                               }},
                          {});
    auto stick = [] { return engine::Input::keyTouches(); };
    for (int i = 0; i < 60 * 40 && !stick(); i++) engine.step(1 / 60.0);
    REQUIRE(stick());
    const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();
    REQUIRE(camera.isRotated() == isFarEnd);
    const engine::Vector2 rest = stick()->rest;
    engine::Input::touch(0, engine::TouchPhase::Began, rest);
    engine.step(1 / 60.0);

    constexpr int STEPS = 16, PICTURES = 8;
    int alike = 0;
    for (int i = 0; i < STEPS; i++) {
      const float turn = 6.2832f * float(i) / STEPS;
      const engine::Vector2 way{std::cos(turn), std::sin(turn)};
      engine::Input::touch(0, engine::TouchPhase::Moved, rest + way * stick()->reach);
      for (int picture = 0; picture < PICTURES; picture++) engine.step(1 / 60.0);
      const engine::Vector3 before = camera.position();
      for (int picture = 0; picture < PICTURES; picture++) engine.step(1 / 60.0);
      const engine::Vector3 moved = (camera.position() - before) * (isFarEnd ? -1.f : 1.f);
      alike += moved.x * way.x + moved.z * way.y > 0.9f * moved.length() && moved.length() > 0.2f;
    }
    CHECK(alike >= STEPS * 3 / 4);  // something may stand in his way
  }
}

TEST_CASE_FIXTURE(StoppedFight, "whoever hides isn't given away by his hits") {
  Frame& frame = loose.match().frame();
  auto& camera = inMatch<Game::PlayerCamera>();
  auto& signs = inMatch<Game::AttackSigns>();
  const PlayerHolder* attacker = nullptr;
  for (const PlayerHolder& holder : frame.players())
    if (holder.state == PlayerState::Live && holder.player != camera.showedForPlayer) attacker = &holder;
  REQUIRE(attacker);
  const EntityRef who = attacker->character;
  auto& aim = *frame.get<AimHelper>(who);
  auto& ability = *frame.get<PlayerAbilityManager>(who);
  auto seen = [&] { return std::ranges::count(signs.recent(*moment), who, &Game::AttackSigns::Attack::attacker); };
  auto hit = [&] {
    EventQueue events;
    events.add(frame.Number, EventDamageDealed{.damage = 10,
                                               .hitted = camera.showedForPlayer,
                                               .hittedEntity = camera.showedFor,
                                               .damageData = {.origin = attacker->player}});
    moment->game.events.deliver(events.take(), frame.Number);
  };
  EntityRef cloud;
  const struct {
    std::string how;
    std::function<void()> hide;
  } CASES[]{{"invisible",
             [&] {
               aim.denyAim = DenyAimIndicators::Invisible;
               aim.lastShootFrame = frame.Number - 1000;
             }},
            {"as a thing", [&] { aim.denyAim = DenyAimIndicators::Transformed; }},
            {"among his clones",
             [&] {
               ability.playerAbility = PlayerAbility::Clones;
               ability.playerAbilityRemainingDuration = 5;
             }},
            {"in a cloud", [&] {
               cloud = frame.create();
               frame.add<HideingCloud>(cloud, {.owner = attacker->player,
                                               .hPos = frame.get<TransformVertical>(who)->Position,
                                               .radius = 3,
                                               .position = frame.get<Transform2D>(who)->Position});
             }}};
  engine.step(2);  // what has hit him before is forgotten
  aim.denyAim = {};
  ability.playerAbilityRemainingDuration = 0;
  for (const auto& each : CASES) {
    CAPTURE(each.how);
    hit();
    CHECK(seen() == 1);
    each.hide();
    CHECK(seen() == 0);
    hit();
    CHECK(seen() == 0);
    aim.denyAim = {};
    ability.playerAbilityRemainingDuration = 0;
    if (cloud) frame.destroy(cloud);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "no gun hangs in the air where somebody has become invisible") {
  Frame& frame = loose.match().frame();
  const PlayerRef own = inMatch<Game::PlayerCamera>().showedForPlayer;
  int guns = 0;
  for (const PlayerHolder& holder : frame.players()) {
    Game::SimObjectPooled* view = inMatch<Game::ViewUpdater>().GetByEntityRef(holder.character);
    if (holder.state != PlayerState::Live || holder.player == own || !view) continue;
    auto& aim = *frame.get<AimHelper>(holder.character);
    const auto* gun = view->object().below<engine::Figure>()->held("HandR");
    if (!gun) continue;
    guns++;
    aim.denyAim = {};
    view->UpdateItem(*moment);
    CHECK(gun->enabled());
    aim.denyAim = DenyAimIndicators::Invisible;
    aim.lastShootFrame = frame.Number - 1000;
    view->UpdateItem(*moment);
    CHECK_FALSE(gun->enabled());
  }
  CHECK(guns > 0);
}

TEST_CASE_FIXTURE(StoppedFight, "the disc below a clone that hides doesn't give it away") {
  Frame& frame = loose.match().frame();
  const PlayerRef own = inMatch<Game::PlayerCamera>().showedForPlayer;
  const auto enemy = std::ranges::find_if(frame.players(), [&](const PlayerHolder& holder) {
    return holder.state == PlayerState::Live && holder.player != own;
  });
  auto* clone = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>("PlayerClone");
  clone->entityRef = enemy->character;  // it hides as he does
  clone->Spawn(*moment);
  auto& aim = frame.need<AimHelper>(enemy->character);
  aim.lastShootFrame = frame.Number - 1000;
  for (const auto& [hides, hasDisc] : {std::pair{DenyAimIndicators{}, true},
                                       {DenyAimIndicators::Invisible, false},
                                       {DenyAimIndicators::Transformed, false}}) {
    aim.denyAim = hides;
    clone->UpdateItem(*moment);
    CHECK(clone->object().find("TeamMateIndicator")->get<engine::GroundSprite>()->enabled() == hasDisc);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a ring shows where somebody lands, and his gun has his colours then") {
  Frame& frame = loose.match().frame();
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  auto& view = *inMatch<Game::ViewUpdater>().GetByEntityRef(hero);
  const auto& body = *view.object().below<engine::Figure>();
  const int health = frame.need<LiveData>(hero).maxHP;
  const struct {
    int hp, sinceSpawn;
    bool hasRing;
  } CASES[]{{0, 900, false}, {0, 30, true}, {health, 900, true}};  // dead, in the air, down
  for (const auto& each : CASES) {
    CAPTURE(each.hp);
    frame.need<LiveData>(hero).hp = uint16_t(each.hp);
    frame.need<PlayerCharacter>(hero).spawnFrame = frame.Number - each.sinceSpawn;
    view.UpdateItem(*moment);
    CHECK(view.object().find("TeamMateIndicator")->get<engine::GroundSprite>()->enabled() == each.hasRing);
  }
  REQUIRE(body.held("HandR"));
  CHECK(body.held("HandR")->ink().outline == body.ink().outline);
}

TEST_CASE_FIXTURE(StoppedFight, "whoever burns for several reasons sees how long the last of them will last") {
  Frame& frame = loose.match().frame();
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor, other = frame.create();
  frame.remove<ContinuousDamage>(hero);
  // 100 frames, of which all are left, and 400, of which a quarter have passed.
  ContinuousDamage::AddContinuousDamage(frame, hero, DamageType::Burning, 1, 100, 10, hero, 0, 0);
  ContinuousDamage::AddContinuousDamage(frame, hero, DamageType::Burning, 1, 400, 10, other, 0, 0);
  for (auto& entry : frame.list(frame.get<ContinuousDamage>(hero)->aciveDamages))
    if (entry.duration == 400) entry.endFrame -= 100;
  float left = 0;
  for (const auto& effect : Game::EffectBarsController::effectsOf(*moment, hero, true))
    if (effect.id == "ID_DAMAGE_Burning") left = effect.part;
  CHECK(left == doctest::Approx(0.75f));
}

TEST_CASE_FIXTURE(StoppedFight, "what one takes is told with its sign") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const Transform2D& here = *moment->now.get<Transform2D>(camera.showedFor);
  for (const auto& [kind, text] : {std::pair{CommonItemType::Coin, "+3 🪙"}, {CommonItemType::Scrap, "Scrap"}}) {
    TakeableItemData item{.itemType = ItemType::CommonItem, .quality = 3};
    item.data.commonItemType() = kind;
    EventQueue events;
    events.add(moment->now.Number, EventItemTaken{.itemData = item,
                                                  .position = here.Position,
                                                  .byPlayer = camera.showedForPlayer,
                                                  .character = camera.showedFor});
    moment->game.events.deliver(events.take(), moment->now.Number);
    CHECK(std::ranges::count_if(
              engine.scenes.find("GameScene1")->all<Game::IngameText>(), [text = text](const auto* shown) {
                return shown->isActive() && shown->object().template below<engine::Label>()->text() == text;
              }) == 1);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "an enemy whose bar nobody may see shows that he is nearly dead") {
  Frame& frame = loose.match().frame();
  auto& camera = inMatch<Game::PlayerCamera>();
  const auto countSigns = [&] {
    engine.step(1 / 60.0);
    return std::ranges::count_if(engine.scenes.find("GameScene1")->all<Graphic::HudCameraFadeElement>(),
                                 [](const auto* sign) { return sign->isActive(); });
  };
  for (const PlayerHolder& holder : frame.players())
    if (auto* live = frame.get<LiveData>(holder.character)) live->hp = live->maxHP / 4;
  CHECK(countSigns() == 0);
  camera.canShowEnemyInfo = false;
  CHECK(countSigns() > 0);
}

TEST_CASE_FIXTURE(StoppedFight, "where enemies have no bars, what they suffer isn't told over them either") {
  Frame& frame = loose.match().frame();
  auto& camera = inMatch<Game::PlayerCamera>();
  for (const PlayerHolder& holder : frame.players())
    if (frame.exists(holder.character))
      ContinuousDamage::AddContinuousDamage(frame, holder.character, DamageType::Burning, 1, 400, 10, {}, 0, 0);
  const auto countEffects = [&] {
    for (int i = 0; i < 2; i++) engine.step(1 / 60.0);
    return engine.scenes.find("GameScene1")->all<Game::EffectProgressBar>(engine::Search::ActiveOnly).size();
  };
  camera.canShowEnemyInfo = true;
  CHECK(countEffects() > 1);
  camera.canShowEnemyInfo = false;
  CHECK(countEffects() == 1);  // the player's own
}

TEST_CASE("whoever swings a hammer warns all others, unless he hides") {
  StoppedFight fight({.mode = "Deathmatch", .seed = 7, .heroes = std::vector(12, PlayerAbility::HammerTime)});
  Frame& frame = fight.loose.match().frame();
  const auto& colors = Graphic::ColorPreset::get();
  const EntityRef own = fight.inMatch<Game::PlayerCamera>().showedFor;
  int warned = 0;
  for (const PlayerHolder& holder : frame.players()) {
    auto* view = fight.inMatch<Game::ViewUpdater>().GetByEntityRef(holder.character);
    if (holder.state != PlayerState::Live || !view) continue;
    auto& aim = *frame.get<AimHelper>(holder.character);
    auto& ability = *frame.get<PlayerAbilityManager>(holder.character);
    const auto& area = *view->object().find("RectArea")->get<engine::GroundSprite>();
    const bool isOwn = holder.character == own;
    aim.denyAim = {};
    ability.playerAbilityRemainingDuration = 0;
    view->UpdateItem(*fight.moment);
    CHECK_FALSE(area.enabled());
    ability.playerAbilityRemainingDuration = 5;
    view->UpdateItem(*fight.moment);
    CHECK(area.enabled());
    CHECK((area.color().withAlpha(1) == colors.playerEnemy.withAlpha(1)) == !isOwn);
    aim.denyAim = DenyAimIndicators::Invisible;
    aim.lastShootFrame = frame.Number - 1000;
    view->UpdateItem(*fight.moment);
    CHECK(area.enabled() == isOwn);
    warned += !isOwn;
  }
  CHECK(warned > 3);
}

TEST_CASE_FIXTURE(StoppedFight, "whoever is hurried leaves a trail while he moves, others where they fly") {
  Frame& frame = loose.match().frame();
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  frame.remove<SpeedUp>(hero);
  frame.remove<FallData>(hero);
  const struct {
    int speed;
    bool isHurried, isFast;
  } CASES[]{{0, true, false}, {5, true, true}, {5, false, false}, {19, false, true}};
  for (const auto& each : CASES) {
    CAPTURE(each.speed);
    frame.need<Body2D>(hero).velocity = {each.speed, 0};
    CHECK(Game::SpeedTrail::isFast(*moment, hero, each.isHurried) == each.isFast);
  }
}

TEST_CASE("a way on the ground leads over a stage, and over a bridge or below it") {
  HeadlessMatch match({.mode = "HeadHunter", .map = "Team_Map_1"});
  const auto highest = [&](Vec2 from, Fixed height, Vec2 to) {
    float result = 0;
    for (const engine::Vector3 point : Game::straightWay(mapData(match.frame()), from, height, to))
      result = std::max(result, point.y);
    return result;
  };
  CHECK(highest({27, -27}, 0, {27, -14}) == doctest::Approx(0.48f));  // up a ramp
  CHECK(highest({35, -20}, 0, {20, -20}) == doctest::Approx(0.48f));  // up its edge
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
    CHECK(isSeen != camera.isHidden(Game::Moment(loose.match().session()), enemy));  // on the map
    return isSeen;
  };
  const Vec2 aside = rotate(door.outward, fixed::HALF_PI);
  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  CHECK(isSeenFrom(door.place + door.outward * 3));
  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  CHECK(isSeenFrom(house.box.center + aside));
  const Vec2 afar = door.place + door.outward * 6;  // he looks through the door from there
  CHECK_FALSE(isSeenFrom(afar, DenyAimIndicators::Invisible));
  CHECK(isSeenFrom(afar));

  CHECK_FALSE(isSeenFrom(house.box.center + aside * (house.box.size.y + 2)));
  inMatch<Game::PlayerCamera>().StartKillCam(Game::toWorld(house.box.center), false, false);  // he has won there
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

TEST_CASE("the map in the corner turns see-through while an enemy stands beneath it") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .map = "2v2_Map_2", .seed = 3}, {});  // no houses hide anybody
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) engine.step(1 / 60.0);
  for (int i = 0; i < 60 * 6; i++) engine.step(1 / 60.0);  // what introduces the match goes first
  const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();
  auto& services = Corvane::Core::Project::current().container();
  const engine::Object* map = services.get<Corvane::Core::GUIModule>().menu()->object().find("MinimapWidget/Frame");
  REQUIRE(map);
  auto opacityWithAllAt = [&](engine::Vector2 pixel) {
    for (int picture = 0; picture < 40; picture++) {
      const Game::Moment moment(loose.match().session());
      const auto place = camera.gameCamera().rayAt(pixel).atHeight(camera.position().y + 0.9f);
      for (auto [entity, live, transform] : loose.match().frame().each<LiveData, Transform2D>())
        if (live.myOwner != moment.local) transform.Position = Game::toGround(*place);
      engine.step(1 / 60.0);
    }
    float opacity = 1;
    for (auto& part : map->components())
      if (const auto* veil = dynamic_cast<const engine::Veil*>(part.get())) opacity *= veil->opacity();
    return opacity;
  };
  const engine::Vector2 beneath = map->world().point({-100, -100, 0}).xy(), elsewhere{100, 500};
  CHECK(opacityWithAllAt(elsewhere) == 1);
  CHECK(opacityWithAllAt(beneath) < 0.3f);
  CHECK(opacityWithAllAt(elsewhere) == 1);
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
                        Case{{0, 0}, {30, 10}, {0, 0}, {1, 0.38f}},        // beyond what is seen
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

TEST_CASE("what changes a match tells all its numbers") {
  StoppedFight fight;
  Corvane::Core::GUIMenu& menu = fight.inMatch<Corvane::Core::GUIMenu>();
  engine::Object& card = *menu.Get("MinimapScreen")->object().find("Effects/Effect1");
  auto textOf = [&](BattleEffect effect) {
    card.get<Gui::BattleEffectGui>()->Initialize(effect);
    return card.find("EffectDescription")->get<engine::Label>()->text();
  };
  for (int effect = 1; effect < memberCount<BattleEffect>(); effect++) {
    const std::string text = textOf(BattleEffect(effect));
    CAPTURE(text);
    CHECK_FALSE(text.empty());
    CHECK(text.find_first_of("{_") == text.npos);
  }
  CHECK(textOf(BattleEffect::SuperDangerZone) == "Hurts 2× as much, closes 1.5× as fast.");
}

TEST_CASE("only whoever has lost hears the tune of defeats") {
  struct Case {
    const char *mode, *tune;
    int winnerTeam = -1;
  };
  for (const Case& c : {Case{"Plunder", ""}, Case{"TeamDominance", ""}, Case{"TeamDominance", "LoseSound", 1}}) {
    CAPTURE(c.mode);
    StoppedFight fight({.mode = c.mode, .seed = 7});
    const Frame& f = fight.moment->now;
    REQUIRE(f.Global().playerHolders[fight.moment->local].team == 0);
    EventQueue events;
    if (f.Config().IsTeamGame()) events.add(f.Number, EventTeamGameEnd{.winnerTeam = c.winnerTeam});
    else events.add(f.Number, EventGameEnd{.winner = 1});
    fight.moment->game.events.deliver(events.take(), f.Number);
    std::string heard;
    for (const engine::Voice& voice : engine::AudioSource::heard())
      if (voice.clip->name == "LoseSound" || voice.clip->name == "WinSound") heard += voice.clip->name;
    CHECK(heard == std::string(c.tune));
  }
}

TEST_CASE("whoever steers a drone sees the button that blows it up, and a finger on it does") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose(
      {.mode = "Deathmatch",
       .seed = 3,
       .change =
           [](RuntimeConfig& config) { config.bots.at(0).playerData.playerAbility = PlayerAbility::WraithDrone; }},
      {});
  auto run = [&](int pictures) {
    for (int i = 0; i < pictures; i++) engine.step(1 / 60.0);
  };
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) run(1);
  run(60);
  Frame& frame = loose.match().frame();
  auto hero = [&] { return frame.get<PlayerAbilityManager>(frame.Global().playerHolders[0].character); };
  REQUIRE(hero());
  hero()->playerAbilityTimer = 0;
  run(30);

  const engine::Object& controls = *engine.scenes.find("GameScene1")->find("Controls");
  auto opacityOf = [&](std::string_view name) {
    float opacity = 1;
    for (const engine::Object* object = controls.find(name); object; object = object->parent())
      for (auto& part : object->components())
        if (const auto* veil = dynamic_cast<const engine::Veil*>(part.get())) opacity *= veil->opacity();
    return opacity;
  };
  auto tapAbility = [&] {
    const engine::Vector2 place = Gui::middleOf(*controls.find("Ability"));
    engine::Input::touch(0, engine::TouchPhase::Began, place);
    run(5);
    engine::Input::touch(0, engine::TouchPhase::Ended, place);
    run(5);
  };
  tapAbility();
  run(30);
  const auto* drone = frame.get<WraithDrone>(hero()->controlledEntity);
  REQUIRE(drone);
  CHECK(opacityOf("Dash") == doctest::Approx(0.33));
  CHECK(opacityOf("Ability") == 1);
  CHECK(drone->framesToExplode == 0);
  tapAbility();
  drone = frame.get<WraithDrone>(hero()->controlledEntity);
  CHECK((!drone || drone->framesToExplode > 0));
  controls.get<engine::Group>()->setAlpha(0);
  CHECK(opacityOf("Ability") == 0);
}

TEST_CASE("the button of a gadget gets its size back when the gadget is thrown away") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  engine::ScriptedRun run(engine);
  REQUIRE(run.until("Hud/Gadget1", 40));
  run.wait(1);
  Frame& frame = loose.match().frame();
  auto taken = [&]() -> auto& {
    return frame.need<PlayerAbilityManager>(frame.Global().playerHolders[0].character).takenGadgets[0];
  };
  taken() = {GadgetType::Mine, 1};
  run.wait(0.1);
  const engine::Object& button = *engine.scenes.find("GameScene1")->find("Hud/Gadget1");
  engine::Input::touch(0, engine::TouchPhase::Began, Gui::middleOf(button));
  run.wait(0.5);
  CHECK(button.find("Look")->localScale().x < 1);
  run.wait(1);  // the finger still lies there
  CHECK(taken().gadgetType == GadgetType::NOABILITY);
  CHECK(button.find("Look")->localScale().x == 1);
}

TEST_CASE("whoever taps twice gets into a car, or out, and not back at once") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  engine::ScriptedRun run(engine);
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) run.wait(1 / 60.0);  // until he is there
  run.wait(2);
  Frame& frame = loose.match().frame();
  const EntityRef who = frame.Global().playerHolders[0].character;
  REQUIRE(frame.exists(who));
  const Vec2 belowRoof{14, -22};  // where whoever jumps could hook
  frame.need<Transform2D>(who).Position = belowRoof;
  VehicleSystem::SpawnVehicle(frame, belowRoof + Vec2{0, 3}, 0);
  run.wait(1.5);  // until one sees it
  const engine::Vector2 button = Gui::middleOf(*engine.scenes.find("GameScene1")->find("Controls/EnterCar"));
  for (const bool isInside : {true, false, true}) {
    run.tap(button);
    run.wait(0.2);
    run.tap(button);
    CHECK(!frame.need<PlayerCharacter>(who).usedGrappingHook());
    run.wait(0.5);
    CHECK(bool(frame.need<PlayerCharacter>(who).mount) == isInside);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "over any car one sees when its nitro is ready again") {
  Frame& frame = loose.match().frame();
  const EntityRef car = VehicleSystem::SpawnVehicle(frame, {}, 0);
  frame.need<Vehicle>(car).spawnFrame = frame.Number - 1000;
  frame.need<Vehicle>(car).nitroStartFrame = frame.Number - 1;
  const auto countBars = [&] {
    return engine.scenes.find("GameScene1")->all<Game::EffectProgressBar>(engine::Search::ActiveOnly).size();
  };
  const size_t others = countBars();
  auto* view = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>("VehicleFirst");
  view->entityRef = car;
  view->Spawn(*moment);
  CHECK(countBars() == others + 1);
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
  run.wait(1);  // all come into the match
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
  run.wait(1);                            // he comes into the match
  run.tap("PickSpawnScreen/Place/Name");  // of the hall
  run.wait(0.5);
  const Frame& frame = loose.match().frame();
  const Building& hall = mapData(frame).buildings.front();
  const Vec2 place = frame.Global().playerHolders[0].spawnPosition;
  CHECK(std::ranges::any_of(hall.doors, [&](auto& door) { return distance(door.place, place) < 2; }));
  CHECK(mapData(frame).IsValidPointInside(place));
}

TEST_CASE("a key that is held while the hero lands walks, also in the next round") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Teambattle", .seed = 3, .difficulty = 20}, {});
  engine::KeyFingers keys;
  keys.hold(engine::KeyFingers::Way::Up, true);
  engine.at(engine::Stage::Input).add([&keys] { keys.touch(); });
  engine::ScriptedRun run(engine);
  for (int round = 1; round <= 2; round++) {
    CAPTURE(round);
    REQUIRE(run.until("PickSpawnScreen", 120));
    REQUIRE(run.until("Controls", 30));
    run.wait(3);
    CHECK((loose.match().frame().Global().input[0].inputCode >> 31) == 1);
  }
}

TEST_CASE("keys walk the hero where they point, whatever a mouse did before, and don't take him from it") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  Frame& frame = loose.match().frame();
  const auto step = [&](int pictures) {
    for (int i = 0; i < pictures; i++) {
      engine.step(1 / 60.0);
      if (auto* live = frame.get<LiveData>(frame.Global().playerHolders[0].character)) live->hp = live->maxHP;
    }
  };
  while (!engine::Input::keyTouches()) step(1);  // until he is there
  engine::KeyFingers keys;
  engine.at(engine::Stage::Input).add([&keys] { keys.touch(); });
  const engine::Vector2 ground{200, 600};
  const std::map<char, std::function<void()>> DEEDS{
      {'W', [&] { keys.hold(engine::KeyFingers::Way::Up, true); }},
      {'w', [&] { keys.hold(engine::KeyFingers::Way::Up, false); }},
      {'A', [&] { keys.hold(engine::KeyFingers::Way::Left, true); }},
      {'a', [&] { keys.hold(engine::KeyFingers::Way::Left, false); }},
      {'M', [&] { engine::Input::touch(0, engine::TouchPhase::Began, ground); }},
      {'>',
       [&] {
         engine::Input::touch(0, engine::TouchPhase::Moved, ground + engine::Vector2{100, 0});
       }},
      {'m', [&] { engine::Input::touch(0, engine::TouchPhase::Ended, ground); }}};
  const auto way = [&]() -> std::string {  // on the screen
    const HeroControl control = HeroControl::fromInput(frame.Global().input[0].inputCode);
    const Vec2 to = control.moving ? rotate(Vec2::up(), control.moveAngle) : Vec2();
    return std::string(to.y > 0.5_fp ? "up" : "") + (to.x < -0.5_fp ? "left" : to.x > 0.5_fp ? "right" : "");
  };
  for (const auto& [deeds, goes] : std::vector<std::pair<std::string, std::string>>{{"W", "up"},
                                                                                    {"M>", "right"},
                                                                                    {"M>W", "right"},
                                                                                    {"M>Wm", "up"},
                                                                                    {"M>WmA", "upleft"},
                                                                                    {"M>WAmw", "left"},
                                                                                    {"M>Wwm", ""},
                                                                                    {"M>WwmA", "left"},
                                                                                    {"WM>", "up"},
                                                                                    {"WM>m", "up"},
                                                                                    {"WM>mA", "upleft"},
                                                                                    {"MW", "up"},
                                                                                    {"MWmA", "upleft"}})
    for (const int pictures : {1, 4, 15}) {  // between two deeds
      CAPTURE(deeds);
      CAPTURE(pictures);
      for (const char deed : deeds) {
        DEEDS.at(deed)();
        step(pictures);
      }
      step(10);
      CHECK(way() == goes);
      for (const char deed : {'w', 'a', 'm'}) DEEDS.at(deed)();
      step(20);
      CHECK(way() == "");
    }
}

TEST_CASE("keys press the buttons that wait for a finger, and no place where none does") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  const auto& places = engine::Input::keyTouches();
  for (int i = 0; i < 60 * 40 && !places; i++) engine.step(1 / 60.0);  // until he is there
  const auto step = [&](int pictures) {
    for (int i = 0; i < pictures; i++) engine.step(1 / 60.0);
  };
  step(120);
  engine::KeyFingers keys;
  const auto dashes = [&] {
    bool hasDashed = false;
    keys.tap(engine::TapKey::Shift);
    for (int i = 0; i < 20; i++) {
      engine.step(1 / 60.0);
      hasDashed |= loose.match().frame().Global().input[0].inputCode >> 30 & 1;
    }
    return hasDashed;
  };
  const engine::Vector2 ground{200, 600};
  engine::Input::touch(0, engine::TouchPhase::Began, ground);
  step(1);
  engine::Input::touch(0, engine::TouchPhase::Moved, ground + engine::Vector2{100, 0});
  step(10);
  engine::Input::touch(0, engine::TouchPhase::Ended, ground);
  step(1);
  CHECK(dashes());                                           // also just after the mouse has walked him
  CHECK_FALSE(places->taps[size_t(engine::TapKey::Shift)]);  // it cools down
  CHECK_FALSE(dashes());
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
  CHECK(up != engine::Vector3::up());  // it turns on its way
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
  CHECK(std::ranges::none_of(engine::AudioSource::heard(), &engine::Voice::isLooped));  // its last pictures are silent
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

TEST_CASE_FIXTURE(StoppedFight, "whatever somebody summoned flashes and is heard once when it is shot down") {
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
           {Spiderling, sourceCode::NOT_KILLED, "Explosion", 0},  // its blast is told, too
           {TauntStationPole, sourceCode::NOT_KILLED, "TauntStationPoleDie", 0},
           {SimpleNPC, sourceCode::WEAPON, "Explosion", 0}};
  const Vec2 place = moment->now.get<Transform2D>(inMatch<Game::PlayerCamera>().showedFor)->Position;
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
    CHECK(sounding() - before == end.times);
    CHECK(flashes() - flashesBefore == (end.kind == Spiderling ? 0 : end.times));
  }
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

TEST_CASE_FIXTURE(StoppedFight,
                  "the camera takes a moment to whoever boards a car, and is at once with whoever is far off") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  const auto behindAfter = [&](double seconds) {
    engine.step(seconds);
    return camera.object().localPosition().length();
  };
  for (const int leap : {4, 30}) {
    CAPTURE(leap);
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    REQUIRE(behindAfter(1 / 60.0) < 0.01f);
    loose.match().frame().need<Transform2D>(camera.showedFor).Position.x += leap;
    float farthest = 0;
    for (int i = 0; i < 6; i++) farthest = std::max(farthest, behindAfter(1 / 60.0));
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
  run.tap("RotationSlider");  // in the middle of each
  run.tap("PositionSlider");
  CHECK(run.gone("RotationSlider", 2.5));
  CHECK(camera.baseCameraDistance == doctest::Approx(66));
  run.tap(engine::Vector2{100, 500});
  CHECK(run.until("RotationSlider", 0.5));
  menu.open("Hud");
  run.wait(1);
  CHECK(camera.baseCameraDistance == distance);
}

TEST_CASE_FIXTURE(StoppedFight, "a hero turns around within some pictures, not in one, and so does his clone") {
  auto* hero = inMatch<Game::ViewUpdater>().GetByEntityRef(inMatch<Game::PlayerCamera>().showedFor);
  auto* clone = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>("PlayerClone");
  clone->SetRotation(45);
  const engine::Object& itsBody = *clone->object().find("Body");
  CHECK(itsBody.localRotation().degrees().y == doctest::Approx(45));  // so it comes into view
  clone->object().setActive(true);
  for (Game::SimObjectPooled* view : {hero, clone}) {
    const engine::Object& body = *view->object().find("Body");
    const auto turned = [&, from = body.localRotation()] { return engine::angleBetween(from, body.localRotation()); };
    const float back = body.localRotation().degrees().y + 180;
    view->SetRotation(back);
    CHECK(turned() == doctest::Approx(24).epsilon(0.1));
    for (int i = 0; i < 8; i++) view->SetRotation(back);
    CHECK(turned() == doctest::Approx(180).epsilon(0.01));
  }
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
  for (const PlayerHolder& holder : frame.players()) {  // all meet in one place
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
  CHECK(rays() == before + mates);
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
    int16_t ammo;  // that he has left: less than after any shot before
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
  std::vector<EntityRef> crates;  // that become others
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

TEST_CASE_FIXTURE(StoppedFight, "an axe is as large as what it hits") {
  Frame& frame = loose.match().frame();
  const EntityRef axe = frame.create();
  frame.add<Transform2D>(axe, {});
  auto* view = inMatch<Game::GamePool>().Rent<Game::RotatingAxe>("RotatingAxe");
  view->entityRef = axe;
  auto sizeFor = [&](Fixed radius) {
    frame.add<RotatingAxe>(axe, {.axeRadius = radius});
    view->Spawn(*moment);
    frame.remove<RotatingAxe>(axe);
    return view->object().find("Axe")->localScale().x;
  };
  CHECK(sizeFor(1.4_fp) == doctest::Approx(2 * sizeFor(0.7_fp)).epsilon(0.01));
}

TEST_CASE_FIXTURE(StoppedFight, "whoever comes back into a fight in which he has died watches another one") {
  PlayerHolder& holder = loose.match().frame().Global().playerHolders[moment->local];
  holder.state = PlayerState::Dead;
  holder.character = {};
  auto& camera = inMatch<Game::PlayerCamera>();
  camera.ShowForPlayer({}, holder.player, true, holder.team, false);
  engine.step(1 / 60.0);
  CHECK(moment->now.get<LiveData>(camera.showedFor));
  CHECK(camera.showedForPlayer != holder.player);
}

TEST_CASE("whoever waits for his next life once more still reads the score") {
  StoppedFight fight({.mode = "TeamDominance", .seed = 7}, 2);
  engine::ScriptedRun run(fight.engine);
  auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
  for (const char* screen : {"SpectateScreen", "Hud", "SpectateScreen"}) {
    gui.menu()->open(screen);
    run.wait(1);
    CHECK(gui.currentScreen->object().find("Left/Score")->get<engine::Label>()->text() == "0%");
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a hero wears the skin that his player chose, if this version knows it") {
  auto& resources = inMatch<Game::GameResourceManager>();
  for (const auto& [player, skin] : {std::pair{0, ""}, {1, ".1"}, {2, ""}})
    CHECK(resources.GetPlayerSkinName(*moment, PlayerRef(player)) ==
          resources.GetHeroName(*moment, PlayerRef(player)) + skin);
}

TEST_CASE_FIXTURE(StoppedFight, "whoever has died sees his killer, and what kind of thing it was") {
  using namespace sourceCode;
  const auto& resources = inMatch<Game::GameResourceManager>();
  const Game::MatchRecords records(*moment, resources, nullptr);
  auto& services = Corvane::Core::Project::current().container();
  auto& screen = *services.get<Corvane::Core::GUIModule>().menu()->Get<Gui::EndGameScreen>();
  const std::string hero = resources.GetPlayerSkinName(*moment, 1);
  const std::string boss = resources.GetPlayerSkinName(*moment, owner::HERO_BOSS);
  const struct {
    PlayerRef killer;
    int8_t code, variant;
    std::string seen, kind;
    DamageType element = DamageType::Bullet;
  } CASES[]{{owner::ZOMBIES, -100, 4, "Zombie_Fire", ""},
            {owner::ZOMBIES, -100, 0, "Zombie_Fire", "", DamageType::Burning},  // what he left behind
            {owner::ZOMBIES, -100, 0, "Zombie_Toxic", "", DamageType::Poison},
            {owner::MERCENARIES, 0, 0, "Merc_Mortar", "ID_Gadget", DamageType::Explosion},  // it blew up
            {owner::MERCENARIES, 10, 3, "Merc_Sniper", "ID_Weapon"},
            {owner::MERCENARIES, 30, 7, "Merc_Mortar", "ID_Gadget"},
            {owner::HERO_BOSS, 10, 0, boss, "ID_Weapon"},
            {1, TRAIL, 0, hero, "ID_SpecialAbility"},
            {1, DASH_RAM, 0, hero, "ID_Booster"},
            {1, TRAPPED_ITEM, 0, hero, "ID_Perk"},
            {1, int8_t(167), 0, hero, ""},  // the shrapnel of a drone
            {owner::OFF_AREA, -98, 0, "", ""}};
  for (const auto& each : CASES) {
    CAPTURE(int(each.killer.slot()));
    CAPTURE(int(each.code));
    const DamageData damage{.damageCategory = each.element,
                            .sourceDefinition = each.variant,
                            .sourceTypeCode = each.code,
                            .typeDefinition = 5,
                            .origin = each.killer};
    Events::DeathmatchDieData death;
    death.place = 4;
    screen.ShowScreen(Gui::EndGameScreenData(records.killerOf(damage), records.killedBy(damage), death));
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    const auto* stage = screen.object().below<Gui::HeroImage>()->world();
    const auto* figure = stage ? stage->below<engine::Figure>(engine::Search::ActiveOnly) : nullptr;
    CHECK((figure ? figure->meshName() : "") == each.seen);
    CHECK(screen.object().find("CauseKind")->get<engine::Label>()->text() ==
          (each.kind.empty() ? "" : resources.Localize(each.kind.c_str())));
    const std::string kind = each.killer == owner::MERCENARIES ? "ID_NPC_MERCENARY_"
                             : each.killer == owner::ZOMBIES   ? "ID_NPC_ZOMBIE_"
                                                               : "";
    if (!kind.empty())
      CHECK(screen.object().find("KillerName")->get<engine::Label>()->text() ==
            resources.Localize((kind + each.seen.substr(each.seen.find('_') + 1)).c_str()));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "names on the last screen tell by their colour who is a friend") {
  auto& screen = *inMatch<Corvane::Core::GUIMenu>().Get<Gui::EndGameScreen>();
  const auto& colors = Graphic::ColorPreset::get();
  const struct {
    int place, party;
    bool isOurs;
    engine::Color color;
  } CASES[]{{1, INT_MAX, true, colors.playerFriendly},
            {1, 2, true, colors.playerInTeamColors[2]},
            {-1, INT_MAX, false, colors.playerEnemy},
            {4, INT_MAX, false, colors.playerEnemy}};  // his killer
  for (const auto& each : CASES) {
    CAPTURE(each.place);
    CAPTURE(each.party);
    Gui::EndGameScreenData data;
    data.localPlace = each.place;
    Events::PlayerInfo player;
    player.isLocalTeam = each.isOurs;
    player.isPlayer = true;
    player.inPartyIndex = each.party;
    data.playersInfo = {player};
    data.killedByData = std::make_shared<Events::KilledByPlayer>();
    screen.ShowScreen(data);
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    const auto cards = screen.object().all<Gui::PlayerAndHeroInfoGui>(engine::Search::ActiveOnly);
    REQUIRE(cards.size() == 1);
    CHECK(cards[0]->object().find("Name")->get<engine::Label>()->color() == each.color);
  }
}

TEST_CASE("an end screen comes in at its usual pace while the match runs slowly") {
  for (const char* mode : {"Deathmatch", "Plunder"}) {
    CAPTURE(mode);
    StoppedFight fight({.mode = mode, .seed = 7});
    const Game::MatchRecords records(*fight.moment, fight.inMatch<Game::GameResourceManager>(), nullptr);
    const Gui::EndGameScreenData data(Events::ShowGameEndEvent{.data = records.soloEnd(1)});
    Gui::EndScreen& screen = Gui::endScreenFor(fight.inMatch<Corvane::Core::GUIMenu>(), data);
    engine::Time::setScale(0.15f);
    screen.ShowScreen(data);
    for (int i = 0; i < 60 * 3; i++) fight.engine.step(1 / 60.0);
    CHECK(screen.object().find("Continue")->position().y > 0);
  }
}

TEST_CASE_FIXTURE(StoppedFight, "a car that rolls on without its driver has a name in the list of deaths") {
  const auto& resources = inMatch<Game::GameResourceManager>();
  const Game::MatchRecords records(*moment, resources, nullptr);
  const DamageData damage{.sourceTypeCode = sourceCode::of(SpecialKills::VehicleEmpty), .origin = owner::NONE};
  CHECK(records.killerOf(damage).name == resources.Localize("ID_SpecialKill_VehicleEmpty"));
}

TEST_CASE("a side that is left alone has won, wherever the machine stands") {
  StoppedFight fight({.mode = "Payload", .seed = 7});
  const Globals& global = fight.moment->verified.Global();
  const Game::MatchRecords records(*fight.moment, fight.inMatch<Game::GameResourceManager>(), nullptr);
  using enum GameMatchResult;
  const int ours = global.playerHolders[fight.moment->local].team;
  for (const auto& [winner, result] : std::map<int, GameMatchResult>{{ours, Win}, {1 - ours, Lost}, {NO_TEAM, Draw}}) {
    const auto end = records.teamEnd(winner);
    CHECK(dynamic_cast<const Events::TeamEndGameDataBase&>(*end).gameMatchResult == result);
  }
}

TEST_CASE("the table after a hunt that one player has won tells all who hunted, by their eliminations") {
  StoppedFight fight({.mode = "HeadHunter", .seed = 7});
  Globals& global = fight.loose.match().frame().Global();
  for (const auto& [slot, killed] : {std::pair(3, 4), {5, 9}}) global.playerHolders[slot].killed = uint8_t(killed);
  const Game::MatchRecords records(*fight.moment, fight.inMatch<Game::GameResourceManager>(), nullptr);
  const auto end = records.soloEnd(3);
  const auto& places = dynamic_cast<const Events::SoloGameEndData&>(*end).playersForPlaces;
  REQUIRE(places.size() == size_t(fight.moment->verified.PlayerCount()));
  CHECK(std::ranges::count(places, nullptr) == 0);
  CHECK(places[0]->playerNum == 3);
  CHECK(places[1]->playerNum == 5);
  CHECK(records.soloEnd({})->showForMe);  // a draw: whoever comes first hasn't won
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
  auto pieces = [this, place] {  // near it: the fight goes on elsewhere, and things break there, too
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

TEST_CASE_FIXTURE(StoppedFight, "whoever falls bursts, but not whoever lay there before anybody looked") {
  const auto& camera = inMatch<Game::PlayerCamera>();
  auto& view = *inMatch<Game::ViewUpdater>().GetByEntityRef(camera.showedFor);
  auto bursts = [this] {
    return std::ranges::count_if(engine.scenes.find("GameScene1")->all<Game::PooledParticle>(), [](const auto* effect) {
      return effect->object().name().starts_with("FriendDefeat") && effect->object().isActive();
    });
  };
  loose.match().frame().Global().playerHolders[camera.showedForPlayer].state = PlayerState::Dead;
  view.Spawn(*moment);
  CHECK(bursts() == 0);
  view.KillNow({}, {});
  CHECK(bursts() == 1);
}

TEST_CASE_FIXTURE(StoppedFight, "whoever comes back into a match sees nothing of whom he didn't see die") {
  const EntityRef entity = inMatch<Game::PlayerCamera>().showedFor;
  const auto isSeen = [](const engine::Object& view) {
    const auto isShown = [](const auto* part) { return part->enabled() && part->object().isActive(); };
    return std::ranges::any_of(view.all<engine::Model>(), isShown) ||
           std::ranges::any_of(view.all<engine::GroundSprite>(), isShown);
  };
  for (const char* kind : {"Zombie", "SimpleNPC", "HeroBoss", "PlayerClone", "IngameTurret", "Spiderling", "Drone",
                           "HealingPole", "SmallCrate"})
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
      view->Free();  // the next one may be the same
    }
}

TEST_CASE_FIXTURE(StoppedFight, "whoever comes later doesn't cover the player's own health") {
  int crowds = 0, covered = 0;
  const auto isOwn = [](const Graphic::HealthBarSimple* bar) {  // or of something that he has set up
    return bar->object().find("Fill")->get<engine::Image>()->color() == Graphic::ColorPreset::get().localHealthBarColor;
  };
  for (int i = 0; i < 60 * 10; i++) {
    engine.step(1 / 60.0);
    const auto bars = engine.scenes.find("GameScene1")->all<Graphic::HealthBarSimple>(engine::Search::ActiveOnly);
    if (bars.size() < 2 || std::ranges::none_of(bars, isOwn)) continue;
    crowds++;
    covered += !isOwn(bars.back());
  }
  CHECK(crowds > 0);
  CHECK(covered == 0);
}

TEST_CASE_FIXTURE(StoppedFight, "of two names that would cover each other, that of the nearer hero is seen") {
  auto raise = [this](engine::Vector3 from) {
    auto* name = inMatch<Game::GamePool>().Rent<Graphic::TextIn3d>();
    name->UpdateText("Legend4711", {});
    name->stayAt(inMatch<Game::PlayerCamera>().position() + from);
    name->object().setActive(true);
    return name;
  };
  const auto *far = raise({6, 9, 0}), *near = raise({4.5f, 9, 0}), *alone = raise({5, 9, 6});
  engine.step(1 / 60.0);
  CHECK(!far->isSeen());
  CHECK(near->isSeen());
  CHECK(alone->isSeen());
}

TEST_CASE_FIXTURE(StoppedFight, "launchers look where their rockets go, whichever way he runs, and then ahead again") {
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  auto& ability = loose.match().frame().need<PlayerAbilityManager>(hero);
  auto& turn = loose.match().frame().need<Transform2D>(hero).Rotation;
  engine::Animator animator;
  animator.setMoves("Hero");
  ability.playerAbility = PlayerAbility::RocketBarrage;
  ability.playerAbilityRemainingDuration = 3;
  for (const auto& [looks, aims, turned] :
       {std::tuple{0_fp, 1.5708_fp, 90.f}, {1.5708_fp, 1.5708_fp, 180.f}, {-1.5708_fp, 1.5708_fp, 0.f}}) {
    turn = looks;
    ability.playerAbilitySpecialValue = aims;
    Game::turnLaunchers(animator, moment->now, hero);
    CHECK(std::abs(animator.value("turret")) == doctest::Approx(turned).epsilon(0.01));
  }
}

TEST_CASE_FIXTURE(StoppedFight, "before a match begins, what it needs is made over some pictures, and told once") {
  auto& pool = inMatch<Game::GamePool>();
  auto& events = Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>();
  int told = 0, pictures = 0;
  auto listening = events.GetEvent<Events::AllResourcesLoaded>().Subscribe([&](auto&) { told++; });
  const int rented = pool.rented();
  events.Publish(Events::MapSceneActivated{});
  for (; !told && pictures < 300; pictures++) engine.step(0);
  CHECK(pictures > 2);
  for (int i = 0; i < 60; i++) engine.step(0);
  CHECK(told == 1);
  CHECK(pool.rented() == rented);
}

TEST_CASE_FIXTURE(StoppedFight, "a gun kicks once a shot, and is up when its first bullet flies") {
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  auto& view = *inMatch<Game::ViewUpdater>().GetByEntityRef(hero);
  auto& gun = loose.match().frame().need<Weapon>(hero);
  auto rates = [&] {
    view.UpdateItem(*moment);
    const auto& animator = *view.object().below<engine::Animator>();
    return std::pair{animator.value("firstShooRate"), animator.value("shootRate")};
  };
  const auto [raises, kicks] = rates();
  gun.fireRate += 100;  // percent
  CHECK(rates().first > raises * 1.4f);
  CHECK(rates().second > kicks * 1.4f);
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

TEST_CASE("whoever fights on is told that a teammate is out, where a team can lose by that") {
  for (const auto& [mode, isTold] : {std::pair{"TeamDeathmatch", 1}, {"Teambattle", 1}, {"Payload", 0}}) {
    CAPTURE(mode);
    StoppedFight fight({.mode = mode, .seed = 7}, 12);
    const Game::Moment& moment = *fight.moment;
    const auto& holders = moment.verified.Global().playerHolders;
    REQUIRE(holders[moment.local].state == PlayerState::Live);
    int told = 0;
    auto listening = Corvane::Core::Project::current()
                         .container()
                         .get<Corvane::Core::EventAggregator>()
                         .GetEvent<Events::TeammateDieEvent>()
                         .Subscribe([&](auto&) { told++; });
    for (const PlayerHolder& mate : moment.verified.players()) {
      if (mate.player == moment.local || mate.team != holders[moment.local].team) continue;
      EventQueue events;
      events.add(moment.now.Number, EventKilled{.toKill = mate.character,
                                                .killedType = EntityTypes::PlayerCharacter,
                                                .killedEntityData = mate.player.slot()});
      moment.game.events.deliver(events.take(), moment.now.Number);
      break;
    }
    CHECK(told == isTold);
  }
}

namespace {
struct EarlyFight : StoppedFight {  // all have landed, and live
  EarlyFight() : StoppedFight(dressed(), 11) {}
};
}  // namespace

TEST_CASE_FIXTURE(EarlyFight, "one's own shots are felt, unless the player has switched that off") {
  auto& services = Corvane::Core::Project::current().container();
  engine::Object& other = engine::Object::create("Settings");
  auto& settings = other.add<SettingsManager>();
  settings.Construct(services.get<Corvane::Core::PersistenceModule>(), other.add<Corvane::Core::SoundsManager>());
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  REQUIRE(hero);
  inMatch<Game::EventControledSpawning>().Construct(inMatch<Game::MatchRunner>(), inMatch<Game::GamePool>(),
                                                    inMatch<Game::PlayerCamera>(), inMatch<Game::ViewUpdater>(),
                                                    inMatch<Game::GameResourceManager>(),
                                                    services.get<Corvane::Core::LocalizationModule>(), &settings);
  int felt = 0;
  auto shoot = [&] {
    engine.step(1);
    felt = 0;
    EventQueue events;
    events.add(moment->now.Number, EventShoot{.shootSource = hero});
    moment->game.events.deliver(events.take(), moment->now.Number);
    return felt;
  };
  engine::Device::get().vibrate = [&](auto) { felt++; };
  for (const bool isWanted : {true, false}) {
    settings.setAllowedIngameVibrations(isWanted);
    CHECK(shoot() == isWanted);
  }
  engine::Device::get().vibrate = [](auto) {};
}

TEST_CASE_FIXTURE(EarlyFight, "the screen gives way to each shot of whom one watches, from both ends of a map") {
  auto& camera = inMatch<Game::PlayerCamera>();
  auto kickOf = [&](bool isOwn, int guesses) {
    engine.step(1);
    camera.ShowForPlayer(camera.showedFor, camera.showedForPlayer, isOwn, camera.showedForTeam, true);  // at rest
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
  CHECK(kickOf(false, 2) == doctest::Approx(kick));  // of others, better guesses come
  camera.ForceSetRotated(true);
  CHECK(kickOf(true, 1) == doctest::Approx(-kick));
}

TEST_CASE_FIXTURE(StoppedFight,
                  "mercenaries are seen once they can be hit, and zombies climb out of the ground before") {
  Frame& frame = loose.match().frame();
  const auto& npcs = assetOf<NpcDefinitions>(frame);
  const Vec2 place = frame.get<Transform2D>(inMatch<Game::PlayerCamera>().showedFor)->Position;
  auto show = [&](EntityRef who, const char* kind) {
    auto* view = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>(kind);
    view->entityRef = who;
    view->Spawn(*moment);
    return view;
  };
  const EntityRef soldier = npcs.definitions.front().SpanNPC(frame, place, 0);
  auto* view = show(soldier, "SimpleNPC");
  CHECK_FALSE(view->object().find("Body")->isSwitchedOn());
  MerceneryDefinition::FinishSpawn(frame, soldier);
  view->UpdateItem(*moment);
  CHECK(view->object().find("Body")->isSwitchedOn());

  const engine::Object& zombie =
      *show(npcs.zombies.front().SpawnZombie(frame, place, 0), "Zombie")->object().find("Body");
  CHECK(zombie.isSwitchedOn());
  engine.step(1 / 60.0);
  CHECK(zombie.get<engine::Animator>()->state() == "ZombieRise");
}

TEST_CASE_FIXTURE(StoppedFight, "two boosters of one kind have a card each") {
  const auto& widget = *inMatch<Corvane::Core::GUIMenu>().Get<Gui::BoosterIngameWidget>();
  const engine::Object& card = *widget.object().find("BoosterCard");
  const BoosterType kind = BoosterType::StartWithWeaponUpgrade;
  card.get<Gui::BoosterCardAnimationController>()->Initialize(
      {{kind, {.name = "first"}, {}}, {kind, {.name = "second"}, {}}});
  std::string names;
  for (int i = 0; i < 60 * 8; i++) {
    engine.step(1 / 60.0);
    const std::string& name = card.find("Name")->get<engine::Label>()->text();
    if (card.get<engine::Group>()->alpha() > 0 && !names.ends_with(name + " ")) names += name + " ";
  }
  CHECK(names == "first second ");
}

TEST_CASE_FIXTURE(EarlyFight,
                  "numbers don't bury the hero: few of a crowd, all of a duel, and pale ones of his creatures") {
  Frame& frame = loose.match().frame();
  auto& camera = inMatch<Game::PlayerCamera>();
  const engine::Color red = Game::IngameText::GetColorByType(Game::IngameText::hurt);
  const Vec2 place = frame.get<Transform2D>(camera.showedFor)->Position;
  std::vector<EntityRef> others;
  for (int i = 0; i < 8; i++) others.push_back(frame.create());
  auto hit = [&](EntityRef who, PlayerRef owner, uint16_t damage, DamageModified modifiers = {}) {
    EventQueue events;
    events.add(frame.Number, EventDamageDealed{.hitPosition = place,
                                               .damage = damage,
                                               .modifiers = modifiers,
                                               .hitted = owner,
                                               .hittedEntity = who,
                                               .damageData = {.origin = camera.showedForPlayer}});
    moment->game.events.deliver(events.take(), frame.Number);
  };
  auto shown = [&](const std::string& text) {
    std::vector<engine::Color> colors;
    for (auto* number : engine.scenes.find("GameScene1")->all<Game::IngameText>(engine::Search::ActiveOnly))
      if (auto* label = number->object().all<engine::Label>().front(); label->text() == text)
        colors.push_back(label->color());
    return colors;
  };
  const PlayerRef nobody = owner::HERO_BOSS;
  for (int i = 0; i < 7; i++) hit(others[0], nobody, 11);
  CHECK(shown("11").size() == 7);

  for (int blow = 0; blow < 3; blow++)
    for (const EntityRef other : others)
      for (int i = 0; i < 2; i++) hit(other, nobody, 23);
  CHECK(shown("11").empty());
  CHECK(shown("23").size() == 5);
  hit(others[7], nobody, 214);  // tells more than they do
  CHECK(shown("214").size() == 1);
  CHECK(shown("23").size() == 4);
  hit(camera.showedFor, camera.showedForPlayer, 7);
  REQUIRE(shown("7").size() == 1);
  CHECK(shown("7")[0] == red);
  hit(camera.showedFor, camera.showedForPlayer, 0, DamageModified::Undyinng);
  const auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
  CHECK(shown(texts.Localize("ID_IMMUNE")) == std::vector{engine::Color()});  // white: it didn't hurt him

  for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
  hit(others[0], camera.showedForPlayer, 214);
  REQUIRE(shown("214").size() == 1);
  CHECK(shown("214")[0].r == shown("214")[0].g);
}
