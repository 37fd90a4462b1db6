// Reports the player's own battles: his equipment, his kills, his death and what each battle brings him.
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/analytics/BattleTexts.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/XpPoolManager.h"
#include "simulation/enums/BattleEffect.h"

namespace QV::Analytics {
using namespace Events;
using Corvane::Core::GameManager;

// The player's kills in one battle.
struct KillInfo {
  // Starts from zero with each battle, when begin() assigns a fresh KillInfo.
  int32_t players = 0, bots = 0, zombies = 0, npcs = 0, others = 0;
  // The chain of conditions yields the counter itself, not a copy of it, so the increment at its
  // end changes the chosen member.
  void AddKill(EntityTypes type) {
    (type == EntityTypes::PlayerCharacter ? players
     : type == EntityTypes::Bot           ? bots
     : type == EntityTypes::Zombie        ? zombies
     : type == EntityTypes::SimpleNPC     ? npcs
                                          : others)++;
  }
  // Two players and one bot give {"p":2,"b":1,"z":0, "n":0}. The whole is sent as one text value,
  // not as separate parameters.
  std::string ToString() const {
    return "{\"p\":" + std::to_string(players) + ",\"b\":" + std::to_string(bots) +
           ",\"z\":" + std::to_string(zombies) + ", \"n\":" + std::to_string(npcs) + "}";
  }
};

// Gathers what happens to the local player between ConnectedToBattle and BattleEndForMeEvent.
// begin() resets the kills, the abilities and the battle's id; the handlers in between add to them
// or send reports under that id, and reportEnd() sends the totals. The reports therefore depend on
// begin() having run for the current battle.
class BattleAnalytics : public GameManager {
 public:
  NEEDS(m_AnalyticsManager, m_PlayerManager, m_LegendsManager, m_BoostersManager, m_WeaponAttachmentsManager,
        m_XpPoolManager)
  engine::Task<> InitAsync() override {
    // Start of the wait that begin() reports as "wait_time"; loading is part of it.
    hear<GameStartConnectingAndLoading>([this](auto&) { m_ConnectionStartTime = engine::Time::unscaledNow(); });
    hear<Networking::RealtimeMaxCCUReached>([this](const Networking::RealtimeMaxCCUReached& full) {
      report("ccu_limit", {{"connection", full.when}});
    });
    // After a reconnect the same battle goes on. Calling begin() again would send a second
    // battle_start and lose the kills counted so far.
    hear<ConnectedToBattle>([this](const ConnectedToBattle& battle) {
      if (!battle.reconnect) begin(battle);
    });
    hear<ItemTakeEvent>([this](const ItemTakeEvent& item) { reportPickup(item); });
    hear<SomeoneDiedEvent>([this](const SomeoneDiedEvent& death) { someoneDied(death); });
    // Kills from this event carry no name, so their report has no "enemy_name". They count towards
    // the same total as those from SomeoneDiedEvent.
    hear<KillSomethingByLocal>([this](const KillSomethingByLocal& kill) {
      reportKill(*kill.killedByData, kill.npcsAssetCreator.get(), kill.dieTime, kill.entityType, "");
    });
    // This has to arrive before BattleEndForMeEvent, since reportEnd() reads the number; otherwise
    // battle_end shows the 0 set by begin().
    hear<Game::BattleEndDataCollector>(
        [this](const Game::BattleEndDataCollector& end) { m_AbilitiesUsed = end.action->ability; });
    hear<BattleEndForMeEvent>([this](const BattleEndForMeEvent& end) { reportEnd(end); });
    hear<ShowGameEndEvent>([this](auto&) {
      engine::logInfo("#ANALYTICS# battle duration " + std::to_string(secondsSince(m_BattleStartTime)));
    });
    co_return;
  }

 private:
  // Reports that can come often in a battle, such as kills and pickups, ask for the player's id
  // alone; the others take all default values.
  void report(const char* name, AnalyticsParameters parameters, DefaultParameters defaults = DefaultParameters::All) {
    m_AnalyticsManager->ReportEvent({name, std::move(parameters), AnalyticSites::Firebase, defaults});
  }
  // Rounds to the nearest second instead of cutting: 12.7 seconds become 13.
  static int32_t secondsSince(double time) { return int32_t(std::nearbyint(engine::Time::unscaledNow() - time)); }

