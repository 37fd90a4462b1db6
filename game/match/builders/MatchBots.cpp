/*
 * Makes the list of participants for a match, with the player first and bots after him. Prepare
 * hands tutorial and survival matches to their own functions and fills the other modes itself,
 * drawing a name, a hero and a level for each bot. All draws come from the RandomSession of the
 * caller, so their number and order decide what a given session yields.
 */
#include "game/match/builders/MatchBots.h"

#include <fstream>
#include <set>

#include "framework/content/tables/ConstantTables.h"
#include "game/heroes/roster/HeroRecords.h"

MatchBots::MatchBots(ConfigurationsModule& tables, const HeroRoster& heroes, const HeroesDataRaw& player,
                     const std::string& definitions)
    : m_Heroes(heroes), m_Player(player) {
  std::ifstream file(definitions + "/BotNames.txt");
  for (std::string name; std::getline(file, name);)
    if (!name.empty()) m_PredefinedNames.push_back(name);

  using Ids = MatchmakingConstants::Ids;
  const auto& constants = tables.need<MatchmakingConstants>();
  // The ids of the level differences must follow each other in the enum, from heroLevelDiff1 on.
  // Without a row, the initial value stays.
  for (size_t i = 0; i < m_LevelDiffs.size(); i++)
    if (auto* row = constants.GetRow(Ids(int(Ids::heroLevelDiff1) + int(i)))) m_LevelDiffs[i] = row->Value;
  // At least 1, because std::clamp in GetRandomHeroLevel needs an upper bound that isn't below the
  // lower one.
  m_HighestLevel = std::max(1, int(tables.need<HeroLevels>().rows.size()));
}

// Half of the bots are called "Legend" and a number, like players who never chose a name.
std::string MatchBots::GetBotName(RandomSession& random) const {
  constexpr int NUMBERS = 9000;
  // One draw decides both the kind of name and the name: 4321 gives "Legend5321", and from 9000 on
  // the list of names is used. If that list is empty, the remainder keeps the number within 1000
  // to 9999.
  const int drawn = random.nextInt(0, 2 * NUMBERS);
  if (drawn < NUMBERS || m_PredefinedNames.empty()) return "Legend" + std::to_string(1000 + drawn % NUMBERS);
  return m_PredefinedNames[size_t(drawn) % m_PredefinedNames.size()];
}

int MatchBots::GetRandomHeroLevel(int level, RandomSession& random) const {
  int drawn = random.nextInt(0, 100);
  // The first difference applies in 60 of 100 cases, the second in 30 and the third in 10. With
  // level 2 and a difference of 3, the draw runs from -1 to 5 and is then limited to 1 to 5.
  int diff = m_LevelDiffs[drawn < 60 ? 0 : drawn < 90 ? 1 : 2];
  return std::clamp(level + random.nextInt(-diff, diff + 1), 1, m_HighestLevel);
}

// The selected hero must be known both to the player's records and to the roster. A level below 1
// counts as 1.
BotForGame MatchBots::you(const PlayerCard& player) const {
  const HeroDataRaw& hero = m_Player.heroes.at(m_Player.selected);
  return {"you",
          "you",
          m_Heroes.find(m_Player.selected)->ability,
          hero.selectedVariantIndex(),
          std::max(hero.level, 1),
          player.ico,
          player.title,
          0,
          0,
          0};
}

// Names that begin with "ID_" are ids of texts.
static std::string nameOfHero(const std::string& hero) { return "ID_BOT_" + hero; }

