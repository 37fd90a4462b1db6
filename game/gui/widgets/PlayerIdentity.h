#pragma once
// What others see of a player beside his name. To add it, write in a .template file: `Icon player-icon`, `Flag flag`,
// `Title player-title`

#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/texts/LocalizationModule.h"

namespace QV::Meta {
class PlayerCustomizationInventory;
}

namespace QV::Gui {

class RewardGui;

class PlayerIconGui : public engine::Component {
 public:
  NEEDS(m_Inventory)
  void Initialize(int iconId);  // below 1: the default one
  void showOwn();               // the player's own icon
  FIELDS(m_Picture)

 private:
  engine::OptionalRef<Meta::PlayerCustomizationInventory> m_Inventory;
  engine::Ref<RewardGui> m_Picture;
};

class FlagGui : public engine::Component {
 public:
  void Initialize(int flagId);  // 0: the player shows none
};

class PlayerTitleGui : public engine::Component {
 public:
  NEEDS(m_Localization, m_Inventory)
  void Initialize(int titleId);
  bool isKnown(int titleId) const;  // other players may have a newer title than this program, or none
  bool shown() const { return object().isSwitchedOn(); }

 private:
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::OptionalRef<Meta::PlayerCustomizationInventory> m_Inventory;
};

}  // namespace QV::Gui
