// Bars, names, numbers and warnings over heroes, and the cards beside them.
#include <doctest/doctest.h>

#include "engine/effects/GroundSprite.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/gui/GUIMenu.h"
#include "framework/modules/Project.h"
#include "framework/presets/ColorPreset.h"
#include "framework/texts/LocalizationModule.h"
#include "game/gui/hud/parts/BoosterIngameWidget.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/gui/widgets/BattleEffectGui.h"
#include "game/match/view/EffectBars.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/HealthBars.h"
#include "game/match/view/HeroSigns.h"
#include "game/match/view/PassingSigns.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/TextIn3d.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace QV;

TEST_CASE_FIXTURE(StoppedFight, "whoever burns for several reasons sees how long the last of them will last") {
  Frame& frame = loose.match().frame();
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor, other = frame.create();
  frame.remove<ContinuousDamage>(hero);
  // Two burns: one of 100 frames that has just begun, and one of 400 frames of which a quarter has passed.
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
  CHECK(countEffects() == 1);  // only the effect of the player's own hero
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

TEST_CASE_FIXTURE(StoppedFight, "whoever comes later doesn't cover the player's own health") {
  int crowds = 0, covered = 0;
  const auto isOwn = [](const Graphic::HealthBarSimple* bar) {  // the player's, or of something that he has set up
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

TEST_CASE_FIXTURE(StoppedFight, "signs of others turn see-through over the hero whom the camera shows") {
  auto raise = [this]<class Sign>(Sign*& sign, Graphic::HudElementAligner& over) {
    sign = inMatch<Game::GamePool>().Rent<Sign>();
    sign->object().setActive(true);
    over.AddItem(*sign, 0, Graphic::HudElementAligner::FILL_BARS);
  };
  Graphic::HudElementAligner other, own;
  own.setOnTop(true);
  Graphic::NpcLevel *level = nullptr, *ownLevel = nullptr;
  Graphic::HealthBarSimple* bar = nullptr;
  raise(level, other);
  raise(bar, other);
  raise(ownLevel, own);
  auto opacitiesAt = [&](engine::Vector3 fromHero) {
    for (int i = 0; i < 18; i++) {
      for (Graphic::HudCameraElement* sign : std::initializer_list<Graphic::HudCameraElement*>{level, bar, ownLevel})
        sign->stayAt(inMatch<Game::PlayerCamera>().position() + fromHero);
      engine.step(1 / 60.0);
    }
    return std::vector{level->opacity(), bar->opacity(), ownLevel->opacity()};
  };
  const engine::Vector3 aside{6, 1, 0}, onHim{0, 1, 0};
  CHECK(opacitiesAt(aside) == std::vector{1.f, 1.f, 1.f});
  CHECK(opacitiesAt(onHim) == std::vector{0.3f, 0.6f, 1.f});
  CHECK(opacitiesAt(aside) == std::vector{0.3f, 0.6f, 1.f});  // not yet: they would flicker
  CHECK(opacitiesAt(aside) == std::vector{1.f, 1.f, 1.f});
  opacitiesAt(onHim);
  level->InitializeHudElement(inMatch<Game::PlayerCamera>().object(), {}, 1);  // as when it is rented again
  CHECK(level->opacity() == 1);
}

TEST_CASE_FIXTURE(EarlyFight, "the health of one's own car stays clear to see") {
  Frame& frame = loose.match().frame();
  const auto& camera = inMatch<Game::PlayerCamera>();
  const EntityRef hero = camera.showedFor;
  const EntityRef car = VehicleSystem::SpawnVehicle(frame, frame.need<Transform2D>(hero).Position, 0);
  VehicleSystem::TryEnterVehicle(frame, camera.showedForPlayer, hero, car);
  frame.commit();
  for (int i = 0; i < 30; i++) engine.step(1 / 60.0);
  std::vector<float> opacities;
  for (const auto* bar : engine.scenes.find("GameScene1")->all<Graphic::HealthBarSimple>(engine::Search::ActiveOnly))
    if (bar->object().find("Fill")->get<engine::Image>()->color() == Graphic::ColorPreset::get().vehicleHealthBarColor)
      opacities.push_back(bar->opacity());
  CHECK(opacities == std::vector{1.f});
}

TEST_CASE_FIXTURE(EarlyFight, "texts that come together stand apart: numbers beside whom they concern, others below") {
  Frame& frame = loose.match().frame();
  const auto& camera = inMatch<Game::PlayerCamera>();
  const Transform2D& hero = *frame.get<Transform2D>(camera.showedFor);
  EventQueue events;
  // So close beside the hero that half of the places for numbers lie on him.
  for (int i = 0; i < 4; i++)
    events.add(frame.Number, EventDamageDealed{.hitPosition = hero.Position + Vec2{2, 0},
                                               .damage = uint16_t(31 + i),
                                               .hitted = owner::HERO_BOSS,
                                               .hittedEntity = frame.Global().playerHolders[1].character,
                                               .damageData = {.origin = camera.showedForPlayer}});
  for (int i = 0; i < 3; i++)
    events.add(frame.Number, EventAmmoAdded{.amount = 30 + i, .filledEntity = camera.showedFor});
  moment->game.events.deliver(events.take(), frame.Number);
  for (int i = 0; i < 20; i++) {  // somebody who taps on after his dash was refused reads it once
    frame.get<PlayerCharacter>(camera.showedFor)->denyDashFrame = frame.Number;
    engine.step(1 / 60.0);
  }
  const auto texts = engine.scenes.find("GameScene1")->all<Game::IngameText>(engine::Search::ActiveOnly);
  REQUIRE(texts.size() == 8);
  for (const auto* text : texts) {
    const engine::Vector2 place = text->object().localPosition().xy();
    CHECK_FALSE(text->coversHero(place, {110, 45}));
    for (const auto* other : texts) {
      const engine::Vector2 apart = other->object().localPosition().xy() - place;
      CHECK((other == text || std::abs(apart.x) > 100 || std::abs(apart.y) > 40));
    }
  }
}

TEST_CASE_FIXTURE(StoppedFight, "at the start, each booster has its card but those of which the match tells later") {
  const auto& widget = *inMatch<Corvane::Core::GUIMenu>().Get<Gui::BoosterIngameWidget>();
  const engine::Object& card = *widget.object().find("BoosterCard");
  using enum BoosterType;
  card.get<Gui::BoosterCardAnimationController>()->Initialize({{StartWithWeaponUpgrade, {.name = "first"}, {}},
                                                               {StartWithWeaponUpgrade, {.name = "second"}, {}},
                                                               {Undying, {.name = "later"}, {}},
                                                               {Vampirism, {.name = "third"}, {}}});
  std::string names;
  for (int i = 0; i < 60 * 9; i++) {
    engine.step(1 / 60.0);
    const std::string& name = card.find("Name")->get<engine::Label>()->text();
    if (card.get<engine::Group>()->alpha() > 0 && !names.ends_with(name + " ")) names += name + " ";
  }
  CHECK(names == "first second third ");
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
  hit(others[7], nobody, 214);  // a large number takes the place of a small one
  CHECK(shown("214").size() == 1);
  CHECK(shown("23").size() == 4);
  hit(camera.showedFor, camera.showedForPlayer, 7);
  REQUIRE(shown("7").size() == 1);
  CHECK(shown("7")[0] == red);
  hit(camera.showedFor, camera.showedForPlayer, 0, DamageModified::Undyinng);
  const auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
  CHECK(shown(texts.Localize("ID_IMMUNE")) == std::vector{engine::Color()});  // white, as it didn't hurt the player

  for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
  hit(others[0], camera.showedForPlayer, 214);
  REQUIRE(shown("214").size() == 1);
  CHECK(shown("214")[0].r == shown("214")[0].g);
}