  // A legend must be selected by now, as it is read without a check. The legend is reported by its
  // skin's name here, whereas battle_end gives the hero and the skin separately.
  void begin(const ConnectedToBattle& battle) {
    m_TotalKill = {};
    m_AbilitiesUsed = 0;
    m_StartBattleId = battle.battleId;
    m_BattleStartTime = engine::Time::unscaledNow();
    Meta::PlayerLegend& hero = *m_LegendsManager->selected;
    report("battle_start", {{"wait_time", secondsSince(m_ConnectionStartTime)},
                            {"region", battle.region},
                            {"battle_id", battle.battleId},
                            {"mode", battle.modeAnalyticsName},
                            {"legend", hero.skinName()},
                            {"weapon", hero.selectedWeapon()},
                            {"attachments", gearOf(m_WeaponAttachmentsManager->record(), hero.definitionName())},
                            {"mod1", std::string(nameOf(battle.modifier1))},
                            {"mod2", std::string(nameOf(battle.modifier2))},
                            {"boosters", boostersOf(hero)},
                            {"party_size", battle.partySize},
                            {"xpInPool", m_XpPoolManager->GetValuesForUI().xp}});
  }
  // Gives a JSON list as text. For three slots of which the first has no node, the second is open
  // but unused and the third is locked, the result is ["empty","locked"].
  std::string boostersOf(Meta::PlayerLegend& hero) const {
    auto names = nlohmann::json::array();
    const auto slots = m_BoostersManager->GetSlots(hero);
    for (size_t i = 0; i < slots.size(); i++) {
      // Such slots are left out, so a place in the list needn't be the slot's index. The manager
      // is still asked with the real index.
      if (!slots[i].node) continue;
      const auto worn = m_BoostersManager->GetEquippedBooster(hero, int(i));
      names.push_back(!slots[i].isUnlocked ? "locked" : worn ? worn->booster->fullId : "empty");
    }
    return names.dump();
  }

  void reportPickup(const ItemTakeEvent& item) {
    constexpr int FIRST_BATTLES = 2;
    // With a total of 2 battles pickups are still reported, from 3 on they aren't. This keeps the
    // many pickups of experienced players out of the reports.
    if (m_PlayerManager->data.totalPlayedBattles() > FIRST_BATTLES) return;
    report("player_pickups",
           {{"battle_id", m_StartBattleId},
            {"time", item.onTime},
            {"coordinates", coordinates(item.coordinates)},
            {"item_type", item.GetTypeName()},
            {"item_name", item.GetItemName()}},
           DefaultParameters::PlayerId);
  }

  // The player's own death is checked first, so if he is both killer and victim, it is reported as
  // a death and not as a kill. Deaths that don't involve him are passed over.
  void someoneDied(const SomeoneDiedEvent& death) {
    if (death.killed.isLocal) {
      // Indexed by the number of the EntityTypes value, so the texts must stay in the order of
      // that enum, and a new type needs a text here.
      constexpr const char* KILLERS[] = {"RealPlayer", "Bot", "Zombie", "Mercenery", "Other"};
      AnalyticsParameters known{{"battle_id", m_StartBattleId},
                                {"time", death.dieTime},
                                {"source", death.killedByData->SourceToAnaliticName(death.npcsAssetCreator.get())},
                                {"killer_type", KILLERS[size_t(death.killer.entityType)]}};
      // A name is given just for killers who are players; for the rest "killer_type" has to do.
      if (death.killer.isPlayer) known.emplace_back("killed_by", death.killer.name);
      known.emplace_back("coordinates", coordinates(death.coordinates));
      report("player_death", std::move(known), DefaultParameters::PlayerId);
    } else if (death.killer.isLocal) {
      // The event tells bots from players by a flag, which is turned into the type that AddKill
      // and "enemy_type" need.
      reportKill(*death.killedByData, death.npcsAssetCreator.get(), death.dieTime,
                 death.killed.isBot ? EntityTypes::Bot : EntityTypes::PlayerCharacter,
                 death.killed.isPlayer ? death.killed.name : "");
    }
  }
  void reportKill(const KilledByData& source, const NpcsAssetCreator* npcs, int time, EntityTypes type,
                  const std::string& name) {
    // Counted before the report is made and whether or not it is sent: without consent ReportEvent
    // drops the report, but the total still grows.
    m_TotalKill.AddKill(type);
    AnalyticsParameters known{{"battle_id", m_StartBattleId},
                              {"death_source", source.SourceToAnaliticName(npcs)},
                              {"time", time},
                              {"enemy_type", std::string(nameOf(type))}};
    if (!name.empty()) known.emplace_back("enemy_name", name);
    report("player_kills", std::move(known), DefaultParameters::PlayerId);
  }

