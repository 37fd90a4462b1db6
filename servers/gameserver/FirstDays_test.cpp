/*
 * Plays a new player's first days through the client's own requests against a game server, and
 * checks the record that the server keeps. The Player fixture holds a second count of the money in
 * its Purse: claim() adds rewards to it, buy() takes Gold from it, and tests compare it with the
 * server's wallet. Days pass by skipTime(), which moves the server's clock. Some tests need no
 * server and call its functions on a new player's JSON; the last one has each reward found in the
 * content granted.
 */
#include <doctest/doctest.h>

#include <fstream>
#include <set>

#include "framework/content/tables/CosmeticTables.h"
#include "framework/tables/TablesModule.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/SocialRequests.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/TestClient.h"
#include "servers/gameserver/TestPurchases.h"
#include "tools/json/json.h"

using namespace Corvane::Core;
using namespace QV::Server;
using nlohmann::json;
using QV::Meta::GetQuasarVolleyDataServerAction;

namespace {
// Keeps its part of the answer as text, so that tests can look up the server's own fields in it.
struct Record : DataAccessObject<Record, JsonPart> {
  json read() const { return json::parse(m_RawData.text); }
};

// The client's own count of its money: by the rewards that it is told of, and the prices that it pays.
struct Purse : Services {
  std::map<std::string, int64_t> wallet;
  // Currencies alone are counted. Unless the reward is a local one, what lies inside it is counted
  // too, to whatever depth.
  void AddReward(const RewardDataRaw& reward, bool locally) override {
    if (reward.type == RewardType::Currency) wallet[reward.param] += reward.amount;
    if (!locally)
      for (const RewardDataRaw& inner : reward.subRewards) AddReward(inner, false);
  }
};

struct Player : TestClient {
  std::optional<Purse> purse;
  int battles = 0;

  // The purse starts from the server's wallet, so both counts begin equal. Errors are cancelled,
  // so that a request which the server refuses ends instead of waiting for an answer. Sarah is
  // picked because the battles below are mostly fought with her.
  Player() {
    login();
    purse.emplace();
    purse->bus.GetEvent<ServerError>().Subscribe([](const ServerError& error) { error.Cancel(); });
    purse->wallet = record()["wallet"]["c"].get<std::map<std::string, int64_t>>();
    CHECK(send<PickHeroServerAction>("Sarah", 0)->isSuccess());
  }
  // Each call is a request of its own, so it also delivers commands that were buffered before it.
  json record() {
    Record record;
    auto action = std::make_shared<GetQuasarVolleyDataServerAction>(
        Project::current().container().get<TablesModule>(), Project::current().container().get<LocalizationModule>());
    action->AddData<JsonPart>(record, "playerData");
    REQUIRE(send(action)->isSuccess());
    return record.read();
  }

  // Sends a request, and adds the rewards in its answer to the purse.
  template <class Action, class... Arguments> bool claim(const Arguments&... arguments) {
    return claim(std::make_shared<Action>(arguments...));
  }
  // A refused request adds nothing to the purse, and its false is what many tests expect.
  template <class Action> bool claim(std::shared_ptr<Action> action) {
    send(action);
    if (action->isSuccess())
      for (const RewardDataRaw& reward : action->serverResult->rewards) purse->AddReward(reward, false);
    return action->isSuccess();
  }
  // Unlike claim(), this adds no rewards itself: the purchase is given the purse. Of the prices,
  // it takes off Gold alone, so a test that pays in another currency corrects the purse by hand.
  template <class Purchase, class... Arguments> bool buy(const Cost& cost, const Arguments&... arguments) {
    auto purchase = std::make_shared<Purchase>(*purse, cost, arguments...);
    StoreProduct product{cost.inappId, "4,99 €", "EUR", 4.99};
    // Purchases for real money need a receipt, which has to be attached before the action is sent.
    if (cost.currency == Currency::RealMoney) purchase->AddPurchaseInfo(&product, receiptFor(purchase->cost.inappId));
    purchase->BeforeSendAction();
    // A refused purchase returns here, before its price is taken off.
    if (!send(purchase)->isSuccess()) return false;
    if (cost.currency == Currency::Gold) purse->wallet["Gold"] -= cost.amount;
    return true;
  }
  // Reports a victory under the next name, "b0", "b1" and so on. A test that sets battles back to
  // 0 thereby reports an old name again.
  void win(int eliminations, const TextMap& assignments = {}, const char* eventMode = nullptr) {
    BattleEndServerAction::Battle battle{.place = 1,
                                         .eliminations = eliminations,
                                         .battleId = "b" + std::to_string(battles++),
                                         .analyticsName = "Deathmatch",
                                         .heroId = "Sarah"};
    battle.assignments = assignments;
    auto end = std::make_shared<BattleEndServerAction>(battle);
    if (eventMode) end->AddEventModeName(eventMode);
    CHECK(claim(end));
  }
  // The first slot that holds a crate, or -1 if none does.
  int slotWithCrate() {
    json slots = record()["crates"]["slots"];
    for (size_t i = 0; i < slots.size(); i++)
      if (slots[i].contains("c")) return int(i);
    return -1;
  }
};

const Cost FREE{Currency::Free}, AD{Currency::WatchAd};
constexpr int64_t HOUR = 3600, DAY = 24 * HOUR;
}  // namespace

