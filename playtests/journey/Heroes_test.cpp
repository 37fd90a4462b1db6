// A player's heroes, with the real game server: whatever is done with them, both sides agree.
#include <doctest/doctest.h>

#include "framework/content/tables/HeroTables.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/looks/CustomizationsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/HeroRequests.h"
#include "playtests/journey/RealClient.h"
#include "servers/gameserver/TableVariants.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Meta;
using Server::RewardDataRaw;

namespace {
// Asks the server for one reward. The constructor turns it into the fields type, amount and
// params; the answer lists the rewards that grant then adds on the client.
struct DebugReward : Server::DataChangeServerAction<Server::RewardResponseObject> {
  explicit DebugReward(const RewardDataRaw& reward) : DataChangeServerAction("debugAddReward") {
    postData.set("type", int(reward.type)).set("amount", reward.amount).set("params", reward.param);
  }
};

// Offers one frenzy for upgrades, with a percentage that a test can change while the managers are
// running. At 0 it returns nothing, which stands for no sale at all rather than a sale of 0
// percent.
struct Sale : engine::Referable, IUpgradeFrenzies {
  int percent = 0;
  std::optional<Frenzy> GetBestUpgradeFrenzy(const PlayerLegend&) const override {
    return percent > 0 ? std::optional(Frenzy{"sale", percent}) : std::nullopt;
  }
};

// Builds the managers of heroes and gear in a container of their own on top of the client's
// container, logs the player in and gives him Sarah. Each test therefore begins with one hero who
// is activated and selected.
struct HeroesOfPlayer : RealClient {
  HeroesOfPlayer() {
    module->headers.clear();
    services.emplace(&container());
    engine::Object& main = engine::Object::create("Main");
    services->bind(services->bindNew<Corvane::Core::Scene>(main));
    services->bind(sale);
    player = services->bindNew<PlayerManager>(main);
    season = services->bindNew<SeasonManager>(main);
    gear = services->bindNew<WeaponAttachmentsManager>(main);
    heroes = services->bindNew<LegendsManager>(main);
    (void)heroes->InitAsync();
    boosters = services->bindNew<BoostersManager>(main);
    (void)boosters->InitAsync();
    mastery = services->bindNew<MasteryManager>(main);
    // The player's data must be there before a hero is picked, because picking one is already a
    // deed on that data.
    REQUIRE(waitFor([task = player->waitForPlayerData()] { return task.isDone(); }));
    REQUIRE(finished(heroes->pickStartHero(hero("Sarah"))));
  }
  // The container goes first, while the sale and the client beneath it still exist. Without this
  // line the Refs declared below it would be destroyed before it.
  ~HeroesOfPlayer() { services.reset(); }

  // The id must be one that the manager knows, because the result is dereferenced at once.
  PlayerLegend& hero(std::string_view id) { return *heroes->GetPlayerLegend(id); }
  // Runs a task to its end by stepping the game and returns its answer. The optional keeps "not
  // answered yet" apart from "answered false", so a refusal ends the waiting too.
  bool finished(engine::Task<bool> task) {
    std::optional<bool> result;
    // The lambda captures nothing: a coroutine keeps its parameters in its own frame, but captures
    // would stay in the lambda object. The result is taken by reference, which is valid since this
    // function doesn't return before the waiting ends.
    auto wait = [](engine::Task<bool> task, std::optional<bool>& into) -> engine::Task<> {
      bool answer = co_await std::move(task);
      into = answer;
    };
    auto waiting = wait(std::move(task), result);
    REQUIRE(waitFor([&] { return result.has_value(); }));
    return *result;
  }
  // Gives a reward, as a crate would.
  void grant(const RewardDataRaw& reward) {
    // The server records the reward first, and then the client adds what the answer lists. Both
    // sides thus change alike without a download, which is what the comparisons after a download
    // rely on.
    auto given = send<DebugReward>(reward);
    REQUIRE(given->isSuccess());
    for (const RewardDataRaw& each : given->serverResult->rewards) player->data.AddReward(each, false);
  }
  // Puts a sheet into both sets of tables, so that the two sides don't reckon by different
  // numbers. Tests that change a sheet put the usual one back before they end.
  void useSheet(const char* name, const Sheet& sheet) {
    for (ConfigurationsModule* side : {&tables().tables(), &designTables()})
      CHECK(side->UpdateConfiguration(name, sheet).empty());
  }
  // Fetches the player's data from the server anew and waits for it. Whatever the client alone
  // believed is then checked against what the server has stored.
  void download() {
    auto refresh = player->RefreshPlayerDayaAsync();
    REQUIRE(waitFor([&] { return refresh.isDone(); }));
  }

