// Few newcomers read what the tutorial says. Their first match must end all the same, whatever they do, and the next
// ones must be worth playing.
#include <doctest/doctest.h>

#include "game/match/builders/GameModeSetting.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Commands.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"
#include "tools/names/Enum.h"

namespace {
using enum TutorialProgress;
// The first test plays each member by its number. A member without a case in think() would simply
// follow the lesson.
ENUM(Temper, uint8_t, ShootsAtOnce, Hesitates, WalksBack, StandsAbout, PressesEverything, Wanders, Dashes)

// Does what the tutorial asks, but in the manner of his temper, as far as the tutorial has unlocked the buttons for it.
class Newcomer {
 public:
  // Both callbacks hold `this`, so a Newcomer has to stay where it was made. The person callback
  // reads m_Script anew whenever it is asked, so whatever think() wrote last is what gets played.
  Newcomer(Temper temper, int seed)
      : m_Temper(temper),
        m_Random(seed),
        m_Match({.mode = "Tutorial", .map = "FTUE_Map", .seed = seed, .person = [this](int) {
                   return PolledInput{m_Script.input.inputCode};
                 }}) {
    m_Match.onEvent = [this](const RaisedEvent& event) { hear(event); };
  }

  TutorialProgress play(int seconds) {  // returns the last step that he reaches
    for (int tick = 0; tick < 60 * seconds && !m_Match.isOver(); tick++) {
      think();
      // Commands travel apart from the input code, so they have to be sent before the tick that
      // should see them.
      if (m_Script.command) m_Match.session().SendCommand(CommandFactories(m_Match.config()).write(*m_Script.command));
      m_Match.tick();
    }
    return step();
  }

 private:
  Frame& frame() { return m_Match.frame(); }
  TutorialProgress step() { return frame().Global().modeSpecific.tutorialData().progress; }
  bool draws(int percent) { return m_Random.nextInt(0, 100) < percent; }
  // A script holds one command, so this replaces the one that the lesson asked for.
  void use(int8_t ability) { m_Script.command = DoAbilityCommand{.doAbility = true, .abilityIndex = ability}; }

  void hear(const RaisedEvent& event) {
    if (event.id != EventTutorialStepProgress::KIND.id || step() != KILL_PLAYERS) return;
    // The first two slots aren't counted as rivals. The number that the event tells must equal the
    // number of dead among the rest.
    const auto rivals = frame().players().subspan(2);
    CHECK(event.as<EventTutorialStepProgress>().completed ==
          std::ranges::count(rivals, PlayerState::Dead, &PlayerHolder::state));
  }

  void think() {
    // exchange() stores the current step and returns the one of the last call, so m_Since moves
    // only when the step has changed.
    if (std::exchange(m_Step, step()) != step()) m_Since = frame().Number;
    // A whim lasts 40 ticks, so that he walks a stretch in one direction instead of trembling on
    // the spot.
    if (frame().Number % 40 == 0) m_Whim = rotate(Vec2::up(), m_Random.nextFixed(0, fixed::TWO_PI));
    // Each tick starts from what the lesson wants; the tempers below then add to it or replace it.
    m_Script = playLesson(frame());
    const auto* here = frame().get<Transform2D>(frame().Global().playerHolders[0].character);
    // Without a character there is no position to act from, so the lesson's script stays as it is.
    if (!here) return;
    const int seconds = (frame().Number - m_Since) / 60;  // since he was told what to do
    switch (m_Temper) {
      case Temper::ShootsAtOnce:
        for (auto [entity, zombie, live, there] : frame().each<Zombie, LiveData, Transform2D>())
          if (live.hp > 0 && step() >= MOVE_TOWARDS_1ST_ZOMBIE_STEP) m_Script.shoot(there.Position - here->Position);
        break;
      case Temper::Hesitates:
        if (seconds < 8) m_Script = {};
        break;
      case Temper::WalksBack:
        // The script is emptied first because move() only adds bits: on top of the lesson's
        // direction, the two angles would blend.
        if (seconds < 6) (m_Script = {}).move(-Vec2::up());
        // He has walked back through the place of the gate or not; either way, no zombie may be
        // left on the other side of it, where he couldn't reach it.
        if (step() == ABILITY_STEP) checkThatAllComeNear(*here);
        break;
      case Temper::StandsAbout:
        // Ten seconds of obedience alternate with ten of standing: frames 0 to 599 follow the
        // lesson, 600 to 1199 do nothing. The step in which he has to kill the NPC is exempt.
        if (frame().Number / 600 % 2 && step() != KILL_NPC_STEP) m_Script = {};
        break;
      case Temper::PressesEverything:
        if (step() >= MOVE_TOWARDS_1ST_ZOMBIE_STEP && draws(30)) m_Script.shoot(m_Whim);
        // If several of these draws succeed in one tick, the last one wins, since each overwrites
        // the command.
        if (step() >= GADGET_TAKE_STEP && draws(20)) use(int8_t(m_Random.nextInt(0, 3)));
        if (step() >= MOVE_ARENA_STEP && draws(10)) use(DoAbilityCommand::ABILITY);
        if (step() >= CRAFT_CAR && draws(10)) use(DoAbilityCommand::CRAFT);
        break;
      case Temper::Wanders:
        // He strays in every other spell of two seconds. In frames 120 to 239 the whim changes at
        // 120, 160 and 200, so he takes three directions before he obeys again.
        if (frame().Number / 120 % 2) (m_Script = {}).move(m_Whim);
        break;
      case Temper::Dashes:
        if (frame().Number % 60 == 0 && step() >= DASH_GRENADE_STEP) m_Script.dash(m_Whim);
        break;
    }
  }