TEST_CASE_FIXTURE(Player, "a battle counts as its mode says") {
  struct Row {
    const char* mode;
    int place, inTeam, result, streak, npcs = 0;
  };
  int number = 0;
  // The order of the rows matters, as each streak continues the one before. A third place in
  // HeadHunter keeps the streak of 1 for the player who is second in his team, but ends it for the
  // one who is third; the Deathmatch row then starts a new one.
  for (Row row : {Row{"HeadHunter", 1, 5, 1, 1},
                  {"HeadHunter", 2, 5, 0, 1},
                  {"HeadHunter", 3, 2, -1, 1},
                  {"HeadHunter", 3, 3, -1, 0},
                  {"Deathmatch", 3, 0, 1, 1},
                  {"Tutorial", 4, 0, 0, 1},
                  {"survival", 1, 0, 1, 1, 1},
                  {"survival", 1, 0, 1, 1},  // he eliminated nobody: no Gold for him
                  {"survival", 2, 0, -1, 1},
                  {"Deathmatch", 4, 0, 0, 1},
                  {"Deathmatch", -1, 0, -1, 0}}) {
    CAPTURE(row.mode);
    CAPTURE(row.place);
    const json gold = record()["wallet"]["c"]["Gold"];
    auto end = std::make_shared<BattleEndServerAction>(
        BattleEndServerAction::Battle{.place = row.place,
                                      .inTeamPosition = row.inTeam,
                                      .battleId = "row" + std::to_string(number++),
                                      .analyticsName = row.mode,
                                      .heroId = "Sarah"});
    end->FillStats(0, 0, 0, row.npcs);
    REQUIRE(claim(end));
    CHECK(end->serverResult->winLoseCode == row.result);
    CHECK(end->serverResult->newWinStreak == row.streak);
    const bool isAgainstPlayers = row.mode != std::string("Tutorial") && row.mode != std::string("survival");
    CHECK(end->serverResult->trophyAndRank.has_value() == isAgainstPlayers);
    CHECK(end->serverResult->xpRewards.size() == (row.mode == std::string("survival") ? 1 : 3));
    // Survival without a single elimination is the one case that pays no Gold. Even the defeats
    // and the tutorial pay some.
    const bool isForNothing = row.mode == std::string("survival") && row.npcs == 0;
    CHECK((record()["wallet"]["c"]["Gold"] == gold) == isForNothing);
  }
  json after = record();
  // The results of the four HeadHunter battles, in the order in which they were fought.
  CHECK(after["gameModes"]["HeadHunter"]["rh"] == json{1, 0, -1, -1});
  CHECK_FALSE(after["gameModes"].contains("Tutorial"));
}

TEST_CASE_FIXTURE(Player, "each battle pays once, also when a room gives it the name of a former one") {
  auto gold = [this] { return record()["wallet"]["c"]["Gold"].get<int64_t>(); };
  // Setting the count back makes win() report battle "b0" each time.
  auto report = [this] {
    battles = 0;
    win(0);
  };
  const auto begin = [this](const char* battle) {
    CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->isSuccess());
    CHECK(send<BattleStartServerAction>(battle, "Deathmatch", "Sarah", 0, Pings{})->isSuccess());
  };
  begin("b0");
  report();
  const int64_t once = gold();
  report();
  CHECK(gold() == once);
  // The player only searches here and no battle has started, so the report must not be taken for
  // the coming battle's.
  CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->isSuccess());
  report();  // battle "b0" once more, while the player already waits for the next one
  begin("the next one");
  report();
  CHECK(gold() == once);
  // The same name, but started anew: this is another battle, so it pays.
  begin("b0");
  report();
  CHECK(gold() > once);
}