  // Declared before the container that it is bound into, so it is destroyed after it.
  Sale sale;
  std::optional<engine::Container> services;
  engine::Ref<PlayerManager> player;
  engine::Ref<SeasonManager> season;
  engine::Ref<WeaponAttachmentsManager> gear;
  engine::Ref<LegendsManager> heroes;
  engine::Ref<BoostersManager> boosters;
  engine::Ref<MasteryManager> mastery;
};
}  // namespace

TEST_CASE_FIXTURE(HeroesOfPlayer, "after any deeds with heroes, a download changes nothing") {
  // The seed is fixed, so each run does the same deeds and a failure can be repeated. Another seed
  // may need other lower bounds at the end of the test.
  RandomSession random(7);
  // Returns a reference to a random element, so the list mustn't be empty. For a temporary list,
  // as with the weapon ids below, the reference holds just until the end of the statement.
  auto any = [&](const auto& all) -> decltype(auto) { return all[size_t(random.nextInt(0, int(all.size())))]; };
  for (const char* money : {"Bucks", "Atoms", "Shards"}) grant({RewardType::Currency, 100000, 0, 0, money});
  int levels = 0, nodes = 0, merged = 0, raised = 0;
  for (int deed = 1; deed <= 650; deed++) {
    PlayerLegend& one = *any(heroes->availableLegends);
    // The upper bound is excluded, so the numbers are 0 to 10. Two of these eleven lead to
    // levelling up, which makes that about twice as likely as another deed: some 118 times in 650.
    switch (random.nextInt(0, 11)) {
      case 0: heroes->Select(one); break;
      case 1: grant({RewardType::HeroCard, random.nextInt(1, 60), 0, 0, one.definitionName()}); break;
      case 2:
        if (!one.isFound()) grant({RewardType::HeroSkin, 0, 0, 0, one.definitionName()});
        break;
      case 3:
      case 4:
        if (one.canBeActivated() || one.canLevelUp()) levels += one.ClaimOrLevelUp().has_value();
        break;
      // The place is drawn from 27: three levels, three rows and three nodes in a row. Many draws
      // are refused because the path must be climbed in order, hence twenty tries for one deed. A
      // refusal counts as 0.
      case 5:
        for (int i = 0; i < 20; i++)
          nodes += one.UnlockHeroPathNode({random.nextInt(1, 4), random.nextInt(0, 3), random.nextInt(0, 3)});
        break;
      case 6: one.SelectWeapon(any(one.GetAllPoosibleWeaponIds())); break;
      case 7:
        // The answer is ignored on purpose: he may lack the money or have the skin already. The
        // variant chosen next is drawn separately, so it may be one that he doesn't own.
        if (one.isFound()) (void)finished(one.PurchaseSkinAsync(random.nextInt(0, 3)));
        heroes->SetSkinVariant(one, random.nextInt(0, 3));
        break;
      case 8: {
        const auto all = boosters->GetBoostersForHero(one);
        const BoosterInDeck& card = any(all);
        // A card goes through stages over several deeds: one that he lacks is granted, one that he
        // has is converted if possible, and otherwise it is equipped in a random slot.
        if (!card.isOwned()) {
          grant({RewardType::BoosterCard, 1, 0, 0,
                 R"({"id":")" + card.booster->fullId + R"(","h":")" + one.definitionName() + "\"}"});
        } else if (!boosters->ConvertBooster(card)) {
          boosters->EquipBooster(card, random.nextInt(0, BoostersManager::SLOTS));
        }
        break;
      }
      case 9:
        // Just two kinds are given, "Boots#0" and "Boots#1", so that equal pieces pile up. The
        // merging below needs three of a kind.
        grant({RewardType::WeaponAttachment, random.nextInt(1, 4), 0, 0,
               "Boots#" + std::to_string(random.nextInt(0, 2))});
        grant({RewardType::Blueprint, 5, 0, 0, "Boots"});
        raised += finished(gear->UpgradeSlot(WeaponAttachmentSlot::Boots));
        break;
      case 10: {
        const std::vector<AttachmentRaw> pieces = gear->GetAllItemsInInventory();
        // This leaves the switch, not the loop, so the comparison after every tenth deed still
        // takes place.
        if (pieces.empty()) break;
        const AttachmentRaw piece = any(pieces);
        gear->EquipAttachment(one.definitionName(), any(pieces), random.nextInt(0, 2));
        // The count is read from the record after equipping, not from the list copied earlier. It
        // must be at least 3, because the same piece is passed three times.
        if (gear->CanMerge(piece, pieces) && gear->CanMergeWith(piece, piece, 1) &&
            gear->record().GetItemCount(piece) > 2)
          merged += finished(gear->MergeAttachments({piece, piece, piece}));
      }
    }
    if (deed % 10) continue;
    one.SetLevelUpAsSeen();
    // Writes what the client knows as text. Each hero gets a text of his own, so that a failed
    // comparison shows the one hero who differs and not all of them.
    auto known = [this] {
      std::vector<std::string> all{boosters->record().ToJson(), gear->record().ToJson(),
                                   player->data.wallet.GetAnalyticsJson()};
      for (const auto& [id, hero] : heroes->record().heroes) all.push_back(HeroesDataRaw{{{id, hero}}}.ToJson());
      return all;
    };
    const auto before = known();
    download();
    const auto after = known();
    for (size_t i = 0; i < before.size(); i++) REQUIRE(before[i] == after[i]);
  }
  CHECK(log.problems.empty());  // the server refused nothing
  // These bounds prove that the random deeds did something. If all of them were refused, both
  // sides would agree as well and the test would pass for nothing.
  CHECK(levels > 10);
  CHECK(nodes > 10);
  CHECK(merged > 3);
  CHECK(raised > 3);
  CHECK(heroes->ownedLegendsCount() > 5);
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "a hero is found, activated, and climbs his path before the next level") {
  PlayerLegend& zoe = hero("Zoe");
  CHECK(zoe.unlockPlace().place == UnlockVatiant::TrophyRoad);
  CHECK(hero("Ares").unlockPlace().level == 30);
  // The cards come before the skin here, to show that even plenty of them don't activate a hero
  // who hasn't been found.
  grant({RewardType::HeroCard, 500, 0, 0, "Zoe"});
  CHECK_FALSE(zoe.canBeActivated());  // the player hasn't found her yet
  CHECK_FALSE(zoe.ClaimOrLevelUp());
  grant({RewardType::HeroSkin, 0, 0, 0, "Zoe"});
  CHECK(heroes->canActivateAnyHero() == &zoe);
  CHECK(heroes->sortedForGui()[1] == &zoe);
  CHECK(zoe.ClaimOrLevelUp().value() > 0);
  CHECK(zoe.level() == 1);
  CHECK_FALSE(zoe.ClaimOrLevelUp());  // the nodes of the hero's path come first
  // Row 1 is refused while row 0 is still locked.
  CHECK_FALSE(zoe.UnlockHeroPathNode({1, 1, 0}));

  grant({RewardType::Currency, 5000, 0, 0, "Bucks"});
  CHECK(zoe.priceOf({1, 0, 0}).cost.isFree());  // the player's very first node
  // A place counts its levels from 1 but the definition's list begins at 0, so levels[0] holds the
  // rows of level 1. The last 0 of the place is the node on the main path.
  for (int row = 0; size_t(row) < zoe.heroPathDefinition().levels[0].size(); row++)
    CHECK(zoe.UnlockHeroPathNode({1, row, 0}));
  CHECK(boosters->HasAnyFreeBoosterForSlot(zoe, 0));  // the first booster slot comes with a booster that fits
  download();
  CHECK_FALSE(player->data.IsTutorialCompleted(TutorialId::BoosterSlotUnlocked));  // he hasn't equipped the booster yet
  // The booster that a hero's configuration names for beginners must have the style of his first
  // slot, or the free booster wouldn't fit there.
  for (PlayerLegend* each : heroes->availableLegends)
    CHECK(boosters->catalogue().find(each->getConfig().FtueBooster)->styleType == boosters->GetSlots(*each)[0].style);
  // The node is already unlocked, but its price can still be asked. It costs something now, since
  // the player's first upgrade has been used up.
  CHECK_FALSE(zoe.priceOf({1, 0, 0}).cost.isFree());
  // The node costs 100, so a sale of 15 percent leaves 85 and one of 99 percent leaves 1. At 0
  // there is no frenzy, and so its id is empty.
  for (auto [percent, price] : {std::pair(0, 100), {25, 75}, {15, 85}, {99, 1}}) {
    sale.percent = percent;
    CHECK(zoe.priceOf({1, 0, 0}).cost.amount == price);
    CHECK(zoe.priceOf({1, 0, 0}).frenzyId.empty() == (percent == 0));
  }
  CHECK(zoe.canLevelUp());
  CHECK(zoe.ClaimOrLevelUp());
  CHECK(zoe.levelForMatchmaking() == 1);  // the new level counts after some battles
  // No battle is fought here: the event that follows a rewarded battle is published twenty times
  // for Zoe.
  auto playIn = [&](const char* mode) {
    for (int battle = 0; battle < 20; battle++)
      container().get<EventAggregator>().Publish(Events::BattleRewarded{Server::BattleEndServerResult(), "Zoe", mode});
  };
  // Battles of the tutorial don't count towards the level for matchmaking, so it stays at 1 until
  // the same number of deathmatches has been played.
  playIn("Tutorial");
  CHECK(zoe.levelForMatchmaking() == 1);
  playIn("Deathmatch");
  CHECK(zoe.levelForMatchmaking() == 2);
}

