// Reports what the player does outside battles: lessons, upgrades, crates, rewards and purchases.
#include "engine/core/ComponentClass.h"
#include "framework/content/CurrencyNames.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/assignments/AssignmentManager.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/GearEvents.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/MasteryManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/TugOfWarManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/SocialRequests.h"
#include "game/shop/offers/OfferRecords.h"
#include "game/shop/piggy/PiggyBankManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Analytics {
using namespace Events;
using namespace Server;

// Turns events of the game's menus into reports. Each hear... method subscribes to one area, and
// the handlers build a parameter list and pass it to report(), which hands it to AnalyticsManager.
// Rewards take a common path: add() lists them, and reportCrates() sends a separate crate_open for
// each crate among them. Which helper a handler uses decides whether crates are reported, so
// combining two of them can report a crate twice.
class GameProgressAnalytics : public Corvane::Core::GameManager {
 public:
  using Rewards = std::vector<RewardDataRaw>;
  NEEDS(m_AnalyticsManager, m_PlayerManager)
  engine::Task<> InitAsync() override {
    hearFirstSteps();
    hearHeroes();
    hearAssignments();
    hearCrates();
    hearShop();
    hearEvents();
    hearAds();
    co_return;
  }

 private:
  // Goes to Firebase unless the caller names other sites. The default values are left to
  // AnalyticsEvent, since none are given here.
  void report(std::string name, AnalyticsParameters parameters = {}, AnalyticSites sites = AnalyticSites::Firebase) {
    m_AnalyticsManager->ReportEvent({std::move(name), std::move(parameters), sites});
  }

  // ---- Rewards, which many reports contain

  static void add(AnalyticsParameters& to, const Rewards& rewards) {
    // The rewards are numbered from 0 in their order: two of them become reward_0 and reward_1. An
    // empty list adds nothing.
    for (size_t i = 0; i < rewards.size(); i++)
      to.emplace_back("reward_" + std::to_string(i), rewards[i].ToAnalyticsData());
  }
  void reportCrate(const std::string& id, const Rewards& inside) {
    AnalyticsParameters crate{{"crate_id", id}};
    add(crate, inside);
    report("crate_open", std::move(crate));
  }
  // Looks at one level only: a crate found inside another crate is listed as a reward of the outer
  // one but gets no crate_open of its own.
  void reportCrates(const Rewards& rewards) {
    for (const RewardDataRaw& reward : rewards)
      if (reward.type == RewardType::Lootbox) reportCrate(reward.param, reward.subRewards);
  }
  // For claims that have a report of their own. It sends that report and the crates, but no
  // "reward_claimed", which is what reportClaim() is for.
  void reportWith(const char* name, AnalyticsParameters parameters, const Rewards& rewards) {
    add(parameters, rewards);
    report(name, std::move(parameters));
    reportCrates(rewards);
  }
  // Sends one "reward_claimed" for the whole list and then the crates in it. A claim without
  // rewards sends nothing, and an empty info is left out.
  void reportClaim(const Rewards& rewards, const char* area, const std::string& info = "") {
    if (rewards.empty()) return;
    AnalyticsParameters claimed;
    add(claimed, rewards);
    claimed.emplace_back("area", area);
    if (!info.empty()) claimed.emplace_back("info", info);
    report("reward_claimed", std::move(claimed));
    reportCrates(rewards);
  }
  // Works for actions whose server result holds a list of rewards; the result must be there when
  // the action is published. The area is kept as a pointer, so it has to be a text that lasts,
  // such as a literal.
  template <class Action> void hearClaim(const char* area) {
    hear<Action>([this, area](const Action& done) { reportClaim(done.serverResult->rewards, area); });
  }

  // ---- First steps

