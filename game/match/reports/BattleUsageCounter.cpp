/*
 * Counts the local player's abilities, dashes, gadgets and killed NPCs in a battle and adds them
 * to the report of its end. GameStart sets the counts to zero, while a reconnection only
 * subscribes to the new session, so the counts go on. They are handed over when GameResultHolder
 * publishes BattleEndDataCollector.
 */
#include "game/match/reports/BattleUsageCounter.h"

#include "engine/core/ComponentClass.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "game/match/reports/GameResultHolder.h"
#include "simulation/model/Events.h"

namespace QV::Game {

COMPONENT(BattleUsageCounter)

static std::string kindOf(const Events::KillSomethingByLocal& kill) {
  const auto index = size_t(kill.killedEntityData);
  const NpcsAssetCreator& npcs = *kill.npcsAssetCreator;
  const size_t kinds = kill.entityType == EntityTypes::Zombie ? npcs.zombies.size() : npcs.mercenaries.size();
  // The index comes with the event, so it is checked against the list that fits the entity type
  // before at() is used.
  if (index >= kinds) return "Other";
  if (kill.entityType == EntityTypes::Zombie) return "Zombie-" + npcs.zombies.at(index).name;
  const std::string& name = npcs.mercenaries.at(index).name;
  // Only the part before the first dash counts: "Sniper-2" and "Sniper-3" both become
  // "Mercenary-Sniper". A name without a dash is kept whole, since find() then gives npos.
  return "Mercenary-" + name.substr(0, name.find('-'));
}

engine::Task<> BattleUsageCounter::InitAsync() {
  hear<Events::GameStart>([this](auto&) {
    m_Abilities = m_Dashes = m_Gadgets = m_Npcs = 0;
    m_Kills.clear();
    hearSession(*Session::Default());
  });
  // A player who comes back into his battle gets a new session.
  hear<Events::GameReconnected>([this](auto&) { hearSession(*Session::Default()); });
  hear<Events::KillSomethingByLocal>([this](const Events::KillSomethingByLocal& kill) {
    const bool isNpc = kill.entityType == EntityTypes::Zombie || kill.entityType == EntityTypes::SimpleNPC;
    // Adds 0 or 1. A kill without an asset creator is counted here but gets no kind, so this total
    // can exceed the sum of m_Kills.
    m_Npcs += isNpc;
    if (isNpc && kill.npcsAssetCreator) m_Kills[kindOf(kill)]++;
  });
  hear<BattleEndDataCollector>([this](const BattleEndDataCollector& end) {
    end.action->FillStats(m_Abilities, m_Dashes, m_Gadgets, m_Npcs);
    // A copy, so that the "Player" entry doesn't get into the NPC counts.
    std::map<std::string, int> kills = m_Kills;
    kills["Player"] = end.endEvent->playerKills;
    end.action->AddKillStats(kills);
    end.endEvent->killedNPCs = m_Npcs;
  });
  co_return;
}

void BattleUsageCounter::hearSession(Session& game) {
  const PlayerRef local(game.localSlot(0));
  // The assignment replaces the subscriptions to the former session.
  m_Heard = {game.events.subscribeVerified<EventUsedPlayerAbility>(
                 [=, this](auto& event, int32_t) { m_Abilities += event.player == local; }),
             game.events.subscribeVerified<EventDashUsed>(
                 [=, this](auto& event, int32_t) { m_Dashes += event.player == local; }),
             game.events.subscribeVerified<EventUseGadgetEvent>(
                 [=, this](auto& event, int32_t) { m_Gadgets += event.player == local; })};
}

}  // namespace QV::Game
