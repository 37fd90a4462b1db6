// Plays many matches of bots and tells how they played
// CMake links: game/match/headless game/match/view game/heroes/roster engine/core engine/world simulation lockstep
#include <numeric>

#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/world/Camera.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/headless/Absentee.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/MatchCourse.h"
#include "game/match/headless/MatchOptions.h"
#include "game/match/headless/MatchStatistics.h"
#include "game/match/headless/Upgrades.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PickSpawn.h"
#include "simulation/model/Events.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

// A percentile of the times, in seconds. `part` lies between 0 and 1: 0.5 gives the median.
static double share(std::vector<int> ticks, double part) {
  if (ticks.empty()) return 0;
  std::ranges::sort(ticks);
  return ticks[size_t(part * double(ticks.size() - 1))] / 60.0;
}

// Whether the match ended before its time was up.
static bool isEarly(Frame& f) {
  const auto& mode = f.Global().modeSpecific;
  if (auto* payload = mode.get<PayloadGame>()) return f.Number < payload->endFrame;
  if (auto* limited = mode.get<TimeLimitedGame>()) return f.Number < limited->endFrame;
  return true;
}

namespace {
// Tells which attackers a player sees on an upright phone: none beyond its edge, and hardly those under his thumbs.
class PhoneView {
 public:
  PhoneView() {
    engine::Screen::get().resize(540, 1170);
    m_Rig = engine::Template::create("match-rig", nullptr);
    m_Eye = m_Rig->below<engine::Camera>();
    m_Tilt = m_Rig->rotation();
  }

  void begin() { m_Counted = {}; }  // a new match begins
  void hear(Frame& f, const RaisedEvent& event) {
    if (event.id == EventDamageDealed::KIND.id) {
      const auto& dealt = event.as<EventDamageDealed>();
      countAttacker(f, dealt.damageData.origin, dealt.hitted);
    }
    if (event.id == EventKilled::KIND.id) {
      const auto& killed = event.as<EventKilled>();
      const bool isShot = killed.damageData.damageCategory == DamageType::Bullet;
      if (killed.killedType != EntityTypes::PlayerCharacter || !isShot) return;
      const std::optional<engine::Vector3> shooter = look(f, killed.damageData.origin, killed.killedEntityData);
      shooters += shooter.has_value();
      unseen += shooter && !(shooter->x > 0 && shooter->x < 1 && shooter->y > 0 && shooter->y < 1);
    }
  }

  // Attackers by where the attacked player started: [0] in the south, or in a mode without sides; [1] in the north.
  // Each attacker counts once a second. underThumbs: those whom the attacked player's own thumbs hide.
  std::array<int, 2> attackers{}, underThumbs{};
  int shooters = 0, unseen = 0;  // shooters: kills by a shot; unseen: those whose shooter the victim couldn't see

 private:
  // Counts an attacker once a second.
  void countAttacker(Frame& f, PlayerRef from, PlayerRef to) {
    const std::optional<engine::Vector3> place = look(f, from, to);
    if (!place) return;
    int &counted = m_Counted[size_t(to.slot())][size_t(from.slot())], second = f.Number / f.updateRate();
    if (counted == second) return;
    counted = second;
    const bool isNorth = QV::Game::PickSpawn::isFarEnd(f, f.Global().playerHolders[to]);
    attackers[isNorth]++;
    underThumbs[isNorth] += isUnderThumb(*place);
  }

  // Where `from` sees `at`, in parts of the screen; none, if they aren't two players, or one of them isn't there.
  std::optional<engine::Vector3> look(Frame& f, PlayerRef at, PlayerRef from) {
    if (!at.valid() || !from.valid() || at == from || at.slot() >= MAX_PLAYERS || from.slot() >= MAX_PLAYERS) return {};
    const PlayerHolder& holder = f.Global().playerHolders[from];
    const auto* there = f.get<Transform2D>(f.Global().playerHolders[at].character);
    const auto* here = f.get<Transform2D>(holder.character);
    const auto* weapon = f.get<Weapon>(holder.character);
    if (!there || !here || !weapon) return {};
    const bool isRotated = f.Config().gameType == GameType::Teambattle && QV::Game::PickSpawn::isFarEnd(f, holder);
    m_Rig->setRotation(engine::Quaternion::about(engine::Vector3::up(), isRotated ? 180 : 0) * m_Tilt);
    m_Eye->object().setLocalPosition({0, 0, -m_Weapons.allWeapons[weapon->weaponIndex].configRow.CameraDistance});
    return m_Eye->toView(QV::Game::toWorld(there->Position - here->Position));
  }
  // Whether a thumb covers this place of the screen: at the bottom, where the stick and the upgrades are, or further up
  // on the right, where the buttons are.
  static bool isUnderThumb(engine::Vector3 view) {
    const float x = view.x * 1080, y = view.y * 2340;
    return x > 0 && x < 1080 && y > 0 && (y < 570 || (x > 575 && y < 810));
  }