  void hearFirstSteps() {
    hear<Game::GameResultEvent>([this](const Game::GameResultEvent& event) { battleAnswered(*event.dataHolder); });
    hear<TutorialCompletedEvent>([this](const TutorialCompletedEvent& lesson) {
      report(std::string(::nameOf(lesson.tutorialId)), {}, AnalyticSites::AttributionEvents);
    });
    hear<TutorialStepComplete>([this](const TutorialStepComplete& step) {
      report(step.stepName, {{"time", int32_t(step.time)}}, AnalyticSites::AttributionEvents);
    });
    hear<Tutorial2Progress>([this](const Tutorial2Progress& step) {
      report("tutorial_2_progress", {{"start_phase", step.stepName}}, AnalyticSites::AttributionEvents);
    });
    hear<PickHeroServerAction>([this](const PickHeroServerAction& pick) {
      report("hero_picked", {{"hero", pick.pickedHero}, {"position", pick.recordOrder}}, AnalyticSites::All);
    });
    hear<StartModeSelected>([this](const StartModeSelected& mode) {
      report("start_mode", {{"mode", mode.pvp ? "pvp" : "pve"}}, AnalyticSites::All);
    });
    hear<FirstNameSelected>([this](auto&) { report("name_set", {}, AnalyticSites::All); });
  }
  void battleAnswered(const Game::GameResultHolder& holder) {
    // Both are needed: the result shows that the battle was answered, and the mode of the started
    // game is read below.
    if (!holder.hasResult() || !holder.startedGame()) return;
    const BattleAnalyticsData& battles = m_PlayerManager->data.battleAnalytics();
    // Modes that don't count among all played battles are treated as tutorials and have a count of
    // their own.
    const bool isTutorial = !BattleAnalyticsData::IsCountedInAllPlayedBattles(holder.startedGame()->analyticName());
    const int count = isTutorial ? battles.GetPlayerBattles("Tutorial") : battles.GetTotalPlayedBattles();
    // The count picks the milestone. A tutorial with count 2 gives "tutorial_2_finished", another
    // battle with count 2 gives "first_battle_finished". At any count but 1 and 2 the name is null
    // and nothing is sent, so the count must already include this battle.
    const char* name = count == 1   ? isTutorial ? "tutorial_finished" : "tutorial_battle_finished"
                       : count == 2 ? isTutorial ? "tutorial_2_finished" : "first_battle_finished"
                                    : nullptr;
    if (name) report(name, {}, AnalyticSites::AttributionEvents);
  }

  // ---- Levels, heroes, gear

  void hearHeroes() {
    // A new level is reported even if it brings no rewards; reportClaim() then sends nothing. The
    // level is passed on as the info of the claim.
    hear<LevelUp>([this](const LevelUp& level) {
      report("player_level_up", {{"level", level.newLevel}});
      reportClaim(level.rewards, "player_levelup", std::to_string(level.newLevel));
    });
    hear<UnlockSkin>([this](const UnlockSkin& skin) {
      report("skin_unlocked", {{"legend_name", skin.legendDefinitionName},
                               {"skin_id", std::to_string(skin.skinId)},
                               {"is_first", skin.isLegend}});
    });
    hear<HeroLevelUp>([this](const HeroLevelUp& raised) {
      report("hero_level_upgraded", {{"hero_id", raised.hero->definitionName()},
                                     {"level_number", raised.hero->level()},
                                     {"cards_spent", raised.cardCost}});
    });
    hear<HeroPathUpdatedEvent>([this](const HeroPathUpdatedEvent& path) {
      report("hero_path_upgraded", {{"hero_id", path.hero->definitionName()},
                                    {"cost", reported(path.cost)},
                                    {"level", path.node.level},
                                    {"row", path.node.row},
                                    {"node", path.GetPosition()}});
    });
    hear<MasteryPathLevelUp>([this](const MasteryPathLevelUp& level) {
      report("mastery_path_level_up", {{"hero_id", level.heroId}, {"level", level.newLevel}});
    });
    hear<MasteryPathRewardClaimed>([this](const MasteryPathRewardClaimed& claimed) {
      reportWith("mastery_claimed",
                 {{"hero_id", claimed.heroId}, {"mastery_level", claimed.level}, {"reward_index", claimed.rewardIndex}},
                 claimed.rewards);
    });
    hear<BoosterEquipped>([this](const BoosterEquipped& put) {
      report("booster_equip", {{"booster_id", put.booster.booster->fullId},
                               {"booster_tier", put.booster.tier},
                               {"hero_id", put.booster.forHero->definitionName()},
                               {"slot_index", put.slotId}});
    });
    // A negative selectedInSlot means that the booster is in no slot; slot 0 is a real one and
    // counts as selected.
    hear<BoosterConverted>([this](const BoosterConverted& made) {
      report("booster_converted", {{"booster_id", made.booster.booster->fullId},
                                   {"hero_id", made.booster.forHero->definitionName()},
                                   {"new_tier", made.booster.tier},
                                   {"dusts_spent", made.atomsCost},
                                   {"is_selected", made.booster.selectedInSlot >= 0}});
    });
    hear<WeaponAttachmentsSlotLeveledUp>([this](const WeaponAttachmentsSlotLeveledUp& slot) {
      report("attach_slot_lvl_up", {{"slot_id", std::string(nameOf(slot.slotId))},
                                    {"level_number", slot.newLevel},
                                    {"bucks_spent", slot.bucks},
                                    {"blueprints_spent", slot.blueprints}});
    });
    hear<WeaponAttachmentsMerged>([this](const WeaponAttachmentsMerged& merged) {
      report("attach_merged", {{"merged_type", merged.attachmentId}, {"new_quality", merged.newQuality}});
    });
    hear<ClanLevelUp>([this](const ClanLevelUp& clan) {
      report("clan_levelup", {{"clan", clan.clanId}, {"from_level", clan.beforeLevel}, {"to_level", clan.newLevel}});
    });
    hear<RevealModeSlotAction>([this](const RevealModeSlotAction& reveal) {
      report("mode_slot_revealed", {{"slot", reveal.revealedSlot}});
    });
  }

