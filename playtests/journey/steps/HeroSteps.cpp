// What a player does with crates and heroes: he opens crates, activates heroes and unlocks their upgrades.
#include "engine/interface/ScrollView.h"
#include "game/crates/CratesManager.h"
#include "game/gui/heroes/HeroCardGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/MasteryManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// The first crate is free: the first press unlocks it, the second opens it.
static const char* const FIRST_CRATE = "CrateUnlockingDialog/Choices/First";
static bool openFirstCrate(Traveller& player) { return player.press(FIRST_CRATE) && player.press(FIRST_CRATE); }

// Plays battles until there is a crate, and opens it: for free if it is the player's first one, else by paying.
static bool openCrate(Traveller& player) {
  constexpr int PATIENCE = 8;  // battles
  for (int i = 0; i < PATIENCE && !player.until("Crates/Whole/Crate", 5); i++)
    if (!player.battle()) return false;
  player.picture("crate");
  if (!player.press("Crates/Whole/Crate") || !player.until("CrateUnlockingDialog")) return false;
  player.run.wait(1);  // the price takes no tap sooner
  const bool isFirst = player.find(FIRST_CRATE);
  if (!(isFirst ? openFirstCrate(player) : player.press("CrateUnlockingDialog/Choices/Now")) ||
      !player.until("RewardDialog"))
    return false;
  player.run.wait(1.5);
  player.picture("crate opens");
  return player.isHome();
}

static bool openHeroPath(Traveller& player) {
  return player.press("BottomWidget/Heroes") && player.press("LegendsScreen/Cards/Card") &&
         player.press("LegendsScreen/Buttons/Details") && player.press("HeroDetailsScreen/Buttons/Upgrade") &&
         player.until("HeroPathScreen");
}
// The path scrolls up to where the hero stands: the player waits, as nobody can tap on what moves.
static void untilPathRests(Traveller& player) {
  player.run.wait(1);
  const engine::Object* view = player.find("HeroPathScreen/View");
  for (const auto* path = view ? view->get<engine::ScrollView>() : nullptr; path && path->isRolling();)
    player.run.wait(0.1);
}
// A node that glows can be unlocked now.
static bool glows(const engine::Object& button) {
  return button.parent()->find("Glow", engine::Search::ActiveOnly) != nullptr;
}
static bool unlockNode(Traveller& player, const std::function<bool(const engine::Object&)>& isWanted = glows) {
  untilPathRests(player);
  if (const engine::Object* node = player.findInList("HeroPathScreen/View", isWanted)) player.tapOn(*node);
  player.picture("node");
  return player.press("UpgradeNodeDialog/Window/Unlock") && player.run.gone("UpgradeNodeDialog");
}
// The lowest node that glows: the higher ones cost more.
static bool unlockCheapestNode(Traveller& player) {
  return unlockNode(player, [&player](const engine::Object& button) {
    const auto all = player.find("HeroPathScreen/View")->all<engine::Button>(engine::Search::ActiveOnly);
    return glows(button) && std::ranges::none_of(all, [&](const engine::Button* other) {
             return glows(other->object()) && other->object().position().y < button.position().y - 1;
           });
  });
}
static bool takeRewards(Traveller& player) {
  for (int i = 0; i < 40 && player.run.until("RewardDialog", 1); i++) {
    player.run.tap(player.wishes.size * engine::Vector2{0.5f, 0.1f});
    player.run.wait(0.5);
  }
  return player.run.gone("RewardDialog");
}
// Unlocks nodes until one brings the first booster slot, and with it a booster as a reward. Puts that booster in.
static bool putInBooster(Traveller& player) {
  while (!player.run.until("RewardDialog", 1))
    if (!unlockNode(player)) return false;
  if (!takeRewards(player)) return false;
  player.run.wait(1);
  if (player.followLesson()) return player.until("HeroDetailsScreen/BoosterSlots/Slot/Booster");
  player.leave();
  if (!player.press("HeroDetailsScreen/BoosterSlots/Slot") || !player.press("BoosterDeckScreen/Cards/Card"))
    return false;
  player.picture("booster");
  return player.press("BoosterDetailsDialog/Window/Equip") &&
         player.until("HeroDetailsScreen/BoosterSlots/Slot/Booster");
}
static bool raiseHero(Traveller& player) {
  untilPathRests(player);
  if (!player.press("HeroPathScreen/Ready") || !player.press("HeroLevelUpDialog/Window/LevelUp")) return false;
  const bool isRaised = player.until("HeroLevelUpDialog/Window/Claimed");
  player.picture("level");
  return isRaised;
}