TEST_CASE_FIXTURE(Player, "whoever gives his battle up has lost it, as has whoever is cut off again and again") {
  const auto trophies = [this] { return record()["trophies"]["trophies"]["Sarah"]["tr"].get<int>(); };
  win(0);
  const int before = trophies();
  enum Ending { GivesUp, CantReturn, NoWord };
  struct Row {
    const char* mode;  // none: the search found no rivals
    Ending ending;
    int lost;  // trophies lost so far, in this case and those before
  };
  // The losses add up over the rows. Being cut off costs nothing in the first and the fifth row,
  // but 3 trophies in the seventh and 2 in the last. A search that found no rivals costs nothing
  // when it is given up.
  for (const Row& row : {Row{"Deathmatch", CantReturn, 0},
                         {nullptr, GivesUp, 0},
                         {"Deathmatch", GivesUp, 3},
                         {nullptr, GivesUp, 3},
                         {"Deathmatch", NoWord, 3},
                         {"survival", NoWord, 3},
                         {"Deathmatch", NoWord, 6},
                         {"Deathmatch", CantReturn, 8}}) {
    CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->isSuccess());
    if (row.mode) CHECK(send<BattleStartServerAction>("left", row.mode, "Sarah", 0, Pings{})->isSuccess());
    // With NoWord, the client reports nothing. The server notices the unfinished battle at the
    // next search and tells the player then whether it counted as lost, which happens in the row
    // where the losses reach 6.
    if (row.ending != NoWord) CHECK(send<DisconectedFromBattleAction>(row.ending == GivesUp)->isSuccess());
    else CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->serverResult->lostLast == (row.lost == 6));
    CHECK(trophies() == before - row.lost);
  }
  CHECK(send<DisconectedFromBattleAction>(true)->isSuccess());  // reported though he is in no battle
  const json after = record();
  CHECK(after["trophies"]["trophies"]["Sarah"]["tr"] == before - 8);
  CHECK(after["battleAnalytics"]["ws"]["c"] == 0);
  // He won one battle and gave one up. Those that were cut off don't count as played, just as in his client.
  CHECK(after["battleAnalytics"]["gameModeAnalyticsMap"]["Deathmatch"]["played"] == 2);

  // On the next day, being cut off once is free again.
  server->skipTime(DAY);
  win(0);
  const int next = trophies();
  CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->isSuccess());
  CHECK(send<BattleStartServerAction>("cut off", "Deathmatch", "Sarah", 0, Pings{})->isSuccess());
  CHECK_FALSE(send<BeforeBattleServerAction>("Deathmatch", 0)->serverResult->lostLast);
  CHECK(trophies() == next);
}

TEST_CASE_FIXTURE(Player, "defeats bring weaker rivals, those that cost nothing only until the next victory") {
  const auto rivals = [this] { return record()["gameModes"]["Deathmatch"]["mmv"].get<int>(); };
  const auto lose = [this](const char* hero) {
    static int number = 0;
    CHECK(send<BattleEndServerAction>(BattleEndServerAction::Battle{.place = 12,
                                                                    .battleId = "lost" + std::to_string(number++),
                                                                    .analyticsName = "Deathmatch",
                                                                    .heroId = hero})
              ->isSuccess());
  };
  // Tommy has no trophies yet, so his defeats cost nothing, unlike Sarah's.
  CHECK(claim<DebugAddRewardServerAction>(RewardType::HeroSkin, 0, "Tommy"));
  for (int i = 0; i < 5; i++) win(0);
  REQUIRE(rivals() == 5);
  // Three defeats take the number from 5 to 2. The victory after them gives back Tommy's two and
  // adds one, while Sarah's stays: 5 - 1 + 1 = 5.
  for (const char* hero : {"Tommy", "Sarah", "Tommy"}) lose(hero);
  CHECK(rivals() == 2);
  win(0);
  CHECK(rivals() == 5);
  // Eight defeats stop at 0 instead of going below. As they were all free, the next victory
  // continues from 5 and gives 6.
  for (int i = 0; i < 8; i++) lose("Tommy");
  CHECK(rivals() == 0);
  for (const int after : {6, 7}) {
    win(0);
    CHECK(rivals() == after);
  }
}

