#include "game/heroes/LegendsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Recipes.h"
#include "framework/content/tables/ProgressTables.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/MasteryManager.h"
#include "game/match/builders/HeroConfigsIngame.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {

COMPONENT(LegendsManager)

void LegendsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/heroes");
  for (int i = 0; i < memberCount<PlayerAbility>(); i++)
    legends.push_back(std::make_unique<PlayerLegend>(*this, PlayerAbility(i)));
  build();

  PlayerData& player = playerManager.data;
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
  player.onReward(RewardType::HeroCard, this, [this](const RewardDataRaw& reward) { giveCards(reward); });
  player.onReward(
      RewardType::HeroWeapon, this, [this](const RewardDataRaw& reward) { giveWeapon(reward); }, isWeaponOwned);
}

engine::Task<> LegendsManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (!Analytics::BattleAnalyticsData::IsCountedInAllPlayedBattles(battle.analyticsName)) return;
    auto hero = m_RawData.heroes.find(battle.heroId);
    if (hero != m_RawData.heroes.end()) hero->second.AddPlayerBattle();
  });
  co_return;
}

// ---- What comes with a download

void LegendsManager::build() {
  m_Weapons.emplace(tables(), "content/Definitions");
  m_Roster.emplace(tables(), *m_Weapons);
  m_Configs = makeHeroConfigs(tables());
  m_Roster->complete(m_RawData);
  availableLegends.clear();
  for (PlayerAbility ability : m_Roster->available) availableLegends.push_back(&GetPlayerLegend(ability));
  selected = GetPlayerLegend(m_RawData.selected);
  m_UnlockPlaces.clear();
  m_MaxHealth = 0;
}

void LegendsManager::OnLoaded() {
  build();
  m_EventAggregator->Publish(*this);
}

// The first rule that gives a hero says how he is found.
void LegendsManager::findUnlockPlaces() const {
  m_UnlockPlaces.assign(legends.size(), {});
  for (const auto& hero : legends)
    if (hero->isBaseHero()) m_UnlockPlaces[size_t(hero->ability())] = {UnlockVatiant::Unlocked, 0};
  auto give = [&](const RewardDataRaw& reward, UnlockPlace place) {
    const PlayerLegend* hero = reward.type == RewardType::HeroSkin ? GetPlayerLegend(reward.param) : nullptr;
    if (!hero || reward.amount != 0) return;
    UnlockPlace& known = m_UnlockPlaces[size_t(hero->ability())];
    if (known.place == UnlockVatiant::Default) known = place;
  };
  const auto& levels = tables().need<PlayerLevels>().rows;
  for (size_t i = 0; i < levels.size(); i++)
    give(Server::rewardIn(levels[i].Reward.text), {UnlockVatiant::PlayerLevel, int(i) + 2});
  const auto& steps = tables().need<TrophyRoad>().rows;
  for (size_t i = 0; i < steps.size(); i++)
    give(Server::rewardIn(steps[i].Reward.text), {UnlockVatiant::TrophyRoad, int(i)});
  if (!m_Season) return;
  for (const SeasonPassDefinitionNodeRaw& tier : m_Season->rawData().seasonPassData)
    if (tier.legendaryReward) give(*tier.legendaryReward, {UnlockVatiant::LegendaryPass, 0});
}
const UnlockPlace& LegendsManager::unlockPlaceOf(PlayerAbility hero) const {
  if (m_UnlockPlaces.empty()) findUnlockPlaces();
  return m_UnlockPlaces.at(size_t(hero));
}

void LegendsManager::findMaxima() const {
  m_WeaponMaxima = {};
  for (const PlayerLegend* hero : availableLegends) {
    m_MaxHealth = std::max(m_MaxHealth, hero->maxHealth());
    const StatBonuses best = hero->maxStatBonuses();
    for (const std::string& id : hero->GetAllPoosibleWeaponIds()) {
      const WeaponConcreteTier* weapon = weapons().GetWeaponTierByName(id);
      if (!weapon) {
        engine::logError("WEAPON ERROR, missing weapon " + id + " for " + hero->definitionName());
        continue;
      }
      for (size_t i = 0; i < m_WeaponMaxima.size(); i++)
        m_WeaponMaxima[i] = std::max(m_WeaponMaxima[i], weapon->Get(WeaponFigure(i), best));
    }
  }
}
int LegendsManager::maxHealth() const {
  if (m_MaxHealth == 0) findMaxima();
  return m_MaxHealth;
}
float LegendsManager::maxFromAllWeapons(WeaponFigure figure) const {
  if (m_MaxHealth == 0) findMaxima();
  return m_WeaponMaxima[size_t(figure)];
}