  // ---- Assignments

  static AnalyticsParameters about(const Meta::AssignmentBase& assignment) {
    // The part that all reports on a single assignment share; reportPlayed() adds the number of
    // battles it took.
    return {{"assignment_id", assignment.analyticAid},
            {"assignment_target", assignment.target},
            {"assignment_type", assignment.isLegendary() ? "legendary" : "common"}};
  }
  void reportPlayed(const char* name, const Meta::AssignmentBase& assignment) {
    AnalyticsParameters known = about(assignment);
    known.emplace_back("assignment_battles", int32_t(assignment.playedBattles));
    report(name, std::move(known));
  }
  void hearAssignments() {
    hear<Meta::AssignmentFinishedEvent>([this](const Meta::AssignmentFinishedEvent& finished) {
      // The event may also come for an assignment that isn't to be sent to the server; such a one
      // isn't reported either.
      if (finished.sendToServer) reportPlayed("assignment_completed", *finished.assignment);
    });
    hear<AssignmentSkipped>(
        [this](const AssignmentSkipped& skipped) { reportPlayed("assignment_skipped", *skipped.assignment); });
    // Two reports for one claim: the first names the assignment, the second lists its rewards and
    // reports the crates among them.
    hear<AssignmentClaimed>([this](const AssignmentClaimed& claimed) {
      report("assignment_rewards_claimed", about(*claimed.assignment));
      reportClaim(claimed.assignment->rewards, "daily_assignment");
    });
    // The rewards are listed in the milestone's own report and their crates follow, but no
    // "reward_claimed" is sent for them.
    hear<AssignmentMilestoneClaimed>([this](const AssignmentMilestoneClaimed& claimed) {
      AnalyticsParameters known;
      add(known, claimed.rewards);
      known.emplace_back("milestone", claimed.index);
      report("assignment_milestone_claimed", std::move(known));
      reportCrates(claimed.rewards);
    });
  }

  // ---- Crates