TEST_CASE_FIXTURE(Player, "whoever sets the clock ahead and back again loses neither battles nor the next days") {
  for (int i = 0; i < 10; i++) win(1);
  server->skipTime(40 * DAY);
  // A request while the clock is ahead lets the server bring the player up to the later date,
  // which then lies in the future once the clock goes back.
  record();
  CHECK(buy<ClaimFreeRewardTiered>(FREE, 0));
  server->skipTime(-40 * DAY);
  // The claim made in the future is forgotten, so it blocks no reward of the days until then.
  CHECK(record()["freeRewards"]["tr"]["cl"] == 0);
  win(1);
  // The time since the last battle is negative here, and must not drain the pool below zero.
  CHECK(record()["xpPool"]["xp"] >= 0);
}

TEST_CASE_FIXTURE(Player, "a player's first days") {
  // Two victories fill the first crate, which is opened at once, for 0 gold.
  win(3);
  win(3);
  REQUIRE(slotWithCrate() == 0);
  auto open = std::make_shared<OpenCrateAction>(0);
  open->Spend(0, 1);
  REQUIRE(claim(open));
  CHECK(open->GetRewardOfType(RewardType::Lootbox)->subRewards.size() == 4);

  // The player uses what the crate held: Sarah's cards, three scopes and blueprints.
  json gear = record()["attachments"];
  // The crate's contents are drawn, so the test takes whichever scope came.
  std::string scope = gear["items"].begin().key();
  // The list counts pieces by quality, so [3] means three of quality 0. After the merge below it
  // is [0, 1].
  CHECK(gear["items"][scope] == json{3});
  // Commands wait in the buffer and go out with the next request, in this order. They bypass
  // buy(), so the purse is corrected by hand where one costs something.
  module->BufferAction(UnlockHeroPathCommand("Sarah", 1, 0, 0, FREE));  // the first node
  module->BufferAction(UnlockHeroPathCommand("Sarah", 1, 1, 0, {Currency::Bucks, 100}));
  purse->wallet["Bucks"] -= 100;
  module->BufferAction(LevelUpHeroCommand("Sarah", 2));
  module->BufferAction(EquipAttachmentCommand("Sarah", scope, 0, false));
  CHECK(send<MergeAttachmentsAction>(MergeAttachmentsAction::Piece{scope, 0}, MergeAttachmentsAction::Piece{scope, 0},
                                     MergeAttachmentsAction::Piece{scope, 0})
            ->isSuccess());
  // A merge takes three pieces, and there is just one of quality 1.
  CHECK_FALSE(send<MergeAttachmentsAction>(MergeAttachmentsAction::Piece{scope, 1},
                                           MergeAttachmentsAction::Piece{scope, 1},
                                           MergeAttachmentsAction::Piece{scope, 1})
                  ->isSuccess());
  CHECK(send<UpgradeAttachmentSlotAction>(3, 2, false)->isSuccess());
  purse->wallet["Bucks"] -= 65;
  CHECK_FALSE(send<UpgradeAttachmentSlotAction>(3, 3, false)->isSuccess());
  json after = record();
  CHECK(after["attachments"]["items"][scope] == json{0, 1});
  // The scope was equipped before it was merged, and the slot follows it to the new quality.
  CHECK(after["attachments"]["slots"][3]["equipped"]["Sarah"]["quality"] == 1);
  CHECK(after["heroes"]["heroes"]["Sarah"]["l"] == 2);

  // More battles bring a level, a tier of the pass, trophies and a finished assignment.
  win(3, TextMap().set("Dassignment0gain", 5000));
  win(3);
  win(3);
  CHECK(claim<PlayerLevelUpAction>(1));
  // The same claim is sent twice here and below, to show that a reward is paid once.
  CHECK_FALSE(claim<PlayerLevelUpAction>(1));
  module->BufferAction(LevelUpHeroCommand("Tommy", 1));
  CHECK(claim<ClaimSeasonPassAction>(1, PassType::simple));
  CHECK_FALSE(claim<ClaimSeasonPassAction>(1, PassType::simple));
  // He doesn't own this pass yet. After he has bought it, the same claim succeeds.
  CHECK_FALSE(claim<ClaimSeasonPassAction>(1, PassType::legendary));
  CHECK(claim<ClaimTrophyRoadAction>(0, false));
  CHECK(claim<ClaimTrophyRoadAction>(1, false));
  CHECK_FALSE(claim<ClaimTrophyRoadAction>(5, false));
  // The milestone opens only once the assignment itself has been claimed, which the next command
  // does.
  CHECK_FALSE(claim<ClaimAssignmentMilestoneServerAction>("D", 0));
  module->BufferAction(ClaimAssignmentCommand("D", 0, {}));
  CHECK(claim<ClaimAssignmentMilestoneServerAction>("D", 0));
  // This answer lists its rewards under another name than claim() reads, so they are added here.
  auto mastery = send<ClaimMasteryPathAcrion>("Sarah", 2, 0);
  REQUIRE(mastery->isSuccess());
  for (const RewardDataRaw& reward : mastery->serverResult->addedRewards) purse->AddReward(reward, false);

  // The shop sells only at its own prices.
  CHECK(buy<BuyCrateServerAction>({Currency::Gold, 60}, "CrateWood", 1));
  // The client names the price, but a crate that costs 60 isn't sold for 1.
  CHECK_FALSE(buy<BuyCrateServerAction>({Currency::Gold, 1}, "CrateWood", 1));
  CHECK(buy<BuyCurrencyServerAction>(AD, "GoldAd"));
  // Given so that the capsule can be paid. As buy() takes off Gold alone, the Shards are
  // subtracted below.
  CHECK(claim<DebugAddRewardServerAction>(RewardType::Currency, 200, "Shards"));
  CHECK(buy<BuyCrateServerAction>({Currency::Shards, 200}, "Capsule", 1));
  purse->wallet["Shards"] -= 200;
  CHECK(buy<BuyLegendaryPassAction>({Currency::RealMoney, 0, "pass.base"}, true, false));
  CHECK(claim<ClaimSeasonPassAction>(1, PassType::legendary));
  CHECK(claim<ClaimMessageAction>("1"));  // the letter with the bonus for the first purchase
  CHECK_FALSE(claim<ClaimMessageAction>("1"));
  CHECK(claim<DebugAddRewardServerAction>(RewardType::Trail, 1, "Smile"));
  // "Christmas" comes second on purpose: if it were accepted, it would replace "Smile" in the
  // record checked below.
  for (const char* trail : {"Smile", "Christmas"})
    module->BufferAction(SelectCustomizationCommand::CreateTrailSelect(trail, "Sarah"));  // only the first is his
  module->BufferAction(SelectCustomizationCommand::CreateDropPodSelect("DropPad_Blue", "Sarah"));  // everybody has it
  CHECK(claim<DebugAddRewardServerAction>(RewardType::HeroSkin, 2, "Riko"));  // a skin before its hero
  // The skin alone doesn't make the hero his, so he can't start a battle with him.
  CHECK_FALSE(send<BattleStartServerAction>("b", "Deathmatch", "Riko", 2, Pings{})->isSuccess());
  after = record();
  // The whole wallet is compared as text, so a currency that one side has and the other lacks
  // fails as well.
  CHECK(after["wallet"]["c"].dump() == json(purse->wallet).dump());
  CHECK(after["heroes"]["heroes"]["Tommy"]["l"] == 1);
  CHECK(after["seasonPass"]["cl"] == json{1});
  CHECK(after["heroes"]["heroes"]["Sarah"]["trail"] == "Smile");
  CHECK(after["heroes"]["heroes"]["Sarah"]["dpad"] == "DropPad_Blue");
  CHECK(after["modeSlots"]["own"] == json{"Default", "Group1"});

  // A battle brings a member of a clan one credit: not enough for a thing that costs 20 in the clan's shop.
  CHECK(claim<DebugAddRewardServerAction>(RewardType::ClanFeature, 1));
  CHECK(send<CreateClanServerAction>(300, "0-3", 1, "Crews")->isSuccess());
  purse->wallet["Gold"] -= 300;
  win(0);
  CHECK(purse->wallet["ClanCredits"] == 1);
  // Refused for want of credits, so nothing is taken from the purse.
  CHECK_FALSE(buy<PurchaseClanShopAction>({Currency::ClanCredits, 20}, 0));

  // The next day: two presents of the calendar, new offers, and a crate that takes hours to unlock.
  server->skipTime(DAY);
  // The record in "after" dates from before the clock was moved, so the two offers belong to
  // different days.
  CHECK(after["shop"]["daily"] != record()["shop"]["daily"]);
  CHECK(buy<CalendarClaimAction>(FREE, "welcome", 0));
  CHECK(buy<CalendarClaimAction>(FREE, "welcome", 1));
  CHECK_FALSE(buy<CalendarClaimAction>(FREE, "welcome", 2));
  CHECK(buy<ClaimFreeRewardTiered>(FREE, 0));
  // The claim is tried after 0 to 5 battles and refused each time; the sixth battle opens it.
  for (int slot = 0; slot < 6; slot++) {
    CHECK_FALSE(claim<ClaimEventModeSlotAction>());
    win(0, {}, "TeamDeathmatch");
  }
  const auto before = purse->wallet;
  CHECK(claim<ClaimEventModeSlotAction>());
  CHECK(purse->wallet != before);
  int slot = slotWithCrate();
  REQUIRE(slot >= 0);
  CHECK(send<StartUnlockingCrateAction>(slot, false)->isSuccess());
  CHECK_FALSE(claim<OpenCrateAction>(slot));
  // Eight hours are enough for this crate, which could not be opened right after the start.
  server->skipTime(8 * HOUR);
  CHECK(claim<OpenCrateAction>(slot));

  // Experience comes out of a pool that fills slowly.
  int xp = record()["player"]["levelXp"], won = 0;
  // Counts the battles until the pool is empty: 13 times 75 is 975, and the remaining 25 make
  // 1000.
  for (int empty = 0; !empty; won++) {
    win(3);
    empty = record()["xpPool"]["xp"] == 0;
  }
  CHECK(record()["player"]["levelXp"] == xp + 1000);
  CHECK(won == 14);  // 13 battles bring 75 experience each, and the last one the remaining 25
  // An hour refills the pool enough for one doubled battle, which brings 150.
  server->skipTime(HOUR);
  CHECK(claim<DebugAddRewardServerAction>(RewardType::XpDoubler, 1, ""));
  win(3);
  CHECK(record()["player"]["levelXp"] == xp + 1000 + 2 * 75);
  // The same comparison as on the first day, now over everything that was won and paid since.
  CHECK(record()["wallet"]["c"].dump() == json(purse->wallet).dump());
}