  void checkThatAllComeNear(const Transform2D& here) {
    constexpr Fixed GATE = -38.5_fp;  // the place of the gate that has closed behind the player
    // Health isn't asked for, so a zombie without hit points counts as long as its entity exists.
    // With the player at -30, a zombie at -40 fails the check.
    for (auto [entity, zombie, there] : frame().each<Zombie, Transform2D>())
      CHECK((there.Position.y > GATE) == (here.Position.y > GATE));
  }

  Temper m_Temper;
  RandomSession m_Random;
  Script m_Script;
  TutorialProgress m_Step{};
  int m_Since = 0;
  Vec2 m_Whim;
  // Declared last, so that m_Script and m_Random exist before the match, which may call back into
  // them, is built.
  HeadlessMatch m_Match;
};
}  // namespace

TEST_CASE("The first match ends, whatever a newcomer does") {
  // Seven tempers with three seeds each make 21 matches. Each may take 400 seconds, that is 24000
  // ticks.
  for (int number = 0; number < memberCount<Temper>(); number++)
    for (int seed = 1; seed <= 3; seed++) {
      CAPTURE(nameOf(Temper(number)));
      CAPTURE(seed);
      CHECK(Newcomer(Temper(number), seed).play(400) == DONE);
    }
}

TEST_CASE("His first coins lie on open ground, where he lands") {
  ConfigurationsModule tables("content/Configurations");
  const GameModeSetting mode(*tables.need<GameModes>().GetRow("Plunder#PvE"));
  HeadlessMatch match({.mode = "Plunder#PvE",
                       .person = [](int) { return PolledInput{}; },
                       .change = [&](RuntimeConfig& config) { mode.PrepareFirstBattle(config); }});
  // The items are looked at only after a second of play, not in the very first frame.
  for (int i = 0; i < 60; i++) match.tick();
  Frame& f = match.frame();
  const auto& rules = f.Config().modeData;
  const Vec2 start = f.Global().playerHolders[0].spawnPosition;
  CHECK(start == rules.playerPrespawnsPositions.at(0));
  int marked = 0;
  for (auto [entity, item, place] : f.each<TakeableItem, Transform2D>())
    if (item.has(TakeableItem::NEED_UI_HINT)) {
      marked++;
      CHECK(mapData(f).GetMainNavmesh(f).closestPoint(place.Position, 0.5_fp, f.Global().NavMeshRegions));
      CHECK(distance(place.Position, start) < 18);
    }
  // Without this count, the checks in the loop would also pass if no coin were marked at all.
  CHECK(marked == int(rules.as<PlunderingGameModeConstants>()->coinPrespawnsPositions.size()));
}

// The winner is asked for first, and endPlace is read only for the others. The players must carry
// DeathmatchSpecific, so this serves deathmatches only.
static int placeOf(HeadlessMatch& match, int slot) {
  return match.winner() == slot ? 1
                                : match.frame().players()[size_t(slot)].modeData.get<DeathmatchSpecific>()->endPlace;
}

TEST_CASE("Whoever puts his phone aside is beaten even by the weakest bots, though newcomers are spared damage") {
  constexpr int BATTLES = 8;
  int sum = 0, lucky = 0;  // lucky: matches in which no enemy came by until most players had fallen
  for (int seed = 1; seed <= BATTLES; seed++) {
    HeadlessMatch match({.mode = "Deathmatch", .seed = seed, .person = [](int) { return PolledInput{}; }});
    while (!match.isOver()) match.tick();
    lucky += placeOf(match, 0) <= 3;
    sum += placeOf(match, 0);
  }
  CHECK(lucky <= 1);
  // The division drops the remainder, so a sum of 64 is the least that passes.
  CHECK(sum / BATTLES >= 8);  // on average place 8 or worse, out of 12
}

// The place of a newcomer who reacts after a third of a second, so that his bullets go where somebody was. `isSpared`:
// he takes less damage, as in all first battles.
static int placeOfNewcomer(int seed, bool isSpared) {
  constexpr int REACTION = 20;  // ticks
  // Kept between decisions: for 20 ticks he goes on walking and shooting in the direction that was
  // right at the last look.
  Script script;
  HeadlessMatch match({.mode = "Deathmatch",
                       .seed = seed,
                       .person = [&script](int) { return PolledInput{script.input.inputCode}; },
                       .change =
                           [isSpared](RuntimeConfig& config) {
                             if (!isSpared) config.maxDamageReduction = 0;
                           }});
  for (; !match.isOver(); match.tick()) {
    // `continue` still runs the tick in the loop's head. Since playScript() uses abilities only in
    // frames divisible by 30, and he decides only in those divisible by 20, he gets to use one at
    // most every 60 ticks.
    if (match.frame().Number % REACTION != 0) continue;
    script = playScript(match.frame(), 0);
    if (script.command) match.session().SendCommand(CommandFactories(match.config()).write(*script.command));
  }
  return placeOf(match, 0);
}

TEST_CASE(
    "Among the weakest bots, a newcomer who takes what lies near and leaves when he is hurt is often one of the best") {
  constexpr int BATTLES = 40, WON = 3, LOST = 6;  // places that count as won and as lost in the table of modes
  int won = 0, lost = 0;
  for (int seed = 1; seed <= BATTLES; seed++)
    for (bool isSpared : {true, false}) {
      const int place = placeOfNewcomer(seed, isSpared);
      won += place <= WON;
      lost += place >= LOST;
    }
  MESSAGE(won << " of " << 2 * BATTLES << " won, " << lost << " lost");
  CHECK(won >= BATTLES);  // half of them
  // Of 80 matches, at most 26 may be lost. Places 4 and 5 count as neither won nor lost.
  CHECK(lost <= 2 * BATTLES / 3);
}
