/*
 * Keeps the player's boosters: the tiers he owns and the boosters he has equipped, both stored by
 * hero in m_RawData. Cards and slots are not stored but worked out from that record, the catalogue
 * and the hero's path whenever they are asked for. Changes go the other way: they alter the
 * record, then publish an event with a newly made card or a note that the deck changed.
 * Construct() must run first, because the catalogue is used elsewhere without a check.
 */
#include "game/heroes/BoostersManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/BoosterTiers.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ModeTables.h"
#include "game/flow/events/RewardEvents.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/AccountRequests.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

COMPONENT(BoostersManager)

void BoostersManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/heroBoosters");
  m_Catalogue.emplace(m_Tables->tables());
  playerManager.data.onReward(
      RewardType::BoosterCard, this, [this](const RewardDataRaw& reward) { give(reward); },
      [this](const RewardDataRaw& reward) {
        // Tells whether the record already has this booster for this hero. A parameter that isn't
        // a JSON object leaves the card unfilled.
        BoosterInReward card;
        if (reward.param.starts_with('{')) readJsonText(reward.param, card);
        const auto hero = m_RawData.owned.find(card.h);
        return hero != m_RawData.owned.end() && hero->second.contains(card.id);
      });
}

engine::Task<> BoostersManager::InitAsync() {
  hear<Events::HeroPathUpdatedEvent>([this](const Events::HeroPathUpdatedEvent& path) {
    auto slots = GetSlots(*path.hero);
    // Slots that only fill up the list have no node, so they can't match the node that was
    // unlocked.
    auto opened =
        std::find_if(slots.begin(), slots.end(), [&](const BoosterSlot& slot) { return slot.node == path.node; });
    // The order of the two conditions matters: the flag is set only once a slot has really opened.
    // From then on it stays set, so the gift comes with the first slot of the first hero and not
    // with later ones.
    if (opened == slots.end() || std::exchange(m_RawData.unlocked, true)) return;
    m_EventAggregator->Publish(Events::BoostersUnlocked{path.hero->definitionName(), int(opened - slots.begin())});
    AddBooster(path.hero->getConfig().FtueBooster, *path.hero);  // a gift that the player can put into the new slot
    m_ServerModule->BufferAction(Server::TutorialFinishedCommand(std::string(nameOf(TutorialId::BoosterSlotUnlocked)),
                                                                 TextMap().set("hero", path.hero->definitionName())));
  });
  co_return;
}

void BoostersManager::OnLoaded() {
  // This replaces the catalogue, so cards made earlier may point into the old one and must be
  // fetched again.
  m_Catalogue.emplace(m_Tables->tables());
  m_EventAggregator->Publish(Events::BoosterDeckChanged{true});
}

int BoostersManager::maxTier() const {
  // Without a running season the limit is 2.
  int ofSeason = m_Season && m_Season->hasSeason() ? m_Season->maxBoosterTierInSeasonPart() : 2;
  return std::min(ofSeason, BoosterCatalogue::BOOSTER_TIER_MAX);
}

std::vector<LocalNotificationDefinition> BoostersManager::ScheduleNotifications(bool allowed) {
  if (!allowed || !isBoostersUnlocked() || !m_Season || !m_Season->hasSeason() || m_Season->isLastSeasonPart())
    return {};
  // The notification comes a minute after the new part starts: with 3600 seconds to go, it is set
  // for 3660.
  return {LocalNotificationDefinition::in(m_Season->secondsToNewPart() + 60, "SeasonChange")};
}

// ---- The deck

BoosterInDeck BoostersManager::inDeck(const BoosterBase& booster, PlayerLegend& hero) const {
  BoosterInDeck card{&booster, &hero, m_RawData.GetBoosterTier(hero.definitionName(), booster.fullId)};
  if (auto equipped = m_RawData.equipped.find(hero.definitionName()); equipped != m_RawData.equipped.end()) {
    // The position in the list is the slot number. The list may be shorter than the number of
    // slots.
    auto slot = std::find(equipped->second.begin(), equipped->second.end(), booster.fullId);
    if (slot != equipped->second.end()) card.selectedInSlot = int(slot - equipped->second.begin());
  }
  return card;
}

std::vector<BoosterInDeck> BoostersManager::GetBoostersForHero(PlayerLegend& hero) const {
  std::vector<BoosterInDeck> all;
  for (const BoosterBase& booster : m_Catalogue->allBoosters)
    if (std::find(booster.heroes.begin(), booster.heroes.end(), hero.definitionName()) != booster.heroes.end())
      all.push_back(inDeck(booster, hero));
  return all;
}

std::optional<BoosterInDeck> BoostersManager::GetEquippedBooster(PlayerLegend& hero, int slot) const {
  // The slot must be 0 or more, since -1 marks cards that aren't equipped and would find the first
  // of those.
  for (const BoosterInDeck& card : GetBoostersForHero(hero))
    if (card.selectedInSlot == slot) return card;
  return std::nullopt;
}

