// Events that last some days, with all services and the real game server.
#include <doctest/doctest.h>

#include "framework/store/LocalStore.h"
#include "game/flow/events/FlowEvents.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/liveevents/TowRuleLook.h"
#include "game/liveevents/TugOfWarManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/social/InboxManager.h"
#include "playtests/journey/HomeServices.h"
#include "servers/gameserver/Days.h"
#include "simulation/enums/BattleEffect.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
// HomeServices is constructed before these members, so their initialisers can already ask it for
// services. doctest builds a new fixture for each test case, so points, tokens and the battle
// counter never carry over from one test to the next.
struct LiveEvents : HomeServices {
  Meta::TugOfWarManager& tow = service<Meta::TugOfWarManager>();
  Meta::HeroOfTheWeekManager& week = service<Meta::HeroOfTheWeekManager>();
  Meta::ScavengerHuntManager& hunt = service<Meta::ScavengerHuntManager>();

  void joinEvents() {
    // Without this mode slot the managers report no running event, as the first test checks before
    // it joins. The refresh must follow the gift, as the managers work on the downloaded data.
    give(RewardType::ModeSlot, 1, "GroupEvents");
    refresh();
  }
  void skipTo(const char* event) {
    constexpr int64_t SOON = 60;  // seconds after the event's beginning
    const auto now = int64_t(player->serverTime.currentTimeStamp());
    // Time only moves forward. With a start at 1000 and now at 400 it skips 660 seconds; if now is
    // already 5000, the difference of -3940 becomes 0 and the clock stays.
    own->skipTime(std::max<int64_t>(eventTurn(event, now).start + SOON - now, 0));
    refresh();
  }
  // Takes the event by value, as it fills in the position and the ability of the selected hero;
  // callers only give the scores. The battle is told in the order of a real one: connected,
  // started, ended.
  void battle(Events::BattleEndForMeEvent end) {
    auto& heroes = service<Meta::LegendsManager>();
    publish(Events::ConnectedToBattle{.battleId = "battle " + std::to_string(battles++)});
    publish(Events::GameStart{service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch"), &*heroes.selected});
    end.playerPosition = 1;
    end.legendLink.ability = heroes.selected->ability();
    publish(Events::BattleEndedForMe{end});
    // Callers compare points straight after this, so it returns only once there is a result; if
    // none comes, REQUIRE ends the test here.
    REQUIRE(waitFor([&] { return service<Game::GameResultHolder>().hasResult(); }));
  }
  int battles = 0;
};
}  // namespace

TEST_CASE_FIXTURE(LiveEvents, "battles bring points and tokens to the events that run, as the server has them") {
  refresh();
  CHECK_FALSE(tow.haveTugOfWar());  // there are no events for newcomers
  CHECK_FALSE(week.haveActive());
  // Bosses are possible although no week is active. A loaded week whose end has passed is another
  // matter, see the test of the bosses below.
  CHECK(week.canBossModifier());
  joinEvents();
  // Reads everything anew at each call. Called before and after a refresh, it shows whether the
  // sums that the client made by itself are those of the server.
  const auto known = [&] {
    return std::tuple(tow.currentPoints(), week.currentPoints(), week.gainedToday(), hunt.gainedToday(),
                      has(Currency::HeroTokens), has(Currency::ScavengeHuntTokens));
  };
  const int tokens = has(Currency::HeroTokens);

  skipTo("TugOfWar");
  CHECK_FALSE(hunt.haveScavengeHunt());
  // The scavenge tokens must come to nothing here, as no hunt is running: both the hunt's count
  // for the day and its tokens are expected to stay 0.
  battle({.playerKills = 5, .playerCoins = 12, .scavengeTokens = 4, .hotwTokens = 25});
  // 5 kills and 12 coins make 62 points in the tug of war, and the kills alone 40 for the hero of
  // the week. The day's count takes the 25 tokens as collected, while the wallet grows by 45.
  CHECK(known() == std::tuple(5 * 10 + 12, 5 * 8, 25, 0, tokens + 2 * 20 + 5, 0));  // the first 20 tokens count twice
  CHECK(tow.CanClaim(0, false));
  CHECK_FALSE(tow.CanClaim(0, true));
  auto before = known();
  refresh();
  CHECK(before == known());

  skipTo("ScavengerHunt");
  CHECK_FALSE(tow.haveTugOfWar());
  CHECK(tow.currentPoints() == 0);
  battle({.scavengeTokens = 4});
  // Here, too, the day's count has the 4 tokens as collected and the wallet has them doubled, as
  // 8. Nothing is left over from the 4 of the battle before, which fell outside the hunt.
  CHECK(hunt.gainedToday() == 4);
  CHECK(has(Currency::ScavengeHuntTokens) == 8);
  before = known();
  refresh();
  CHECK(before == known());
}

TEST_CASE_FIXTURE(LiveEvents, "a hero whose week is over is followed by the next one, who is asked for once a minute") {
  joinEvents();
  int asked = 0, expired = 0;
  bus().GetEvent<Server::RefreshHotwAction>().Subscribe(&*player, [&](auto&) { asked++; });
  bus().GetEvent<Events::HotwExpired>().Subscribe(&*player, [&](auto&) { expired++; });
  battle({.playerKills = 5});  // reaches a tier that the player doesn't claim
  publish(Events::GameFlowEnterMenu{});
  wait(1);
  const std::string last = week.calendarId();
  // This is a reference, so it shows the inbox as it is after the week has ended; the number of
  // letters must therefore be kept separately.
  const auto& letters = service<Meta::InboxManager>().allMessages();
  const size_t before = letters.size();
  // The server's clock goes first: the client asks as soon as its own week is over, and the server
  // can name another hero only if the week has ended there as well.
  own->skipTime(WEEK);
  week.Load({.endTime = 1});  // as if it had ended long ago
  wait(1);
  settle();
  CHECK(asked == 1);
  CHECK(expired == 1);
  CHECK(week.calendarId() != last);
  CHECK(service<Meta::CalendarsManager>().GetRunningCalendar(week.calendarId()));  // this calendar sells the new hero
  // One letter more, for the tier that was reached but not claimed. REQUIRE also guards the access
  // to the first letter below.
  REQUIRE(letters.size() == before + 1);
  CHECK(letters[0]->title == "ID_OwedLetter");
  week.Load({.endTime = 1});  // the hero's week is over again, as if the server had sent no new hero
  // The first request came before this wait, so after 50 seconds a minute isn't over and the count
  // must stay at 1. The 10 seconds that follow complete the minute.
  wait(50);
  CHECK(asked == 1);
  wait(10);
  settle();
  CHECK(asked == 2);
}

TEST_CASE_FIXTURE(LiveEvents, "the mode of an event that is over is followed by the next one's") {
  joinEvents();
  auto& modes = service<Meta::ModeSlotsManager>();
  const auto now = [this] { return int64_t(player->serverTime.currentTimeStamp()); };
  // Stops one minute before the event's end, so that the skip of 120 seconds below ends one minute
  // after it.
  own->skipTime(modes.GetEventModeExpireTime() - 60 - now());
  refresh();
  publish(Events::GameFlowEnterMenu{});
  REQUIRE(modes.HaveEventModeSlot(true));
  own->skipTime(120);
  // Sets the game's clock past the event's end without a download: the game must ask for the next event by itself.
  player->serverTime.Load({.timestamp = now() + 120});
  // The slot must be seen missing first. Otherwise the wait below could be satisfied by the slot
  // of the event that is over.
  CHECK_FALSE(modes.HaveEventModeSlot(true));
  CHECK(waitFor([&] { return modes.HaveEventModeSlot(true); }));
}

TEST_CASE_FIXTURE(LiveEvents, "a thing is sold as often as there is one, and a hero only to whom his lock allows it") {
  joinEvents();
  // Searches the present groups at each call and returns a copy. The deals found first therefore
  // keep their old state, while a new call shows what a purchase has changed.
  const auto find = [&](RewardType type) -> std::optional<Meta::TokenShop::Deal> {
    for (const auto& group : week.groups())
      for (const auto& deal : group.deals)
        if (deal.item.reward.type == type) return deal;
    return std::nullopt;
  };
  const auto hero = find(RewardType::HeroSkin), cards = find(RewardType::HeroCard);
  REQUIRE(hero);
  REQUIRE(cards);
  const int price = cards->item.cost.amount;
  CHECK_FALSE(await(week.Purchase(*cards)));  // he has no tokens yet
  // The tokens come before the outdated deal is tried, so that its refusal can't be due to an
  // empty wallet.
  give(RewardType::Currency, 2000, "HeroTokens");
  refresh();
  Meta::TokenShop::Deal former = *hero;  // a deal of last week that is still on the screen
  former.item.reward.param = "Nobody";
  CHECK_FALSE(await(week.Purchase(former)));
  CHECK(await(week.Purchase(*hero)));
  // The hero's deal disappears once he is bought, whereas the cards' deal stays in its group with
  // 0 left.
  CHECK_FALSE(find(RewardType::HeroSkin));
  CHECK_FALSE(await(week.Purchase(*hero)));
  const int tokens = has(Currency::HeroTokens);
  // cards is a copy from before the purchases, so its left doesn't fall in the loop and still
  // gives the whole sum below: 3 cards at 10 tokens would cost 30.
  for (int left = cards->left; left > 0; left--) CHECK(await(week.Purchase(*cards)));
  CHECK(find(RewardType::HeroCard)->left == 0);
  CHECK_FALSE(await(week.Purchase(*cards)));
  CHECK(has(Currency::HeroTokens) == tokens - cards->left * price);
  refresh();
  CHECK(find(RewardType::HeroCard)->left == 0);
}

TEST_CASE_FIXTURE(LiveEvents, "whoever has paid for an event's pass gets the second reward of each tier, too") {
  joinEvents();
  bool isSure = false;
  // Answers the store's sheet in place of the player. isSure is captured by reference, so the same
  // handler first refuses the purchase and later confirms it.
  bus().GetEvent<ShowStoreSheet>().Subscribe(&*player, [&](auto&) { container().get<LocalStore>().finish(isSure); });
  REQUIRE(waitFor([&] { return container().get<IAPModule>().initializationState() == IAPModule::InitState::Success; }));
  battle({.playerKills = 5});
  CHECK(week.CanClaim(0, false));
  CHECK_FALSE(await(week.PurchasePass()));
  CHECK_FALSE(week.CanClaim(0, true));
  isSure = true;
  CHECK(await(week.PurchasePass()));
  // Read after the pass was bought, so that the difference below is the tier's reward alone. The
  // second claim in between must add nothing.
  const int tokens = has(Currency::HeroTokens);
  CHECK(await(week.ClaimTier(0, true)));
  CHECK_FALSE(await(week.ClaimTier(0, true)));
  CHECK(has(Currency::HeroTokens) == tokens + week.rewardOf(0, true)->amount);
  refresh();
  CHECK(week.IsClaimed(0, true));
  // The two rewards of a tier are claimed separately: taking the pass's one leaves the free one
  // open.
  CHECK(week.CanClaim(0, false));
}

TEST_CASE_FIXTURE(LiveEvents, "a rule says what it counts, and shows it") {
  using enum Meta::TowRule::TowRuleType;
  // Players and coins have no mesh to show. In the row of XP, the text takes the 20 and not the 5
  // before it. Type 99 is none of the named ones and must give empty strings instead of failing.
  const struct {
    Meta::TowRule rule;
    const char *text, *mesh;
  } CASES[] = {{{KillWhat, "Player", 10}, "Eliminate players", ""},
               {{KillWhat, "Zombie-Red", 5}, "Eliminate: Red zombie", "Zombie_Red"},
               {{KillWhat, "Mercenary-Sniper", 5}, "Eliminate: Sniper", "Merc_Sniper"},
               {{CollectWhat, "Coin", 1}, "Collect coins", ""},
               {{GainXp, "Zoe", 5, 20}, "Gain 20 XP with <color=#FFD97A>Zoe</color>", "Zoe"},
               {{Meta::TowRule::TowRuleType(99), "Zoe", 5}, "", ""}};
  for (const auto& each : CASES) {
    const auto look =
        Meta::TowRuleLook::of(each.rule, service<Meta::LegendsManager>(), container().get<LocalizationModule>());
    CHECK(look.text == std::string(each.text));
    CHECK(look.mesh == std::string(each.mesh));
  }
}

TEST_CASE_FIXTURE(LiveEvents, "heroes are bosses only while a hero of the week may be one") {
  auto& season = service<Meta::SeasonManager>();
  // HeroBosses is the only modifier loaded, so the random choice can only give this effect or
  // none.
  season.Load({.battleModifiers = {{"HeroBosses", {"FreeKevlar"}}}});
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch");
  const auto first = [&] { return season.GetRandomBattleEffects(1000, *mode, nullptr).first; };
  CHECK(first() == BattleEffect::HeroBosses);
  week.Load({.endTime = 1});
  CHECK(first() == BattleEffect::None);
}

TEST_CASE_FIXTURE(LiveEvents, "no effect comes where its mode lacks what it changes: a red zone, or crafting") {
  auto& season = service<Meta::SeasonManager>();
  const struct {
    std::string effect, mode;
    bool comes;
  } CASES[] = {{"SuperDangerZone", "Deathmatch", true},  {"SuperDangerZone", "Teambattle", true},
               {"SuperDangerZone", "HeadHunter", false}, {"SuperDangerZone", "Plunder", false},
               {"SuperDangerZone", "Payload", false},    {"CheapCrafting", "Deathmatch", true},
               {"CheapCrafting", "Plunder", false}};
  for (const auto& [effect, name, comes] : CASES) {
    CAPTURE(effect);
    CAPTURE(name);
    // Replaces the modifiers of the row before, so the result is either this row's effect or None,
    // and comparing with None is enough.
    season.Load({.battleModifiers = {{effect, {"FreeKevlar"}}}});
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings(name);
    CHECK((season.GetRandomBattleEffects(1000, *mode, nullptr).first != BattleEffect::None) == comes);
  }
}