  void hearCrates() {
    hear<UnlockableCrateUnlockStarted>([this](const UnlockableCrateUnlockStarted& crate) {
      // One event covers both cases: a crate that has to wait its turn is reported as queued,
      // another as started.
      report(crate.addedToQueue ? "crate_queued" : "crate_unlock_start",
             {{"crate_id", crate.lootboxId}, {"wait_time", crate.time}});
    });
    hear<UnlockableCrateUnlockSkipped>([this](const UnlockableCrateUnlockSkipped& crate) {
      report("crate_unlock_skip", {{"crate_id", crate.lootboxId},
                                   {"remaining_time", crate.time},
                                   {"unlocking_another_crate", crate.unlockingAnother},
                                   {"gold_spent", crate.cost}});
    });
    hear<ShortenUnlockableCrateProgress>([this](const ShortenUnlockableCrateProgress& crate) {
      report("crate_shorten", {{"crate_id", crate.lootboxId},
                               {"remaining_time", crate.reducedTime},
                               {"original_remaining_time", crate.originalTime}});
    });
    hear<UnlockableCrateOpened>(
        [this](const UnlockableCrateOpened& crate) { reportCrate(crate.lootboxId, crate.rewards); });
    hear<BuyCrateServerAction>([this](const BuyCrateServerAction& bought) {
      const Rewards& rewards = bought.serverResult->rewards;
      // Takes the first crate among the rewards, whatever comes before it, and reports what was
      // inside. Without a crate in the answer nothing is sent.
      const auto crate = std::ranges::find(rewards, RewardType::Lootbox, &RewardDataRaw::type);
      if (crate != rewards.end()) reportCrate(crate->param, crate->subRewards);
    });
    // These four differ in nothing but the area, so the template builds their handlers.
    hearClaim<BattleCrateOpenedAction>("battlecrate");
    hearClaim<ClaimFreeRewardCrate>("free-reward-crate");
    hearClaim<OpennTrophyCrateAction>("trophycrate");
    hearClaim<ClaimMessageAction>("inbox");
    hear<TrophyRoadClaimed>([this](const TrophyRoadClaimed& road) {
      reportWith("trophy_road_claimed", {{"level", road.level}, {"isSubs", road.isSubstitute}}, road.rewards);
    });
  }

  // ---- The shop

  void hearShop() {
    hear<PurchaseAnalyticEvent>([this](const PurchaseAnalyticEvent& bought) { reportPurchase(bought); });
    hear<StartSpecialOfferAction>([this](const StartSpecialOfferAction& offer) {
      // The answer may hold no offer, in which case there is nothing to report. Otherwise it is
      // read from its JSON for the sake of its id.
      if (const JsonPart& started = offer.serverResult->offer)
        report("new_offer", {{"offer_id", started.as<Meta::OfferPackDataRaw>().fullId()}});
    });
    // The task is started and not awaited, because a handler can't wait for the session. The event
    // is passed by value, so the task has its own copy when it goes on later.
    hear<NewPiggyBankLoaded>([this](const NewPiggyBankLoaded& bank) { (void)reportBank(bank); });
    hear<PiggyBankFull>([this](const PiggyBankFull& bank) {
      report("piggy_filled", {{"level", bank.level}, {"inTime", bank.inTime}});
    });
  }
  void reportPurchase(const PurchaseAnalyticEvent& bought) {
    // A purchase for real money is reported twice: here to the sites that count revenue, and below
    // as "buy_item" like any other purchase.
    if (bought.iapData) m_AnalyticsManager->ReportInapp(*bought.iapData);
    AnalyticsParameters known{{"section", bought.category},
                              {"item", bought.item},
                              {"cost", reported(bought.cost)},
                              {"batch_purchse", bought.batchAmount}};
    add(known, bought.rewards);
    // Values that differ from one kind of purchase to another arrive as pairs and are appended
    // unchanged.
    for (const auto& [key, value] : bought.customParams) known.emplace_back(key, value);
    // Each currency's balance gets a key made from its name in small letters: one named "Gold"
    // would become "gold_balance".
    for (const auto& [currency, balance] : bought.currencies) {
      std::string name(Meta::Wallet::nameOf(currency));
      // The conversion to uint8_t is needed because tolower is undefined for negative values,
      // which a plain char may have.
      std::ranges::transform(name, name.begin(), [](char c) { return char(std::tolower(uint8_t(c))); });
      known.emplace_back(name + "_balance", balance);
    }
    report("buy_item", std::move(known));
    // Without the flag crates are still listed in "buy_item" but get no crate_open.
    // BuyCrateServerAction has a handler of its own, so a purchase that publishes both events
    // would report its crate twice if the flag were set.
    if (bought.reportCrate) reportCrates(bought.rewards);
  }
  // The piggy bank comes with the download that begins the session: the report of it waits until the session has an id.
  engine::Task<> reportBank(NewPiggyBankLoaded bank) {
    // The wait also ends when the manager is gone, since no session id could come any more. That
    // is why it is checked once more before the report.
    co_await engine::until([this] { return !m_AnalyticsManager || m_AnalyticsManager->haveSessionId(); });
    if (m_AnalyticsManager) report("piggy_created", {{"level", bank.level}, {"code", bank.createCode}});
  }