TEST_CASE_FIXTURE(HeroesOfPlayer,
                  "points of mastery may pass several levels, each is told, and its rewards are claimed once") {
  std::vector<int> told;
  container().get<EventAggregator>().Subscribe<Events::MasteryPathLevelUp>(
      &*mastery, [&](const Events::MasteryPathLevelUp& level) { told.push_back(level.newLevel); });
  PlayerLegend& sarah = hero("Sarah");
  CHECK_FALSE(mastery->isMasteryUnlockAvailable(sarah));
  // One point more than the first two levels take together. She passes from level 1 to level 3,
  // which is told as 2 and then 3, and the one point is left over.
  grant({RewardType::MasteryPathExperience, mastery->season().TotalXpForLevel(2) + 1, 0, 0, "Sarah"});
  CHECK(told == std::vector{2, 3});
  CHECK(mastery->GetDataForHero("Sarah").xp == 1);
  CHECK(mastery->isMasteryUnlockAvailable(sarah));
  for (int level : {2, 3}) {
    // Rewards begin with level 2, so its nodes are at index 0 and those of level 3 at index 1.
    const size_t rewards = mastery->season().heroPaths.at("Sarah").nodes[size_t(level) - 2].size();
    for (size_t i = 0; i < rewards; i++) {
      auto claim = mastery->ClaimMasteryPath("Sarah", level, int(i));
      REQUIRE(waitFor([&] { return claim.isDone(); }));
    }
  }
  CHECK_FALSE(mastery->isMasteryUnlockAvailable(sarah));
}

