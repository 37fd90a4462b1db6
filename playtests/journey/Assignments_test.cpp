// What a player does counts for his assignments, and client and server agree on their progress.
#include "engine/core/ComponentClass.h"
#include "game/assignments/AssignmentManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/HeroEvents.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/progression/AdsManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PurchaseServices.h"
#include "playtests/journey/PlayerSession.h"
#include "simulation/model/LiveComponents.h"

using Meta::AssignmentBase, Meta::AssignmentDataRaw, Meta::AssignmentGroup;

namespace {
// Plays battles by publishing the events of a match, without simulating one, and lets the real
// server confirm the results. `begin`, the deeds and `end` make up one battle; leaving out `end`
// leaves it unconfirmed.
struct Tasks : PlayerSession {
  Tasks() {
    // The manager has to be bound before the data arrive. "DeedCounter" is created by its name, as
    // the test doesn't use its type.
    assignments = services->bindNew<Meta::AssignmentManager>(engine::Object::create("Assignments"));
    services->inject(engine::Object::create("Deeds").add(*engine::ComponentClass::named("DeedCounter")));
    REQUIRE(hasData());
    CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
    finish(player->RefreshPlayerDayaAsync());
    // Assignments unlock only after some battles, and three are enough. No test could go on
    // without them.
    for (int battle = 0; battle < 3; battle++) play([] {});
    REQUIRE(assignments->isAssignmentsUnlocked());
  }

  template <class Event> void publish(const Event& event) { container().get<EventAggregator>().Publish(event); }
  // Each battle gets a new match and an id that wasn't used before, and the connection is told
  // before the start.
  void begin(const char* mode = "Deathmatch") {
    match.emplace(MatchChoice());
    Events::ConnectedToBattle battle{};
    battle.battleId = std::to_string(++battles);
    publish(battle);
    publish(Events::GameStart{modes->GetGameModeSettings(mode), nullptr});
  }
  void end(int place = 1) {
    Events::BattleEndForMeEvent end{};
    end.playerPosition = place;
    end.legendLink.ability = heroes->selected->ability();
    publish(Events::BattleEndedForMe{end});
    // Going to the menu earlier would leave open whether the server has counted this battle.
    REQUIRE(waitFor([&] { return results->dataState() != Game::GameResultHolder::DataState::WaitingForServer; }));
    // The flag tells a finished battle from one that the player has left; without it unconfirmed
    // progress is taken back.
    publish(Events::GameFlowEnterMenu{.isAfterFinishedBattle = true});
  }
  void play(const std::function<void()>& deeds, int place = 1) {
    begin();
    deeds();
    end(place);
  }

  // Sends this event as the match does. An event that isn't certain yet belongs to a tick after the last verified one.
  template <class Event> void happens(const Event& event, int times = 1, bool isCertain = true) {
    // Tick 10 is passed to `deliver` as the last verified one, so an uncertain event at tick 11
    // lies beyond it.
    constexpr int NOW = 10;
    EventQueue events;
    while (times-- > 0) events.add(isCertain ? NOW : NOW + 1, event);
    match->session().events.deliver(events.take(), NOW);
  }
  void kill(int times = 1) {
    while (times-- > 0) publish(Events::PlayerKilledByLocalEvent{});
  }

  // Gives the player these assignments alone, in place of the server's.
  void ask(const std::vector<AssignmentDataRaw>& wanted) {
    // Only the daily group is filled, and it goes straight to the client: the server doesn't know
    // these tasks.
    Meta::AssignmentsGroupDataRaw group{.legendaryStartIndex = 100};
    for (const AssignmentDataRaw& one : wanted) group.assignments.push_back(one);
    assignments->Load({.daily = group});
  }
  AssignmentBase& task(int index = 0) { return *assignments->dailyAssignments.assignments.at(size_t(index)); }