TEST_CASE_FIXTURE(Player, "an event counts what its rules say, and its tiers are claimed while it runs") {
  CHECK(claim<DebugAddRewardServerAction>(RewardType::ModeSlot, 1, "GroupEvents"));
  const int64_t now = std::time(nullptr);
  const EventTurn turn = eventTurn("TugOfWar", now);
  // Moves the clock to an hour after the event's start, or not at all if that moment has passed.
  const int64_t skipped = std::max<int64_t>(turn.start + HOUR - now, 0);
  server->skipTime(skipped);
  auto end = std::make_shared<BattleEndServerAction>(
      BattleEndServerAction::Battle{.place = 1, .eliminations = 3, .coins = 7, .battleId = "tug", .heroId = "Sarah"});
  end->AddKillStats({{"Zombie-Red-Boss", 2}, {"Zombie-Green", 40}, {"Player", 99}});
  CHECK(claim(end));
  REQUIRE(end->serverResult->towData);
  // Three eliminations at 10, two bosses at 5 and seven coins make 47. The green zombies and the
  // players in the statistics add nothing.
  CHECK(end->serverResult->towData->totalPoints == 3 * 10 + 2 * 5 + 7);
  // 47 points are too few for the first tier, and the 10 of the next victory are enough.
  CHECK_FALSE(claim<ClaimTowServerAction>(0, false));
  win(1);
  CHECK(claim<ClaimTowServerAction>(0, false));
  CHECK_FALSE(claim<ClaimTowServerAction>(0, false));
  CHECK_FALSE(claim<ClaimTowServerAction>(0, true));  // he has no pass
  CHECK_FALSE(claim<ClaimTowServerAction>(1, false));
  win(20);
  // The clock was already moved by "skipped", so this adds only what is left until the end.
  server->skipTime(turn.end - now - skipped);
  // The player's window still shows the event that has just ended, so he pays for that one's pass, not for the next.
  CHECK(buy<BuyToWPassAction>({Currency::RealMoney, 0, "tow.pass"}));
  // Twenty more eliminations came before the end, but once the event is over its tiers can't be
  // claimed.
  CHECK_FALSE(claim<ClaimTowServerAction>(1, false));
  CHECK(record()["eventsData"]["tow"]["pass"] == false);
}