  void reportEnd(const BattleEndForMeEvent& end) {
    // An end without a game mode is reported with an empty mode rather than not at all.
    const std::string mode = end.gameMode ? end.gameMode->analyticName() : "",
                      hero = m_LegendsManager->GetLegend(end.legendLink).definitionName();
    AnalyticsParameters known{{"battle_id", m_StartBattleId},
                              {"hero", hero},
                              {"skin", std::to_string(end.legendLink.skinVariant)},
                              {"mode", mode},
                              {"duration", end.onTime},
                              {"place", end.playerPosition},
                              {"drop", coordinates(end.spawnPosition)},
                              {"ability_used", m_AbilitiesUsed},
                              {"kills", m_TotalKill.ToString()},
                              {"assists", end.playerAssists},
                              {"Coins", end.playerCoins},
                              {"xp_base", end.baseXp},
                              {"xp_clamped", end.clampedXp},
                              {"xp_doubled", end.doubledXp}};
    // Appends to the list by reference, so each call has to come before the list is moved into the
    // battle_end report.
    const auto tell = [&known](std::initializer_list<std::pair<const char*, int32_t>> numbers) {
      for (const auto& [key, value] : numbers) known.emplace_back(key, value);
    };
    // The next three blocks belong to events that may not be running. Their keys are missing then,
    // which sets them apart from a score of 0.
    if (const auto& rope = end.towBattleData)
      tell({{"tow_points", rope->gainedPoints}, {"tow_total", rope->totalPoints}});
    if (const auto& hunt = end.scavengeBattleData)
      tell({{"scavenge_collected", hunt->collected}, {"scavenge_gained", hunt->gained}});
    // A negative total leaves out all five values, while a total of 0 is reported.
    if (const auto& week = end.heroOfTheWeekBattleData; week && week->totalPoints >= 0)
      tell({{"hotw_points", week->gainedPoints},
            {"hotw_total", week->totalPoints},
            {"hotw_xp", week->bonusXp},
            {"hotw_collected", week->collected},
            {"hotw_gained", week->gained}});
    tell({{"clan_points", end.clanPoints},
          {"trophies", end.trophies},
          {"winstreak_trophies", end.trophiesWinstreak},
          {"total_trophies", end.totalTrophies},
          {"rank", end.beforeBattleRank},
          {"winstreak", end.newWinstreak},
          {"weapon_level", end.weaponLevel},
          {"weapon_notclaimed_upgrades", end.notClaimedLevels}});
    report("battle_end", std::move(known));
    // A streak that falls from 5 to 0 is reported with the 5 that was lost. If it stays at 0,
    // nothing was broken and nothing is sent. The values are listed anew because the list above
    // has been moved away.
    if (end.newWinstreak < end.oldWinstreak)
      report("winstreak_broken", {{"battle_id", m_StartBattleId},
                                  {"mode", mode},
                                  {"hero", hero},
                                  {"place", end.playerPosition},
                                  {"winstreak", end.oldWinstreak}});
  }

  engine::Ref<AnalyticsManager> m_AnalyticsManager;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Meta::BoostersManager> m_BoostersManager;
  engine::Ref<Meta::WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  engine::Ref<Meta::XpPoolManager> m_XpPoolManager;
  // Both are taken from the unscaled clock, the one secondsSince() compares them with.
  double m_ConnectionStartTime = 0, m_BattleStartTime = 0;
  KillInfo m_TotalKill;
  int32_t m_AbilitiesUsed = 0;
  // Set by begin() and kept through reconnects, so all reports of one battle share it.
  std::string m_StartBattleId;
};
COMPONENT(BattleAnalytics)

}  // namespace QV::Analytics