// ---- Who there is

PlayerLegend* LegendsManager::GetPlayerLegend(std::string_view heroId) const {
  const HeroKind* kind = m_Roster->find(heroId);
  return kind ? &GetPlayerLegend(kind->ability) : nullptr;
}

bool LegendsManager::hasLook(const std::string& mesh) const {
  const int content = engine::Content::folderNumber();
  if (std::exchange(m_ContentNumber, content) != content) m_HasLook.clear();
  const auto [known, isNew] = m_HasLook.try_emplace(mesh);
  if (isNew) known->second = bool(engine::Recipes::find(".meshes", mesh));
  if (!known->second) m_EventAggregator->Publish(LookMissing{mesh});
  return known->second;
}

std::vector<PlayerLegend*> LegendsManager::sortedForGui() const {
  auto sorted = availableLegends;
  std::sort(sorted.begin(), sorted.end(), [](const PlayerLegend* one, const PlayerLegend* other) {
    int first = one->guiSortingNumber(), second = other->guiSortingNumber();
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
PlayerLegend* LegendsManager::canActivateAnyHero() const {
  for (PlayerLegend* hero : availableLegends)
    if (hero->canBeActivated()) return hero;
  return nullptr;
}

// ---- What the player chooses

bool LegendsManager::Select(PlayerLegend& hero) {
  if (!hero.isOwned()) return false;
  if (selected == &hero) return true;
  selected = &hero;
  m_RawData.selected = hero.definitionName();
  m_ServerModule->BufferAction(Server::ChangeHeroCommand(hero.definitionName()));
  m_EventAggregator->Publish(LegendOrSkinChanged{hero.definitionName(), hero.selectedVariantIndex()});
  return true;
}

bool LegendsManager::SetSkinVariant(PlayerLegend& hero, int variant) {
  if (!hero.isFound() || !hero.IsSkinOwned(variant)) return false;
  hero.mutableRaw().selected = variant;
  m_ServerModule->BufferAction(Server::ChangeHeroSkinCommand(hero.definitionName(), variant));
  m_EventAggregator->Publish(LegendOrSkinChanged{hero.definitionName(), hero.selectedVariantIndex()});
  return true;
}

engine::Task<bool> LegendsManager::pickStartHero(PlayerLegend& hero, int place) {
  auto pick = std::make_shared<Server::PickHeroServerAction>(hero.definitionName(), place);
  co_await m_ServerModule->LoadRequest(pick);
  if (!pick->isSuccess()) co_return false;
  Load(pick->serverResult->heroes.as<HeroesDataRaw>());
  co_return true;
}

// ---- Rewards

// Skin 0 is the hero himself. He shows himself at once, if he wore something that the player doesn't have.
void LegendsManager::giveSkin(const RewardDataRaw& reward) {
  PlayerLegend* hero = GetPlayerLegend(reward.param);
  if (!hero) return engine::logError("#LEGENDS# there is no hero " + reward.param);
  int skin = std::max(reward.amount, 0);
  HeroDataRaw& raw = hero->mutableRaw();
  raw.skins[skin] = {true, false};
  if (skin == 0 && !hero->IsSkinOwned(raw.selectedVariantIndex())) raw.selected = 0;
  m_EventAggregator->Publish(Events::UnlockSkin(hero->definitionName(), skin, skin == 0, reward.addDetails));
  m_EventAggregator->Publish(*this);
}

// Those beyond the highest level were turned into money, which comes as a reward of its own.
void LegendsManager::giveCards(const RewardDataRaw& reward) {
  PlayerLegend* hero = GetPlayerLegend(reward.param);
  if (!hero) return engine::logError("#LEGENDS# there is no hero " + reward.param);
  hero->mutableRaw().cards += keptCards(reward);
  m_EventAggregator->Publish(Events::HeroDataChanged{hero->definitionName()});
  m_EventAggregator->Publish(Events::HeroCardsGained{reward.amount, hero});
}

void LegendsManager::giveWeapon(const RewardDataRaw& reward) {
  auto [heroId, weapon] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
  if (PlayerLegend* hero = GetPlayerLegend(heroId)) hero->SetWeaponPurchased(weapon, true);
}

}  // namespace QV::Meta