TEST_CASE_FIXTURE(Player, "the hero of the week learns faster, once events are open") {
  // The hero depends on the date, so the test asks the rules for him and then has him granted.
  const std::string ofWeek = eventRules("HeroOfTheWeek", std::time(nullptr))["hero"];
  CHECK(claim<DebugAddRewardServerAction>(RewardType::HeroSkin, 0, ofWeek));
  auto bonus = [&](const char* battle, const std::string& hero) {
    auto end = send<BattleEndServerAction>(
        BattleEndServerAction::Battle{.place = 1, .eliminations = 2, .battleId = battle, .heroId = hero});
    // -1 marks a refused request, so that it can't pass for a battle without a bonus, which gives
    // 0.
    if (!end->isSuccess()) return -1;
    const auto& week = end->serverResult->hotwBattleData;
    return week ? week->bonusXp : 0;
  };
  CHECK(bonus("1", ofWeek) == 0);
  CHECK(claim<DebugAddRewardServerAction>(RewardType::ModeSlot, 1, "GroupEvents"));
  CHECK(bonus("2", "Sarah") == 0);
  CHECK(bonus("3", ofWeek) == 35);  // the bonus is half of the battle's 70
  // Three battles at 70 and the one bonus of 35 make 245.
  CHECK(record()["player"]["levelXp"] == 3 * 70 + 35);
}

