/*
 * Joins the rows of the trail and pod tables with the player's saved ids into two lists, and picks
 * from them what players and bots wear. OnLoaded fills the lists; until then lookups find nothing.
 * Rewards and purchases both end in own(), which changes the list and the saved ids together, so
 * that the two stay in step. Codes for a match come from codeOf or draw, which both fall back to
 * the default look.
 */
#include "game/looks/CustomizationsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/content/tables/BotTables.h"
#include "framework/tables/TablesModule.h"
#include "game/heroes/PlayerLegend.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

COMPONENT(CustomizationsManager)

void CustomizationsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/customizations");
  m_Random = RandomSession(engine::Random::between(0, INT32_MAX));
  // The callbacks grant a look and tell whether the player has it already. They run after this
  // loop has ended, so they copy `category`.
  for (auto [type, category] :
       {std::pair(RewardType::Trail, Category::Trails), std::pair(RewardType::DropPod, Category::DropPods)})
    playerManager.data.onReward(
        type, this, [this, category](const RewardDataRaw& reward) { own(category, reward.param); },
        [this, category](const RewardDataRaw& reward) {
          const Cosmetic* look = GetCustomization(category, reward.param);
          return look && look->isUnlocked;
        });
}

// Adds the ids of looks that everybody has to `owned` too; the test of isOwned keeps them from
// being added again at the next load.
template <class Row>
static std::vector<Cosmetic> catalogue(const std::vector<Row>& rows, std::vector<std::string>& owned) {
  std::vector<Cosmetic> all;
  for (const Row& row : rows) {
    bool isOwned = std::find(owned.begin(), owned.end(), row.Id) != owned.end();
    if (row.Owned && !isOwned) owned.push_back(row.Id);
    // Fills Cosmetic by position, so this order must follow its fields.
    all.push_back(
        {row.Id, row.Rarity, row.Code, row.Group, row.Chance, row.Shards, row.Hidden, row.Owned || isOwned, row.Owned});
  }
  return all;
}
void CustomizationsManager::OnLoaded() {
  m_Trails = catalogue(m_Tables->tables().need<Trails>().rows, m_RawData.ownedTrails);
  m_Pods = catalogue(m_Tables->tables().need<DropPads>().rows, m_RawData.ownedDropPads);
}

const Cosmetic* CustomizationsManager::GetCustomization(Category category, std::string_view id) const {
  for (const Cosmetic& each : all(category))
    if (each.id == id) return &each;
  return nullptr;
}
// Takes the first such row; without one, an empty look with code 0, static so that the reference
// outlives the call.
const Cosmetic& CustomizationsManager::GetDefault(Category category) const {
  static const Cosmetic NONE;
  const auto& known = all(category);
  auto first = std::ranges::find_if(known, &Cosmetic::isEverybodys);
  return first == known.end() ? NONE : *first;
}
bool CustomizationsManager::Select(Category category, const std::string& id, PlayerLegend& hero) const {
  const Cosmetic* wanted = GetCustomization(category, id);
  if (!wanted || !wanted->isUnlocked || !hero.isFound()) return false;
  category == Category::Trails ? hero.SetTrail(id) : hero.SetDropPad(id);
  return true;
}
int CustomizationsManager::codeOf(Category category, std::string_view id) const {
  const Cosmetic* found = GetCustomization(category, id);
  return found ? found->code : GetDefault(category).code;
}

// Bots wear what befits their strength: a group is drawn by chances that depend on it, then one look of that group.
int CustomizationsManager::draw(Category category, int matchmakingDifficulty, bool isFtue) {
  const auto* row = m_Tables->tables().need<BotCustomizations>().GetCustomizationRow(matchmakingDifficulty);
  if (isFtue || !row) return GetDefault(category).code;
  int group = category == Category::Trails ? row->GetRandomTrailGroup(m_Random) : row->GetRandomPodGroup(m_Random);
  std::vector<int32_t> chances;
  // Looks of other groups get weight 0 instead of being left out, so an index into the weights is
  // also one into the list: groups 1, 2, 2 with chances 5, 3, 1 give 0, 3, 1 for group 2, and
  // index 1 or 2 is drawn.
  for (const Cosmetic& each : all(category)) chances.push_back(each.group == group ? each.chance : 0);
  if (std::any_of(chances.begin(), chances.end(), [](int chance) { return chance > 0; }))
    return all(category)[drawWeighted(chances, m_Random)].code;
  engine::logError("#LOOKS# nothing to draw in group " + std::to_string(group));
  return GetDefault(category).code;
}

void CustomizationsManager::own(Category category, const std::string& id) {
  for (Cosmetic& each : category == Category::Trails ? m_Trails : m_Pods) {
    // Skipping unlocked looks keeps an id from being saved twice.
    if (each.id != id || each.isUnlocked) continue;
    each.isUnlocked = true;
    (category == Category::Trails ? m_RawData.ownedTrails : m_RawData.ownedDropPads).push_back(id);
  }
}

// The id is taken by value because it is used again after the wait.
engine::Task<bool> CustomizationsManager::Purchase(Category category, std::string id) {
  const Cosmetic* wanted = GetCustomization(category, id);
  if (!wanted || !wanted->canPurchase()) co_return false;
  int price = wanted->shards;
  auto buy = category == Category::Trails ? Server::BuyCustomicationAction::BuyTrail(id, price)
                                          : Server::BuyCustomicationAction::BuyPod(id, price);
  const bool isBought = co_await m_PlayerManager->buy(price, Wallet::Currency::Shards, buy);
  if (!isBought) co_return false;
  own(category, id);
  co_return true;
}

}  // namespace QV::Meta