  engine::Ref<Meta::AssignmentManager> assignments;
  std::optional<HeadlessMatch> match;
  int battles = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Tasks, "each deed counts for those who ask for it, and for nobody else") {
  // Everything is taken from the selected hero, so the rows hold for whoever he is. `other` and
  // `rarer` are sure to differ from his values: for rarity 3 it takes 0, for all others 3.
  const std::string mode = "Deathmatch", hero = heroes->selected->definitionName(),
                    kind(nameOf(heroes->selected->heroClass())), other = kind == "Brute" ? "Striker" : "Brute",
                    rarity = std::to_string(int(heroes->selected->rarity())), rarer = rarity == "3" ? "0" : "3";
  // The index of a row is also that of its task. Most deeds have a count of their own, so that one
  // counted for another's task shows up. Rows with 0 have an option that doesn't fit.
  const struct {
    std::string id, option;
    int counted;
  } rows[] = {
      {"Kill_Player", "", 2},
      {"Kill_Player_Mode", mode, 2},
      {"Kill_Player_Mode", "Plunder", 0},
      {"Kill_Player_Hero", hero, 2},
      {"Kill_Player_Hero", "Zoe", 0},
      {"Kill_Player_Class", kind, 2},
      {"Kill_Player_Class", other, 0},
      {"Kill_Player_Rarity", rarity, 2},
      {"Kill_Player_Rarity", rarer, 0},
      {"Kill_Zombie", "", 3},
      {"Kill_ExplosiveZombie", "", 4},
      {"Kill_NPC_Class", kind, 5},
      {"Run_Meters", "", 6},
      {"Use_Ability", "", 7},
      {"Dash", "", 8},
      {"Do_Jump", "", 9},
      {"Revive", "", 10},
      {"Use_Gadget", "Turret", 11},
      {"Use_Gadget", "Mine", 0},
      {"Collect_Coin", "", 12},
      {"Collect_Item", "Medkit", 13},
      {"Collect_Item", "Kevlar", 0},
      {"Take_Gadget_Hero", hero, 14},  // 13 medkits picked up; disassembling another one also counts as taking it
      {"Hero_Damage", hero, 70},
      {"Hero_Damage", "Zoe", 0},
      {"Play_Battle_Any", "", 1},
      {"Place_Better", "2", 1},
      {"Place_Better", "1", 0},
      {"Place_Better", "Plunder:3", 0},
      {"Plunder_Less_Deaths", "3", 0},
      {"Gain_Hero_Card_Rarity", rarity, 15},
      {"Gain_Hero_Card_Rarity", rarer, 0},
      {"Lootbox_Open", "", 2},
      {"Watch_Ad", "", 1},
  };
  std::vector<AssignmentDataRaw> all;
  // The target is far above all counts, so none of them is cut off.
  for (const auto& row : rows) all.push_back({.assignmentId = row.id, .option = row.option, .target = 1000});
  ask(all);

  begin();
  const PlayerRef me(0), friendly(1);
  kill(2);
  // For information only: the count of kills has to stay at 2.
  publish(Events::PlayerKilledByLocalEvent{.infoOnly = true});
  // The parent's data tell the kinds apart: zombies with 0 count as ordinary ones, those with 1 as
  // explosive ones, and neither counts for the other task.
  const auto fall = [this](EntityTypes type, int parent, int times) {
    while (times-- > 0) publish(Events::KillSomethingByLocal{.entityType = type, .killedEntityParentData = parent});
  };
  fall(EntityTypes::Zombie, 0, 3);
  fall(EntityTypes::Zombie, 1, 4);
  fall(EntityTypes::SimpleNPC, 2, 5);
  // He moves 6.5 metres, of which the half one doesn't count yet.
  for (int i = 0; i < 13; i++) assignments->PlayerHeroMoved(Fixed::ratio(1, 2));
  happens(EventUsedPlayerAbility{.player = me}, 7);
  // The same deed by somebody else; the 7 uses must not become 8.
  happens(EventUsedPlayerAbility{.player = friendly});
  happens(EventDashUsed{.player = me}, 8);
  Frame& frame = match->frame();
  // The jump pad's event names a body instead of a player. Only through `myOwner` does it lead to
  // him.
  const EntityRef body = frame.create();
  frame.add<LiveData>(body).myOwner = me;
  happens(EventJumppadUsed{.character = body}, 9);
  // Not certain yet, so the count stays at 9.
  happens(EventJumppadUsed{.character = body}, 1, false);
  happens(EventPlayerSpawnFinished{.player = friendly, .aliveBy = me}, 10);
  // His own return to life isn't a revival of somebody else, so 10 remain.
  happens(EventPlayerSpawnFinished{.player = me, .aliveBy = me});
  happens(EventUseGadgetEvent{.gadget = GadgetType::Turret, .player = me}, 11);
  // `quality` holds the number of coins here: two events with 6 each give the 12 of the table.
  TakeableItemData coin{.itemType = ItemType::CommonItem, .quality = 6}, medkit{.itemType = ItemType::Gadget};
  coin.data.commonItemType() = CommonItemType::Coin;
  medkit.data.gadgetType() = GadgetType::Medkit;
  happens(EventItemTaken{.itemData = coin, .byPlayer = me}, 2);  // equal events count one by one: 2 times 6 coins
  happens(EventItemTaken{.itemData = coin, .byPlayer = friendly});
  happens(EventItemTaken{.itemData = medkit, .byPlayer = me}, 13);
  happens(EventItemDisassembled{.byPlayer = me, .itemData = medkit});
  publish(Events::LocalPlayerDealDamage{std::make_shared<Events::KilledByWeapon>(), 70});
  // Damage without a weapon of his isn't his deed: 70 counts, and these 500 don't.
  publish(Events::LocalPlayerDealDamage{std::make_shared<Events::KilledByGame>(), 500});
  // The second place fulfils "2", as the limit itself is included, but not "1". "Plunder:3" fails
  // because of the mode.
  end(2);
  publish(Events::HeroCardsGained{15, heroes->selected});
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-wood"});  // its contents are still unknown: not counted
  // One reward is enough to make the contents known. `count` then adds both crates at once.
  const std::vector<Server::RewardDataRaw> rewards(1);
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-wood", .rewards = rewards, .count = 2});
  publish(Events::AdRewardEvent{});

  for (size_t i = 0; i < std::size(rows); i++) {
    CAPTURE(rows[i].id);
    CAPTURE(rows[i].option);
    CHECK(task(int(i)).progress == rows[i].counted);
  }
}

TEST_CASE_FIXTURE(Tasks, "a task may name survival, which no table has") {
  ask({{.assignmentId = "Kill_Zombie_Mode", .option = "survival", .target = 5}});
  CHECK(!assignments->GetFormatedText(task()).empty());
  // One zombie falls in each mode, and only the one in survival may count.
  for (const char* mode : {"Deathmatch", "survival"}) {
    begin(mode);
    publish(Events::KillSomethingByLocal{.entityType = EntityTypes::Zombie});
    end();
  }
  CHECK(task().progress == 1);
}

TEST_CASE_FIXTURE(Tasks, "a defeat by the horde is no place among the best, though it is reported as the second one") {
  ask({{.assignmentId = "Place_Better", .option = "3", .target = 5}});
  // Place 2 would be within the best 3 in other modes, but here it means defeat. Only the victory
  // counts, which makes 1.
  for (int place : {2, 1}) {
    begin("survival");
    end(place);
  }
  CHECK(task().progress == 1);
}

TEST_CASE_FIXTURE(Tasks,
                  "what the server hasn't heard of is taken back, and what had to happen in one battle is lost") {
  // The first task collects over battles and starts at 1; the second needs its 3 kills within a
  // single battle.
  ask({{.assignmentId = "Kill_Player", .target = 5, .progress = 1},
       {.assignmentId = "Kill_Player_Mode", .option = "Deathmatch", .target = 3, .isOneBattle = true}});
  int finished = 0;
  expect<Meta::AssignmentFinishedEvent>(finished);

  play([this] { kill(2); });
  // 1 and 2 more make 3, and the server has confirmed them. The other task had 2 of 3, so it
  // starts over.
  CHECK(task(0).progress == 3);
  CHECK(task(1).progress == 0);

  begin();
  kill(9);
  // 3 and 9 would be 12, but progress ends at the target. Both tasks are full now, each with one
  // event.
  CHECK(task(0).progress == 5);  // not beyond the target
  CHECK(finished == 2);
  // `isAfterFinishedBattle` isn't set, so progress falls back to the last confirmed state: 3 and
  // 0.
  publish(Events::GameFlowEnterMenu{});  // the player left the battle before its end
  CHECK(task(0).progress == 3);
  CHECK(task(1).progress == 0);

  play([this] { kill(3); });
  CHECK(finished == 6);  // 2 events before, and now 2 for each task: at its target, and when the server confirms it
  CHECK(task(0).canBeClaimed());
  CHECK(task(1).canBeClaimed());
  // A battle without kills doesn't reset a task for one battle once it is complete.
  play([] {});
  CHECK(task(1).progress == 3);
}

TEST_CASE_FIXTURE(Tasks, "a record that makes no sense leaves empty slots, and the log says which") {
  // The first four have an unknown name, an unknown class, no rarity and an unknown mode. Each is
  // logged once and keeps its slot, so the fifth is still at index 4.
  ask({{.assignmentId = "Sing_Song", .target = 1},
       {.assignmentId = "Kill_Player_Class", .option = "Nurse", .target = 1},
       {.assignmentId = "Kill_Player_Rarity", .option = "", .target = 1},
       {.assignmentId = "Kill_Player_Mode", .option = "Chess", .target = 1},
       {.assignmentId = "Kill_Player", .target = 0}});
  CHECK(log.problems.size() == 4);
  log.problems.clear();
  for (int i = 0; i < 4; i++) CHECK(task(i).isEmpty());
  // A target of 0 counts as reached, instead of a division by it.
  CHECK(task(4).percentageProgress() == 1);
  // `ask` gave daily tasks only; a group without data is locked and shows no badge.
  CHECK(assignments->weeklyAssignments.isLocked());
  CHECK_FALSE(assignments->weeklyAssignments.needBadge());
}

TEST_CASE_FIXTURE(Tasks, "after battles, claims and skips, a new download brings what is known already") {
  // A reference to the group stays good, while its assignments are replaced by downloads, claims
  // and skips.
  AssignmentGroup& daily = assignments->dailyAssignments;
  // Writes down all that the client shows of its groups: tasks, progress, battles, claims, the
  // price of a skip and the mark for new ones. Two such texts are equal only if all of this is.
  const auto known = [this] {
    std::string all;
    for (const AssignmentGroup* group : assignments->groups) {
      for (const auto& one : group->assignments)
        all += one->analyticAid + ":" + std::to_string(one->progress) + "/" + std::to_string(one->playedBattles) + " ";
      all += std::to_string(group->tasksClaimed()) + "," + std::to_string(group->milestoneIndexToClaim()) + "," +
             std::to_string(group->skipCost()) + (group->haveNewAssignments() ? " new\n" : "\n");
    }
    return all;
  };
  // Compares what the client worked out by itself with what the server then sends. Any difference
  // means that the two count by different rules.
  const auto agree = [&] {
    const std::string before = known();
    finish(player->RefreshPlayerDayaAsync());
    CHECK(before == known());
  };
  finish(player->RefreshPlayerDayaAsync());
  // Takes the mark for new assignments away, which the next download must not bring back.
  assignments->SetAssignmentShown(daily);
  play([this] {
    kill(3);
    happens(EventDashUsed{.player = 0}, 4);
    happens(EventUsedPlayerAbility{.player = 0}, 5);
  });
  agree();

  // Holds the object itself, not the slot, so after the download it is the outdated one.
  const auto first = daily.assignments[0];
  // Changes the progress on the server alone; the client learns of it with the next download.
  send<Server::DebugSetAssignmentProgressServerAction>("D", "0", int(first->target));
  finish(player->RefreshPlayerDayaAsync());
  assignments->ClaimAssignment(first);  // the download has replaced this assignment
  // A claim with the outdated object has no effect. The one below takes the object now in the
  // slot.
  CHECK(daily.tasksClaimed() == 0);
  assignments->ClaimAssignment(daily.assignments[0]);
  CHECK(daily.assignments[0]->isEmpty());
  CHECK(daily.canClaimAMilestone());
  agree();

  const int gold = player->data.wallet.Get(Server::Currency::Gold);
  auto claim = assignments->ClaimMilestone(daily);
  // Starts before the first claim has its answer, like a double tap. The reward may still be paid
  // only once.
  auto again = assignments->ClaimMilestone(daily);
  REQUIRE(waitFor([&] { return claim.isDone() && again.isDone(); }));
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == gold + daily.milestones()[0].rewards[0].amount);
  CHECK_FALSE(daily.canClaimAMilestone());
  agree();

