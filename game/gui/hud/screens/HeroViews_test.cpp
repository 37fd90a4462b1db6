// How heroes and other figures look in a match, and who is hidden.
#include <doctest/doctest.h>

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Figure.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/effects/AttackSigns.h"
#include "game/match/entities/PlayerCharacter.h"
#include "game/match/entities/Projectiles.h"
#include "game/match/entities/SpeedTrail.h"
#include "game/match/entities/Walker.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace QV;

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
  engine.step(2);  // until earlier hits are forgotten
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
  clone->entityRef = enemy->character;  // the clone's view reads this hero's AimHelper, which the test changes below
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
  clone->KillNow({}, {});
  clone->UpdateItem(*moment);
  CHECK_FALSE(clone->object().find("Body")->isSwitchedOn());  // nor do its guns stay in the air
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
  } CASES[]{{0, 900, false}, {0, 30, true}, {health, 900, true}};  // dead; just spawned, and still in the air; landed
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

TEST_CASE_FIXTURE(StoppedFight, "a blast's white outline doesn't stay on whoever has won by it") {
  auto& view = dynamic_cast<Game::PlayerCharacter&>(
      *inMatch<Game::ViewUpdater>().GetByEntityRef(inMatch<Game::PlayerCamera>().showedFor));
  const auto& body = *view.object().below<engine::Figure>();
  const engine::Color usual = body.ink().outline;
  view.standOut();
  view.UpdateItem(*moment);
  CHECK(body.ink().outline != usual);
  view.AfterGameEndUpdate();
  CHECK(body.ink().outline == usual);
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

TEST_CASE_FIXTURE(StoppedFight, "a hero turns around within some pictures, not in one, and so does his clone") {
  auto* hero = inMatch<Game::ViewUpdater>().GetByEntityRef(inMatch<Game::PlayerCamera>().showedFor);
  auto* clone = inMatch<Game::GamePool>().Rent<Game::SimObjectPooled>("PlayerClone");
  clone->SetRotation(45);
  const engine::Object& itsBody = *clone->object().find("Body");
  CHECK(itsBody.localRotation().degrees().y == doctest::Approx(45));  // a view that isn't shown yet turns at once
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

TEST_CASE_FIXTURE(StoppedFight, "a hero wears the skin that his player chose, if this version knows it") {
  auto& resources = inMatch<Game::GameResourceManager>();
  for (const auto& [player, skin] : {std::pair{0, ""}, {1, ".1"}, {2, ""}})
    CHECK(resources.GetPlayerSkinName(*moment, PlayerRef(player)) ==
          resources.GetHeroName(*moment, PlayerRef(player)) + skin);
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
