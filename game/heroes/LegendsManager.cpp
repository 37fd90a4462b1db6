/*
 * Joins the tables' view of the heroes with the player's own record, and carries out the changes
 * to that record: selections, skins, cards and weapons. Construct() makes one PlayerLegend for
 * each PlayerAbility and registers the reward handlers; build() derives the roster, the weapon
 * catalogue and the list of available heroes, at the start and again in Kept::OnLoaded(). The
 * legends themselves outlast a rebuild, while what Kept derives from the tables is replaced.
 * Unlock places and maxima are computed on first use and dropped by build(). Changes go into the
 * record first, and listeners hear of them afterwards.
 */
#include "game/heroes/LegendsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Recipes.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerPart.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gear/match/GearInMatch.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/builders/HeroConfigsIngame.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {

COMPONENT(LegendsManager)

struct LegendsManager::Kept : PlayerPart<Kept, HeroesDataRaw> {
  explicit Kept(LegendsManager& manager) : manager(manager) {}
  using PlayerPart::m_RawData, PlayerPart::receive;
  // The order matters: replaceUnavailable() works on the selection and the list that build() has
  // just renewed, and the event goes out last so that listeners find both settled.
  void OnLoaded() override {
    manager.build();
    manager.replaceUnavailable();
    manager.m_EventAggregator->Publish(manager);
  }

  LegendsManager& manager;
  std::optional<WeaponCatalogue> weapons;
  std::optional<HeroRoster> roster;
  std::unique_ptr<HeroConfigs> configs;
  // The fields below are computed when they are first asked for after a download.
  std::vector<UnlockPlace> unlockPlaces;
  // 0 means that neither this nor weaponMaxima has been computed yet.
  int maxHealth = 0;
  std::array<float, size_t(memberCount<WeaponFigure>())> weaponMaxima{};
};
LegendsManager::LegendsManager() : m_Kept(std::make_unique<Kept>(*this)) {}
LegendsManager::~LegendsManager() = default;

const HeroesDataRaw& LegendsManager::record() const { return m_Kept->m_RawData; }
// at() throws if the record has no entry for this hero, so callers rely on the entry being there.
HeroDataRaw& PlayerLegend::mutableRaw() { return m_All.m_Kept->m_RawData.heroes.at(definitionName()); }
// This and the next two getters need build() to have run, since their members are empty until
// then.
const HeroRoster& LegendsManager::roster() const { return *m_Kept->roster; }
const WeaponCatalogue& LegendsManager::weapons() const { return *m_Kept->weapons; }
const HeroConfigs& LegendsManager::heroConfigs() const { return *m_Kept->configs; }
ConfigurationsModule& LegendsManager::tables() const { return m_Tables->tables(); }

void LegendsManager::Construct(PlayerManager& playerManager) {
  m_PlayerManager = playerManager;
  m_Kept->receive(playerManager, "playerData/heroes");
  // The position in the list is the ability's number, which GetPlayerLegend(ability) uses as its
  // index. The list must be complete before build(), which takes pointers from it.
  for (int i = 0; i < memberCount<PlayerAbility>(); i++)
    legends.push_back(std::make_unique<PlayerLegend>(*this, PlayerAbility(i)));
  build();

  PlayerData& player = playerManager.data;
  // In a HeroSkin reward `amount` is the skin's number. 0 or less stands for the hero himself, so
  // 0 asks whether he is found, and 2 whether skin 2 is owned.
  auto isSkinOwned = [this](const RewardDataRaw& reward) {
    const PlayerLegend* hero = GetPlayerLegend(reward.param);
    return hero && (reward.amount <= 0 ? hero->isFound() : hero->IsSkinOwned(reward.amount));
  };
  auto isWeaponOwned = [this](const RewardDataRaw& reward) {
    auto [heroId, weapon] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
    const PlayerLegend* hero = GetPlayerLegend(heroId);
    return hero && hero->IsWeaopnOwned(weapon);
  };
  player.onReward(
      RewardType::HeroSkin, this, [this](const RewardDataRaw& reward) { giveSkin(reward); }, isSkinOwned);
  // Cards are registered without an ownership test, as they add up.
  player.onReward(RewardType::HeroCard, this, [this](const RewardDataRaw& reward) { giveCards(reward); });
  player.onReward(
      RewardType::HeroWeapon, this, [this](const RewardDataRaw& reward) { giveWeapon(reward); }, isWeaponOwned);
}