TEST_CASE("a crate holds cards of heroes who can still rise by them") {
  json player = newPlayer("somebody", 0);
  json& heroes = player["heroes"]["heroes"];
  // These heroes can't rise any further, so Tommy, one level below them, is left to receive cards.
  for (const char* atLastLevel : {"BigBob", "Dolph", "Lockheart", "Sarah"})
    heroes[atLastLevel] = newHero(*heroTable().GetRow(atLastLevel), 10);
  heroes["Tommy"] = newHero(*heroTable().GetRow("Tommy"), 9);
  // The draw is random, so it is repeated: a single one could be right by chance.
  for (int i = 0; i < 20; i++) CHECK(certain(player, reward(RewardType::HeroCard, 1, "Common"))["param"] == "Tommy");
  heroes["Tommy"]["l"] = 10;
  // With nobody left to rise, the draw must still give a hero whom the player has, not fail.
  CHECK(heroes.contains(certain(player, reward(RewardType::HeroCard, 1, "Common"))["param"].get<std::string>()));
}

TEST_CASE("cards are for the hero who comes first, while the player has found none of their rarity") {
  json player = newPlayer("somebody", 0);
  json& heroes = player["heroes"]["heroes"];
  // A hundred draws show which heroes can come at all, not how often each does.
  const auto drawn = [&](const char* rarity) {
    std::set<std::string> all;
    for (int i = 0; i < 100; i++) all.insert(certain(player, reward(RewardType::HeroCard, 1, rarity))["param"]);
    return all;
  };
  CHECK(drawn("Common").size() == 5);  // he will choose one of them in a moment
  CHECK(drawn("Rare") == std::set<std::string>{"Murphy"});
  CHECK(drawn("Epic") == std::set<std::string>{"Jenn"});
  CHECK(drawn("Legendary") == std::set<std::string>{"Leon"});
  // Jenn needs no more cards, so the next hero in order takes her place.
  heroes["Jenn"]["c"] = 5000;  // enough for her last level
  CHECK(drawn("Epic") == std::set<std::string>{"Dutch"});
  // Once the player has a hero of this rarity, the cards go to that one and no longer to the next
  // in order.
  heroes["Riko"] = newHero(*heroTable().GetRow("Riko"), 0);
  CHECK(drawn("Epic") == std::set<std::string>{"Riko"});
  heroes["Riko"]["c"] = 5000;
  // When the one he has needs no more cards either, the draw is spread over four heroes.
  CHECK(drawn("Epic").size() == 4);
}

