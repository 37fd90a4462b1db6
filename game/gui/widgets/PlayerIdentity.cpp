#include "game/gui/widgets/PlayerIdentity.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/looks/PlayerCustomizationInventory.h"

namespace QV::Gui {

COMPONENT(PlayerIconGui)
COMPONENT(FlagGui)
COMPONENT(PlayerTitleGui)

void PlayerIconGui::Initialize(int iconId) {
  if (iconId < 1 && m_Inventory) iconId = m_Inventory->GetDefaultPlayerIcon();
  m_Picture->show({Server::RewardType::PlayerIco, iconId});
}
void PlayerIconGui::showOwn() { Initialize(m_Inventory ? m_Inventory->GetSelectedIco() : 0); }

void FlagGui::Initialize(int flagId) {
  object().setActive(flagId > 0 && get<engine::Image>()->setSprite("flag-" + std::to_string(flagId)));
}

bool PlayerTitleGui::isKnown(int titleId) const {
  const std::string text = Meta::PlayerCustomizationInventory::GetTitleText(titleId);
  return titleId != Meta::PlayerCustomizationInventory::NULL_TITLE_ID && m_Localization->Localize(text) != text;
}
void PlayerTitleGui::Initialize(int titleId) {
  object().setActive(isKnown(titleId));
  if (!shown()) return;
  auto& label = *get<engine::Label>();
  label.setText(m_Localization->Localize(Meta::PlayerCustomizationInventory::GetTitleText(titleId)));
  const auto own = m_Inventory ? m_Inventory->GetTitleColor(titleId) : std::nullopt;
  label.setColor(own.value_or(Graphic::ColorPreset::get().playerTitleDefault));
}

}  // namespace QV::Gui