  engine::Engine m_Engine;
  ConfigurationsModule m_Tables{"content/Configurations"};
  WeaponCatalogue m_Weapons{m_Tables, "content/Definitions"};
  engine::Object* m_Rig = nullptr;
  engine::Camera* m_Eye = nullptr;
  engine::Quaternion m_Tilt;
  std::array<std::array<int, MAX_PLAYERS>, MAX_PLAYERS> m_Counted{};
};

// Plays matches, adds them up, and tells how they went.
class MatchSums {
 public:
  void play(MatchChoice choice, AbsentAt away, bool tells) {
    Absentee absentee(away);
    if (away != AbsentAt::Nowhere) choice.person = absentee.input();
    HeadlessMatch match(choice);
    absentee.land(match);
    m_Phone.begin();
    MatchStatistics statistics;
    MatchCourse course;
    match.onEvent = [&](const RaisedEvent& event) {
      statistics.hear(match.frame(), event);
      course.hear(match.frame(), event);
      m_Phone.hear(match.frame(), event);
    };
    int tick = 0;
    for (; tick < 60 * 600 && !match.isOver(); tick++) {
      match.tick();
      statistics.look(match.frame());
      course.look(match.frame());
    }
    m_Matches++;
    m_Seconds += tick / 60.0;
    m_Lengths.push_back(tick);
    addCourse(course);
    addResult(match, course.halfTimeLeader());
    addPlayers(match, statistics);
    if (tells) tellMatch(match, tick, statistics);
  }

  void tell(const std::string& mode) const {
    tellPlayers(mode);
    tellCourse();
    tellPlaces();
  }
  void tellHeroes() const {
    for (size_t hero = 0; hero < m_Heroes.size(); hero++)
      if (const auto [wins, matches] = m_Heroes[hero]; matches > 0)
        std::printf("  %-14s wins %4.1f %% of %d\n", std::string(nameOf(HeroName(hero))).c_str(),
                    100.0 * wins / matches, matches);
  }

 private:
  void addCourse(const MatchCourse& course) {
    m_Lulls.push_back(course.longestLull);
    m_FirstLives.insert(m_FirstLives.end(), course.firstLives.begin(), course.firstLives.end());
    m_OffTicks += course.offTicks;
    m_LivingTicks += course.livingTicks;
    m_AloneTicks += course.aloneTicks;
    m_Hits += course.hits;
    m_HitsAcrossLevels += course.hitsAcrossLevels;
    m_ShutOuts += std::min(course.kills[0], course.kills[1]) <= 1;
  }

  void addResult(HeadlessMatch& match, int halfTimeLeader) {
    const std::optional<int> winner = match.winner();
    m_Early += isEarly(match.frame());
    m_Draws += !winner;
    if (match.teamsWin() && winner && *winner < 2) m_Sides[size_t(*winner)]++;
    if (halfTimeLeader < 0 || !winner) return;
    m_Decided++;
    m_Turned += halfTimeLeader != *winner;
  }

  void addPlayers(HeadlessMatch& match, const MatchStatistics& statistics) {
    const auto& players = match.config().bots;
    m_Slots = players.size();
    for (size_t slot = 0; slot < m_Slots; slot++) m_Players += statistics.players[slot];
    m_Fights.insert(m_Fights.end(), statistics.fights.begin(), statistics.fights.end());
    for (const PlayerHolder& holder : match.frame().players()) {
      auto& [wins, matches] = m_Heroes[size_t(players[size_t(holder.player.slot())].playerData.playerAbility)];
      wins += match.winner() == (match.teamsWin() ? holder.team : holder.player.slot());
      matches++;
    }
    if (const auto* first = match.frame().players()[0].modeData.get<DeathmatchSpecific>())
      m_Places[match.winner() == 0 ? 1 : first->endPlace]++;
  }

