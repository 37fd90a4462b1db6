// What the screens tell a player who has died, won or lost.
#include <doctest/doctest.h>

#include "engine/core/ScriptedRun.h"
#include "engine/core/Time.h"
#include "engine/figures/Figure.h"
#include "engine/figures/Ragdoll.h"
#include "engine/interface/Label.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "framework/events/EventAggregator.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/GameWinScreen.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/control/MatchRecords.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/LiveComponents.h"

using namespace QV;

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

TEST_CASE("whoever lands when the music of the last seconds plays goes on hearing it") {
  StoppedFight fight({.mode = "Plunder", .seed = 7});
  const auto heardAfter = [&](auto event) {
    const Frame& f = fight.moment->now;
    EventQueue events;
    events.add(f.Number, event);
    fight.moment->game.events.deliver(events.take(), f.Number);
    std::string music;
    for (const engine::Voice& voice : engine::AudioSource::heard())
      if (voice.clip->name.starts_with("SimEventHandler.")) music += voice.clip->name;
    return music;
  };
  const EventPlayerSpawnFinished landed{.player = fight.moment->local};
  CHECK(heardAfter(landed) == "SimEventHandler.BattleStartedMusic");
  CHECK(heardAfter(EventRemainToGameEnd{15}) == "SimEventHandler.NearEndSound");
  CHECK(heardAfter(landed) == "SimEventHandler.NearEndSound");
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

TEST_CASE_FIXTURE(EarlyFight, "the last picture goes along with whoever falls there, not with a body that lies there") {
  auto& camera = inMatch<Game::PlayerCamera>();
  Frame& frame = loose.match().frame();
  PlayerHolder& holder = frame.Global().playerHolders[1];
  auto* loser = inMatch<Game::ViewUpdater>().GetByEntityRef(holder.character);
  REQUIRE(loser);
  const engine::Vector3 hit = loser->GetPosition();
  const auto endsAt = [&] {
    for (int i = 0; i < 60 * 3; i++) engine.step(1 / 60.0);
    return camera.position();
  };
  camera.StartKillCam(hit, false, false);
  holder.state = PlayerState::Dead;
  frame.need<LiveData>(holder.character).hp = 0;
  loser->KillNow(frame.need<Transform2D>(holder.character).Position, {1, 0});
  const engine::Vector3 end = endsAt(), body = *loser->object().below<engine::Ragdoll>()->fallen();
  CHECK((hit - end).length() > 1);
  CHECK((engine::Vector3{body.x, hit.y, body.z} - end).length() < 0.1f);
  endsAt();  // until the body lies still
  camera.StartKillCam(hit, false, false);
  CHECK((endsAt() - hit).length() == 0);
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
            {owner::ZOMBIES, -100, 0, "Zombie_Fire", "", DamageType::Burning},  // by the fire that the zombie left
            {owner::ZOMBIES, -100, 0, "Zombie_Toxic", "", DamageType::Poison},
            {owner::MERCENARIES, 0, 0, "Merc_Mortar", "ID_Gadget", DamageType::Explosion},  // dying mercenary's blast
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
    CHECK(screen.object().find("KillerName/Boss")->isSwitchedOn() == (each.killer == owner::HERO_BOSS));
    if (each.code == TRAPPED_ITEM)
      CHECK(screen.object().find("CauseName")->get<engine::Label>()->text() ==
            resources.Localize("ID_Perk_JackO_ExplosionSpawn"));
    const std::string kind = each.killer == owner::MERCENARIES ? "ID_NPC_MERCENARY_"
                             : each.killer == owner::ZOMBIES   ? "ID_NPC_ZOMBIE_"
                                                               : "";
    if (!kind.empty())
      CHECK(screen.object().find("KillerName")->get<engine::Label>()->text() ==
            resources.Localize((kind + each.seen.substr(each.seen.find('_') + 1)).c_str()));
  }
}