TEST_CASE_FIXTURE(HeroesOfPlayer,
                  "a hero who is taken out of the game leaves his place to another one of the player's") {
  std::string error;
  const Sheet usual = readSheet("content/Configurations/Heroes.json", error).value();
  // Copies the usual sheet and writes "False" into the column "Used" of one hero. The first row
  // holds the names of the columns and the first cell of a row the hero's id; both must be found.
  const auto without = [&](std::string_view id) {
    Sheet sheet = usual;
    const auto column = std::ranges::find(sheet[0], "Used") - sheet[0].begin();
    std::ranges::find(sheet, id, [](const auto& row) { return row[0]; })->at(size_t(column)) = "False";
    return sheet;
  };
  useSheet("Heroes", without("Sarah"));
  download();
  CHECK(heroes->selected == &hero("Sarah"));  // the player has no other hero
  // Each changed sheet starts from the usual one, so this takes out Zoe and brings Sarah back.
  useSheet("Heroes", without("Zoe"));
  grant({RewardType::HeroSkin, 0, 0, 0, "Zoe"});
  grant({RewardType::HeroCard, 500, 0, 0, "Zoe"});
  REQUIRE(hero("Zoe").ClaimOrLevelUp());
  heroes->Select(hero("Zoe"));
  download();
  CHECK(heroes->selected == &hero("Sarah"));
  useSheet("Heroes", usual);
  download();
  CHECK(heroes->selected == &hero("Sarah"));  // not Zoe again: the game has told the server that Sarah replaced her
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "texts of upgrades tell what the player has and what he will have") {
  PlayerLegend& sarah = hero("Sarah");
  CHECK(nodeText(sarah, {1, 0, 0}).description.ends_with(">2</color> s longer."));
  CHECK(nextStepText(sarah) == "Spare Battery · Free");
  CHECK(sarah.UnlockHeroPathNode({1, 0, 0}));
  CHECK(nextStepText(sarah) == "New booster slot · <icon=Bucks> 100");
  CHECK(sarah.UnlockHeroPathNode({1, 1, 0}));
  CHECK(nextStepText(sarah) == "Fresh Ammo · <icon=Bucks> 100");  // an upgrade beside the main path
  // Empties the client's wallet. The upgrade beside the path can't be paid for now, so the next
  // step told is the level with its missing cards.
  player->data.wallet.Load({});
  CHECK(nextStepText(sarah) == "Level 2 · 0/10 Hero cards");
  CHECK(nodeText(sarah, {1, 0, 0}).description.ends_with(">2</color> s longer."));
  CHECK(abilityText(sarah).description == "A drone shoots enemies for 12 s, 66 damage a hit.");
}