  // Kept from before both skips, so each new task is compared with the original one.
  const auto skipped = daily.assignments[1];
  CHECK(daily.skipCost() == 0);
  // The first skip is free, and the second costs 30 gold.
  for (int price : {0, 30}) {
    const int before = player->data.wallet.Get(Server::Currency::Gold);
    auto skip = assignments->SkipAssignmentAsync(daily.assignments[1], false);
    REQUIRE(waitFor([&] { return skip.isDone(); }));
    CHECK(daily.assignments[1]->analyticAid != skipped->analyticAid);
    CHECK(player->data.wallet.Get(Server::Currency::Gold) == before - price);
  }
  agree();

  // A task that the video itself would finish can't be replaced for a video.
  for (const char* kind : {"Dash", "Watch_Ad"}) {
    AssignmentBase task(daily, 0);
    // Both stand at 1 of 2. A video would bring "Watch_Ad" to 2, but leaves "Dash" at 1.
    task.FillData({.assignmentId = kind, .target = 2, .progress = 1});
    CHECK(task.canSkipByAd() == (kind == std::string_view("Dash")));
  }
}

TEST_CASE_FIXTURE(Tasks, "every assignment can be told") {
  using Option = Meta::AssignmentOption;
  std::vector<AssignmentDataRaw> all;
  // Each kind comes twice, as a task over several battles and as one for a single battle, as their
  // texts may differ.
  for (const Meta::AssignmentKind& kind : Meta::AssignmentKind::all())
    for (bool isOne : {false, true}) {
      // The option has to suit the kind, or the slot would stay empty. "3" serves wherever a
      // number is meant. Places are tried both alone and, as "Plunder:1", with a mode.
      const std::string option = kind.option == Option::Mode                                    ? "Plunder"
                                 : kind.option == Option::Hero || kind.option == Option::XpHero ? "Zoe"
                                 : kind.option == Option::Class                                 ? "Brute"
                                 : kind.option == Option::Gadget || kind.option == Option::Item ? "Medkit"
                                 : kind.option == Option::Place && isOne                        ? "Plunder:1"
                                                                                                : "3";
      all.push_back({.assignmentId = kind.id, .option = option, .target = 77, .isOneBattle = isOne});
    }
  ask(all);
  for (const auto& one : assignments->dailyAssignments.assignments) {
    const std::string text = one->GetFormatedText();
    CAPTURE(one->analyticAid);
    CAPTURE(text);
    // No option contains 77, so finding it shows that the target was filled in. A brace left over
    // would be a placeholder without a value.
    CHECK(text.find("77") != text.npos);
    CHECK(text.find("ID_") == text.npos);
    CHECK(text.find('{') == text.npos);
  }
}
