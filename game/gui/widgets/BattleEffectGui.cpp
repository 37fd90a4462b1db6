/*
 * Fills the sign, name and description of a match effect from its preset, its colour from the
 * season if that has one, and its numbers from the BattleModifiers table. Initialize comes first,
 * since nameBoss depends on the effect it stores.
 */
#include "game/gui/widgets/BattleEffectGui.h"

#include "framework/content/tables/ModeTables.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/GamePresets.h"
#include "framework/tables/TablesModule.h"
#include "game/match/hub/Units.h"
#include "game/progression/SeasonManager.h"
#include "simulation/enums/BattleEffect.h"

namespace QV::Gui {

COMPONENT(BattleEffectGui)

void BattleEffectGui::Initialize(BattleEffect effect) {
  object().setActive(effect != BattleEffect::None);
  m_Effect = effect;
  if (effect == BattleEffect::None) return;
  const auto& look = DataPresets::preset<DataPresets::GameModifierPreset>(effect);
  m_Icon->setSprite(look.iconSprite);
  const auto own = m_SeasonManager ? m_SeasonManager->GetEffectGuiColor(effect) : std::nullopt;
  const Color color = own.value_or(*paletteColor("friend"));
  // Each element keeps its own transparency; only the hue is replaced.
  for (auto& element : m_ColoredElements) element->setColor(color.withAlpha(element->color().a));
  if (m_EffectName) m_EffectName->setText(m_Localization->Localize(look.nameLocalization));
  if (!m_EffectDescription) return;
  const auto* row = m_Tables->tables().need<BattleModifiers>().GetRow(nameOf(effect));
  std::vector<TextArgument> numbers;
  // Without a row in the table the description is still shown, formatted with no numbers.
  if (row)
    for (Fixed number : row->Value) numbers.push_back(NumberFormatting::Format(Game::real(number)));
  m_EffectDescription->setText(formatText(m_Localization->Localize(look.descriptionLocalization), numbers));
}

void BattleEffectGui::nameBoss(const std::string& hero) {
  // Replaces the general name, so a later Initialize undoes it.
  if (m_EffectName && m_Effect == BattleEffect::HeroBosses)
    m_EffectName->setText(m_Localization->LocalizeFormat("ID_Effect_XIsBoss", hero));
}

}  // namespace QV::Gui
