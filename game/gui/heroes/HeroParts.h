#pragma once
// Parts of windows that tell something about a hero.

#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/HeroSigns.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroTexts.h"

namespace QV::Gui {

// How much of a bar the hero's cards for the next level fill, from 0 to 1. Even a single card can be seen.
float cardsInBar(const Meta::PlayerLegend& hero);

// The edge of a node's plate: once the hero has the node, it tells a perk from a booster slot and from other upgrades.
Color edgeOfNode(const HeroUpgradeNode& node, bool isClaimed);

// A bar for a value of a hero, such as his health: what it is now, what it can become, and how that compares with the
// best of all heroes. Without `totalMax`, the bar shows a count, such as 5 of 40 nodes of his path.
class UpgradeLineGui : public GUIElement {
 public:
  void Initialize(int current, int heroMax, int totalMax = -1);
  using GUIElement::Initialize;
  FIELDS(m_Track, m_Possible, m_Value, m_Most)

 private:
  Ref<Bar> m_Track;
  Ref<Image> m_Possible;
  Ref<Label> m_Value, m_Most;
};

// A line with a value that a level or a piece of gear raises.
class HeroUpgradeStatGui : public GUIElement {
 public:
  void show(const std::string& icon, Color color, const std::string& what, const std::string& value);
  void SetText(const std::string& text) { m_Value->setText(text); }
  void Animate(float delay = 0);
  void onDisabled() override;
  FIELDS(m_Icon, m_What, m_Value, m_Hex)

 private:
  Ref<Label> m_What, m_Value;
  Ref<Image> m_Icon, m_Hex;
};

// What kind of fighter a hero is. A press tells more.
class HeroDetailsHeroClass : public GUIElement {
 public:
  NEEDS(m_Elements)
  void Initialize(const Meta::LegendBase& hero);
  void tell();
  using GUIElement::Initialize;
  FIELDS(m_Icon, m_Named)

 private:
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_InfoText;
  Ref<Image> m_Icon;
  Ref<Label> m_Named;
};

// The perks that are still to come on a hero's path, one after the other.
class HeroDetailsRotatingPerkGui : public GUIElement {
 public:
  void InitSmart(const Meta::PlayerLegend& hero);
  void onDisabled() override;
  FIELDS(m_Core, m_Icon, m_Better, m_Title)

 private:
  void next();
  struct PerkDisplayData {
    std::string icon;
    bool isPassive;
    Meta::NodePlace node;  // the next one that brings the perk
  };
  std::vector<PerkDisplayData> m_Data;
  size_t m_Index = 0;
  Sequence m_Sq;
  Ref<Group> m_Core;
  Ref<Image> m_Icon;
  Ref<Object> m_Better;
  Ref<Label> m_Title;
};

class BoosterSlotGui : public GUIElement {
 public:
  NEEDS(m_BoostersManager)
  void show(Meta::PlayerLegend& hero, int slot);
  void AnimateEquipped();
  void press();
  FIELDS(m_Plus, m_Free, m_Booster, m_Tier, m_Lock, m_From, m_Style, m_Equipped)

 private:
  Ref<Meta::BoostersManager> m_BoostersManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Slot = 0;
  Ref<Object> m_Plus, m_Free, m_Lock;
  Ref<Image> m_Booster, m_Style, m_Equipped;
  Ref<Label> m_Tier, m_From;
};

}  // namespace QV::Gui