engine::Task<> LegendsManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (!Analytics::BattleAnalyticsData::IsCountedInAllPlayedBattles(battle.analyticsName)) return;
    auto& heroes = m_Kept->m_RawData.heroes;
    // find() instead of mutableRaw(), so that a battle with a hero who isn't in the record is
    // passed over and doesn't throw.
    if (auto hero = heroes.find(battle.heroId); hero != heroes.end()) hero->second.AddPlayerBattle();
  });
  co_return;
}

// ---- What comes with a download

void LegendsManager::build() {
  // The weapons come first because the roster is made from them. The roster must stand before
  // complete(), the list of available heroes and the lookup of the selected one, which all go
  // through it. `selected` becomes null if the record names a hero whom the roster doesn't know.
  m_Kept->weapons.emplace(tables(), engine::Content::folder("Definitions"));
  m_Kept->roster.emplace(tables(), *m_Kept->weapons);
  m_Kept->configs = makeHeroConfigs(tables());
  m_Kept->roster->complete(m_Kept->m_RawData);
  availableLegends.clear();
  for (PlayerAbility ability : roster().available) availableLegends.push_back(&GetPlayerLegend(ability));
  selected = GetPlayerLegend(record().selected);
  // The empty list and the zero make unlockPlaceOf() and maxima() compute again on their next
  // call. maxima() clears weaponMaxima itself.
  m_Kept->unlockPlaces.clear();
  m_Kept->maxHealth = 0;
}

// If the selected hero was taken out of the game, selects the next one that the player has.
void LegendsManager::replaceUnavailable() {
  if (!selected || selected->isAvailable()) return;
  // The search follows the table's order. If the player has none of the available heroes, the old
  // selection stays. Select() also tells the server of the change.
  const auto next = std::ranges::find_if(availableLegends, &PlayerLegend::isOwned);
  if (next != availableLegends.end()) Select(**next);
}

// Levels, the trophy road and the season's pass are searched in this order: the first that gives a hero is his
// UnlockPlace. Base heroes need none.
void LegendsManager::findUnlockPlaces() const {
  std::vector<UnlockPlace>& places = m_Kept->unlockPlaces;
  // One entry for each hero, by ability. The list is no longer empty from here on, which is how
  // unlockPlaceOf() knows that the search has been done.
  places.assign(legends.size(), {});
  for (const auto& hero : legends)
    if (hero->isBaseHero()) places[size_t(hero->ability())] = {UnlockVatiant::Unlocked, 0};
  auto give = [&](const RewardDataRaw& reward, UnlockPlace place) {
    const PlayerLegend* hero = reward.type == RewardType::HeroSkin ? GetPlayerLegend(reward.param) : nullptr;
    // Only skin 0 brings the hero himself; a reward with another skin number says nothing about
    // where he is unlocked.
    if (!hero || reward.amount != 0) return;
    UnlockPlace& known = places[size_t(hero->ability())];
    // Default means that no place was found so far. Base heroes were entered above and so are
    // never overwritten here.
    if (known.place == UnlockVatiant::Default) known = place;
  };
  const auto& levels = tables().need<PlayerLevels>().rows;
  // The first row holds the reward for level 2, so row 0 counts as level 2 and row 3 as level 5.
  // The trophy road below keeps the plain row index.
  for (size_t i = 0; i < levels.size(); i++)
    give(Server::rewardIn(levels[i].Reward.text), {UnlockVatiant::PlayerLevel, int(i) + 2});
  const auto& steps = tables().need<TrophyRoad>().rows;
  for (size_t i = 0; i < steps.size(); i++)
    give(Server::rewardIn(steps[i].Reward.text), {UnlockVatiant::TrophyRoad, int(i)});
  if (!m_Season) return;
  for (const SeasonPassDefinitionNodeRaw& tier : m_Season->rawData().seasonPassData)
    if (tier.legendaryReward) give(*tier.legendaryReward, {UnlockVatiant::LegendaryPass, 0});
}
// The reference holds until the next build(), which clears the list.
const UnlockPlace& LegendsManager::unlockPlaceOf(PlayerAbility hero) const {
  if (m_Kept->unlockPlaces.empty()) findUnlockPlaces();
  return m_Kept->unlockPlaces.at(size_t(hero));
}