static const QV::Meta::CratesManager& crates() { return Traveller::services().get<QV::Meta::CratesManager>(); }

// The slot of a crate that is ready to open. If there is none, the slot of a crate that can start to unlock: only one
// crate unlocks at a time.
static int crateToTouch() {
  const int ready = crates().GetReadyToOpenSlotIndex();
  if (ready != QV::Meta::CratesManager::NONE) return ready;
  const bool isOneUnlocking = crates().GetUnlockingSlotIndex() != QV::Meta::CratesManager::NONE;
  return isOneUnlocking ? QV::Meta::CratesManager::NONE : crates().GetFirstCrateSlotIndex();
}
static bool seeToCrates(Traveller& player) {
  for (int i = 0; i <= QV::Meta::CratesDataRaw::SLOTS; i++) {
    const int slot = crateToTouch();
    if (slot == QV::Meta::CratesManager::NONE) return true;
    const engine::Object* slots = player.find("Crates/Slots");
    if (!slots) return false;
    player.tapOn(*slots->children()[size_t(slot)]);
    player.run.wait(1);
    if (player.find(FIRST_CRATE)) openFirstCrate(player);
    else if (player.run.until("CrateUnlockingDialog/Choices/Start", 0))
      player.press("CrateUnlockingDialog/Choices/Start");
    player.run.wait(1);
    if (!player.goHome()) return false;
  }
  return crateToTouch() == QV::Meta::CratesManager::NONE;
}

// The heroes whose next step the player can pay for. The one whom he plays comes first.
static std::vector<const QV::Meta::PlayerLegend*> heroesToRaise() {
  const auto& legends = Traveller::services().get<QV::Meta::LegendsManager>();
  std::vector<const QV::Meta::PlayerLegend*> heroes;
  for (const auto* hero : legends.availableLegends)
    if (hero->isOwned() && hero->canTakeNextStep())
      heroes.insert(hero == legends.selected ? heroes.begin() : heroes.end(), hero);
  return heroes;
}
static bool openDetails(Traveller& player, const QV::Meta::PlayerLegend* hero) {
  if (!player.press("BottomWidget/Heroes") || !player.until("LegendsScreen/Cards/Card")) return false;
  player.run.wait(0.5);
  const engine::Object* card = player.findInList("LegendsScreen/View", [hero](const engine::Object& button) {
    const auto* face = button.get<QV::Gui::HeroCardGui>();
    return face && face->hero() == hero;
  });
  if (!card) return false;
  player.tapOn(*card);
  return player.press("LegendsScreen/Buttons/Details") && player.until("HeroDetailsScreen/Buttons/Upgrade");
}
static bool improveHero(Traveller& player) {
  constexpr int MOST = 12;  // steps at once
  const QV::Meta::PlayerLegend* hero = heroesToRaise().front();
  if (!openDetails(player, hero) || !player.press("HeroDetailsScreen/Buttons/Upgrade") ||
      !player.until("HeroPathScreen"))
    return false;
  for (int i = 0; i < MOST && hero->canTakeNextStep(); i++) {
    untilPathRests(player);
    const bool isLevel = player.find("HeroPathScreen/Ready");
    if (isLevel ? !player.press("HeroPathScreen/Ready") || !player.press("HeroLevelUpDialog/Window/LevelUp")
                : !unlockCheapestNode(player))
      return false;
    player.run.wait(1);
    player.takeAll();
    if (!player.run.until("HeroPathScreen", 2)) break;  // a lesson has led him elsewhere
  }
  return player.goHome();
}