std::vector<BotForGame> MatchBots::Prepare(const GameModeSetting& mode, const PlayerCard& player, bool isFirstBattle,
                                           bool passBotPickHeroLimit, RandomSession& random) const {
  int players = mode.GetPlayersCount(), inTeam = std::max(mode.config.TeamSize, 1);
  if (mode.isTutorial()) return tutorial(player, players);
  if (mode.simulationModeType == GameType::Survival) return survival(player, players, random);

  constexpr PlayerAbility STARTERS[] = {PlayerAbility::Spiderlings, PlayerAbility::Drone, PlayerAbility::Grenades};
  std::vector<BotForGame> bots = {you(player)};
  // The name of the player's own hero counts as taken from the start.
  std::set<std::string> taken{nameOfHero(m_Player.selected)};
  for (int i = 1; i < players; i++) {
    BotForGame& bot = bots.emplace_back();
    bot.playerId = "botId" + std::to_string(i);
    // Draws again while the name is taken, but at most 20 times, so a short list of names can't
    // hang the loop. After that, a name may occur twice.
    for (int tries = 0; tries < 20 && (tries == 0 || taken.contains(bot.botName)); tries++)
      bot.botName = GetBotName(random);
    bot.ability = isFirstBattle ? STARTERS[i % 3] : m_Heroes.GetRandomLegend(passBotPickHeroLimit, random);
    const std::string hero = nameOfHero(m_Heroes.kind(bot.ability).definitionName);
    // In his first battle, the player learns who is who: bots bear their heroes' names. But each name comes once, and
    // that of the player's own hero not at all.
    if (isFirstBattle && !taken.contains(hero)) bot.botName = hero;
    taken.insert(bot.botName);
    bot.heroLevel = isFirstBattle ? 1 : GetRandomHeroLevel(bots.front().heroLevel, random);
    bot.ico = m_Heroes.kind(bot.ability).config.Icon;
    // Teams are filled in order, the player being number 0. With teams of three, bots 1 and 2 join
    // him, and 3 to 5 form team 1.
    bot.botTeam = uint8_t(i / inTeam);
    bot.botInTeamIndex = uint8_t(i % inTeam);
  }
  // Where everybody plays for himself, nobody has a team.
  if (inTeam == 1)
    for (BotForGame& bot : bots) bot.botTeam = 255;
  return bots;
}

// The player gets one friend and two named enemies, all at level 1, himself included. Further
// enemies follow until the count is reached; with fewer than four players asked for, the list
// still has four.
std::vector<BotForGame> MatchBots::tutorial(const PlayerCard& player, int players) const {
  int32_t ico = m_Heroes.kind(PlayerAbility::ShieldSphere).config.Icon;
  constexpr uint8_t SKIN = 1;  // the second skin: the player wears the first, and may have picked one of these heroes
  std::vector<BotForGame> bots = {
      you(player),
      {"friend", "ID_BOOTCAMP_FRIEND_NAME", PlayerAbility::RotatingAxe, SKIN, 1, ico, 0, 0, 0, 1},
      {"enemy-one", "ID_BOOTCAMP_ENEMY_NAME1", PlayerAbility::Drone, SKIN, 1, ico, 0, 0, 1, 0},
      {"enemy-two", "ID_BOOTCAMP_ENEMY_NAME2", PlayerAbility::Grenades, SKIN, 1, ico, 0, 0, 1, 1}};
  bots.front().heroLevel = 1;
  for (int i = int(bots.size()); i < players; i++)
    bots.push_back(
        {"Enemy" + std::to_string(i), "ID_BOOTCAMP_ENEMY_NAME", PlayerAbility::ShieldSphere, 0, 1, ico, 0, 0, 0, 255});
  return bots;
}

// The companions are the player's own other heroes, each at most once and with its own skin and
// level. If he has too few, the list is shorter than the number of players.
std::vector<BotForGame> MatchBots::survival(const PlayerCard& player, int players, RandomSession& random) const {
  std::vector<const HeroKind*> others;
  for (PlayerAbility ability : m_Heroes.available) {
    const HeroKind& hero = m_Heroes.kind(ability);
    if (m_Player.heroes.at(hero.definitionName).level > 0 && hero.definitionName != m_Player.selected)
      others.push_back(&hero);
  }
  std::vector<BotForGame> bots = {you(player)};
  for (int i = 1; i < players && !others.empty(); i++) {
    size_t picked = size_t(random.nextInt(0, int(others.size())));
    const HeroKind& hero = *others[picked];
    const HeroDataRaw& raw = m_Player.heroes.at(hero.definitionName);
    // The last hero moves into the gap, so none is picked twice. The reference taken above stays
    // valid, since it refers to the hero in the roster and not to this slot.
    others[picked] = others.back();
    others.pop_back();
    bots.push_back({"botId" + std::to_string(i), nameOfHero(hero.definitionName), hero.ability,
                    raw.selectedVariantIndex(), std::max(raw.level, 1), player.ico, player.title, 0, 0, uint8_t(i)});
  }
  return bots;
}
