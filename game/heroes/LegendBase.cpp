#include "game/heroes/LegendBase.h"

#include "game/heroes/LegendsManager.h"

namespace QV::Meta {

const HeroKind& LegendBase::kind() const { return m_LegendsManager->roster().kind(m_Ability); }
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
std::string LegendBase::GetSkinNameForVariant(int variant) const {
  const std::string skin = definitionName() + "." + std::to_string(variant);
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