// The heroes whose mastery has a reward to claim.
static std::vector<const QV::Meta::PlayerLegend*> masters() {
  engine::Container& services = Traveller::services();
  const auto& mastery = services.get<QV::Meta::MasteryManager>();
  std::vector<const QV::Meta::PlayerLegend*> heroes;
  for (const auto* hero : services.get<QV::Meta::LegendsManager>().availableLegends)
    if (hero->isOwned() && mastery.isMasteryUnlockAvailable(*hero)) heroes.push_back(hero);
  return heroes;
}
static bool claimMastery(Traveller& player) {
  constexpr int MOST = 8;  // rewards that are claimed for each hero
  for (const auto* hero : masters()) {
    if (!openDetails(player, hero) || !player.press("HeroDetailsScreen/Mastery") || !player.until("MasteryPathScreen"))
      return false;
    player.run.wait(0.5);
    player.picture("mastery", 0);
    const auto isClaimable = [](auto& box) { return box.find("Claimable", engine::Search::ActiveOnly) != nullptr; };
    for (int i = 0; i < MOST; i++) {
      const engine::Object* reward = player.findInList("MasteryPathScreen/View", isClaimable);
      if (!reward) break;
      player.tapOn(*reward);
      player.run.wait(1);
      player.takeAll();
    }
    if (!player.goHome()) return false;
  }
  return true;
}

static bool lookAtLooks(Traveller& player) {
  const auto* hero = Traveller::services().get<QV::Meta::LegendsManager>().selected;
  if (!openDetails(player, hero) || !player.press("HeroDetailsScreen/Customize") || !player.until("CustomizeScreen"))
    return false;
  player.run.wait(1);
  player.picture("looks");
  return player.goHome();
}

static const Habit MASTERY{"mastery", Habit::Takes, [] { return int(masters().size()); }, claimMastery};
static const Habit LOOKS{"hero's looks", Habit::Tries, [] { return 1; }, lookAtLooks};
static const Habit CRATES{"crates", Habit::Takes, [] { return int(crateToTouch() != QV::Meta::CratesManager::NONE); },
                          seeToCrates};
static int heroesFound() {
  const auto& all = Traveller::services().get<QV::Meta::LegendsManager>().availableLegends;
  return int(std::ranges::count_if(all, [](const auto* hero) { return hero->canBeActivated(); }));
}
// When the screen of heroes opens, a hero who can be activated is chosen already: the player only presses Select.
static bool activateHeroes(Traveller& player) {
  constexpr int MOST = 4;  // heroes at once
  for (int i = 0; i < MOST && heroesFound() > 0; i++) {
    if (!player.press("BottomWidget/Heroes") || !player.press("LegendsScreen/Buttons/Select")) return false;
    player.run.wait(2);
    player.picture("hero activated");
    if (!player.goHome()) return false;
  }
  return heroesFound() == 0;
}

static const Habit ACTIVATION{"new hero", Habit::Takes, heroesFound, activateHeroes};
static const Habit UPGRADES{"hero's upgrades", Habit::Buys, [] { return int(heroesToRaise().size()); }, improveHero};

static const Step OPENED{"crate opened", "battles", Step::Everybody, openCrate};
static const Step NODE{"node unlocked", "crate opened", Step::Everybody,
                       [](Traveller& player) { return openHeroPath(player) && unlockNode(player); }};
static const Step BOOSTER{"booster put in", "node unlocked", Step::Everybody,
                          [](Traveller& player) { return openHeroPath(player) && putInBooster(player); }};
static const Step RAISED{"hero raised", "booster put in", Step::Everybody,
                         [](Traveller& player) { return openHeroPath(player) && raiseHero(player); }};
static const Step HEROES{"heroes", "hero raised", Step::Everybody,
                         [](Traveller& player) { return player.openAndBack("BottomWidget/Heroes", "LegendsScreen"); }};