// Goes through the available heroes, whether or not the player has them, and each weapon they can
// use. Each figure has its maximum on its own, so the values may come from different weapons: one
// with 100 and 5 and another with 80 and 9 give 100 and 9. Weapons that the catalogue lacks are
// logged and left out.
const LegendsManager::Kept& LegendsManager::maxima() const {
  if (m_Kept->maxHealth != 0) return *m_Kept;
  m_Kept->weaponMaxima = {};
  for (const PlayerLegend* hero : availableLegends) {
    m_Kept->maxHealth = std::max(m_Kept->maxHealth, hero->maxHealth());
    const StatBonuses best = hero->maxStatBonuses();
    for (const std::string& id : hero->GetAllPoosibleWeaponIds()) {
      const WeaponConcreteTier* weapon = weapons().GetWeaponTierByName(id);
      if (!weapon) {
        engine::logError("WEAPON ERROR, missing weapon " + id + " for " + hero->definitionName());
        continue;
      }
      for (size_t i = 0; i < m_Kept->weaponMaxima.size(); i++)
        m_Kept->weaponMaxima[i] = std::max(m_Kept->weaponMaxima[i], weapon->Get(WeaponFigure(i), best));
    }
  }
  return *m_Kept;
}
int LegendsManager::maxHealth() const { return maxima().maxHealth; }
int LegendsManager::maxFirePower() const { return int(maxFromAllWeapons(WeaponFigure::FirePower)); }
float LegendsManager::maxFromAllWeapons(WeaponFigure figure) const { return maxima().weaponMaxima[size_t(figure)]; }

// ---- Which heroes there are

PlayerLegend* LegendsManager::GetPlayerLegend(std::string_view heroId) const {
  // An unknown id gives null, which callers must expect, as ids also come from rewards.
  const HeroKind* kind = roster().find(heroId);
  return kind ? &GetPlayerLegend(kind->ability) : nullptr;
}

bool LegendsManager::hasLook(const std::string& mesh) const {
  const int content = engine::Content::folderNumber();
  // A new folder number means that the content has changed, so a mesh that was missing may be
  // there now and all answers are dropped.
  if (std::exchange(m_ContentNumber, content) != content) m_HasLook.clear();
  const auto [known, isNew] = m_HasLook.try_emplace(mesh);
  // try_emplace() puts in false for a new mesh, and only then is the slow search made.
  if (isNew) known->second = bool(engine::Recipes::find(".meshes", mesh));
  // Published at each call for a missing mesh, even when the answer was already known.
  if (!known->second) m_EventAggregator->Publish(LookMissing{mesh});
  return known->second;
}

std::vector<PlayerLegend*> LegendsManager::sortedForGui() const {
  auto sorted = availableLegends;
  std::sort(sorted.begin(), sorted.end(), [](const PlayerLegend* one, const PlayerLegend* other) {
    int first = one->guiSortingNumber(), second = other->guiSortingNumber();
    // Higher numbers come first. Equal ones go by ability, because std::sort doesn't keep the
    // order of equals and the list could otherwise change from call to call.
    return first == second ? one->ability() < other->ability() : first > second;
  });
  return sorted;
}

std::vector<PlayerLegend*> LegendsManager::GetFirstChooseLegends() const {
  std::vector<PlayerLegend*> first;
  for (PlayerLegend* hero : availableLegends)
    if (hero->isFTUE()) first.push_back(hero);
  return first;
}

template <class Test> static int count(const std::vector<PlayerLegend*>& heroes, Test test) {
  return int(std::count_if(heroes.begin(), heroes.end(), test));
}
bool LegendsManager::havePickedStartHero() const { return !record().startHero.empty(); }
int LegendsManager::ownedLegendsCount() const {
  return count(availableLegends, [](const PlayerLegend* hero) { return hero->isOwned(); });
}
int LegendsManager::HeroesWithRedBadgeToShow() const {
  return count(availableLegends, [](const PlayerLegend* hero) { return hero->CanShowBadge(true); });
}
bool LegendsManager::ShowHeroesUpgradeArrows() const {
  return canActivateAnyHero() ||
         count(availableLegends, [](const PlayerLegend* hero) { return hero->shouldShowLevelUpArrows(); }) > 0;
}
// Gives the first such hero in the order of availableLegends, or null. ShowHeroesUpgradeArrows()
// uses the pointer only as a yes or no.
PlayerLegend* LegendsManager::canActivateAnyHero() const {
  for (PlayerLegend* hero : availableLegends)
    if (hero->canBeActivated()) return hero;
  return nullptr;
}