TEST_CASE("the best three come running one after the other, and whoever has beaten the player stands there at once") {
  StoppedFight fight({.mode = "TeamDominance", .seed = 7});
  const Game::MatchRecords records(*fight.moment, fight.inMatch<Game::GameResourceManager>(), nullptr);
  auto& menu = fight.inMatch<Corvane::Core::GUIMenu>();
  const auto heroesOn = [&](Gui::EndScreen& screen, const Gui::EndGameScreenData& data) -> const engine::Object& {
    for (int i = 0; i < 60; i++) fight.engine.step(1 / 60.0);  // until the screen before it has come
    screen.ShowScreen(data);
    const auto& image = *screen.object().below<Gui::HeroImage>();
    for (int i = 0; i < 60 && !image.world(); i++) fight.engine.step(1 / 60.0);
    REQUIRE(image.world());
    return *image.world();
  };
  const DamageData shot{.sourceTypeCode = 10, .origin = 1};
  const Gui::EndGameScreenData lost(records.killerOf(shot), records.killedBy(shot), Events::DeathmatchDieData());
  const auto* killer =
      heroesOn(*menu.Get<Gui::EndGameScreen>(), lost).below<engine::Figure>(engine::Search::ActiveOnly);
  REQUIRE(killer);
  CHECK(killer->object().localPosition().z == 0);

  const Gui::EndGameScreenData won(Events::ShowGameEndEvent{.data = records.teamEnd(0)});
  const engine::Object& stage = heroesOn(Gui::endScreenFor(menu, won), won);
  for (const size_t count : {1, 2, 3}) {
    for (int i = 0; i < 12; i++) fight.engine.step(1 / 60.0);
    CHECK(stage.all<engine::Figure>(engine::Search::ActiveOnly).size() == count);
    for (int i = 0; i < 12; i++) fight.engine.step(1 / 60.0);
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
            {4, INT_MAX, false, colors.playerEnemy}};  // the player came fourth, so the screen shows his killer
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

TEST_CASE_FIXTURE(StoppedFight, "only whoever wins alone is called the one legend") {
  auto& screen = *inMatch<Corvane::Core::GUIMenu>().Get<Gui::EndGameScreen>();
  for (const size_t winners : {1, 2, 3}) {
    CAPTURE(winners);
    Gui::EndGameScreenData data;
    data.localPlace = 1;
    data.playersInfo.resize(winners);
    screen.ShowScreen(data);
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    CHECK(screen.object().find("Subtitle")->get<engine::Label>()->text().empty() == (winners > 1));
  }
  auto& banner = *inMatch<Corvane::Core::GUIMenu>().Get<Gui::GameWinScreen>();
  for (const auto& [type, words] :
       {std::pair{GameType::Deathmatch, std::string("the legend")}, {GameType::TeamDeathmatch, "You beat them"}}) {
    Gui::EndGameScreenData data;
    data.gameType = type;
    data.localPlace = 1;
    screen.ShowScreen(data);  // a screen that is open already wouldn't come anew
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    banner.ShowScreen(data);
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    CHECK(banner.object().find("Result")->get<engine::Label>()->text() == words);
  }
}

TEST_CASE("whoever is just pressing Continue when the match ends sees who has won, and leaves by the next press") {
  StoppedFight fight({.mode = "TeamDominance", .seed = 7});
  engine::ScriptedRun run(fight.engine);
  const Game::MatchRecords records(*fight.moment, fight.inMatch<Game::GameResourceManager>(), nullptr);
  const auto show = [&](GameMatchResult result) -> Gui::EndScreen& {
    const auto end = std::const_pointer_cast<Events::GameEndEventData>(records.teamEnd(0));
    dynamic_cast<Events::TeamEndGameDataBase&>(*end).gameMatchResult = result;
    const Gui::EndGameScreenData data(Events::ShowGameEndEvent{.data = end});
    Gui::EndScreen& screen = Gui::endScreenFor(fight.inMatch<Corvane::Core::GUIMenu>(), data);
    screen.ShowScreen(data);
    return screen;
  };
  auto& button = *show(GameMatchResult::NotFinished).object().find("Next")->get<engine::Button>();
  int clicks = 0;
  button.clicked.add([&] { clicks++; });
  run.wait(1);
  const engine::Vector2 place = button.object().position().xy();
  engine::Input::touch(0, engine::TouchPhase::Began, place);
  run.wait(0.05);
  show(GameMatchResult::Win);
  engine::Input::touch(0, engine::TouchPhase::Ended, place);
  run.wait(0.2);
  run.tap(place);
  CHECK(clicks == 0);
  run.wait(0.5);
  run.tap(place);
  CHECK(clicks == 1);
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
  CHECK(records.soloEnd({})->showForMe);  // showForMe is true if nobody has won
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

TEST_CASE("whoever beats a team's last member reads that all whom he has beaten in it are out") {
  StoppedFight fight({.mode = "TeamDeathmatch", .seed = 7}, 12);
  const Game::Moment& moment = *fight.moment;
  auto& holders = fight.loose.match().frame().Global().playerHolders;
  std::vector<PlayerHolder*> team;
  for (const PlayerHolder& holder : moment.verified.players())
    if (holder.team == (holders[moment.local].team + 1) % 3) team.push_back(&holders[holder.player]);
  REQUIRE(team.size() == 2);
  std::string told;
  auto listening =
      Corvane::Core::Project::current()
          .container()
          .get<Corvane::Core::EventAggregator>()
          .GetEvent<Events::PlayerKilledByLocalEvent>()
          .Subscribe([&](const Events::PlayerKilledByLocalEvent& kill) {
            const bool isFirst =
                kill.playerName == fight.inMatch<Game::GameResourceManager>().GetPlayerName(moment, team[0]->player);
            told += isFirst ? "first " : "last ";
            told += kill.canRevive ? "knocked down, " : kill.infoOnly ? "out too, " : "out, ";
          });
  const auto toldOf = [&](PlayerHolder& dead, PlayerRef killer, bool isLast) {
    told.clear();
    dead.state = PlayerState::Dead;
    dead.deathSource.origin = killer;
    EventQueue events;
    if (isLast) events.add(moment.now.Number, EventTeamEliminated{.teamId = dead.team});
    events.add(moment.now.Number, EventKilled{.toKill = dead.character,
                                              .killedType = EntityTypes::PlayerCharacter,
                                              .killedEntityData = dead.player.slot(),
                                              .damageData = dead.deathSource});
    moment.game.events.deliver(events.take(), moment.now.Number);
    return told;
  };
  CHECK(toldOf(*team[0], moment.local, false) == "first knocked down, ");
  CHECK(toldOf(*team[1], moment.local, true) == "last out, first out too, ");
  CHECK(toldOf(*team[1], owner::ZOMBIES, true) == "first out too, ");
}

TEST_CASE("whoever watches a friend is promised a revival only while somebody of his team stands") {
  for (const PlayerState state : {PlayerState::Live, PlayerState::Dead}) {
    StoppedFight fight({.mode = "TeamDeathmatch", .seed = 7}, 12);
    auto& holders = fight.loose.match().frame().Global().playerHolders;
    PlayerHolder& local = holders[fight.moment->local];
    const auto mate = std::ranges::find_if(fight.moment->verified.players(), [&](const PlayerHolder& holder) {
      return holder.team == local.team && holder.player != local.player;
    });
    local.state = PlayerState::Dead;
    holders[mate->player].state = state;
    fight.inMatch<Game::PlayerCamera>().ShowForPlayer(mate->character, mate->player, false, mate->team, false);
    auto& menu = fight.inMatch<Corvane::Core::GUIMenu>();
    menu.open("SpectateScreen");
    for (int i = 0; i < 60; i++) fight.engine.step(1 / 60.0);
    CHECK(menu.Get("SpectateScreen")->object().find("WaitForRevive")->isSwitchedOn() == (state == PlayerState::Live));
  }
}
