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
  MatchChoice choice{.difficulty = 5};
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
    // Without --mode, the trial keeps its own mode, which has two sides.
    if (choice.mode != MatchChoice().mode) trial.mode = choice.mode;
    trial.repeat = repeat;
    trial.seed = choice.seed;
    return tellWorth(upgrade, against, trial), 0;
  }
  // How often the first player took each place, in modes that the last player alive wins.
  std::vector<int> places(MAX_PLAYERS + 1);
  PlayerStatistics all;
  std::vector<int> fights, lives, lulls, lengths;
  int off = 0, living = 0, alone = 0, hits = 0, across = 0, turned = 0, decided = 0, shutOuts = 0, early = 0;
  // For each hero, by his ability, which no other hero has: matches won, and all matches.
  std::array<std::array<int, 2>, memberCount<PlayerAbility>()> wins{};
  std::array<int, 2> sides{};  // matches that each side won, in modes with two sides
  int draws = 0;
  double seconds = 0;
  size_t slots = 0;
  PhoneView phone;
  for (int match = 0; match < repeat; match++, choice.seed++) {
    Absentee absentee(away);
    if (away != AbsentAt::Nowhere) choice.person = absentee.input();
    HeadlessMatch played(choice);
    absentee.land(played);
    phone.begin();
    MatchStatistics statistics;
    MatchCourse course;
    played.onEvent = [&](const RaisedEvent& event) {
      statistics.hear(played.frame(), event);
      course.hear(played.frame(), event);
      phone.hear(played.frame(), event);
    };
    int tick = 0;
    for (; tick < 60 * 600 && !played.isOver(); tick++) {
      played.tick();
      statistics.look(played.frame());
      course.look(played.frame());
    }
    lengths.push_back(tick);
    lulls.push_back(course.longestLull);
    lives.insert(lives.end(), course.firstLives.begin(), course.firstLives.end());
    off += course.offTicks;
    living += course.livingTicks;
    alone += course.aloneTicks;
    hits += course.hits;
    across += course.hitsAcrossLevels;
    shutOuts += std::min(course.kills[0], course.kills[1]) <= 1;
    early += isEarly(played.frame());
    if (int leader = course.halfTimeLeader(); leader >= 0 && played.winner()) {
      decided++;
      turned += leader != *played.winner();
    }
    if (const auto* last = played.frame().players()[0].modeData.get<DeathmatchSpecific>())
      places[played.winner() == 0 ? 1 : last->endPlace]++;
    draws += !played.winner();
    if (played.teamsWin() && played.winner() && *played.winner() < 2) sides[size_t(*played.winner())]++;
    for (const PlayerHolder& holder : played.frame().players()) {
      auto& hero = wins[size_t(played.config().bots[size_t(holder.player.slot())].playerData.playerAbility)];
      hero[0] += played.winner() == (played.teamsWin() ? holder.team : holder.player.slot());
      hero[1]++;
    }
    slots = played.config().bots.size();
    seconds += tick / 60.0;
    fights.insert(fights.end(), statistics.fights.begin(), statistics.fights.end());
    if (each)
      std::printf("seed %d: %.0f s, %s\n", choice.seed, tick / 60.0,
                  played.isOver() ? played.result().c_str() : "no end");
    for (size_t slot = 0; slot < slots; slot++) {
      const PlayerStatistics& player = statistics.players[slot];
      all += player;
      if (each)
        std::printf(
            "  %2zu %-14s kills %2d deaths %2d (zone %d, npc %d) hits %4d/%4d abilities %2d gadgets %2d items %2d "
            "revives %d standing %2.0f %% stay %4.1f s\n",
            slot, std::string(nameOf(HeroName(played.config().bots[slot].playerData.playerAbility))).c_str(),
            player.kills, player.deaths, player.deathsByZone, player.deathsByNpcs, player.hits, player.bullets,
            player.abilities, player.gadgets, player.items, player.revives,
            100.0 * player.standingTicks / std::max(player.aliveTicks, 1), player.longestStay / 60.0);
    }
  }
  double each_ = double(slots) * repeat;
  std::printf(
      "%-14s %4.0f s | a player: kills %4.2f deaths %4.2f (zone %4.2f, npc %4.2f) hits %2.0f %% of %3.0f abilities "
      "%4.1f gadgets %4.1f items %4.1f revives %4.2f dashes %4.1f | standing %2.0f %% longest stay %4.1f s | fights "
      "%3.1f %3.1f %3.1f s\n",
      choice.mode.c_str(), seconds / repeat, all.kills / each_, all.deaths / each_, all.deathsByZone / each_,
      all.deathsByNpcs / each_, 100.0 * all.hits / std::max(all.bullets, 1), all.bullets / each_, all.abilities / each_,
      all.gadgets / each_, all.items / each_, all.revives / each_, all.dashes / each_,
      100.0 * all.standingTicks / std::max(all.aliveTicks, 1), all.longestStay / 60.0, share(fights, 0.25),
      share(fights, 0.5), share(fights, 0.75));
  std::printf(
      "  length %3.0f %3.0f %3.0f s | first life %2.0f s | off the field %2.0f %% | no enemy in sight %2.0f %% | lull "
      "%2.0f, upper quarter %2.0f s "
      "| who trailed "
      "at half time won %d of %d | sides won %d and %d, nobody %d | shut-outs %d | over before its time %d | hits "
      "across levels %.1f %% | shot from off the screen %.0f %% | attackers under the thumbs %.0f %%, of whoever "
      "starts in "
      "the north %.0f %%\n",
      share(lengths, 0.25), share(lengths, 0.5), share(lengths, 0.75), share(lives, 0.5),
      100.0 * off / std::max(off + living, 1), 100.0 * alone / std::max(living, 1), share(lulls, 0.5),
      share(lulls, 0.75), turned, decided, sides[0], sides[1], draws, shutOuts, early,
      100.0 * across / std::max(hits, 1), 100.0 * phone.unseen / std::max(phone.shooters, 1),
      100.0 * phone.underThumbs[0] / std::max(phone.attackers[0], 1),
      100.0 * phone.underThumbs[1] / std::max(phone.attackers[1], 1));
  if (const int taken = std::accumulate(places.begin(), places.end(), 0)) {
    int sum = 0;
    for (size_t place = 1; place <= slots; place++) sum += int(place) * places[place];
    std::printf("  the first player takes place %.1f of %zu, and is among the first three in %.0f %%:",
                double(sum) / taken, slots, 100.0 * (places[1] + places[2] + places[3]) / taken);
    for (size_t place = 1; place <= slots; place++) std::printf(" %d", places[place]);
    std::printf("\n");
  }
  for (size_t hero = 0; withHeroes && hero < wins.size(); hero++)
    if (wins[hero][1])
      std::printf("  %-14s wins %4.1f %% of %d\n", std::string(nameOf(HeroName(hero))).c_str(),
                  100.0 * wins[hero][0] / wins[hero][1], wins[hero][1]);
} catch (const std::exception& error) {
  std::fprintf(stderr, "measure: %s\n", error.what());
  return 2;
}