TEST_CASE_FIXTURE(Player, "a crate gives a hero's cards at once") {
  // Among ten crates, some draw the same hero twice: his cards must still come as one reward.
  for (int i = 0; i < 10; i++) {
    const auto crate = std::make_shared<DebugAddRewardServerAction>(RewardType::Lootbox, 1, "crate-wood");
    REQUIRE(claim(crate));
    // insert() reports whether a name is new, so a hero with two rewards in one crate fails the
    // check.
    std::set<std::string> heroes;
    for (const auto& inner : crate->serverResult->rewards.front().subRewards)
      if (inner.type == RewardType::HeroCard) CHECK(heroes.insert(inner.param).second);
    // Without this, a crate that held no cards at all would pass unnoticed.
    CHECK_FALSE(heroes.empty());
  }
}

TEST_CASE("a new picture is one that the player lacks, until he has all of its rarity") {
  json player = newPlayer("somebody", 0);
  json& owned = player["icons"]["o"];
  for (const auto& [rarity, name] : {std::pair(2, "Epic"), {3, "Legendary"}}) {
    const auto isDrawn = [rarity = rarity](const IconsRow& row) { return row.Rarity == rarity && row.Chance > 0; };
    // As many draws as there are pictures that can be drawn: if each is new, the player has the
    // whole rarity at the end, and a repetition before that fails.
    for (auto left = std::ranges::count_if(designTables().need<Icons>().rows, isDrawn); left > 0; left--) {
      const json won = certain(player, reward(RewardType::PlayerIco, 1, name));
      REQUIRE_FALSE(has(owned, won["amount"]));
      owned.push_back(won["amount"]);
    }
    // Nothing new is left, so the draw gives a picture that he already has.
    CHECK(owns(player, certain(player, reward(RewardType::PlayerIco, 1, name))));
  }
}

TEST_CASE_FIXTURE(Player, "whoever has a look already gets shards for it, wherever it comes from") {
  const auto shards = [this] { return record()["wallet"]["c"].value("Shards", 0); };
  struct Row {
    RewardType type;
    int amount;
    const char* param;
    int shards;
  };
  for (const auto& [type, amount, param, instead] : {Row{RewardType::HeroSkin, 1, "Sarah", 120},
                                                     {RewardType::Trail, 1, "Blue_Snow", 40},
                                                     {RewardType::DropPod, 1, "Bin", 40}}) {
    CAPTURE(param);
    // The same reward is granted twice: at first it is new and brings no shards, then it is turned
    // into them.
    for (const int expected : {0, instead}) {
      const int before = shards();
      CHECK(send<DebugAddRewardServerAction>(type, amount, param)->isSuccess());
      CHECK(shards() - before == expected);
    }
  }
}

// In sheets, rewards are JSON texts, which may hold further JSON texts.
static void findRewards(const json& content, std::set<std::tuple<int, int, std::string>>& rewards) {
  if (content.is_string()) {
    // Exceptions are off, so an ordinary word isn't an error: it gives no structured value and the
    // search ends there, as it does for a plain number.
    json inner = json::parse(content.get<std::string>(), nullptr, false);
    if (inner.is_structured()) findRewards(inner, rewards);
  } else if (content.is_structured()) {
    if (content.contains("type") && content.contains("amount")) {
      const json &type = content["type"], &amount = content["amount"];
      rewards.emplace(
          type.is_string() ? int(RewardDataRaw::RewardTypeFromString(type.get<std::string>())) : type.get<int>(),
          // An amount may be a word, such as "ICON", which stands for a number: 1 takes its place.
          amount.is_string() ? 1 : amount.get<int>(), content.value("param", ""));
    }
    // The search goes on inside a reward as well, so rewards nested in others are found. The set
    // keeps each combination once.
    for (const json& inner : content) findRewards(inner, rewards);
  }
}

TEST_CASE_FIXTURE(Player, "whatever the content promises can be granted") {
  std::set<std::tuple<int, int, std::string>> rewards;
  for (const char* folder : {"content/live", "content/Configurations"})
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
      if (file.path().extension() != ".json") continue;
      std::ifstream text(file.path());
      findRewards(json::parse(text), rewards);
    }
  // Guards against a search that finds next to nothing, for then the loop below would prove
  // little.
  CHECK(rewards.size() > 50);
  // Taken by copy, since the elements of a set can't be changed and param may be replaced.
  for (auto [type, amount, param] : rewards) {
    CAPTURE(type);
    CAPTURE(param);
    if (param == "HERO" || param == "Variant") param = "Sarah";  // these stand for a hero
    CHECK(send<DebugAddRewardServerAction>(RewardType(type), amount, param)->isSuccess());
  }
}