  static void tellMatch(const HeadlessMatch& match, int ticks, const MatchStatistics& statistics) {
    std::printf("seed %d: %.0f s, %s\n", match.config().Seed, ticks / 60.0,
                match.isOver() ? match.result().c_str() : "no end");
    for (size_t slot = 0; slot < match.config().bots.size(); slot++) {
      const PlayerStatistics& player = statistics.players[slot];
      std::printf(
          "  %2zu %-14s kills %2d deaths %2d (zone %d, npc %d) hits %4d/%4d abilities %2d gadgets %2d items %2d "
          "revives %d standing %2.0f %% stay %4.1f s\n",
          slot, std::string(nameOf(HeroName(match.config().bots[slot].playerData.playerAbility))).c_str(), player.kills,
          player.deaths, player.deathsByZone, player.deathsByNpcs, player.hits, player.bullets, player.abilities,
          player.gadgets, player.items, player.revives, 100.0 * player.standingTicks / std::max(player.aliveTicks, 1),
          player.longestStay / 60.0);
    }
  }

  void tellPlayers(const std::string& mode) const {
    const PlayerStatistics& all = m_Players;
    const double each = double(m_Slots) * m_Matches;
    std::printf(
        "%-14s %4.0f s | a player: kills %4.2f deaths %4.2f (zone %4.2f, npc %4.2f) hits %2.0f %% of %3.0f abilities "
        "%4.1f gadgets %4.1f items %4.1f revives %4.2f dashes %4.1f | standing %2.0f %% longest stay %4.1f s | fights "
        "%3.1f %3.1f %3.1f s\n",
        mode.c_str(), m_Seconds / m_Matches, all.kills / each, all.deaths / each, all.deathsByZone / each,
        all.deathsByNpcs / each, 100.0 * all.hits / std::max(all.bullets, 1), all.bullets / each, all.abilities / each,
        all.gadgets / each, all.items / each, all.revives / each, all.dashes / each,
        100.0 * all.standingTicks / std::max(all.aliveTicks, 1), all.longestStay / 60.0, share(m_Fights, 0.25),
        share(m_Fights, 0.5), share(m_Fights, 0.75));
  }

  void tellCourse() const {
    std::printf(
        "  length %3.0f %3.0f %3.0f s | first life %2.0f s | off the field %2.0f %% | no enemy in sight %2.0f %% | "
        "lull %2.0f, upper quarter %2.0f s | who trailed at half time won %d of %d | sides won %d and %d, nobody %d | "
        "shut-outs %d | over before its time %d | hits across levels %.1f %% | shot from off the screen %.0f %% | "
        "attackers under the thumbs %.0f %%, of whoever starts in the north %.0f %%\n",
        share(m_Lengths, 0.25), share(m_Lengths, 0.5), share(m_Lengths, 0.75), share(m_FirstLives, 0.5),
        100.0 * m_OffTicks / std::max(m_OffTicks + m_LivingTicks, 1), 100.0 * m_AloneTicks / std::max(m_LivingTicks, 1),
        share(m_Lulls, 0.5), share(m_Lulls, 0.75), m_Turned, m_Decided, m_Sides[0], m_Sides[1], m_Draws, m_ShutOuts,
        m_Early, 100.0 * m_HitsAcrossLevels / std::max(m_Hits, 1),
        100.0 * m_Phone.unseen / std::max(m_Phone.shooters, 1),
        100.0 * m_Phone.underThumbs[0] / std::max(m_Phone.attackers[0], 1),
        100.0 * m_Phone.underThumbs[1] / std::max(m_Phone.attackers[1], 1));
  }

  void tellPlaces() const {
    const int taken = std::accumulate(m_Places.begin(), m_Places.end(), 0);
    if (taken == 0) return;
    int sum = 0;
    for (size_t place = 1; place <= m_Slots; place++) sum += int(place) * m_Places[place];
    std::printf("  the first player takes place %.1f of %zu, and is among the first three in %.0f %%:",
                double(sum) / taken, m_Slots, 100.0 * (m_Places[1] + m_Places[2] + m_Places[3]) / taken);
    for (size_t place = 1; place <= m_Slots; place++) std::printf(" %d", m_Places[place]);
    std::printf("\n");
  }

  struct Wins {
    int wins = 0, matches = 0;
  };

