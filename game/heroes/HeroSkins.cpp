// The skins of the player's heroes.
#include "framework/content/tables/CosmeticTables.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

uint8_t PlayerLegend::selectedVariantIndex() const { return raw().selectedVariantIndex(); }
const std::string& PlayerLegend::trailId() const { return raw().selectedTrail; }
const std::string& PlayerLegend::dropPadId() const { return raw().selectedDropPad; }

std::vector<HeroSkin> PlayerLegend::allSkins() const {
  // The list starts with a default entry for variant 0, so it has one even if the table has no row
  // for it.
  std::vector<HeroSkin> skins{{}};
  // The dot keeps out heroes whose names merely begin with this hero's name.
  const std::string prefix = definitionName() + ".";
  for (const SkinsRow& row : m_All.tables().need<Skins>().rows) {
    if (!row.skin.starts_with(prefix)) continue;
    // "Hero.3" gives variant 3. Other variants follow in the order of the table, so a position in
    // the result isn't a variant number.
    int variant = std::atoi(row.skin.c_str() + prefix.size());
    if (variant == 0) skins[0] = {0, row.Group, row.Chance};
    else skins.push_back({uint8_t(variant), row.Group, row.Chance});
  }
  return skins;
}

bool PlayerLegend::IsSkinOwned(int variant) const {
  if (variant == 0) return true;
  auto found = raw().skins.find(variant);
  // An entry alone doesn't mean that the player owns the skin; it must also be marked as unlocked.
  return found != raw().skins.end() && found->second.unlocked;
}

void PlayerLegend::SetTrail(const std::string& id) {
  mutableRaw().selectedTrail = id;
  m_All.m_ServerModule->BufferAction(Server::SelectCustomizationCommand::CreateTrailSelect(id, definitionName()));
  // The drop pad uses the same event. It comes after the change, so listeners read the new choice.
  m_All.m_EventAggregator->Publish(LegendsManager::LegendOrSkinChanged{definitionName(), selectedVariantIndex()});
}
void PlayerLegend::SetDropPad(const std::string& id) {
  mutableRaw().selectedDropPad = id;
  m_All.m_ServerModule->BufferAction(Server::SelectCustomizationCommand::CreateDropPodSelect(id, definitionName()));
  m_All.m_EventAggregator->Publish(LegendsManager::LegendOrSkinChanged{definitionName(), selectedVariantIndex()});
}

engine::Task<bool> PlayerLegend::PurchaseSkinAsync(int variant) {
  int cost = GetSkinCost(variant);
  // A negative cost or a skin that he already has ends the purchase before anything is paid.
  if (cost < 0 || IsSkinOwned(variant)) co_return false;
  PlayerManager& player = *m_All.m_PlayerManager;
  auto buy = std::make_shared<Server::BuySkinAction>(definitionName(), variant, cost);
  const bool isBought = co_await player.buy(cost, Wallet::Currency::Shards, buy);
  if (!isBought) co_return false;
  // The skin is added only after the payment has succeeded. This runs after the wait, so this
  // object must still exist then.
  player.data.AddReward({RewardType::HeroSkin, variant, 0, 0, definitionName()}, false);
  co_return true;
}

}  // namespace QV::Meta