std::vector<BoosterSlot> BoostersManager::GetSlots(const PlayerLegend& hero) const {
  std::vector<BoosterSlot> slots;
  hero.heroPathDefinition().eachNode([&](int level, int row, int index, const HeroUpgradeNode& node) {
    NodePlace place{level, row, index};
    if (auto* slot = node.as<HeroUpgradeBoosterSlot>())
      slots.push_back({slot->type, place, hero.IsHeroPathNodeUnlocked(place)});
  });
  // A path with three slot nodes gets two more entries, locked and without a node, so callers can
  // index all SLOTS entries. Longer lists aren't cut.
  slots.resize(std::max(slots.size(), size_t(SLOTS)));
  return slots;
}

bool BoostersManager::HasAnyFreeBoosterForSlot(PlayerLegend& hero, int slot) const {
  // at() throws if the slot is outside the list. Whether the slot is unlocked plays no part in the
  // answer.
  BoosterStyleType style = GetSlots(hero).at(size_t(slot)).style;
  auto all = GetBoostersForHero(hero);
  return std::any_of(all.begin(), all.end(), [&](const BoosterInDeck& card) {
    return card.isOwned() && card.selectedInSlot < 0 && card.CanUseForSlotType(style);
  });
}

void BoostersManager::EquipBooster(const BoosterInDeck& booster, int slot) {
  if (!booster.isOwned() || slot < 0 || slot >= SLOTS) return;
  const std::string &id = booster.booster->fullId, &heroId = booster.forHero->definitionName();
  auto& equipped = m_RawData.equipped[heroId];
  // A booster can be in one slot only, so its old place is blanked. Erasing it would shift the
  // boosters behind it into other slots. With a and b in slots 0 and 1, putting a into slot 2
  // leaves slot 0 blank, b in slot 1 and a in slot 2.
  std::replace(equipped.begin(), equipped.end(), id, std::string());
  if (equipped.size() <= size_t(slot)) equipped.resize(size_t(slot) + 1);
  equipped[size_t(slot)] = id;
  m_ServerModule->BufferAction(Server::EquipBoosterCommand(id, heroId, slot));
  // The card passed in still has its old slot, so a new one is made from the changed record.
  m_EventAggregator->Publish(Events::BoosterEquipped{inDeck(*booster.booster, *booster.forHero), slot});
}

// ---- Tiers

int BoostersManager::GetConvertCost(const BoosterInDeck& booster) const {
  // -1 means that there is no price for a next tier. 0 would be a valid price.
  return atomsForNextTier(m_Tables->tables(), booster.booster->rarity, booster.tier).value_or(-1);
}

bool BoostersManager::ConvertBooster(const BoosterInDeck& booster) {
  int cost = booster.isOwned() ? GetConvertCost(booster) : -1;
  if (cost < 0 || !nextTierAvailable(booster)) return false;
  const std::string &id = booster.booster->fullId, &heroId = booster.forHero->definitionName();
  // The new tier is counted from the record, not from the card, which may be older.
  const int tier = m_RawData.owned[heroId][id] + 1;
  const Server::ConvertBoosterCommand convert(heroId, tier, id, cost);
  // The record changes only after the payment has succeeded, so a refusal leaves the tier as it
  // was.
  if (!m_PlayerManager->buyAtOnce(cost, Wallet::Currency::Atoms, convert)) return false;
  m_RawData.owned[heroId][id] = tier;
  m_EventAggregator->Publish(Events::BoosterDeckChanged{false});
  m_EventAggregator->Publish(Events::BoosterConverted{inDeck(*booster.booster, *booster.forHero), cost});
  return true;
}

// ---- Rewards

void BoostersManager::AddBooster(const std::string& boosterId, const PlayerLegend& hero) {
  // The parameter is written in the same JSON form that give() reads.
  const RewardDataRaw gift{RewardType::BoosterCard, 0, 0, 0,
                           jsonText(BoosterInReward{boosterId, hero.definitionName()})};
  m_PlayerManager->data.AddReward(gift, true);
  m_EventAggregator->Publish(Events::RewardsGranted{{gift}, ""});
}

void BoostersManager::give(const RewardDataRaw& reward) {
  BoosterInReward card;
  if (!reward.param.empty()) readJsonText(reward.param, card);
  // This check comes before the record is touched, because the square brackets below would create
  // entries for unknown heroes and boosters.
  if (!m_Catalogue->find(card.id) || !m_LegendsManager->GetPlayerLegend(card.h))
    return engine::logError("#BOOSTER# try add reward booster deck card that is not valid");
  int& tier = m_RawData.owned[card.h][card.id];
  // A new entry starts at 0 and becomes tier 1. A booster already at tier 3 stays there, so a
  // duplicate never lowers it.
  tier = std::max(tier, 1);
  m_EventAggregator->Publish(Events::BoosterDeckChanged{false});
}

}  // namespace QV::Meta
