// What the player unlocks on his heroes' paths.
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

bool PlayerLegend::IsHeroPathNodeUnlocked(NodePlace node) const {
  return raw().heroPath.IsPurchased(node.level, node.row, node.index);
}

// A node needs the hero's level and all main nodes before it; a side node needs the main node beside it, too.
bool PlayerLegend::CanUnlockHeroPathNode(NodePlace node) const {
  // Example: the side node {3, 2, 1} needs hero level 3 and the main nodes {3, 0, 0}, {3, 1, 0}
  // and {3, 2, 0}.
  if (level() < node.level || !heroPathDefinition().GetNode(node.level, node.row, node.index)) return false;
  if (!HaveHeroPathForLevelUp(node.level)) return false;
  for (int row = 0; row < node.row; row++)
    if (!IsHeroPathNodeUnlocked({node.level, row, 0})) return false;
  if (node.index > 0 && !IsHeroPathNodeUnlocked({node.level, node.row, 0})) return false;
  // A node that is already unlocked can't be unlocked again, so it can't be paid for twice.
  return !IsHeroPathNodeUnlocked(node);
}

// Returns the next main node of the levels that the hero has reached. If none is left and he lacks cards for the next
// level, returns the lowest side node that the player can pay for.
std::optional<NodePlace> PlayerLegend::nextHeroPathNode() const {
  std::optional<NodePlace> side;
  const auto& levels = heroPathDefinition().levels;
  // Levels count from 1 but the vector from 0, hence the level - 1 below. A hero may have a higher
  // level than his path has entries.
  for (int level = 1; level <= std::min(this->level(), int(levels.size())); level++)
    for (int row = 0; row < int(levels[size_t(level) - 1].size()); row++) {
      // A locked main node ends the search at once, even if the player can't pay for it. Callers
      // that need to know that ask canPayFor(), as canTakeNextStep() does.
      if (!IsHeroPathNodeUnlocked({level, row, 0})) return NodePlace{level, row, 0};
      for (const NodePlace node : {NodePlace{level, row, 1}, {level, row, 2}})
        if (!side && CanUnlockHeroPathNode(node) && canPayFor(node)) side = node;
    }
  // Levelling up goes before side nodes: with enough cards the result is empty although a side
  // node may be affordable.
  return canLevelUp() ? std::nullopt : side;
}

bool PlayerLegend::canPayFor(NodePlace node) const {
  const Server::Cost cost = priceOf(node).cost;
  // A cost that is neither free nor paid from the wallet counts as not payable.
  return cost.isFree() || (cost.isForWallet() && m_All.m_PlayerManager->data.wallet.CanPay(cost.amount, cost.currency));
}
bool PlayerLegend::canTakeNextStep() const {
  const auto node = nextHeroPathNode();
  // No node means either that the hero can level up or that nothing is left to take; canLevelUp()
  // tells these apart.
  return node ? canPayFor(*node) : canLevelUp();
}

int PlayerLegend::UnlockedHeroPathNodes() const {
  int count = 0;
  heroPathDefinition().eachNode([&](int level, int row, int index, const HeroUpgradeNode&) {
    count += IsHeroPathNodeUnlocked({level, row, index});
  });
  return count;
}

int PlayerLegend::unlockedPassives() const {
  // FillRuntimeData() applies the unlocked nodes to a player; this one is thrown away, as only the
  // count of passives is wanted.
  RuntimePlayer nobody;
  return heroPathDefinition().FillRuntimeData(nobody, raw().heroPath).passives;
}