  int m_Matches = 0;
  size_t m_Slots = 0;  // players of each match
  double m_Seconds = 0;
  PlayerStatistics m_Players;
  std::vector<int> m_Lengths, m_Fights, m_FirstLives, m_Lulls;                                  // ticks
  int m_OffTicks = 0, m_LivingTicks = 0, m_AloneTicks = 0, m_Hits = 0, m_HitsAcrossLevels = 0;  // as in MatchCourse
  int m_ShutOuts = 0;               // matches in which a side killed at most one enemy
  int m_Early = 0;                  // matches that ended before their time was up
  int m_Decided = 0, m_Turned = 0;  // matches with a leader at half time and a winner; those that another one won
  int m_Draws = 0;
  std::array<int, 2> m_Sides{};                 // matches that each side won, in modes with two sides
  std::array<int, MAX_PLAYERS + 1> m_Places{};  // how often the first player took each place, in deathmatches
  std::array<Wins, memberCount<PlayerAbility>()> m_Heroes;  // by his ability, which no other hero has
  PhoneView m_Phone;
};
}  // namespace

// Tells what the upgrade of this name is worth or, if there is none, each upgrade whose name contains the word.
static void tellWorth(const std::string& name, const std::string& against, UpgradeTrial trial) {
  const Upgrades upgrades("content");
  const auto find = [&](const std::string& text) { return std::ranges::find(upgrades.all, text, &Upgrade::name); };
  if (const auto other = find(against); other != upgrades.all.end()) trial.against = &*other;
  else if (!against.empty()) throw std::runtime_error("No upgrade is called " + against + ".");
  const bool isExact = find(name) != upgrades.all.end();
  int tried = 0;
  for (const Upgrade& upgrade : upgrades.all) {
    if (isExact ? upgrade.name != name : upgrade.name.find(name) == name.npos) continue;
    const UpgradeWorth worth = upgrades.worthOf(upgrade, trial);
    std::printf("%-32s wins %3.0f %% +- %.0f of %d, changes %3.0f %%\n", upgrade.name.c_str(), 100 * worth.share(),
                100 * worth.error(), worth.decided, 100.0 * worth.changed / std::max(worth.all, 1));
    std::fflush(stdout);
    tried++;
  }
  if (!tried) throw std::runtime_error("No upgrade is called " + name + ".");
}

int main(int argc, char** argv) try {
  MatchChoice choice{.mode = "", .difficulty = 5};
  int repeat = 20;
  bool each = false, withHeroes = false;
  AbsentAt away{};
  std::vector<Option> options = optionsOf(choice);
  options.insert(options.end(),
                 {{"--repeat N", repeat, 1, 1000000, "so many matches, each with the next seed"},
                  {"--each", each, "tells of every player in every match"},
                  {"--heroes", withHeroes, "tells how often each hero wins"},
                  {"--level N", choice.heroLevel, 0, 1000,
                   "all heroes are of that level and each is as frequent as the others, which is fair to heroes and "
                   "sides; else the first slot is a newcomer's, and has the weakest"},
                  {"--away WHERE", away, "the first one lands there and doesn't play"}});
  std::string upgrade, against;
  UpgradeTrial trial;
  options.insert(options.end(),
                 {{"--upgrade NAME", upgrade,
                   "what a booster, a piece of gear or a step of a hero's path is worth, such as Vampirism, Dice or "
                   "Sarah.HideingDrone, alone, among bots of equal heroes; in team battles, unless --mode says "
                   "otherwise; tries all whose names contain the word"},
                  {"--wearers N", trial.wearers, 1, 3, "so many of the side's three heroes have it"},
                  {"--against NAME", against, "what the other side has instead; else nothing"}});
  readOptions(argc, argv, options);
  if (!upgrade.empty()) {
    if (!choice.mode.empty()) trial.mode = choice.mode;
    trial.repeat = repeat;
    trial.seed = choice.seed;
    return tellWorth(upgrade, against, trial), 0;
  }
  if (choice.mode.empty()) choice.mode = MatchChoice().mode;
  MatchSums sums;
  for (int match = 0; match < repeat; match++, choice.seed++) sums.play(choice, away, each);
  sums.tell(choice.mode);
  if (withHeroes) sums.tellHeroes();
} catch (const std::exception& error) {
  std::fprintf(stderr, "measure: %s\n", error.what());
  return 2;
}