  // ---- The season's pass and events

  void hearEvents() {
    hear<SeasonPassShown>([this](const SeasonPassShown& shown) {
      std::string path = shown.originalScreen;
      // The screen's title becomes a uniform key: "Main Menu" turns into "main_menu".
      std::ranges::transform(path, path.begin(),
                             [](char c) { return c == ' ' ? '_' : char(std::tolower(uint8_t(c))); });
      report("seasonpass_visit",
             {{"screen", shown.isScreen ? "season_pass_screen" : "legendary_pass_offer"}, {"path", path}});
    });
    hear<SeasonPassXpUpdated>([this](const SeasonPassXpUpdated& pass) {
      // A negative level means that the points brought no new level to report; level 0 passes.
      if (pass.newLevel >= 0)
        report("seasonpass_level_achieved", {{"seasonpass_level", pass.newLevel}, {"legendary", pass.legendaryActive}});
    });
    hear<SeasonPassClaimed>([this](const SeasonPassClaimed& claimed) {
      AnalyticsParameters known{{"seasonpass_level", claimed.tier}, {"passType", int32_t(claimed.passType)}};
      // The rewards are added by hand instead of through reportWith(), because reportClaim() below
      // already reports the crates and they would be sent twice.
      add(known, claimed.rewards);
      report("seasonpass_reward_claim", std::move(known));
      reportClaim(claimed.rewards, "seasonpass", std::to_string(claimed.tier));
    });
    hear<HotWRewardClaimed>([this](const HotWRewardClaimed& claimed) {
      // Reports count tiers from 1, while the event counts from 0: index 0 is sent as tier 1.
      reportWith("hotw_reward_claim", {{"tier", claimed.rewardIndex + 1}, {"pass", claimed.pass}}, claimed.rewards);
    });
    hear<ToWRewardClaimed>([this](const ToWRewardClaimed& claimed) {
      reportWith("tow_reward_claim", {{"tier", claimed.rewardIndex + 1}, {"pass", claimed.pass}}, claimed.rewards);
    });
  }

  // ---- Advertisements

  void reportAd(const char* name, AnalyticsParameters known, const std::optional<Corvane::Core::AdRevenue>& revenue) {
    // The value goes out as it came, in millionths, while ReportAdRevenue() converts it: 2500000
    // here is 2.5 there. An advertisement without revenue is reported without these three keys.
    if (revenue) {
      known.emplace_back("ad_value", revenue->value);
      known.emplace_back("ad_currency", revenue->currency);
      known.emplace_back("ad_precision", revenue->precision);
    }
    report(name, std::move(known));
    // May be called without revenue, as ReportAdRevenue() sends nothing then.
    m_AnalyticsManager->ReportAdRevenue(revenue);
  }
  void hearAds() {
    hear<AdClosed>([this](const AdClosed& ad) {
      // A skipped advertisement gives two reports, this one and the "ad_watched" below, whose
      // "finished" shows whether it succeeded.
      if (ad.wasSkipped) report("ad_skipped", {{"area", ad.place}});
      reportAd("ad_watched", {{"finished", ad.success}, {"area", ad.place}}, ad.revenue);
    });
    hear<AdInterstitialDone>([this](const AdInterstitialDone& ad) {
      // Indexed by the number of the status, so the texts must keep the order of its values, and a
      // new status needs a text here.
      constexpr const char* RESULTS[] = {"NoAd", "FailedToShow", "Showed"};
      reportAd("ad_interstitial", {{"result", RESULTS[size_t(ad.status)]}}, ad.revenue);
    });
  }

  engine::Ref<AnalyticsManager> m_AnalyticsManager;
  // Read by battleAnswered() for the numbers of battles played.
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
};
COMPONENT(GameProgressAnalytics)

}  // namespace QV::Analytics