// ---- What the player chooses

bool LegendsManager::Select(PlayerLegend& hero) {
  if (!hero.isOwned()) return false;
  // Choosing the same hero again succeeds without a command or an event.
  if (selected == &hero) return true;
  selected = &hero;
  // The record must change together with `selected`, since build() reads the selection back from
  // it.
  m_Kept->m_RawData.selected = hero.definitionName();
  m_ServerModule->BufferAction(Server::ChangeHeroCommand(hero.definitionName()));
  m_EventAggregator->Publish(LegendOrSkinChanged{hero.definitionName(), hero.selectedVariantIndex()});
  return true;
}

bool LegendsManager::SetSkinVariant(PlayerLegend& hero, int variant) {
  // The hero needn't be the selected one. Unlike Select(), choosing the current variant again
  // still sends the command and the event.
  if (!hero.isFound() || !hero.IsSkinOwned(variant)) return false;
  hero.mutableRaw().selected = variant;
  m_ServerModule->BufferAction(Server::ChangeHeroSkinCommand(hero.definitionName(), variant));
  m_EventAggregator->Publish(LegendOrSkinChanged{hero.definitionName(), hero.selectedVariantIndex()});
  return true;
}

engine::Task<bool> LegendsManager::pickStartHero(PlayerLegend& hero, int place) {
  auto pick = std::make_shared<Server::PickHeroServerAction>(hero.definitionName(), place);
  co_await m_ServerModule->LoadRequest(pick);
  // Until the server has agreed, nothing changes here, so a failed request leaves the record as it
  // was. On success the server's own heroes record is loaded.
  if (!pick->isSuccess()) co_return false;
  m_Kept->Load(pick->serverResult->heroes.as<HeroesDataRaw>());
  co_return true;
}

// ---- Rewards

// A reward with skin 0 gives the player the hero himself. If the hero's record selects a skin that the player doesn't
// have, skin 0 is selected instead.
void LegendsManager::giveSkin(const RewardDataRaw& reward) {
  PlayerLegend* hero = GetPlayerLegend(reward.param);
  if (!hero) return engine::logError("#LEGENDS# there is no hero " + reward.param);
  // A negative amount counts as 0, to agree with isSkinOwned in Construct().
  int skin = std::max(reward.amount, 0);
  HeroDataRaw& raw = hero->mutableRaw();
  raw.skins[skin] = {true, false};
  if (skin == 0 && !hero->IsSkinOwned(raw.selectedVariantIndex())) raw.selected = 0;
  m_EventAggregator->Publish(Events::UnlockSkin(hero->definitionName(), skin, skin == 0, reward.addDetails));
  m_EventAggregator->Publish(*this);
}

// Cards beyond the highest level were turned into money, which comes as a reward of its own.
void LegendsManager::giveCards(const RewardDataRaw& reward) {
  PlayerLegend* hero = GetPlayerLegend(reward.param);
  if (!hero) return engine::logError("#LEGENDS# there is no hero " + reward.param);
  // Only the kept cards enter the record, while HeroCardsGained below reports the whole reward: if
  // 4 of 10 are kept, the record grows by 4 and the event says 10.
  hero->mutableRaw().cards += keptCards(reward);
  m_EventAggregator->Publish(Events::HeroDataChanged{hero->definitionName()});
  m_EventAggregator->Publish(Events::HeroCardsGained{reward.amount, hero});
}

void LegendsManager::giveWeapon(const RewardDataRaw& reward) {
  auto [heroId, weapon] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
  // The reward's param names both hero and weapon. An unknown hero is passed over without a log
  // entry.
  if (PlayerLegend* hero = GetPlayerLegend(heroId)) hero->SetWeaponPurchased(weapon, true);
}

}  // namespace QV::Meta