TEST_CASE_FIXTURE(HeroesOfPlayer,
                  "whoever waits for cards is offered the upgrades beside the way, and so gets all of them") {
  PlayerLegend& sarah = hero("Sarah");
  // Levels count from 1, so a place with level 0 is no real node and can stand for "nothing to
  // unlock". The other place is the second node in the first row, beside the main path.
  const NodePlace none{0}, side{1, 0, 1};
  const auto next = [&] { return sarah.nextHeroPathNode().value_or(none); };
  for (int row = 0; row < 2; row++) REQUIRE(sarah.UnlockHeroPathNode({1, row, 0}));
  CHECK(next() == side);
  // Level 2 takes 10 cards, so she can now level up, and that comes before the upgrade beside the
  // path.
  grant({RewardType::HeroCard, 10, 0, 0, "Sarah"});
  CHECK(next() == none);  // the hero's next level must be reached first
  CHECK(sarah.canTakeNextStep());
  REQUIRE(sarah.ClaimOrLevelUp());
  // The main path of the new level comes before what was left beside the old one.
  CHECK(next() == NodePlace{2, 0, 0});
  for (int row = 0; row < 2; row++) REQUIRE(sarah.UnlockHeroPathNode({2, row, 0}));
  CHECK(next() == none);  // he has no money left
  CHECK_FALSE(sarah.canTakeNextStep());

  grant({RewardType::Currency, 50000, 0, 0, "Bucks"});
  CHECK(next() == side);
  grant({RewardType::HeroCard, 2000, 0, 0, "Sarah"});
  // Where no node is offered, the next step must be a level. Each step is required to succeed, so
  // a refused one ends the test instead of repeating forever.
  while (sarah.canTakeNextStep())
    REQUIRE((next() == none ? sarah.ClaimOrLevelUp().has_value() : sarah.UnlockHeroPathNode(next())));
  CHECK(sarah.UnlockedHeroPathNodes() == sarah.heroPathDefinition().GetTotalUpgrades());
  CHECK(nextStepText(sarah) == "Max level");
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "a hero wears what the player has, also after a download") {
  using Category = CustomizationsManager::Category;
  auto& looks = services->bindNew<CustomizationsManager>(engine::Object::create("Looks"));
  download();
  grant({RewardType::Trail, 1, 0, 0, "Pure_Gold"});
  PlayerLegend& sarah = hero("Sarah");
  // Refused because the player doesn't have this trail. The next one is his, but Zoe isn't.
  CHECK_FALSE(looks.Select(Category::Trails, "Blue_Snow", sarah));
  CHECK_FALSE(looks.Select(Category::Trails, "Pure_Gold", hero("Zoe")));
  CHECK(looks.Select(Category::Trails, "Pure_Gold", sarah));
  // Copied before the grant, to show that owning another drop pod doesn't change the default.
  const std::string everybodys = looks.GetDefault(Category::DropPods).id;
  grant({RewardType::DropPod, 1, 0, 0, "Bin"});
  CHECK(looks.GetDefault(Category::DropPods).id == everybodys);
  CHECK(looks.Select(Category::DropPods, everybodys, sarah));
  download();
  CHECK(sarah.trailId() == "Pure_Gold");
  CHECK(sarah.dropPadId() == looks.GetDefault(Category::DropPods).id);
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "bots are as strong as the gear that the player's hero wears, not as his slots") {
  grant({RewardType::WeaponAttachment, 1, 0, 0, R"({"id":"Bucket","quality":3})"});
  REQUIRE(gear->EquipAttachment("Sarah", gear->GetAllItemsInInventory().at(0), false));
  const AttachmentSlotsData slots{.level = 48};
  // The slots are at level 48, yet the result is 1 for Sarah with her single piece and 0 for Zoe,
  // who wears nothing.
  CHECK(gear->FillDiffForGame(slots, "Sarah", 20).level == 1);
  CHECK(gear->FillDiffForGame(slots, "Zoe", 20).level == 0);
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "what the server refuses to sell isn't the player's, and his money comes back") {
  container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](const ServerError& error) { error.Cancel(); });
  Wallet& wallet = player->data.wallet;
  PlayerLegend& sarah = hero("Sarah");
  // Only the client knows of this money, so the server refuses to sell anything for it.
  for (auto currency : {Wallet::Currency::Gold, Wallet::Currency::Shards}) wallet.Add(10000, currency);
  // Read after the money was added, so equality below means that the whole price has come back.
  const int gold = wallet.Get(Wallet::Currency::Gold), shards = wallet.Get(Wallet::Currency::Shards);
  CHECK_FALSE(finished(sarah.PurchaseSkinAsync(2)));
  CHECK_FALSE(sarah.IsSkinOwned(2));
  CHECK(wallet.Get(Wallet::Currency::Gold) == gold);
  CHECK(wallet.Get(Wallet::Currency::Shards) == shards);
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "what two taps buy is paid for once, and what is free needs no money") {
  grant({RewardType::Currency, 10000, 0, 0, "Shards"});
  Wallet& wallet = player->data.wallet;
  PlayerLegend& sarah = hero("Sarah");
  const int shards = wallet.Get(Wallet::Currency::Shards);
  // Both purchases start before either is waited for, so the second meets the first one still
  // under way. It must answer false, and the price is taken once.
  auto first = sarah.PurchaseSkinAsync(2), second = sarah.PurchaseSkinAsync(2);
  CHECK_FALSE(finished(std::move(second)));
  CHECK(finished(std::move(first)));
  CHECK(wallet.Get(Wallet::Currency::Shards) == shards - sarah.GetSkinCost(2));

  wallet.Load({});  // no money at all: the first upgrade is free
  CHECK(finished(gear->UpgradeSlot(WeaponAttachmentSlot::Boots)));
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "a number in the details of a reward of blueprints says how many they are") {
  const auto blueprints = [this] { return gear->GetSlot(WeaponAttachmentSlot::Boots).blueprints; };
  // A number in the details replaces the amount: "25" gives 25 blueprints and not 10. Empty
  // details or text that is no number leave the amount as it is.
  for (const auto& [details, count] : {std::pair("", 10), {"25", 25}, {"x", 10}}) {
    CAPTURE(std::string(details));
    const int before = blueprints();
    player->data.AddReward({RewardType::Blueprint, 10, 0, 0, "Boots", {}, details}, false);
    CHECK(blueprints() == before + count);
  }
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "three of a kind are merged at once, also where the sheet begins later") {
  grant({RewardType::WeaponAttachment, 3, 0, 0, "Boots#1"});
  std::string error;
  const Sheet usual = readSheet("content/Configurations/waMergings.json", error).value();
  Sheet later = usual;
  later.erase(later.begin() + 2);  // the row of quality 0, behind the columns' names and types
  // The first row is now no longer that of quality 0, so a row's position in the sheet doesn't
  // tell its quality.
  useSheet("waMergings", later);
  CHECK(gear->CanMergeAll());
  CHECK(await(gear->MergeAll()).size() == 1);
  CHECK_FALSE(gear->CanMergeAll());
  useSheet("waMergings", usual);
}

TEST_CASE_FIXTURE(HeroesOfPlayer, "whoever merges all is told of what is left, not of what it was made from") {
  // Nine pieces of quality 0 become three of quality 1, and these become one of quality 2. Just
  // the last one may be reported.
  grant({RewardType::WeaponAttachment, 9, 0, 0, R"({"id": "Crown", "quality": 0})"});
  const std::vector<RewardDataRaw> merged = await(gear->MergeAll());
  REQUIRE(merged.size() == 1);
  CHECK(merged[0].amount == 1);
  CHECK(merged[0].param.find("\"quality\":2") != std::string::npos);
}