std::vector<PerkOfPath> PlayerLegend::perks() const {
  std::vector<PerkOfPath> perks;
  heroPathDefinition().eachNode([&](int level, int row, int index, const HeroUpgradeNode& node) {
    const auto* active = node.as<HeroUpgradePerkActive>();
    if (!active && !node.as<HeroUpgradePerkPassive>()) return;
    // Passive nodes have no perk name, so all of them share the entry with the empty id. Active
    // ones are grouped by name and code.
    const std::string id = active ? active->perk + std::to_string(active->perkCode) : "";
    auto known = std::find_if(perks.begin(), perks.end(), [&](const PerkOfPath& each) { return each.perk == id; });
    // insert() may move the vector's contents, so the iterator has to be taken from its result.
    if (known == perks.end()) known = perks.insert(perks.end(), PerkOfPath{id, {}});
    known->nodes.push_back({level, row, index});
  });
  return perks;
}

int PlayerLegend::GetPerkLevel(std::string_view perk) const {
  int count = 0;
  heroPathDefinition().eachNode([&](int level, int row, int index, const HeroUpgradeNode& node) {
    auto* active = node.as<HeroUpgradePerkActive>();
    // The perk is compared without its code, unlike in perks(): nodes with the same name and
    // different codes add up to one level.
    count += active && active->perk == perk && IsHeroPathNodeUnlocked({level, row, index});
  });
  return count;
}

// Adds up the values of the unlocked nodes for this upgrade: nodes of 10 and 15 give 25, and none
// gives 0.
int PlayerLegend::GetOwnedGadgetUpgradeValue(GadgetUpgrades upgrade) const {
  int sum = 0;
  heroPathDefinition().eachNode([&](int level, int row, int index, const HeroUpgradeNode& node) {
    auto* gadget = node.as<HeroUpgradeGadget>();
    if (gadget && gadget->upgradeType == upgrade && IsHeroPathNodeUnlocked({level, row, index})) sum += gadget->value;
  });
  return sum;
}

// The very first node is a gift. During a frenzy (IUpgradeFrenzies), nodes cost less; the price stays a whole number.
NodePrice PlayerLegend::priceOf(NodePlace node) const {
  const HeroUpgradeNode* definition = heroPathDefinition().GetNode(node.level, node.row, node.index);
  NodePrice price;
  if (!definition) return price;
  // before keeps the full price, while cost may still be lowered below.
  price.cost = price.before = definition->cost;
  bool isFirst = node == NodePlace{1, 0, 0};
  // The tutorial belongs to the player, not to the hero, so the gift ends for all heroes once it
  // is completed.
  if (isFirst && !m_All.m_PlayerManager->data.IsTutorialCompleted(TutorialId::HeroUpgradeFirstTime))
    price.cost = {Server::Currency::Free, 0};
  else if (auto frenzy = m_All.GetBestUpgradeFrenzy(*this); frenzy && price.cost.isForWallet()) {
    // The product is computed in 64 bits because it may not fit in 32. The division rounds the
    // discount down: 99 at 30 percent loses 29 and costs 70.
    price.cost.amount -= int32_t(int64_t(price.cost.amount) * frenzy->discount / 100);
    price.frenzyId = frenzy->id;
  }
  return price;
}

bool PlayerLegend::UnlockHeroPathNode(NodePlace node) {
  if (!CanUnlockHeroPathNode(node)) return false;
  // The price must be taken before the tutorial is completed below, or the first node would no
  // longer be free. The command, the payment and the event all use this one price.
  const NodePrice price = priceOf(node);
  PlayerManager& player = *m_All.m_PlayerManager;
  const Server::UnlockHeroPathCommand unlock(definitionName(), node.level, node.row, node.index, price.cost,
                                             price.frenzyId);
  // If the payment fails, neither the path nor the tutorial has changed.
  if (!player.buyAtOnce(price.cost.amount, price.cost.currency, unlock)) return false;
  mutableRaw().heroPath.Purchase(node.level, node.row, node.index);
  player.data.completeTutorial(TutorialId::HeroUpgradeFirstTime);
  // Published last, so that listeners find the node already unlocked.
  m_All.m_EventAggregator->Publish(Events::HeroPathUpdatedEvent{this, node, price.cost});
  return true;
}

}  // namespace QV::Meta
