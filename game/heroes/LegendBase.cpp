/*
 * Answers questions about a hero by looking him up anew at each call: kind() asks LegendsManager's
 * roster for the entry of m_Ability, and the other getters build on that entry. Nothing is stored
 * here, so the answers follow each rebuild of the roster. Skin data comes through skinRow(), which
 * gives null for a variant without a row.
 */
#include "game/heroes/LegendBase.h"

#include <algorithm>

#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroRoster.h"

namespace QV::Meta {

const HeroKind& LegendBase::kind() const { return m_LegendsManager->roster().kind(m_Ability); }
const HeroesRow& LegendBase::getConfig() const { return kind().config; }
const std::string& LegendBase::definitionName() const { return kind().definitionName; }
// A class text that names no HeroClass counts as Brute.
HeroClass LegendBase::heroClass() const { return named<HeroClass>(getConfig().Class).value_or(HeroClass::Brute); }
// The enum ends at 3, so a table value of 7 becomes Legendary.
Rarity LegendBase::rarity() const { return Rarity(std::clamp(getConfig().Rarity, 0, 3)); }
int LegendBase::playerIconId() const { return getConfig().Icon; }
bool LegendBase::isBaseHero() const { return getConfig().Unlocked > 0; }
// A value of 2 makes him a base hero as well; 1 makes him only that.
bool LegendBase::isFTUE() const { return getConfig().Unlocked > 1; }
bool LegendBase::isAllowedForOffers() const { return getConfig().OFFER; }
Fixed LegendBase::passiveBoost() const { return kind().passiveBoost(0); }
std::string LegendBase::name() const { return m_LegendsManager->localization().Localize("ID_BOT_" + definitionName()); }
std::string LegendBase::heroClassName() const {
  return m_LegendsManager->localization().Localize("ID_Class_" + std::string(nameOf(heroClass())));
}
std::string LegendBase::rarityName() const {
  return m_LegendsManager->localization().Localize("ID_Rarity_" + std::string(nameOf(rarity())));
}

const SkinsRow* LegendBase::skinRow(int variant) const {
  return m_LegendsManager->tables().need<Skins>().GetRow(definitionName() + "." + std::to_string(variant));
}
std::string LegendBase::startSkinName() const { return GetSkinNameForVariant(getConfig().StartSkin); }
std::string LegendBase::GetSkinNameForVariant(int variant) const {
  const std::string skin = definitionName() + "." + std::to_string(variant);
  // Variant 0 ends the test at once. hasLook() comes last because it publishes LookMissing for an
  // absent mesh, which would otherwise happen for skins that have no row too.
  return variant > 0 && skinRow(variant) && m_LegendsManager->hasLook(skin) ? skin : definitionName();
}
int LegendBase::GetSkinRarity(int variant) const {
  const SkinsRow* row = skinRow(variant);
  return row ? row->rarity : 0;
}
int LegendBase::GetSkinCost(int variant) const {
  const SkinsRow* row = skinRow(variant);
  return row ? row->Shards : -1;
}
bool LegendBase::IsHidden(int variant) const {
  const SkinsRow* row = skinRow(variant);
  return row && row->Hidden;
}

}  // namespace QV::Meta
